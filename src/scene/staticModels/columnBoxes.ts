// Boxes that cover every solid column of a model.
import { type ColumnBox, HEADROOM } from './joinBoxes.ts';
import type { ModelColumns } from './modelColumns.ts';

/**
 * Boxes from the ground up. A lower box runs on under higher ones, so that a chimney costs one box more and does
 * not cut the roof to pieces.
 */
export function standingBoxes(columns: ModelColumns): ColumnBox[] {
  const { nx, nz, low } = columns;
  const tops = steppedTops(columns);
  const covered = new Float32Array(nx * nz);
  const boxes: ColumnBox[] = [];
  for (const top of [...new Set(tops)].sort((first, second) => first - second)) {
    if (top === 0) continue;
    for (let column = 0; column < low.length; column++) {
      if (tops[column] !== top || covered[column] === top) continue;
      const i0 = column % nx;
      const j0 = (column - i0) / nx;
      let i1 = i0 + 1;
      while (i1 < nx && (tops[j0 * nx + i1] ?? 0) >= top) i1++;
      let j1 = j0 + 1;
      while (j1 < nz && rowReaches(tops, j1 * nx + i0, j1 * nx + i1, top)) j1++;
      let from = Infinity;
      for (let j = j0; j < j1; j++) {
        for (let at = j * nx + i0; at < j * nx + i1; at++) {
          from = Math.min(from, covered[at] ?? 0);
          covered[at] = top;
        }
      }
      boxes.push({ i0, i1, j0, j1, from, to: top });
    }
  }
  return boxes;
}

function rowReaches(tops: Float32Array, from: number, to: number, top: number): boolean {
  for (let at = from; at < to; at++) if ((tops[at] ?? 0) < top) return false;
  return true;
}

function steppedTops({ low, levels, detail: { slopeStep } }: ModelColumns): Float32Array {
  const highest = low.reduce((most, top) => Math.max(most, top), 0);
  const known = new Map<number, number>([[0, 0]]);
  return low.map((top) => {
    let stepped = known.get(top);
    if (stepped === undefined) {
      const next = Math.min(Math.ceil(top / slopeStep) * slopeStep, highest);
      stepped = levels.find((level) => level > top - 0.05 && level < next) ?? next;
      known.set(top, stepped);
    }
    return stepped;
  });
}

/** At most this share of a hanging box may be air, unless that is little: a treetop is one box, but not a lamp on its arm. */
const MAX_AIR_FRACTION = 0.5;

/**
 * Boxes above head height: awnings, eaves, treetops, lamps. They may be coarse, since only grenades and aircraft hit them,
 * unless people climb up there. Over roofs they enclose little air, since helicopters land there.
 */
export function hangingBoxes(columns: ModelColumns, isClimbed: boolean): ColumnBox[] {
  const { nx, nz, low, highFrom, highTo, cellX, cellZ, detail } = columns;
  const negligible = isClimbed ? 0 : detail.negligibleAir;
  // As much as `joinBoxes` accepts to save a box.
  const maxOverRoofs = detail.boxCost / detail.airCost.overRoofs;
  const boxes: ColumnBox[] = [];
  cover(0, nx, 0, nz);
  return boxes;

  function cover(fromI: number, toI: number, fromJ: number, toJ: number): void {
    const box: ColumnBox = { i0: toI, i1: fromI, j0: toJ, j1: fromJ, from: Infinity, to: 0 };
    for (let j = fromJ; j < toJ; j++) {
      for (let i = fromI; i < toI; i++) {
        const column = j * nx + i;
        const top = highTo[column] ?? 0;
        if (top === 0) continue;
        box.i0 = Math.min(box.i0, i);
        box.i1 = Math.max(box.i1, i + 1);
        box.j0 = Math.min(box.j0, j);
        box.j1 = j + 1;
        box.from = Math.min(box.from, highFrom[column] ?? 0);
        box.to = Math.max(box.to, top);
      }
    }
    const { i0, i1, j0, j1, from, to } = box;
    if (to === 0) return;
    let air = 0;
    let airOverRoofs = 0;
    for (let j = j0; j < j1; j++) {
      for (let i = i0; i < i1; i++) {
        const column = j * nx + i;
        const top = highTo[column] ?? 0;
        const solid = top === 0 ? (low[column] ?? 0) - from : top - (highFrom[column] ?? 0);
        const empty = to - from - Math.min(Math.max(solid, 0), to - from);
        air += empty;
        if (top === 0 && (low[column] ?? 0) > 0) airOverRoofs += empty;
        const clearance = Math.min(top === 0 ? HEADROOM : (highFrom[column] ?? 0), HEADROOM);
        air += Math.max(0, clearance - from) * detail.headAirFactor;
      }
    }
    const area = cellX * cellZ;
    const volume = (i1 - i0) * (j1 - j0) * (to - from) * area;
    const isDense =
      air * area <= Math.max(volume * MAX_AIR_FRACTION, negligible) && airOverRoofs * area <= maxOverRoofs;
    if (isDense || (i1 - i0 === 1 && j1 - j0 === 1)) {
      boxes.push(box);
    } else if (i1 - i0 >= j1 - j0) {
      const middle = (i0 + i1) >> 1;
      cover(i0, middle, j0, j1);
      cover(middle, i1, j0, j1);
    } else {
      const middle = (j0 + j1) >> 1;
      cover(i0, i1, j0, middle);
      cover(i0, i1, middle, j1);
    }
  }
}
