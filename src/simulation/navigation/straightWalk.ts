import type { LocalColliders, WalkingBody } from './localColliders.ts';
import { HEIGHT_EPSILON, type NavNodes } from './navNodes.ts';

/** A quarter cell; on coarse grids less, so that the body doesn't skip over a wall between two samples. */
const sampleSpacing = (cell: number): number => Math.min(cell / 4, Math.max(1, cell / 64));
/** Nearby colliders are gathered for this length of the segment at once. */
const GATHER_METRES = 8;
/** Height difference tolerated between neighbouring nodes beyond the maximum slope. */
const SLOPE_TOLERANCE_METRES = 0.05;

/** How far a walker may stray from a segment. */
export const STEERING_ERROR_METRES = 0.3;

/** A body with a slope limit (rise over run). */
export interface Walker extends WalkingBody {
  readonly maxSlope: number;
  /**
   * Extra rise in metres allowed between nodes on a structure. Cell centres sample a staircase unevenly, so that two of
   * them may be one riser farther apart than its slope suggests.
   */
  readonly riserTolerance: number;
}

/**
 * Sweeps the body along the segment from a to b, up stairs and slopes, starting at the height `ay`. Returns the arrival
 * height; undefined if it hits a wall, a cliff or another floor. Detects walls thinner than a cell, which the nodes
 * alone would miss.
 */
export function walkStraight(
  nodes: NavNodes,
  near: LocalColliders,
  walker: Walker,
  ax: number,
  az: number,
  bx: number,
  bz: number,
  ay: number,
): number | undefined {
  const { maxStep } = walker;
  // `Math.hypot` allocates, and this runs for every edge.
  const length = Math.sqrt((bx - ax) ** 2 + (bz - az) ** 2);
  // A zero or NaN length is still sampled; NaN then fails the cell lookup.
  const samples = Math.ceil(length / sampleSpacing(nodes.cell)) || 1;
  const stretch = length > 0 ? GATHER_METRES / length : 1;
  let y = ay;
  let node = -1;
  for (let s = 0; s <= samples; s++) {
    const part = s / samples;
    const x = ax + (bx - ax) * part;
    const z = az + (bz - az) * part;
    if (!near.covers(x, z)) {
      const end = Math.min(1, part + stretch);
      const endX = ax + (bx - ax) * end;
      const endZ = az + (bz - az) * end;
      near.gather(Math.min(x, endX), Math.min(z, endZ), Math.max(x, endX), Math.max(z, endZ));
    }
    const cell = nodes.index(x, z);
    if (cell < 0) return undefined;
    const height = near.surfaceHeight(x, z, y);
    // The start node is looked up at the caller's height.
    const next = nodes.passableNode(cell, s === 0 ? ay : height, maxStep);
    if (next < 0 || Math.abs(height - y) > maxStep + HEIGHT_EPSILON || !near.bodyFits(x, z, height))
      return undefined;
    if (next !== node && node >= 0 && isTooSteep(nodes, node, next, walker)) return undefined;
    node = next;
    y = height;
  }
  return y;
}

/** Whether the slope between two neighbouring nodes exceeds the limit. */
export function isTooSteep(
  nodes: NavNodes,
  from: number,
  to: number,
  { maxSlope, riserTolerance }: Walker,
): boolean {
  const isOnStructure = Math.max(from, to) >= nodes.w * nodes.h;
  const tolerance = SLOPE_TOLERANCE_METRES + (isOnStructure ? riserTolerance : 0);
  const rise = Math.abs((nodes.ground[to] ?? 0) - (nodes.ground[from] ?? 0)) - tolerance;
  if (rise <= 0) return false;
  const dx = nodes.cx(to) - nodes.cx(from);
  const dz = nodes.cz(to) - nodes.cz(from);
  return rise > Math.sqrt(dx * dx + dz * dz) * maxSlope;
}
