/*
 * Keeps five tables of chat definitions that owners add to, look up and remove. A definition
 * checks its owner, builds a full id that must be new in its table and turns references into full
 * ids before it is stored. References are resolved at once, so audiences come before the channels
 * that name them, and channels and handlers before message types. Each entry carries its owner,
 * which lets snapshots and removal treat the tables alike.
 */
import { reportMisspelling } from '#content/packages/reportMistake.ts';
import type { CleanUp } from '#core/disposal.ts';
import { isRecord } from '#core/plainData.ts';
import type { Restorable } from '#core/restorable.ts';
import type { ChatHandler } from '../message/chatHandler.ts';
import { quoted } from '../message/plainText.ts';
import { type AudienceRule, BUILT_IN_AUDIENCES } from './audiences.ts';
import { CHANNEL_FIELDS, type ChannelSettings, type ChatChannel, chatChannel } from './chatChannel.ts';
import { checkOwner, commandWord, ENGINE, qualify } from './chatIds.ts';
import type { ChatArgument } from './messageArguments.ts';
import { type ChatMessageType, MESSAGE_FIELDS, type MessageSettings, messageType } from './messageType.ts';

/** Incremented when the API for packages and modes changes. */
export const CHAT_API_VERSION = 1;

interface Owned {
  readonly owner: string;
}

interface AudienceEntry extends Owned {
  readonly id: string;
  readonly rule: AudienceRule;
}

interface HandlerEntry extends Owned {
  readonly id: string;
  readonly handler: ChatHandler;
}

interface CommandClaim extends Owned {
  readonly type: string;
}

/** Channels and message types as plain data. The audiences and handlers they reference must already be defined. */
export interface ChatDeclaration {
  readonly channels?: readonly ({ readonly id: string } & ChannelSettings)[];
  readonly messages?: readonly ({ readonly id: string } & MessageSettings)[];
}

export interface ChatDescription {
  readonly version: number;
  readonly channels: readonly Pick<ChatChannel, 'id' | 'label' | 'audience' | 'range' | 'owner'>[];
  readonly messages: readonly MessageDescription[];
}

interface MessageDescription
  extends Pick<ChatMessageType, 'id' | 'label' | 'channel' | 'command' | 'target' | 'handler' | 'owner'> {
  readonly args: readonly ChatArgument[];
}

/**
 * Must match the field names below, as this[name] reads them. A table left out here would not be
 * rolled back and would keep the entries of a removed owner.
 */
const TABLES = ['channels', 'types', 'handlers', 'audiences', 'commands'] as const;

/**
 * Registry of channels, message types, handlers, audiences and slash commands. Packages and modes add entries in their
 * own namespace; an owner's entries are removed together.
 */
export class ChatRegistry implements Restorable {
  channels = new Map<string, ChatChannel>();
  types = new Map<string, ChatMessageType>();
  handlers = new Map<string, HandlerEntry>();
  /**
   * Filled by an initialiser, which runs before the constructor body, so the built-in channels can
   * already resolve their audiences.
   */
  audiences = new Map<string, AudienceEntry>(
    Object.entries(BUILT_IN_AUDIENCES).map(([id, rule]) => [id, { id, rule, owner: ENGINE }]),
  );
  /** Keyed by command name, without the slash. */
  commands = new Map<string, CommandClaim>();

  constructor() {
    this.defineChannel('public', { label: 'Public', audience: 'aliveSeparated', lateHistory: true });
    this.defineChannel('proximity', { label: 'Nearby', audience: 'proximity' });
    this.defineType('text', { label: 'Message' });
  }

  defineAudience(id: string, rule: AudienceRule, owner = ENGINE): string {
    checkOwner(owner);
    if (typeof rule !== 'function') {
      throw new Error('An audience rule is a function (sender, recipient, channel) => boolean');
    }
    const full = this.#newId('Audience', this.audiences, id, owner);
    this.audiences.set(full, Object.freeze({ id: full, rule, owner }));
    return full;
  }

  defineHandler(id: string, handler: ChatHandler, owner = ENGINE): string {
    checkOwner(owner);
    if (typeof handler !== 'function') throw new Error('A chat handler is a function (event) => void');
    const full = this.#newId('Handler', this.handlers, id, owner);
    this.handlers.set(full, Object.freeze({ id: full, handler, owner }));
    return full;
  }

  /**
   * Nothing is stored until the audiences are resolved and the settings accepted. Without an
   * audience the reference is "everyone", which takes the same lookup: for owner "race", an
   * existing "race.everyone" wins over the built-in one.
   */
  defineChannel(id: string, settings: ChannelSettings = {}, owner = ENGINE): ChatChannel {
    checkOwner(owner);
    const full = this.#newId('Channel', this.channels, id, owner);
    const { audience, send } = settings;
    const channel = chatChannel(settings, id, {
      id: full,
      audience: this.#resolve(this.audiences, audience ?? 'everyone', owner, 'audience'),
      send: send ? this.#resolve(this.audiences, send, owner, 'send audience') : undefined,
      owner,
    });
    reportMisspelling(`Chat channel "${full}"`, settings, CHANNEL_FIELDS);
    this.channels.set(full, channel);
    return channel;
  }

  defineType(id: string, settings: MessageSettings = {}, owner = ENGINE): ChatMessageType {
    checkOwner(owner);
    const full = this.#newId('Message type', this.types, id, owner);
    const { channel, handler, command } = settings;
    const described = messageType(settings, id, {
      id: full,
      channel: channel ? this.#resolve(this.channels, channel, owner, 'channel') : undefined,
      handler: handler ? this.#resolve(this.handlers, handler, owner, 'handler') : undefined,
      owner,
    });
    // messageType leaves the command undefined, so it is filled in on a copy before freezing.
    // Claiming comes after the other settings have passed: a bad target or an unknown channel then
    // throws without leaving the command taken.
    const type = Object.freeze({
      ...described,
      command: command ? this.claimCommand(command, full, owner) : undefined,
    });
    reportMisspelling(`Chat message "${full}"`, settings, MESSAGE_FIELDS);
    this.types.set(full, type);
    return type;
  }

