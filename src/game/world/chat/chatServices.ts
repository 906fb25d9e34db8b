import { misspellingCheck } from '#content/packages/reportMistake.ts';
import { isRecord, recordKeys } from '#core/plainData.ts';
import type { ChatEnvelope } from '#session/chat/message/chatEnvelope.ts';
import type { ChatHandlerEvent, SendResult, TaskStatus } from '#session/chat/message/chatHandler.ts';
import type { SendOptions } from '#session/chat/messageDraft.ts';
import type { AudienceRule } from '#session/chat/registry/audiences.ts';
import type { ChannelSettings, ChatChannel } from '#session/chat/registry/chatChannel.ts';
import {
  CHAT_API_VERSION,
  type ChatDeclaration,
  type ChatDescription,
  type ChatRegistry,
} from '#session/chat/registry/chatRegistry.ts';
import type { MessageSettings } from '#session/chat/registry/messageType.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { Participant } from '../participant.ts';
import type { WorldChat } from './chatForWorld.ts';

/** A message sent by a package or mode: from one of its NPCs (`from`), or else as a system message. */
interface OwnMessage extends SendOptions {
  readonly from?: unknown;
  /** The sender name that players see. */
  readonly name?: unknown;
}

const MESSAGE_FIELDS = recordKeys<keyof OwnMessage>({
  text: true,
  type: true,
  args: true,
  target: true,
  channel: true,
  from: true,
  name: true,
  request: true,
  replyTo: true,
  depth: true,
  restrictTo: true,
});

const reportMisspelling = misspellingCheck('chat.send', MESSAGE_FIELDS);

/** What scripts may take for the fields that address a message. Without them, it would go to everybody. */
const RECIPIENT = /^(to|recipients?|participants?|players?|restric\w*)$/i;
const CHANNEL = /^ch\w?n+\w?l+s?$/i;

function refuseWrongAddress(message: OwnMessage): void {
  if (typeof message.restrictTo === 'string') throw new Error('restrictTo must be a list');
  for (const field of Object.keys(message)) {
    const isRecipient = RECIPIENT.test(field) && !('restrictTo' in message);
    if (!isRecipient && (!CHANNEL.test(field) || 'channel' in message)) continue;
    const cause = isRecipient
      ? "to address one player, use restrictTo: ['participant:' + participant.id]"
      : 'did you mean "channel"?';
    throw new Error(`chat.send has an unknown field "${field}"`, { cause });
  }
}

/** Its NPCs are actor handles if the owner uses handles. */
export type OwnChatEvent = Omit<ChatHandlerEvent, 'senderRef'>;

/** The chat API of a package or mode. Ids are namespaced by owner, and removed on dispose. */
export interface ChatServices {
  readonly version: typeof CHAT_API_VERSION;
  readonly channels: {
    define(id: string, settings?: ChannelSettings): string;
    list(): ChatDescription['channels'];
  };
  readonly messages: {
    define(id: string, settings?: MessageSettings): string;
    list(): ChatDescription['messages'];
  };
  readonly handlers: { define(id: string, handler: (event: OwnChatEvent) => unknown): string };
  readonly audiences: { define(id: string, rule: AudienceRule): string };
  /** Defines channels and message types atomically. */
  declare(declaration: ChatDeclaration): void;
  /** Refuses a message too soon after the last one: `ok` is then false, and `error` says how long to wait. */
  send(message: OwnMessage): SendResult;
  /** The messages that an NPC received recently. */
  inbox(npc: unknown): ChatEnvelope[];
  /** The history visible to a participant, for one channel or all. */
  history(who: unknown, channel?: string): ChatEnvelope[];
  /** The channels that a participant may write to. */
  channelsFor(who: unknown): Pick<ChatChannel, 'id' | 'label'>[];
  /** Removes everything that the owner defined since these services were created. */
  dispose(): void;
}

/** The owner of the services, and its argument validators. */
interface ChatScope {
  /** A package id, or "mode." plus a mode id. */
  readonly owner: string;
  /** Throws if the owner is no longer active. */
  active?(): void;
  actor?(value: unknown): Character;
  participant?(value: unknown): Participant;
  /** Converts between characters and the handles that the owner receives and passes in. */
  readonly handles?: {
    reference(character: unknown): object;
    resolve(value: unknown): unknown;
  };
}

