import type { OpenBuilding } from '../../mapDefinition.ts';
import { FLOOR, HALF, IRON, LANDING_END, SLAB, STAIRS, STONE, STOREY, TRIM } from './dimensions.ts';
import { handrail } from './handrail.ts';
import type { HouseFrame } from './houseFrame.ts';

/** A closet under the landing: its door, frame and sill, in metres. */
const CLOSET = { width: 0.95, height: 2.05, frame: 0.12 };

/** The slab on each step, in metres. It stands out a little, or the uppermost would flicker on the landing. */
const TREAD = { thickness: 0.06, above: 0.01 };

/** Outside stairs up to the terrace. */
export function stairs(frame: HouseFrame, { wall, accent }: OpenBuilding): void {
  const { depth, box, floor } = frame;
  const { width, steps, run, from } = STAIRS;
  const middle = HALF + width / 2;
  for (let n = 0; n < steps; n++) {
    const top = ((n + 1) * STOREY) / steps;
    const along = from - (n + 0.5) * run;
    box(middle, -depth, along, width, top + depth - TREAD.thickness, run, STONE);
    const { thickness, above } = TREAD;
    box(middle, top - thickness, along, width + 0.04, thickness + above, run + 0.03, FLOOR);
    floor(middle, top, along, width, run, top + depth);
  }
  const landing = HALF + LANDING_END;
  const along = landing / 2 - HALF;
  box(middle, -depth, along, width, STOREY - SLAB + depth, landing, wall);
  box(middle, STOREY - SLAB, along, width + 0.1, SLAB, landing + 0.1, TRIM);
  closet(frame, HALF + width, along, accent);
  floor(middle, STOREY, along, width, landing, STOREY + depth);
  handrail(frame, accent);
}

function closet({ box }: HouseFrame, across: number, along: number, color: number): void {
  const { width, height, frame } = CLOSET;
  box(across, 0, along, 0.06, height + frame, width + 2 * frame, TRIM);
  box(across, 0, along, 0.1, height, width, color);
  box(across + 0.05, 1, along + width / 2 - 0.12, 0.06, 0.1, 0.04, IRON);
}
