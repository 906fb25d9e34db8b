import type { Vector3Like } from '#core/vector.ts';
import type { ChatEnvelope } from './message/chatEnvelope.ts';
import type { TaskStatus } from './message/chatHandler.ts';

/** The chat's view of a character, whether a player's or an NPC. */
export interface ChatBody {
  /** Network id. */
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
  /** The team assigned by the mode; the character's team takes precedence. */
  readonly team?: unknown;
}

/** Context of an error: the delivery, handler or audience rule that failed, and the message id. */
export interface ChatFailure {
  readonly deliver?: string;
  readonly npc?: string;
  readonly handler?: string;
  readonly message?: string;
  readonly audience?: string;
}

/** The chat's interface to its game. Each adapter is optional; omitting one disables that feature. */
export interface ChatAdapters<
  Body extends ChatBody = ChatBody,
  Player extends ChatPlayer<Body> = ChatPlayer<Body>,
> {
  participants?(): readonly Player[];
  /** The participant's character; defaults to `participant.character`. */
  actorOf?(participant: Player): Body | undefined;
  /** World position of a character. */
  positionOf?(body: Body): Vector3Like | undefined;
  /** The NPCs that can receive messages. */
  npcs?(): readonly Body[];
  /** Delivers a message to one player. */
  deliver?(participant: Player, message: ChatEnvelope): void;
  /** Delivers a message to one NPC. */
  npcMessage?(npc: Body, message: ChatEnvelope): void;
  proposeTask?(npc: Body, task: unknown, message: ChatEnvelope): TaskStatus | undefined;
  /** Looks up an entity by id. */
  resolveEntity?(id: unknown): unknown;
  /** Whether messages may reference the entity. If absent, any entity is valid. */
  validEntity?(entity: unknown): boolean;
  /** Whether messages may reference the position. If absent, any position is valid. */
  validPosition?(position: Vector3Like): boolean;
  /** Current time in seconds. */
  now?(): number;
  /** Reports an error in a callback. The error doesn't affect other recipients or messages. */
  onHandlerError?(failure: unknown, where: ChatFailure): void;
}
