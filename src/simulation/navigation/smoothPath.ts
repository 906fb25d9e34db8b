import { flatDistance } from '#core/math.ts';
import type { NavGrid } from './navGrid.ts';
import { STEERING_ERROR_METRES } from './straightWalk.ts';

export interface Waypoint {
  x: number;
  y: number;
  z: number;
}

/** Maximum number of path points that one segment may skip. */
const MAX_SEGMENT_POINTS = 64;
const STRIDE = 4;
/** A segment that changes height by more than this must also be walkable a little to either side. In metres. */
const LEVEL_TOLERANCE = 0.3;
/** A vehicle's segments keep this distance from a drop or deep water: on the edge of a bridge, it would fall off. In metres. */
const EDGE_DISTANCE = 1.5;

/** Whether a walker gets there in a straight line, without grazing the side of a staircase or ramp. */
export function isShortcut(nav: NavGrid, from: Waypoint, to: Waypoint): boolean {
  const scale = STEERING_ERROR_METRES / (flatDistance(to, from) || 1);
  const isClear = (Math.abs(to.y - from.y) > LEVEL_TOLERANCE ? [0, scale, -scale] : [0]).every((side) => {
    const [dx, dz] = [(to.z - from.z) * side, (from.x - to.x) * side];
    return nav.clear(from.x + dx, from.z + dz, to.x + dx, to.z + dz, from.y, to.y);
  });
  return isClear && !(nav.footing && nav.passesEdge(from, to, EDGE_DISTANCE));
}

/**
 * Path smoothing by string pulling: drops the points that a straight walk can skip. The first point, the start, is not
 * returned. Yields after each walk test.
 */
export function* smoothPath(
  nav: NavGrid,
  points: readonly (Waypoint & { k?: number })[],
): Generator<void, Waypoint[]> {
  const isClear = (a: number, b: number): boolean => {
    const from = points[a];
    const to = points[b];
    // The way through a door stays as it is: the leaf will swing into any shortcut.
    for (let n = a + 1; n < b; n++) if (nav.doorways.has(points[n]?.k ?? -1)) return false;
    return !!from && !!to && isShortcut(nav, from, to);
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
