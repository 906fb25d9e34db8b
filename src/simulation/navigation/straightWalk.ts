import { type NavNodes, ROUNDING } from './navNodes.ts';
import type { Surroundings, WalkingBody } from './surroundings.ts';

/** Samples along a walk lie at most this part of a cell apart. */
const SAMPLE = 0.25;
/** What stands around is gathered for so many metres of the way at once. */
const STRETCH = 8;
/** Metres by which two neighbouring nodes may differ beyond the steepest slope. */
const UNEVEN = 0.05;

/** How steep the way may be, as metres of height a metre. */
export interface Walker extends WalkingBody {
  readonly maxSlope: number;
}

/**
 * Walks the straight way from a to b, up stairs and slopes, starting at the height `ay`. Answers the height at
 * which it arrives; nothing when it meets a wall, a cliff or another floor. Finds walls that are thinner than a
 * cell, which the nodes alone would miss.
 */
export function walkStraight(
  nodes: NavNodes,
  near: Surroundings,
  { maxStep, maxSlope }: Walker,
  ax: number,
  az: number,
  bx: number,
  bz: number,
  ay: number,
): number | undefined {
  const length = Math.hypot(bx - ax, bz - az);
  // A length that is no number leads nowhere either.
  const samples = Math.ceil(length / (nodes.cell * SAMPLE)) || 1;
  const stretch = length > 0 ? STRETCH / length : 1;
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
    // The start is looked up where the walker says it stands.
    const next = nodes.passableNode(cell, s === 0 ? ay : height, maxStep);
    if (next < 0 || Math.abs(height - y) > maxStep + ROUNDING || !near.bodyFits(x, z, height))
      return undefined;
    if (next !== node && node >= 0 && isTooSteep(nodes, node, next, maxSlope)) return undefined;
    node = next;
    y = height;
  }
  return y;
}

/** Whether the ground rises too steeply from one node to another beside it. */
export function isTooSteep(nodes: NavNodes, from: number, to: number, maxSlope: number): boolean {
  const rise = Math.abs((nodes.ground[to] ?? 0) - (nodes.ground[from] ?? 0)) - UNEVEN;
  if (rise <= 0) return false;
  const dx = nodes.cx(to) - nodes.cx(from);
  const dz = nodes.cz(to) - nodes.cz(from);
  return rise > Math.sqrt(dx * dx + dz * dz) * maxSlope;
}
