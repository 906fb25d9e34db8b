import { hangingBoxes, standingBoxes } from './columnBoxes.ts';
import { joinBoxes } from './joinBoxes.ts';
import { modelColumns, type Triangles } from './modelColumns.ts';
import { closeInside } from './solidColumns.ts';
import type { FootprintRect } from './staticModel.ts';

/**
 * The boxes in which a model is solid: few, covering everything that stops a body or a bullet, and leaving free
 * what characters walk under or over. `cell` is the side of the columns in which the model is looked at, and what
 * stays below `minHeight` is walked over (metres).
 */
export function computeFootprint(
  parts: readonly Triangles[],
  cell: number,
  minHeight: number,
): FootprintRect[] {
  const columns = modelColumns(parts, cell, minHeight);
  closeInside(columns);
  const { x0, z0, cellX, cellZ } = columns;
  return joinBoxes([...standingBoxes(columns), ...hangingBoxes(columns)], columns).map((box) => ({
    x0: x0 + box.i0 * cellX,
    x1: x0 + box.i1 * cellX,
    z0: z0 + box.j0 * cellZ,
    z1: z0 + box.j1 * cellZ,
    ranges: [[box.from, box.to]],
  }));
}
