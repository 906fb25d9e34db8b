import { EntityReader } from './entityReader.ts';
import type { EntityView } from './entityView.ts';
import { type InterestOptions, isNear } from './interest.ts';
import type { StateSnapshot } from './packets.ts';
import type { ReplicatedWorld, TrackedEntity } from './replicatedWorld.ts';
import type { Viewer } from './stateType.ts';

/** Read cache shared by all snapshots of one tick. */
export interface SnapshotFrame {
  readonly tick: number;
  readonly round: number;
  /** One per entity, sorted by network id. Refreshed if entities are added or removed during the tick. */
  readers: readonly EntityReader[];
  /** The record revision that the readers were built for. */
  revision: number;
}

export interface SnapshotOptions {
  /** Ignored if it is from another tick or round. */
  readonly frame?: SnapshotFrame;
  /** Culls distant entities. */
  readonly interest?: InterestOptions;
}

/** A snapshot as entity views, before conversion to entities or deltas. */
export interface SnapshotViews extends Omit<StateSnapshot, 'entities'> {
  readonly views: readonly EntityView[];
}

/** Readers for all tracked entities, reusing those in `previous`. */
export function createReaders(
  tracked: Iterable<TrackedEntity>,
  world: ReplicatedWorld,
  previous: readonly EntityReader[] = [],
): EntityReader[] {
  if (previous.length === 0) return Array.from(tracked, (one) => new EntityReader(one, world));
  const known = new Map(previous.map((reader) => [reader.tracked, reader]));
  return Array.from(tracked, (one) => known.get(one) ?? new EntityReader(one, world));
}

/** The views of all entities visible and relevant to the viewer, sorted by id. */
export function collectViews(
  readers: readonly EntityReader[],
  viewer: Viewer | undefined,
  interest: InterestOptions | undefined,
): EntityView[] {
  // Growing arrays would leave several times as much garbage.
  const views = new Array<EntityView>(readers.length);
  let count = 0;
  for (const reader of readers) {
    const view = reader.common ?? reader.viewFor(viewer);
    if (view && (!interest || isNear(interest, view) || reader.always || reader.belongsTo(viewer))) {
      views[count++] = view;
    }
  }
  views.length = count;
  return views;
}
