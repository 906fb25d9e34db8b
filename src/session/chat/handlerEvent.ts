import type { ChatAdapters, ChatBody } from './chatAdapters.ts';
import type { SystemIdentity } from './describeParty.ts';
import { type ChatEnvelope, hasExpired } from './message/chatEnvelope.ts';
import type { ChatHandlerEvent, ChatReply, SendResult, TaskStatus } from './message/chatHandler.ts';
import { type ChatParty, partyKey } from './message/chatParty.ts';
import type { SendOptions } from './messageDraft.ts';
import type { Recipients } from './recipients.ts';

/** A delivered message and its recipients. */
export interface Delivery<Body extends ChatBody> {
  readonly message: ChatEnvelope;
  readonly sender: ChatParty;
  readonly senderRef: unknown;
  readonly recipients: Recipients<Body, unknown>;
}

interface Chat {
  now(): number;
  sendFromSystem(options: SendOptions, identity: SystemIdentity): SendResult;
}

/** Builds the event passed to a message handler. Replies are sent as `speaker`. */
export function handlerEvent<Body extends ChatBody>(
  chat: Chat,
  adapters: Pick<ChatAdapters<Body>, 'proposeTask'>,
  { message, sender, senderRef, recipients: { players, npcs, keys } }: Delivery<Body>,
  speaker: SystemIdentity,
): ChatHandlerEvent {
  const expired = (): boolean => hasExpired(message, chat.now());
  return Object.freeze({
    message,
    sender,
    npcs: Object.freeze([...npcs]),
    participants: players.length,
    expired,
    reply(reply: string | ChatReply): SendResult {
      const { text, type, args, name = speaker.name } = typeof reply === 'string' ? { text: reply } : reply;
      const options: SendOptions = {
        channel: message.channel,
        type,
        text,
        args,
        replyTo: message.id,
        depth: message.depth + 1,
        restrictTo: [...keys, partyKey(sender)],
      };
      return chat.sendFromSystem(options, { id: speaker.id, name });
    },
    proposeTask(npc: unknown, task: unknown): TaskStatus {
      if (expired()) return { status: 'expired' };
      const recipient = npcs.find((one) => one === npc);
      if (!recipient) return { status: 'rejected', reason: 'not a recipient' };
      return adapters.proposeTask?.(recipient, task, message) ?? { status: 'unsupported' };
    },
    senderRef,
  });
}
