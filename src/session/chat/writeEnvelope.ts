import { freezeData } from '#core/plainData.ts';
import type { ChatEnvelope } from './chatEnvelope.ts';
import type { ChatParty } from './chatParty.ts';
import type { MessageDraft } from './messageDraft.ts';
import { publicArgs, publicTarget } from './publicValues.ts';

/** What an answer knows of the message that it answers. */
export interface Answer {
  readonly replyTo?: string | undefined;
  readonly depth: number;
}

/** The message as everybody gets it. */
export function writeEnvelope(
  id: string,
  at: number,
  sender: ChatParty,
  { channel, type, text, args, target }: MessageDraft,
  { replyTo, depth }: Answer,
): ChatEnvelope {
  const { expiresAfterSeconds } = type;
  return freezeData({
    id,
    channel: channel.id,
    type: type.id,
    sender: { kind: sender.kind, id: sender.id, name: sender.name },
    at,
    text,
    ...(Object.keys(args).length > 0 && { args: publicArgs(args) }),
    ...(target !== undefined && { target: publicTarget(target) }),
    ...(expiresAfterSeconds !== undefined && { expiresAt: at + expiresAfterSeconds }),
    ...(replyTo !== undefined && { replyTo }),
    depth,
  });
}
