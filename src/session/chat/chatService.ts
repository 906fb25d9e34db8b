import { parseArgs, RefusedInput, refuseUnless, usage } from './argumentValues.ts';
import { allowed, canSend } from './channelAccess.ts';
import type { ChatAdapters, ChatBody, ChatFailure, ChatPlayer } from './chatAdapters.ts';
import type { ChatEnvelope } from './chatEnvelope.ts';
import type { Accepted, Refusal, SendResult } from './chatHandler.ts';
import { ChatHistory } from './chatHistory.ts';
import { CHAT_LIMITS } from './chatLimits.ts';
import { type ChatParty, partyKey } from './chatParty.ts';
import { type ChatSender, describeParty, type SystemIdentity } from './describeParty.ts';
import { type Delivery, handlerEvent } from './handlerEvent.ts';
import { draftMessage, type MessageContent, type SendOptions } from './messageDraft.ts';
import { NpcInboxes } from './npcInboxes.ts';
import { type Recipients, recipientsOf } from './recipients.ts';
import { SenderLogs } from './senderLogs.ts';
import { parseChatInput } from './typedLine.ts';
import type { ChatChannel } from './vocabulary/chatChannel.ts';
import { ChatRegistry } from './vocabulary/chatRegistry.ts';
import type { ChatMessageType } from './vocabulary/messageType.ts';
import { writeEnvelope } from './writeEnvelope.ts';

/** What a player has typed, and where it is to go. */
export interface TypedMessage extends Pick<MessageContent, 'channel' | 'text' | 'target'> {
  readonly request?: unknown;
}

export interface CommandHelp {
  /** How the command is typed. */
  readonly command: string;
  readonly label: string;
}

export type ChatResult = SendResult | { readonly ok: true; readonly help: readonly CommandHelp[] };

const REQUEST_ID = /^[\w-]{1,64}$/;
/** Characters of a typed line: enough for a command with all the values that it can have. */
const LONGEST_LINE = 4000;

const refusal = (error: string): Refusal => ({ ok: false, error });

/**
 * Carries every message of a game, whoever writes it: a player, a character of the game, a package or a mode. It
 * settles who may write where and who reads it, and has the handler of the message's type act on it, once.
 */
export class ChatService<
  Body extends ChatBody = ChatBody,
  Player extends ChatPlayer<Body> = ChatPlayer<Body>,
