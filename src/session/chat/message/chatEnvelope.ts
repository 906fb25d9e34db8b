import type { Vector3Like } from '#core/vector.ts';
import type { ChatParty } from './chatParty.ts';

/** Serializable reference to an entity; null if the entity has no valid id. */
interface EntityReference {
  readonly entity: number | string | null;
}

export type MessageTarget = Vector3Like | EntityReference | null;
export type MessageArgument = string | number | boolean | MessageTarget;

/** A message as delivered: plain data, the same object for all recipients. */
export interface ChatEnvelope {
  readonly id: string;
  readonly channel: string;
  readonly type: string;
  readonly sender: Pick<ChatParty, 'kind' | 'id' | 'name'>;
  /** Host time in seconds. */
  readonly at: number;
  readonly text: string;
  readonly args?: Readonly<Record<string, MessageArgument>>;
  readonly target?: MessageTarget;
  readonly expiresAt?: number;
  /** The id of the message that this one replies to. */
  readonly replyTo?: string;
  /** Depth in the reply chain; 0 if this is not a reply. */
  readonly depth: number;
}

export const hasExpired = ({ expiresAt }: ChatEnvelope, now: number): boolean =>
  expiresAt !== undefined && expiresAt <= now;
