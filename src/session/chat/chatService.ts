import { allowed, canSend } from './channelAccess.ts';
import type { ChatAdapters, ChatBody, ChatFailure, ChatPlayer } from './chatAdapters.ts';
import { ChatHistory } from './chatHistory.ts';
import { CHAT_LIMITS } from './chatLimits.ts';
import { ChatRateLimiter } from './chatRateLimiter.ts';
import { type ChatSender, describeParty, type SystemIdentity } from './describeParty.ts';
import { type Delivery, handlerEvent } from './handlerEvent.ts';
import { assertInput, ChatInputError, parseArgs, usage } from './input/argumentValues.ts';
import { parseChatInput } from './input/typedLine.ts';
import type { ChatEnvelope } from './message/chatEnvelope.ts';
import type { Accepted, Refusal, SendResult } from './message/chatHandler.ts';
import { type ChatParty, partyKey } from './message/chatParty.ts';
import { draftMessage, type MessageContent, type SendOptions } from './messageDraft.ts';
import { NpcInboxes } from './npcInboxes.ts';
import { type Recipients, recipientsOf } from './recipients.ts';
import type { ChatChannel } from './registry/chatChannel.ts';
import { ChatRegistry } from './registry/chatRegistry.ts';
import type { ChatMessageType } from './registry/messageType.ts';
import { writeEnvelope } from './writeEnvelope.ts';

/** A player's raw chat input and its destination. */
interface TypedMessage extends Pick<MessageContent, 'channel' | 'text' | 'target'> {
  readonly request?: unknown;
}

export interface CommandHelp {
  /** Usage string. */
  readonly command: string;
  readonly label: string;
}

export type ChatResult = SendResult | { readonly ok: true; readonly help: readonly CommandHelp[] };

const REQUEST_ID = /^[\w-]{1,64}$/;
/** Long enough for a command with the maximum number of arguments. */
const MAX_LINE_LENGTH = 4000;

const refusal = (error: string): Refusal => ({ ok: false, error });

/**
 * Routes all chat messages of a game, from players, NPCs, packages and modes: checks send permission and rate limits,
 * computes the recipients, delivers, and runs the message type's handler once.
 */
export class ChatService<
  Body extends ChatBody = ChatBody,
  Player extends ChatPlayer<Body> = ChatPlayer<Body>,
> {
  readonly registry: ChatRegistry;
  readonly #adapters: ChatAdapters<Body, Player>;
  /** Message id counter. Not reset between rounds, so that ids stay unique. */
  #sent = 0;
  #history = new ChatHistory();
  #inboxes = new NpcInboxes();
  #rateLimiter = new ChatRateLimiter();

  constructor(adapters: ChatAdapters<Body, Player> = {}, registry = new ChatRegistry()) {
    this.#adapters = adapters;
    this.registry = registry;
  }

  /** Current time in seconds. */
  now(): number {
    return this.#adapters.now?.() ?? performance.now() / 1000;
  }

  /** Sends a player's typed text or slash command. "/help" returns the available commands. */
  sendFromParticipant(participant: Player, { channel, text, request, target }: TypedMessage): ChatResult {
    if (!this.#adapters.participants?.().includes(participant)) return refusal('Unknown participant');
    const from = { kind: 'participant', reference: participant } as const;
    const input = parseChatInput(typeof text === 'string' ? text.trim().slice(0, MAX_LINE_LENGTH) : '');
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
      if (failure instanceof ChatInputError) return refusal(failure.message);
      throw failure;
    }
  }

  #send(options: SendOptions & { readonly from: ChatSender<Body, Player> }): SendResult {
    const { from, replyTo, depth = 0, restrictTo } = options;
    assertInput(from.kind === 'system' || Boolean(from.reference), 'Unknown sender');
    const sender = describeParty(this.#adapters, from);
    const key = partyKey(sender);
    const request = options.request ?? undefined;
    if (request !== undefined) {
      assertInput(typeof request === 'string' && REQUEST_ID.test(request), 'Invalid request ID');
      const before = this.#rateLimiter.result(key, request);
      if (before) return before;
    }

    const draft = draftMessage(this.registry, this.#adapters, sender, options);
    const { channel, type } = draft;
    const isValidDepth = Number.isInteger(depth) && depth >= 0 && depth <= CHAT_LIMITS.replyDepth;
    assertInput(isValidDepth, 'Reply chain is too deep');
    const now = this.now();
    const wait = this.#rateLimiter.tryAccept(key, channel, type, now);
    if (wait !== undefined) throw new ChatInputError(wait);

    const message = writeEnvelope(`m${++this.#sent}`, now, sender, draft, { replyTo, depth });
    const recipients = recipientsOf(
      this.#adapters,
      sender,
      (reader) => this.#allowed(channel, sender, reader),
      restrictTo && new Set(restrictTo),
    );
    const result: Accepted = { ok: true, message, recipients: recipients.keys.size };
    if (request !== undefined) this.#rateLimiter.remember(key, request, result);
    const isPrivate = restrictTo !== undefined;
    this.#history.add(channel, { message, sender, readers: recipients.keys, isPrivate });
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

  /** A failed delivery doesn't affect the other recipients. */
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

  /** Returns whether the handler completed without throwing. */
  #handle({ label, handler = '' }: ChatMessageType, delivery: Delivery<Body>): boolean {
    const entry = this.registry.handler(handler);
    if (!entry) return false;
    const event = handlerEvent(this, this.#adapters, delivery, { id: entry.owner, name: label });
    return this.#attempt({ handler, message: delivery.message.id }, () => entry.handler(event));
  }

  #attempt(where: ChatFailure, callback: () => unknown): boolean {
    try {
      const outcome = callback();
      // An async handler may reject later; report that instead of leaving an unhandled rejection.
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

  /** The channels that a player may currently write on. */
  channelsFor(participant: Player): Pick<ChatChannel, 'id' | 'label'>[] {
    const writer = describeParty(this.#adapters, { kind: 'participant', reference: participant });
    return Array.from(this.registry.channels.values())
      .filter((channel) => canSend(this.registry, channel, writer))
      .map(({ id, label }) => ({ id, label }));
  }

  /** The slash commands currently available to a player. */
  help(participant: Player): CommandHelp[] {
    const channels = new Set(this.channelsFor(participant).map(({ id }) => id));
    return Array.from(this.registry.types.values())
      .filter(({ command, channel }) => command && (channel === undefined || channels.has(channel)))
      .map((type) => ({ command: usage(type), label: type.label }));
  }

  /** The history visible to a player, oldest first, for one channel or all. */
  history(participant: Player, channelId?: string): ChatEnvelope[] {
    const reader = describeParty(this.#adapters, { kind: 'participant', reference: participant });
    return this.#history.readableBy(
      partyKey(reader),
      this.now(),
      (id) => (channelId === undefined || channelId === id ? this.registry.channel(id) : undefined),
      (channel, sender) => this.#allowed(channel, sender, reader),
    );
  }

  /** An NPC's recent unexpired messages. */
  inbox(npc: Body): ChatEnvelope[] {
    return this.#inboxes.read(npc, this.now());
  }

  /** Clears history, inboxes and rate limits at the end of a round. */
  reset(): void {
    this.#history = new ChatHistory();
    this.#inboxes = new NpcInboxes();
    this.#rateLimiter = new ChatRateLimiter();
  }
}

/** Creates a game's chat service with the built-in channels and message types. */
export const createChatHost = <Body extends ChatBody, Player extends ChatPlayer<Body>>(
  adapters?: ChatAdapters<Body, Player>,
): ChatService<Body, Player> => new ChatService(adapters);
