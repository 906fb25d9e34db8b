// Snapshot and packet formats. These objects are shared between recipients: treat them as immutable.
import type { PlainValue } from '#core/plainData.ts';

export type StateFields = Readonly<Record<string, PlainValue>>;

/** The fields of an entity that are visible to a recipient. */
export interface SnapshotEntity {
  /** Network id. */
  readonly id: number;
  readonly type: string;
  readonly fields: StateFields;
}

/** The world state that is visible to a recipient. */
export interface StateSnapshot {
  readonly version: 1;
  /** Incremented every round. */
  readonly round: number;
  /** Incremented for every snapshot of the world, across all recipients. */
  readonly sequence: number;
  readonly tick: number;
  /** Simulation time in seconds. */
  readonly time: number;
  /** Sorted by id. */
  readonly entities: readonly SnapshotEntity[];
}

/** The changes for one recipient since its previous packet (delta compression). */
export interface SnapshotPacket<Upsert = SnapshotEntity> extends Omit<StateSnapshot, 'entities'> {
  /** Sequence number of the baseline packet; null in a full packet, which replaces all earlier state. */
  readonly base: number | null;
  readonly full: boolean;
  /** New or changed entities, sorted by id. */
  readonly upserts: readonly Upsert[];
  /** Ids of the entities that were removed or are no longer visible. */
  readonly removed: readonly number[];
}

/** Wire format of an upsert: `f` holds only the changed fields. */
export interface EntityDelta {
  readonly id: number;
  readonly type: string;
  readonly f: StateFields;
  /** Fields that are no longer visible to the recipient. */
  readonly x?: readonly string[];
  /** `f` is the complete entity. */
  readonly all?: 1;
}

export type WirePacket = SnapshotPacket<EntityDelta>;
