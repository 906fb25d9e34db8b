import type { NavGrid } from './navGrid.ts';

export interface Waypoint {
  x: number;
  y: number;
  z: number;
}

/** No leg passes over more points than this. */
const LONGEST_LEG = 64;
const STRIDE = 4;

/**
 * Leaves out the points between which one can walk straight. The first point, where the walker stands, is no
 * waypoint. It pauses after each walk that it tries.
 */
export function* straightenRoute(nav: NavGrid, points: readonly Waypoint[]): Generator<void, Waypoint[]> {
  const isClear = (a: number, b: number): boolean => {
    const from = points[a];
    const to = points[b];
    return !!from && !!to && nav.clear(from.x, from.z, to.x, to.z, from.y, to.y);
  };
  const last = points.length - 1;
  const waypoints: Waypoint[] = [];
  for (let at = 0; at < last; ) {
    let reached = at + 1;
    while (reached + STRIDE <= Math.min(last, at + LONGEST_LEG) && isClear(at, reached + STRIDE)) {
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
