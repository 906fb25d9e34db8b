import { smoothstep } from '#core/math.ts';
import { NearestCells } from './nearestCells.ts';
import type { RegionGrid } from './regionGrid.ts';

/** Metres from level ground up to which its surroundings are level with it, and from which they are free. */
const VERGE = 5;
const FREE = 15;

/**
 * Brings regions that must lie level (roads, whose flat tiles would sink into a slope) back to their height
 * after smoothing, and lets the ground beside them rise behind a verge. `levels` has a height for each such
 * region, by region id.
 */
export function keepLevel(
  heights: Float64Array,
  { w, h, mpp, ids }: RegionGrid,
  levels: readonly (number | undefined)[],
): void {
  const near = new NearestCells(w, h, (cell) => levels[ids[cell] ?? 0] !== undefined, FREE / mpp);
  for (let j = 0; j < h; j++) {
    for (let i = 0; i < w; i++) {
      const away = near.distanceOf(i, j) * mpp;
      if (away >= FREE) continue;
      const level = levels[ids[near.sourceOf(i, j)] ?? 0];
      if (level === undefined) continue;
      const cell = j * w + i;
      heights[cell] = level + ((heights[cell] ?? 0) - level) * smoothstep(VERGE, FREE, away);
    }
  }
}
