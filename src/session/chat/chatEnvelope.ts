import type { ChatParty, Place } from './chatParty.ts';

/** Something in the world, as a message names it; null when it has no name of its own. */
export interface EntityReference {
  readonly entity: number | string | null;
}

export type MessageTarget = Place | EntityReference | null;
export type MessageArgument = string | number | boolean | MessageTarget;

/** One message as everybody gets it who may read it: plain data, and the same record for all. */
export interface ChatEnvelope {
  readonly id: string;
  readonly channel: string;
  readonly type: string;
  readonly sender: Pick<ChatParty, 'kind' | 'id' | 'name'>;
  /** Seconds, by the host's clock. */
  readonly at: number;
  readonly text: string;
  readonly args?: Readonly<Record<string, MessageArgument>>;
  readonly target?: MessageTarget;
  readonly expiresAt?: number;
  /** The id of the message that this one answers. */
  readonly replyTo?: string;
  /** How many messages it answers, one behind the other. */
  readonly depth: number;
}

export const hasExpired = ({ expiresAt }: ChatEnvelope, now: number): boolean =>
  expiresAt !== undefined && expiresAt <= now;