/** Normalizes an owner id: package ids allow more characters than chat ids do. */
const chatOwner = (id: string): string => id.toLowerCase().replace(/[^a-z0-9.-]/g, '-');

export function createChatServices(chat: WorldChat, scope: ChatScope): ChatServices {
  const { registry } = chat;
  const owner = chatOwner(scope.owner);
  // Entries registered at installation persist across rounds.
  const installed = registry.entriesOf(owner);
  const active = (): void => scope.active?.();
  const npcFrom = (value: unknown): Character => {
    const npc = resolved(value, scope);
    return scope.actor ? scope.actor(npc) : (npc as Character);
  };
  const participantFrom = (value: unknown): Participant =>
    scope.participant ? scope.participant(value) : (value as Participant);

  return Object.freeze<ChatServices>({
    version: CHAT_API_VERSION,
    ...definitionServices(registry, owner, scope),
    send(given) {
      active();
      // A refusal would go unnoticed: most callers don't look at the result.
      if (!isRecord(given) || !('text' in given || 'type' in given)) {
        throw new Error("A message needs a text: chat.send({ text: 'Hello' })");
      }
      refuseWrongAddress(given);
      reportMisspelling(given);
      const { from, name, ...message } = given;
      if (from === undefined || from === null) return chat.sendFromSystem(message, { id: owner, name });
      return chat.sendFromNpc(npcFrom(from), message);
    },
    inbox(npc) {
      active();
      return chat.inbox(npcFrom(npc));
    },
    history(who, channel) {
      active();
      return chat.history(participantFrom(who), channel);
    },
    channelsFor(who) {
      active();
      return chat.channelsFor(participantFrom(who));
    },
    dispose() {
      registry.disposeOwner(owner, installed);
    },
  });
}

type DefinitionServices = Pick<ChatServices, 'channels' | 'messages' | 'handlers' | 'audiences' | 'declare'>;

/** Registers what the owner adds to the chat. */
function definitionServices(registry: ChatRegistry, owner: string, scope: ChatScope): DefinitionServices {
  const active = (): void => scope.active?.();
  return {
    channels: Object.freeze({
      define(id: string, settings?: ChannelSettings) {
        active();
        return registry.defineChannel(id, settings, owner).id;
      },
      list() {
        active();
        return registry.describe().channels;
      },
    }),
    messages: Object.freeze({
      define(id: string, settings?: MessageSettings) {
        active();
        return registry.defineType(id, settings, owner).id;
      },
      list() {
        active();
        return registry.describe().messages;
      },
    }),
    handlers: Object.freeze({
      define(id: string, handler: (event: OwnChatEvent) => unknown) {
        active();
        if (typeof handler !== 'function') throw new Error('Chat handler must be a function');
        const run = (event: ChatHandlerEvent): unknown => {
          active();
          return handler(ownEvent(event, scope));
        };
        return registry.defineHandler(id, run, owner);
      },
    }),
    audiences: Object.freeze({
      define(id: string, rule: AudienceRule) {
        active();
        return registry.defineAudience(id, rule, owner);
      },
    }),
    declare(declaration) {
      active();
      registry.declare(owner, declaration);
    },
  };
}

const resolved = (value: unknown, { handles }: ChatScope): unknown =>
  handles ? handles.resolve(value) : value;

/** The view of an event that the owner's handler receives. */
function ownEvent(event: ChatHandlerEvent, scope: ChatScope): OwnChatEvent {
  const { message, sender, npcs, participants, expired, reply, proposeTask } = event;
  const { handles } = scope;
  return Object.freeze<OwnChatEvent>({
    message,
    sender,
    npcs: handles ? Object.freeze(npcs.map((npc) => handles.reference(npc))) : npcs,
    participants,
    expired,
    reply,
    proposeTask: (npc: unknown, task: unknown): TaskStatus => proposeTask(resolved(npc, scope), task),
  });
}
