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
  /** What was read of each entity, by its network id. */
  readonly values: Map<number, Reading>;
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

/** All that the viewer sees, by rising id. */
export function seeAll(
  tracked: Iterable<TrackedEntity>,
  world: ReplicatedWorld,
  { values }: SnapshotFrame,
  viewer: Viewer | undefined,
  interest: InterestOptions | undefined,
): Sight[] {
  const sights: Sight[] = [];
  for (const one of tracked) {
    let reading = values.get(one.id);
    if (!reading) {
      reading = new Reading(one, world);
      values.set(one.id, reading);
    }
    const sight = reading.see(viewer);
    if (sight && (!interest || isNear(interest, sight) || reading.always || reading.belongsTo(viewer))) {
      sights.push(sight);
    }
  }
  return sights;
}
