import { COARSE, FINE } from './collisionDetail.ts';
import { hangingBoxes, standingBoxes } from './columnBoxes.ts';
import { joinBoxes } from './joinBoxes.ts';
import { type ModelColumns, modelColumns, type Triangles } from './modelColumns.ts';
import type { ResolvedModelSettings } from './modelSettings.ts';
import { closeInside } from './solidColumns.ts';
import { type StairArea, stairAreas } from './stairTreads.ts';
import type { FootprintRect } from './staticModel.ts';

/**
 * The boxes in which a model is solid: few, covering everything that stops a body or a bullet, and leaving free
 * what characters walk under or over. `footprintCell` is the side of the columns in which the model is looked at, and
 * what stays below `minHeight` is walked over (metres). Its outside stairs have boxes of their own.
 */
export function computeFootprint(
  parts: readonly Triangles[],
  {
    footprintCell,
    minHeight,
    fineCollision,
    stairs,
  }: Pick<ResolvedModelSettings, 'footprintCell' | 'minHeight' | 'fineCollision' | 'stairs'>,
): FootprintRect[] {
  const columns = modelColumns(parts, footprintCell, minHeight, fineCollision ? FINE : COARSE);
  const areas = stairs ? stairAreas(stairs) : [];
  const ceiling = (stairs?.height ?? 0) + HEADROOM_METRES;
  const decks = areas.map((area) => hangingBoxes(clearColumns(columns, area, ceiling), false));
  closeInside(columns);
  const { x0, z0, cellX, cellZ } = columns;
  const joined = joinBoxes(
    [...standingBoxes(columns), ...hangingBoxes(columns, stairs !== undefined)],
    columns,
  );
  const boxes = [...joined, ...decks.flat()].map(
    (box): FootprintRect => ({
      x0: x0 + box.i0 * cellX,
      x1: x0 + box.i1 * cellX,
      z0: z0 + box.j0 * cellZ,
      z1: z0 + box.j1 * cellZ,
      ranges: [[box.from, box.to]],
    }),
  );
  return boxes.flatMap((box) =>
    areas.some((area) => overlaps(area, box)) ? raiseHanging(box, ceiling) : [box],
  );
}

/** People need this much air above the top of the stairs. */
const HEADROOM_METRES = 2;

const overlaps = (a: StairArea, b: FootprintRect): boolean =>
  a.x0 < b.x1 && a.x1 > b.x0 && a.z0 < b.z1 && a.z1 > b.z0;

/** Cuts off what hangs below a height. */
const raiseHanging = (box: FootprintRect, lowest: number): FootprintRect[] =>
  box.ranges.flatMap(([from, to]) => {
    if (from === 0) return [box];
    return to > lowest ? [{ ...box, ranges: [[Math.max(from, lowest), to]] }] : [];
  });

/** A column belongs to the stairs, not to the wall beside them, if at most this much of its side sticks out. */
const MAX_OUTSIDE = 0.25;

/** Returns what hangs above the ceiling there, such as a deck over the landing. */
function clearColumns(
  columns: ModelColumns,
  { x0, x1, z0, z1, top }: StairArea,
  ceiling: number,
): ModelColumns {
  const { nx, nz, cellX, cellZ, low, highFrom, highTo } = columns;
  const above = {
    ...columns,
    low: new Float32Array(nx * nz),
    highFrom: new Float32Array(nx * nz).fill(Infinity),
    highTo: new Float32Array(nx * nz),
  };
  const [marginX, marginZ] = [cellX, cellZ].map((side) => (0.5 - MAX_OUTSIDE) * side) as [number, number];
  for (let column = 0; column < nx * nz; column++) {
    const x = columns.x0 + ((column % nx) + 0.5) * cellX;
    const z = columns.z0 + (Math.floor(column / nx) + 0.5) * cellZ;
    if (x < x0 + marginX || x > x1 - marginX || z < z0 + marginZ || z > z1 - marginZ) continue;
    low[column] = Math.min(low[column] ?? 0, top);
    const highest = highTo[column] ?? 0;
    if (highest > ceiling) {
      above.highFrom[column] = Math.max(highFrom[column] ?? 0, ceiling);
      above.highTo[column] = highest;
    }
    highFrom[column] = Infinity;
    highTo[column] = 0;
  }
  return above;
}
