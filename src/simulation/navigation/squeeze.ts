import { V } from '#core/vector.ts';
import type { Surroundings, WalkingBody } from './surroundings.ts';

/** Metres of one pace, and how near one has to come. */
const PACE = 0.12;
/** A way around corners may be so many times as long as the straight one. */
const LONGEST = 2.5;

const p = new V();

/** Whether somebody who heads for b from a gets there, pushed aside by the walls that they brush. */
export function squeezesThrough(
  near: Surroundings,
  { maxStep }: WalkingBody,
  ax: number,
  az: number,
  bx: number,
  bz: number,
  ay: number,
): boolean {
  p.set(ax, ay, az);
  const paces = Math.ceil((Math.hypot(bx - ax, bz - az) * LONGEST) / PACE) + 1;
  for (let pace = 0; pace < paces; pace++) {
    const left = Math.hypot(bx - p.x, bz - p.z);
    if (left < PACE) return true;
    p.x += ((bx - p.x) / left) * PACE;
    p.z += ((bz - p.z) / left) * PACE;
    near.pushOut(p);
    if (!near.covers(p.x, p.z)) return false;
    const y = near.surfaceHeight(p.x, p.z, p.y);
    if (Math.abs(y - p.y) > maxStep || !near.bodyFits(p.x, p.z, y)) return false;
    p.y = y;
  }
  return false;
}
