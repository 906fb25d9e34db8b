import { smoothstep } from '#core/math.ts';
import { NearestCells } from './nearestCells.ts';
import type { RegionGrid } from './regionGrid.ts';

/** Metres from level ground up to which its surroundings are level with it, and from which they are free. */
const VERGE = 7;
const FREE = 17;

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
      const source = near.sourceOf(i, j);
      const level = source < 0 ? undefined : levels[ids[source] ?? 0];
      if (level === undefined) continue;
      // Counted in rings: the source found may well lie aslant of the nearest one.
      const column = source % w;
      const rings = Math.max(Math.abs(i - column), Math.abs(j - (source - column) / w));
      const cell = j * w + i;
      heights[cell] = level + ((heights[cell] ?? 0) - level) * smoothstep(VERGE, FREE, rings * mpp);
    }
  }
}
