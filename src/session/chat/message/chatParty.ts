import type { Vector3Like } from '#core/vector.ts';

/** Snapshot of a sender or recipient, as seen by audience rules. */
export interface ChatParty {
  readonly kind: 'participant' | 'npc' | 'system';
  readonly id: number | string;
  readonly name: string;
  readonly alive: boolean;
  readonly team: unknown;
  /** Undefined without a character. */
  readonly position: Vector3Like | undefined;
}

/** Stable identity of a party, independent of its current state. */
export const partyKey = ({ kind, id }: Pick<ChatParty, 'kind' | 'id'>): string => `${kind}:${id}`;
