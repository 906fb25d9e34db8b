import { assert } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';
import type { V, Vector3Like } from '#core/vector.ts';

/** Where an enemy's eyes were, or where a sound came from, at a world time. */
export interface Sighting {
  readonly point: V;
  at: number;
  readonly heard?: boolean;
}

/** Shared by NPCs that patrol together and pass sightings to each other. */
export interface Squad {
  goal?: Vector3Like | undefined;
  /** Seconds for which the goal has been pursued. */
  since: number;
  /** The number of NPCs that share it. */
  members?: number;
  sighting?: Sighting | undefined;
}

/** Makes a package's own object, which may be empty, a squad. */
export function asSquad(record: Partial<Squad>): Squad {
  assert(isRecord(record), 'Squad must be an object');
  return Object.assign(record, { since: record.since ?? 0 });
}
