import type { InterestOptions } from './interest.ts';
import type { StateSnapshot } from './packets.ts';
import type { TrackedEntity } from './trackedEntity.ts';

/** The world as read once for all snapshots of a tick. */
export interface SnapshotFrame {
  /** Increases from frame to frame. */
  readonly number: number;
  readonly tick: number;
  readonly round: number;
  /** Sorted by network id. Another list takes its place when entities are added or removed, also during the tick. */
  entities: readonly TrackedEntity[];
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
