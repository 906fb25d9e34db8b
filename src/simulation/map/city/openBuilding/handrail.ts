import { HALF, IRON, STAIRS, STOREY } from './dimensions.ts';
import type { HouseFrame } from './houseFrame.ts';
import { WALL } from './walls.ts';

/** In metres. The bar's height is that of its middle above the slope of the stairs. */
const BAR = { height: 1.05, width: 0.08, thickness: 0.07 };
const POST = { height: 0.95, width: 0.07 };

/** As thick as the landing's parapet, whose end would otherwise stop people on their way up. */
const SOLID = HALF + STAIRS.width - WALL / 2;
/** It ends in the parapet, just below its inner surface. */
const ACROSS = HALF + STAIRS.width - WALL + 0.06;

/** A handrail on the open side of the stairs. */
export function handrail({ kit, yaw, ground, depth, at, box, solid }: HouseFrame, accent: number): void {
  const { steps, run, from } = STAIRS;
  for (let n = 0; n <= steps; n += 3) {
    const foot = (Math.max(n, 1) * STOREY) / steps;
    box(ACROSS, foot, from - Math.min(n + 0.5, steps) * run, POST.width, POST.height, POST.width, IRON);
  }
  const length = steps * run;
  const { x, z } = at(ACROSS, from - length / 2);
  kit.box(x, ground + STOREY / 2 + BAR.height, z, BAR.width, BAR.thickness, Math.hypot(STOREY, length), {
    yaw,
    rx: Math.atan2(STOREY, length),
    color: accent,
  });
  // Down to the ground, since nobody could stand up who had crouched below the bar.
  for (let n = 0; n < steps; n++) {
    const top = ((n + 0.5) * STOREY) / steps + BAR.height;
    solid(SOLID, -depth, from - (n + 0.5) * run, WALL, top + depth, run).railing = true;
  }
}
