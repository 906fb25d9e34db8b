import { smoothstep } from '#core/math.ts';
import { nearestCells } from './nearestCells.ts';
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
  const { source, distance } = nearestCells(w, h, (cell) => levels[ids[cell] ?? 0] !== undefined);
  for (let cell = 0; cell < heights.length; cell++) {
    const away = (distance[cell] ?? 0) * mpp;
    const level = levels[ids[source[cell] ?? -1] ?? -1];
    if (level === undefined || away >= FREE) continue;
    heights[cell] = level + ((heights[cell] ?? 0) - level) * smoothstep(VERGE, FREE, away);
  }
}