  /** Binds a slash command exclusively to a message type. Returns the normalised command name. */
  claimCommand(command: string, type: string, owner = ENGINE): string {
    const word = commandWord(command);
    if (word === 'help') throw new Error('/help is reserved');
    // A second claim fails even when it comes from the same owner or type.
    const known = this.commands.get(word);
    if (known) {
      throw new Error(
        `Command /${word} is claimed by "${known.type}" (${known.owner}); "${type}" (${owner}) cannot also use it`,
      );
    }
    this.commands.set(word, Object.freeze({ type, owner }));
    return word;
  }

  /** Atomic: rolls back if any definition fails. */
  declare(owner: string, declaration: ChatDeclaration): void {
    // The snapshot has to come before the first definition. If two channels go in and the first
    // message then names an unknown handler, restoring drops both channels too.
    const restore = this.capture();
    try {
      // Channels go first so that messages of the same declaration can name them.
      for (const one of listed(declaration, 'channels')) this.defineChannel(one.id, one, owner);
      for (const one of listed(declaration, 'messages')) this.defineType(one.id, one, owner);
    } catch (failure) {
      restore();
      throw failure;
    }
  }

  /**
   * The maps are copied, the entries shared; that is enough because the methods here add or delete
   * entries and don't edit them. Restoring swaps the copies in, so a reference kept to an old map
   * no longer follows the registry.
   */
  capture(): CleanUp {
    const copies = TABLES.map((name) => [name, new Map<string, Owned>(this[name])]);
    return () => Object.assign(this, Object.fromEntries(copies));
  }

  /**
   * Holds the entry objects themselves, command claims included. Passed to disposeOwner as
   * retained, it spares those objects, but not an entry defined later under the same id.
   */
  entriesOf(owner: string): ReadonlySet<object> {
    const entries = TABLES.flatMap((name) => Array.from<Owned>(this[name].values()));
    return new Set(entries.filter((entry) => entry.owner === owner));
  }

  /** Removes an owner's entries, except those in `retained`. */
  disposeOwner(owner: string, retained?: ReadonlySet<object>): void {
    for (const name of TABLES) {
      const table: Map<string, Owned> = this[name];
      // Deleting the current key while iterating a Map skips no later entry. A claim is an entry
      // of its own, so retaining a message type doesn't retain its command.
      for (const [id, entry] of table) {
        if (entry.owner === owner && !retained?.has(entry)) table.delete(id);
      }
    }
  }

  /** Accepts untrusted ids of any type. */
  channel(id: unknown): ChatChannel | undefined {
    // The cast only satisfies the compiler. Map.get compares without converting, so a number, null
    // or object finds nothing and gives undefined.
    return this.channels.get(id as string);
  }

  type(id: unknown): ChatMessageType | undefined {
    return this.types.get(id as string);
  }

  /** The message type bound to a slash command. */
  command(word: string): ChatMessageType | undefined {
    const claim = this.commands.get(word.toLowerCase());
    return claim && this.types.get(claim.type);
  }

  audience(id: string): AudienceRule | undefined {
    return this.audiences.get(id)?.rule;
  }

  handler(id: string): HandlerEntry | undefined {
    return this.handlers.get(id);
  }

  /** Describes all channels and message types, for help texts and settings. */
  describe(): ChatDescription {
    // Builds new objects on each call, but args is the type's own list. Commands get their slash
    // back: "roll" becomes "/roll", and a type without a command keeps undefined.
    return {
      version: CHAT_API_VERSION,
      channels: Array.from(this.channels.values(), ({ id, label, audience, range, owner }) => ({
        id,
        label,
        audience,
        range,
        owner,
      })),
      messages: Array.from(
        this.types.values(),
        ({ id, label, channel, command, args, target, handler, owner }) => ({
          id,
          label,
          channel,
          command: command && `/${command}`,
          args,
          target,
          handler,
          owner,
        }),
      ),
    };
  }

  #newId(what: string, table: ReadonlyMap<string, unknown>, id: string, owner: string): string {
    const full = qualify(id, owner);
    if (table.has(full)) throw new Error(`${what} "${full}" is already defined`);
    return full;
  }

  /** Resolves a reference, trying the owner's own namespace first. */
  #resolve(table: ReadonlyMap<string, unknown>, reference: string, owner: string, what: string): string {
    // For owner "race" and reference "team" this tries "race.team" and then "team", so an owner's
    // entry hides a shared one of the same name. The second lookup also finds the full id of
    // another owner's entry. The result is the id, not the entry.
    const own = `${owner}.${reference}`;
    if (owner !== ENGINE && table.has(own)) return own;
    if (table.has(reference)) return reference;
    throw new Error(`Unknown ${what} ${quoted(reference)}`);
  }
}

/** Validates one list of an untrusted declaration. */
function listed<Name extends keyof ChatDeclaration>(
  declaration: ChatDeclaration,
  name: Name,
): NonNullable<ChatDeclaration[Name]> {
  // A missing or null list counts as empty. Only the shape is checked here, an array of records;
  // ids and settings are left to the define methods.
  const list: unknown = declaration[name] ?? [];
  if (Array.isArray(list) && list.every(isRecord)) return list as never;
  throw new Error(`A chat declaration lists its ${name}`);
}
