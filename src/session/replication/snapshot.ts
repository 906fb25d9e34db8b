import { type InterestOptions, isNear } from './interest.ts';
import type { StateSnapshot } from './packets.ts';
import { Reading } from './reading.ts';
import type { ReplicatedWorld, TrackedEntity } from './replicatedWorld.ts';
import type { Sight } from './sight.ts';
import type { Viewer } from './stateType.ts';

/** What all snapshots of one tick share, so that nothing is read twice. */
export interface SnapshotFrame {
  readonly tick: number;
  readonly round: number;
  /** What was read of each entity, by rising network id. Whoever came or went since is put right. */
  readings: readonly Reading[];
  /** Rises whenever an entity comes or goes: the readings are of all that there were by then. */
  revision: number;
}

export interface SnapshotOptions {
  /** One of another tick or round is ignored. */
  readonly frame?: SnapshotFrame;
  /** Leaves out what is far away. */
  readonly interest?: InterestOptions;
}

/** A snapshot before it is written out for somebody. */
export interface Look extends Omit<StateSnapshot, 'entities'> {
  readonly sights: readonly Sight[];
}

/** Readings of all that is tracked now. What was read already stays as it is. */
export function readAll(
  tracked: Iterable<TrackedEntity>,
  world: ReplicatedWorld,
  former: readonly Reading[] = [],
): Reading[] {
  const known = new Map(former.map((reading) => [reading.tracked, reading]));
  return Array.from(tracked, (one) => known.get(one) ?? new Reading(one, world));
}

/** All that the viewer sees, by rising id. */
export function seeAll(
  readings: readonly Reading[],
  viewer: Viewer | undefined,
  interest: InterestOptions | undefined,
): Sight[] {
  const sights: Sight[] = [];
  for (const reading of readings) {
    const sight = reading.see(viewer);
    if (sight && (!interest || isNear(interest, sight) || reading.always || reading.belongsTo(viewer))) {
      sights.push(sight);
    }
  }
  return sights;
}
