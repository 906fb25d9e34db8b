import type { ChatEnvelope } from './chatEnvelope.ts';
import type { ChatParty } from './chatParty.ts';

export type SendResult = Refusal | Accepted;

export interface Refusal {
  readonly ok: false;
  /** Error message for the sender. */
  readonly error: string;
  readonly message?: undefined;
}

export interface Accepted {
  readonly ok: true;
  readonly message: ChatEnvelope;
  /** Number of recipients. */
  readonly recipients: number;
  /** Whether the type's handler completed without throwing; absent if the type has no handler. */
  handled?: boolean;
  /** Declared here, too, so that scripts can read it: without `strict`, an editor can't tell the results apart by `ok`. */
  readonly error?: undefined;
}

/** A handler's reply. */
export interface ChatReply {
  readonly text?: unknown;
  readonly type?: unknown;
  readonly args?: unknown;
  /** Display name of the reply's sender. */
  readonly name?: unknown;
}

/** Outcome of proposing a task to an NPC. */
export interface TaskStatus {
  readonly status: string;
  readonly reason?: string;
}

/** Passed to a message type's handler after the message has been delivered. */
export interface ChatHandlerEvent {
  readonly message: ChatEnvelope;
  readonly sender: ChatParty;
  /** The NPCs that received it. */
  readonly npcs: readonly object[];
  /** How many players received it. */
  readonly participants: number;
  expired(): boolean;
  /** Replies to the message's recipients and its sender. */
  reply(reply: string | ChatReply): SendResult;
  /** Proposes a task to an NPC that received the message; the NPC may reject it. */
  proposeTask(npc: unknown, task: unknown): TaskStatus;
  /** The live sender object; host only. */
  readonly senderRef: unknown;
}

export type ChatHandler = (event: ChatHandlerEvent) => unknown;
