import { V } from '#core/vector.ts';
import type { LocalColliders, WalkingBody } from './localColliders.ts';

/** The step length, which is also the arrival radius. */
const STEP_METRES = 0.12;
/** Maximum path length, as a multiple of the straight distance. */
const MAX_DETOUR_FACTOR = 2.5;

const p = new V();

/** Whether a body steering from a toward b arrives when it slides along walls. */
export function squeezesThrough(
  near: LocalColliders,
  { maxStep }: WalkingBody,
  ax: number,
  az: number,
  bx: number,
  bz: number,
  ay: number,
): boolean {
  p.set(ax, ay, az);
  const steps = Math.ceil((Math.sqrt((bx - ax) ** 2 + (bz - az) ** 2) * MAX_DETOUR_FACTOR) / STEP_METRES) + 1;
  for (let step = 0; step < steps; step++) {
    // `Math.hypot` allocates, and this runs for every edge.
    const left = Math.sqrt((bx - p.x) ** 2 + (bz - p.z) ** 2);
    if (left < STEP_METRES) return true;
    p.x += ((bx - p.x) / left) * STEP_METRES;
    p.z += ((bz - p.z) / left) * STEP_METRES;
    near.pushOut(p);
    if (!near.covers(p.x, p.z)) return false;
    const y = near.surfaceHeight(p.x, p.z, p.y);
    if (Math.abs(y - p.y) > maxStep || !near.bodyFits(p.x, p.z, y)) return false;
    p.y = y;
  }
  return false;
}
