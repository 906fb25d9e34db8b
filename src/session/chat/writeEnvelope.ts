/*
 * Picks from a draft and its sender what recipients get and freezes the result. Channel and type
 * shrink to their ids, the sender to kind, id and name, and arguments and target pass through
 * their public forms.
 */
import { freezeData } from '#core/plainData.ts';
import type { ChatEnvelope } from './message/chatEnvelope.ts';
import type { ChatParty } from './message/chatParty.ts';
import { publicArgs, publicTarget } from './message/publicValues.ts';
import type { MessageDraft } from './messageDraft.ts';

/** A message's position in a reply chain. */
interface ReplyInfo {
  readonly replyTo?: string | undefined;
  readonly depth: number;
}

/** Builds the frozen envelope that recipients get. */
export function writeEnvelope(
  id: string,
  at: number,
  sender: ChatParty,
  { channel, type, text, args, target }: MessageDraft,
  { replyTo, depth }: ReplyInfo,
): ChatEnvelope {
  const { expiresAfterSeconds } = type;
  // Optional keys are left out, not set to undefined. The expiry needs at in seconds: sent at 100
  // with 30 to live gives 130.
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
