import { HALF, SLAB, STOREY } from '../../openBuilding/dimensions.ts';
import type { HouseFrame } from '../../openBuilding/houseFrame.ts';

const COURSES = 8;
const REACH = 0.05;
/** The floor's edge stands out as far. */
const FOOT = 0.03;

/** Blocks of stone up the outer corners, long and short in turn. */
export function quoins({ box }: HouseFrame, color: number, [long, short] = [0.5, 0.28] as const): void {
  const course = (STOREY - SLAB) / COURSES;
  for (const [a, b] of [
    [-1, 1],
    [1, 1],
    [-1, -1],
  ] as const) {
    for (let n = 0; n < COURSES; n++) {
      const [w, d] = n % 2 === 0 ? [long, short] : [short, long];
      const [across, along] = [HALF + REACH - w / 2, HALF + REACH - d / 2];
      box(a * across, n * course + FOOT, b * along, w, course - 0.02, d, color);
    }
  }
}
