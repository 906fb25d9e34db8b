import type { ChatEnvelope } from '#session/chat/chatEnvelope.ts';
import type { ChatHandlerEvent, SendResult, TaskStatus } from '#session/chat/chatHandler.ts';
import type { SendOptions } from '#session/chat/messageDraft.ts';
import type { AudienceRule } from '#session/chat/vocabulary/audiences.ts';
import type { ChannelSettings, ChatChannel } from '#session/chat/vocabulary/chatChannel.ts';
import {
  CHAT_API_VERSION,
  type ChatDeclaration,
  type ChatDescription,
} from '#session/chat/vocabulary/chatRegistry.ts';
import type { MessageSettings } from '#session/chat/vocabulary/messageType.ts';
import type { Character } from '#simulation/characters/character.ts';
import type { Participant } from '../world/participant.ts';
import type { WorldChat } from './chatForWorld.ts';

/** A message that a package or mode sends: as one of its characters, or else in its own name. */
export interface OwnMessage extends SendOptions {
  readonly from?: unknown;
  /** Whom it is from, as players see it. */
  readonly name?: unknown;
}

/** The NPCs in it are handles where the owner has such. */
export type OwnChatEvent = Omit<ChatHandlerEvent, 'senderRef'>;

/** How a package or a mode talks with people, and lets them talk. Ids are its own, and go when it goes. */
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
  /** Channels and message types at once: all of them, or none. */
  declare(declaration: ChatDeclaration): void;
  send(message: OwnMessage): SendResult;
  /** What a character of the game was told lately. */
  inbox(npc: unknown): ChatEnvelope[];
  /** What a participant may read of what was said, on one channel or everywhere. */
  history(who: unknown, channel?: string): ChatEnvelope[];
  /** Where a participant may write. */
  channelsFor(who: unknown): Pick<ChatChannel, 'id' | 'label'>[];
  /** Takes back everything that the owner has defined since it has these services. */
  dispose(): void;
}

/** On whose behalf the services work, and what they check first. */
export interface ChatScope {
  /** The id of a package, or "mode." and that of a mode. */
  readonly owner: string;
  /** Throws once the owner has nothing to say any more. */
  active?(): void;
  actor?(value: unknown): Character;
  participant?(value: unknown): Participant;
  /** Stand for characters in what the owner gets and hands in. */
  readonly handles?: {
    reference(character: unknown): object;
    resolve(value: unknown): unknown;
  };
}

/** The id under which an owner defines what it needs: ids of packages are freer than those in a chat. */
const chatOwner = (id: string): string => id.toLowerCase().replace(/[^a-z0-9.-]/g, '-');

export function createChatServices(chat: WorldChat, scope: ChatScope): ChatServices {
  const { registry } = chat;
  const { handles } = scope;
  const owner = chatOwner(scope.owner);
  // What a mode brought along when it was installed is there in every round.
  const installed = registry.entriesOf(owner);
  const active = (): void => scope.active?.();
  const resolve = (value: unknown): unknown => (handles ? handles.resolve(value) : value);
  const npcFrom = (value: unknown): Character => {
    const npc = resolve(value);
    return scope.actor ? scope.actor(npc) : (npc as Character);
  };
  const participantFrom = (value: unknown): Participant =>
    scope.participant ? scope.participant(value) : (value as Participant);

  /** What a handler of the owner gets to see of an event. */
  const shown = ({ message, sender, npcs, participants, expired, reply, proposeTask }: ChatHandlerEvent) =>
    Object.freeze<OwnChatEvent>({
      message,
      sender,
      npcs: handles ? Object.freeze(npcs.map((npc) => handles.reference(npc))) : npcs,
      participants,
      expired,
      reply,
      proposeTask: (npc: unknown, task: unknown): TaskStatus => proposeTask(resolve(npc), task),
    });

  return Object.freeze<ChatServices>({
    version: CHAT_API_VERSION,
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
          return handler(shown(event));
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
    send({ from, name, ...message }) {
      active();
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
