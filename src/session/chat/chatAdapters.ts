import type { ChatEnvelope } from './chatEnvelope.ts';
import type { TaskStatus } from './chatHandler.ts';
import type { Place } from './chatParty.ts';

/** What the chat knows of a body: a player's, or that of a character of the game. */
export interface ChatBody {
  /** What players on other machines know it by. */
  readonly netId?: number;
  readonly id?: number | string;
  readonly name?: unknown;
  readonly alive: boolean;
  readonly team?: unknown;
}

export interface ChatPlayer<Body extends ChatBody = ChatBody> {
  readonly id: number | string;
  readonly name?: unknown;
  readonly character?: Body | undefined;
  /** What the mode has noted for them; the side of their body goes first. */
  readonly team?: unknown;
}

/** What failed, and of which message: a delivery, a handler or a rule. */
export interface ChatFailure {
  readonly deliver?: string;
  readonly npc?: string;
  readonly handler?: string;
  readonly message?: string;
  readonly audience?: string;
}

/** Whatever the chat asks of the game that it belongs to. Without one of these, that part of it is missing. */
export interface ChatAdapters<
  Body extends ChatBody = ChatBody,
  Player extends ChatPlayer<Body> = ChatPlayer<Body>,
> {
  participants?(): readonly Player[];
  /** Their body, where it isn't simply their `character`. */
  actorOf?(participant: Player): Body | undefined;
  /** Where a body is in the world. */
  positionOf?(body: Body): Place | undefined;
  /** The characters of the game that can read. */
  npcs?(): readonly Body[];
  /** Shows a message to one player. */
  deliver?(participant: Player, message: ChatEnvelope): void;
  /** Tells one character of the game. */
  npcMessage?(npc: Body, message: ChatEnvelope): void;
  proposeTask?(npc: Body, task: unknown, message: ChatEnvelope): TaskStatus | undefined;
  /** The entity that an id names. */
  resolveEntity?(id: unknown): unknown;
  /** Whether messages may name the entity. Without an answer anything goes. */
  validEntity?(entity: unknown): boolean;
  /** The same for a place. */
  validPosition?(position: Place): boolean;
  /** Seconds. */
  now?(): number;
  /** Tells the developers. Whatever failed cost only itself. */
  onHandlerError?(failure: unknown, where: ChatFailure): void;
}
