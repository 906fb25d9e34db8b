import type { InterestOptions } from './interest.ts';
import type { StateSnapshot } from './packets.ts';
import type { TrackedEntity } from './trackedEntity.ts';

/** The world as read once for all snapshots of a tick. */
export interface SnapshotFrame {
  /** Increases from frame to frame. */
  readonly number: number;
  readonly tick: number;
  readonly round: number;
  /** Sorted by network id. Refreshed if entities are added or removed during the tick. */
  entities: readonly TrackedEntity[];
  /** The record revision that `entities` was built for. */
  revision: number;
}

export interface SnapshotOptions {
  /** Ignored if it is from another tick or round. */
  readonly frame?: SnapshotFrame;
  /** Culls distant entities. */
  readonly interest?: InterestOptions;
}

/** A snapshot that is yet to be made for a viewer. */
export interface PendingSnapshot extends Omit<StateSnapshot, 'entities'> {
  readonly frame: SnapshotFrame;
}
