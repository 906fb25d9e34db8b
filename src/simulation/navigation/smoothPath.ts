import type { NavGrid } from './navGrid.ts';

export interface Waypoint {
  x: number;
  y: number;
  z: number;
}

/** Maximum number of path points that one segment may skip. */
const MAX_SEGMENT_POINTS = 64;
const STRIDE = 4;

/**
 * Path smoothing by string pulling: drops the points that a straight walk can skip. The first point, the start, is not
 * returned. Yields after each walk test.
 */
export function* smoothPath(nav: NavGrid, points: readonly Waypoint[]): Generator<void, Waypoint[]> {
  const isClear = (a: number, b: number): boolean => {
    const from = points[a];
    const to = points[b];
    return !!from && !!to && nav.clear(from.x, from.z, to.x, to.z, from.y, to.y);
  };
  const last = points.length - 1;
  const waypoints: Waypoint[] = [];
  for (let at = 0; at < last; ) {
    let reached = at + 1;
    while (reached + STRIDE <= Math.min(last, at + MAX_SEGMENT_POINTS) && isClear(at, reached + STRIDE)) {
      reached += STRIDE;
      yield;
    }
    let next = Math.min(last, reached + STRIDE - 1);
    while (next > reached && !isClear(at, next)) {
      next--;
      yield;
    }
    const waypoint = points[next];
    if (waypoint) waypoints.push({ x: waypoint.x, y: waypoint.y, z: waypoint.z });
    at = next;
  }
  return waypoints;
}
