import { smoothstep } from '#core/math.ts';
import { NearestCells } from './nearestCells.ts';
import type { RegionGrid } from './regionGrid.ts';

/** Distance from a level region up to which terrain is level with it, and from which it is unaffected. */
const VERGE_METRES = 7;
const BLEND_END_METRES = 17;

/**
 * Restores the height of level regions (roads, whose flat tiles would sink into a slope) after smoothing, and blends
 * the adjacent terrain in beyond a verge. `levels` holds each such region's height, by region id.
 */
export function keepLevel(
  heights: Float64Array,
  { w, h, mpp, ids }: RegionGrid,
  levels: readonly (number | undefined)[],
): void {
  const near = new NearestCells(w, h, (cell) => levels[ids[cell] ?? 0] !== undefined, BLEND_END_METRES / mpp);
  for (let j = 0; j < h; j++) {
    for (let i = 0; i < w; i++) {
      const source = near.sourceOf(i, j);
      const level = source < 0 ? undefined : levels[ids[source] ?? 0];
      if (level === undefined) continue;
      // Chebyshev distance: the source found is not always the nearest by Euclidean distance.
      const column = source % w;
      const rings = Math.max(Math.abs(i - column), Math.abs(j - (source - column) / w));
      const cell = j * w + i;
      heights[cell] =
        level + ((heights[cell] ?? 0) - level) * smoothstep(VERGE_METRES, BLEND_END_METRES, rings * mpp);
    }
  }
}
