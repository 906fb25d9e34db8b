// What recipients get. Everything in here is shared among them: read it, never write it.
import type { PlainValue } from '#core/plainData.ts';

export type StateFields = Readonly<Record<string, PlainValue>>;

/** All that a recipient may see of an entity. */
export interface SnapshotEntity {
  /** Its network id. */
  readonly id: number;
  readonly type: string;
  readonly fields: StateFields;
}

/** All that a recipient may see of a world. */
export interface StateSnapshot {
  readonly version: 1;
  /** Rises with every round. */
  readonly round: number;
  /** Rises with every snapshot that the world gives, to whomever. */
  readonly sequence: number;
  readonly tick: number;
  /** Simulated seconds. */
  readonly time: number;
  /** By rising id. */
  readonly entities: readonly SnapshotEntity[];
}

/** What changed for a recipient since the packet before. */
export interface SnapshotPacket<Upsert = SnapshotEntity> extends Omit<StateSnapshot, 'entities'> {
  /** The sequence of the packet before; null in a full packet, which replaces all that came before. */
  readonly base: number | null;
  readonly full: boolean;
  /** What is new or changed, by rising id. */
  readonly upserts: readonly Upsert[];
  /** The ids of what is gone or out of sight. */
  readonly removed: readonly number[];
}

/** An upsert that names only the fields that changed, as the network carries it. */
export interface EntityDelta {
  readonly id: number;
  readonly type: string;
  readonly f: StateFields;
  /** Fields that the recipient may no longer see. */
  readonly x?: readonly string[];
  /** `f` is all there is. */
  readonly all?: 1;
}

export type WirePacket = SnapshotPacket<EntityDelta>;
