import type { ChatEnvelope } from './chatEnvelope.ts';
import type { ChatParty } from './chatParty.ts';

/** What became of a message. */
export type SendResult = Refusal | Accepted;

export interface Refusal {
  readonly ok: false;
  /** One sentence for the sender. */
  readonly error: string;
}

export interface Accepted {
  readonly ok: true;
  readonly message: ChatEnvelope;
  /** How many received it. */
  readonly recipients: number;
  /** Whether the handler of its type ran to its end; missing without one. */
  handled?: boolean;
}

/** What a handler answers. */
export interface ChatReply {
  readonly text?: unknown;
  readonly type?: unknown;
  readonly args?: unknown;
  /** Whom the reply is from, as players see it. */
  readonly name?: unknown;
}

/** What became of a task that an NPC was offered. */
export interface TaskStatus {
  readonly status: string;
  readonly reason?: string;
}

/** A message that has reached its readers, for whoever acts on it. */
export interface ChatHandlerEvent {
  readonly message: ChatEnvelope;
  readonly sender: ChatParty;
  /** The NPCs that received it. */
  readonly npcs: readonly object[];
  /** How many players received it. */
  readonly participants: number;
  expired(): boolean;
  /** Answers those whom the message reached, and its sender. */
  reply(reply: string | ChatReply): SendResult;
  /** Offers a task to an NPC that received the message. The NPC decides. */
  proposeTask(npc: unknown, task: unknown): TaskStatus;
  /** The sender itself, for the host alone. */
  readonly senderRef: unknown;
}

export type ChatHandler = (event: ChatHandlerEvent) => unknown;
