// Short moves off the route. The grid knows nothing of vehicles, props and other walkers, so a new route alone would
// lead into them again.
import { flatDistance } from '#core/math.ts';
import type { NavGrid } from '../../navigation/navGrid.ts';
import type { Waypoint } from '../../navigation/smoothPath.ts';

const METRES = 2;
const SECONDS = 0.7;

/** It ends at the point, or when the seconds have run out. */
export interface Sidestep {
  readonly point: Waypoint;
  seconds: number;
}

/** A step across the way to `next`, in the open longer with every attempt. Undefined if neither side is clear. */
export function stepAround(
  nav: NavGrid,
  from: Waypoint,
  next: Waypoint,
  attempt: number,
  random: () => number,
): Sidestep | undefined {
  const { x, y, z } = from;
  const scale = (random() < 0.5 ? METRES : -METRES) / (flatDistance(next, from) || 1);
  // Another walker may have pushed it close to a wall, where the grid has no node.
  const isOnGrid = nav.walkable(x, z, y);
  const point = (isOnGrid ? [attempt, -attempt] : [1, -1, 0.5, -0.5])
    .map((factor) => factor * scale)
    .map((side) => ({ x: x + (next.z - z) * side, y, z: z - (next.x - x) * side }))
    .find((to) => (isOnGrid ? nav.clear(x, z, to.x, to.z, y) : nav.squeezes(from, to)));
  return point && { point, seconds: SECONDS * attempt };
}

/** A step out of the swing of a door. */
export function stepBackFrom(doorway: Pick<Waypoint, 'x' | 'z'>, from: Waypoint): Sidestep {
  const { x, y, z } = from;
  const scale = METRES / (flatDistance(doorway, from) || 1);
  return { point: { x: x + (x - doorway.x) * scale, y, z: z + (z - doorway.z) * scale }, seconds: SECONDS };
}
