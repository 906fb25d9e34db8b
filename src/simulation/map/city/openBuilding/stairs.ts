import { FLOOR, HALF, IRON, LANDING_END, STAIRS, STONE, STOREY } from './dimensions.ts';
import type { HouseFrame } from './houseFrame.ts';

/** Outside stairs up to the terrace. */
export function stairs({ kit, yaw, ground, depth, at, box, floor }: HouseFrame, accent: number): void {
  const { width, steps, run, from } = STAIRS;
  const middle = HALF + width / 2;
  for (let n = 0; n < steps; n++) {
    const top = ((n + 1) * STOREY) / steps;
    const along = from - (n + 0.5) * run;
    box(middle, -depth, along, width, top + depth, run, n % 2 ? STONE : FLOOR);
    floor(middle, top, along, width, run, top + depth);
  }
  const landing = HALF + LANDING_END;
  const along = landing / 2 - HALF;
  box(middle, -depth, along, width, STOREY + depth, landing, STONE);
  floor(middle, STOREY, along, width, landing, STOREY + depth);
  // A handrail on the open side.
  const rail = HALF + width - 0.06;
  for (let n = 0; n <= steps; n += 3) {
    box(
      rail,
      (Math.max(n, 1) * STOREY) / steps,
      from - Math.min(n + 0.5, steps) * run,
      0.07,
      0.95,
      0.07,
      IRON,
    );
  }
  const slope = Math.atan2(STOREY, steps * run);
  const point = at(rail, from - (steps * run) / 2);
  kit.box(point.x, ground + STOREY / 2 + 1.05, point.z, 0.08, 0.07, Math.hypot(STOREY, steps * run), {
    yaw,
    rx: slope,
    color: accent,
  });
}