> {
  readonly registry: ChatRegistry;
  readonly #adapters: ChatAdapters<Body, Player>;
  /** Counts on through all rounds, so that no two messages have the same id. */
  #sent = 0;
  #history = new ChatHistory();
  #inboxes = new NpcInboxes();
  #logs = new SenderLogs();

  constructor(adapters: ChatAdapters<Body, Player> = {}, registry = new ChatRegistry()) {
    this.#adapters = adapters;
    this.registry = registry;
  }

  /** Seconds. */
  now(): number {
    return this.#adapters.now?.() ?? performance.now() / 1000;
  }

  /** Sends what a player has typed; "/help" answers the commands that they have. */
  sendFromParticipant(participant: Player, { channel, text, request, target }: TypedMessage): ChatResult {
    if (!this.#adapters.participants?.().includes(participant)) return refusal('Unknown participant');
    const from = { kind: 'participant', reference: participant } as const;
    const input = parseChatInput(typeof text === 'string' ? text.trim().slice(0, LONGEST_LINE) : '');
    if (input.kind === 'text') return this.send({ from, channel, text: input.text, request });
    if (input.name === 'help') return { ok: true, help: this.help(participant) };

    const type = this.registry.command(input.name);
    if (!type) return refusal(`Unknown command /${input.name}. Type /help for commands.`);
    const resolveEntity = (id: string): unknown => this.#adapters.resolveEntity?.(id);
    const parsed = parseArgs(type, input.rest, { resolveEntity });
    if (!parsed.ok) return refusal(`${parsed.error}. Usage: ${parsed.usage}`);
    return this.send({ from, type: type.id, args: parsed.args, channel, target, request });
  }

  sendFromNpc(npc: Body, options: SendOptions): SendResult {
    if (!this.#adapters.npcs?.().includes(npc)) return refusal('Unknown NPC');
    return this.send({ ...options, from: { kind: 'npc', reference: npc } });
  }

  sendFromSystem(options: SendOptions, identity?: SystemIdentity): SendResult {
    return this.send({ ...options, from: { kind: 'system', reference: identity } });
  }

  send(options: SendOptions & { readonly from: ChatSender<Body, Player> }): SendResult {
    try {
      return this.#send(options);
    } catch (failure) {
      if (failure instanceof RefusedInput) return refusal(failure.message);
      throw failure;
    }
  }

  #send(options: SendOptions & { readonly from: ChatSender<Body, Player> }): SendResult {
    const { from, replyTo, depth = 0, restrictTo } = options;
    refuseUnless(from.kind === 'system' || Boolean(from.reference), 'Unknown sender');
    const sender = describeParty(this.#adapters, from);
    const key = partyKey(sender);
    const request = options.request ?? undefined;
    if (request !== undefined) {
      refuseUnless(typeof request === 'string' && REQUEST_ID.test(request), 'Invalid request ID');
      const before = this.#logs.result(key, request);
      if (before) return before;
    }

    const draft = draftMessage(this.registry, this.#adapters, sender, options);
    const { channel, type } = draft;
    const isAnswer = Number.isInteger(depth) && depth >= 0 && depth <= CHAT_LIMITS.replyDepth;
    refuseUnless(isAnswer, 'Reply chain is too deep');
    const now = this.now();
    const wait = this.#logs.admit(key, channel, type, now);
    if (wait !== undefined) throw new RefusedInput(wait);

    const message = writeEnvelope(`m${++this.#sent}`, now, sender, draft, { replyTo, depth });
    const recipients = recipientsOf(
      this.#adapters,
      sender,
      (reader) => this.#allowed(channel, sender, reader),
      restrictTo && new Set(restrictTo),
    );
    const result: Accepted = { ok: true, message, recipients: recipients.keys.size };
    if (request !== undefined) this.#logs.remember(key, request, result);
    const isPrivate = restrictTo !== undefined;
    this.#history.keep(channel, { message, sender, readers: recipients.keys, isPrivate });
    this.#deliver(message, recipients);
    if (type.handler !== undefined) {
      result.handled = this.#handle(type, { message, sender, senderRef: from.reference, recipients });
    }
    return result;
  }

  #allowed(channel: ChatChannel, sender: ChatParty, reader: ChatParty): boolean {
    const onFailure = (failure: unknown): void => this.#report(failure, { audience: channel.audience });
    return allowed(this.registry, channel, sender, reader, onFailure);
  }

  /** Nobody misses a message because somebody else could not be told. */
  #deliver(message: ChatEnvelope, { players, npcs }: Recipients<Body, Player>): void {
    for (const player of players) {
      this.#attempt({ deliver: message.id }, () => this.#adapters.deliver?.(player, message));
    }
    for (const npc of npcs) this.#inboxes.add(npc, message);
    if (!this.#adapters.npcMessage) return;
    for (const npc of npcs) {
      this.#attempt({ npc: message.id }, () => this.#adapters.npcMessage?.(npc, message));
    }
  }

  /** Whether the handler ran to its end. */
  #handle({ label, handler = '' }: ChatMessageType, delivery: Delivery<Body>): boolean {
    const entry = this.registry.handler(handler);
    if (!entry) return false;
    const event = handlerEvent(this, this.#adapters, delivery, { id: entry.owner, name: label });
    return this.#attempt({ handler, message: delivery.message.id }, () => entry.handler(event));
  }

  #attempt(where: ChatFailure, callback: () => unknown): boolean {
    try {
      const outcome = callback();
      // An asynchronous handler may fail later, when nobody waits for it any more.
      if (outcome instanceof Promise) outcome.catch((failure) => this.#report(failure, where));
      return true;
    } catch (failure) {
      this.#report(failure, where);
      return false;
    }
  }

  #report(failure: unknown, where: ChatFailure): void {
    this.#adapters.onHandlerError?.(failure, where);
  }

  /** Where a player may write now. */
  channelsFor(participant: Player): Pick<ChatChannel, 'id' | 'label'>[] {
    const writer = describeParty(this.#adapters, { kind: 'participant', reference: participant });
    return Array.from(this.registry.channels.values())
      .filter((channel) => canSend(this.registry, channel, writer))
      .map(({ id, label }) => ({ id, label }));
  }

  /** The commands that a player can type now. */
  help(participant: Player): CommandHelp[] {
    const channels = new Set(this.channelsFor(participant).map(({ id }) => id));
    return Array.from(this.registry.types.values())
      .filter(({ command, channel }) => command && (channel === undefined || channels.has(channel)))
      .map((type) => ({ command: usage(type), label: type.label }));
  }

  /** What a player may read now of what was written, oldest first, everywhere or on one channel. */
  history(participant: Player, channelId?: string): ChatEnvelope[] {
    const reader = describeParty(this.#adapters, { kind: 'participant', reference: participant });
    return this.#history.readableBy(
      partyKey(reader),
      this.now(),
      (id) => (channelId === undefined || channelId === id ? this.registry.channel(id) : undefined),
      (channel, sender) => this.#allowed(channel, sender, reader),
    );
  }

  /** What a character of the game was told lately. */
  inbox(npc: Body): ChatEnvelope[] {
    return this.#inboxes.read(npc, this.now());
  }

  /** Forgets what was said: the round is over. */
  reset(): void {
    this.#history = new ChatHistory();
    this.#inboxes = new NpcInboxes();
    this.#logs = new SenderLogs();
  }
}

/** The chat of a game, with the channels, messages and commands that every game has. */
export const createChatHost = <Body extends ChatBody, Player extends ChatPlayer<Body>>(
  adapters?: ChatAdapters<Body, Player>,
): ChatService<Body, Player> => new ChatService(adapters);
