// The shortest horizontal move that satisfies several walls at once.
import { clamp } from '#core/math.ts';

/** A move gets clear of the wall if its part along the unit vector (x, z) is at least `depth` metres, with the skin. */
export interface WallLimit {
  x: number;
  z: number;
  depth: number;
}

/** Below this sine of the angle between two walls they count as parallel. */
const PARALLEL = 1e-6;
/** Rounding tolerance in metres. */
const EPSILON = 1e-9;
/** Extra separation from a wall, in metres. */
export const SKIN_WIDTH = 0.001;
/** Metres of it that may be missing, so that the edges of a flat wall's other triangles don't push sideways. */
const SKIN_TOLERANCE = 0.0008;

/** Writes the shortest move that gets clear of all walls but for `slack` metres. Returns false if it exceeds `range`. */
export function shortestExit(
  walls: readonly WallLimit[],
  slack: number,
  range: number,
  move: { x: number; z: number },
): boolean {
  move.x = 0;
  move.z = 0;
  for (const [n, wall] of walls.entries()) {
    const depth = wall.depth - slack;
    if (move.x * wall.x + move.z * wall.z >= depth - SKIN_TOLERANCE) continue;
    // The move must end on this wall's limit: find the part of that line which satisfies the walls before it.
    let from = -Infinity;
    let to = Infinity;
    for (let m = 0; m < n; m++) {
      const other = walls[m] as WallLimit;
      const sine = other.z * wall.x - other.x * wall.z;
      const missing = other.depth - slack - depth * (other.x * wall.x + other.z * wall.z);
      if (sine > PARALLEL) from = Math.max(from, missing / sine);
      else if (sine < -PARALLEL) to = Math.min(to, missing / sine);
      else if (missing > EPSILON) return false;
    }
    if (from > to) return false;
    const along = clamp(0, from, to);
    move.x = wall.x * depth - wall.z * along;
    move.z = wall.z * depth + wall.x * along;
  }
  return Math.hypot(move.x, move.z) <= range;
}
