/*
 * Scatters containers over an area, then rolls separately for each whether it gets one on top and
 * one to its east.
 */
import type { Kit } from '../../kit.ts';
import type { Area } from '../cityLayout.ts';
import type { CitySets } from '../cityModels.ts';
import { pick, type RandomSource } from '../pick.ts';
import { scatter } from '../scatter.ts';

/** Shipping containers, some with a second one on top or alongside. */
export function containerStacks(
  kit: Kit,
  rng: RandomSource,
  area: Area,
  { container }: CitySets,
  count: number,
): void {
  for (const { id, x, z, yaw, w, d } of scatter(kit, rng, area, container, count, { margin: 1.8 })) {
    if (rng() < 0.45) {
      kit.place(pick(container, rng), x, z, yaw, { y: kit.ground(x, z) + kit.size(id).h });
    }
    if (rng() < 0.6) {
      // With x 10 and w 6 the neighbour is centred on 16.3, so for equal widths 0.3 m stays free
      // between the edges at 13 and 13.3.
      const beside = x + w + 0.3;
      if (beside + w / 2 < area.x1 && kit.isFree(beside, z, w / 2, d / 2)) {
        kit.place(pick(container, rng), beside, z, yaw);
      }
    }
  }
}
