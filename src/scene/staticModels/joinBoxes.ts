// Merges collision boxes where that encloses little empty space, and almost none that characters walk in.
import type { ModelColumns } from './modelColumns.ts';

/** A box of columns: from i0 to before i1, from j0 to before j1, and from one height to another. */
export interface ColumnBox {
  i0: number;
  i1: number;
  j0: number;
  j1: number;
  from: number;
  to: number;
}

/** Cost per enclosed cubic metre: where characters walk, where they brush past, and over their heads, where grenades fly. */
const WALKABLE_AIR_COST = 30;
const ADJACENT_AIR_COST = 3;
const OPEN_AIR_COST = 1.5;
/** Characters need clearance up to this height (metres). */
export const HEADROOM = 2;

export function joinBoxes(boxes: readonly ColumnBox[], columns: ModelColumns): ColumnBox[] {
  const prices = airCostsOf(columns);
  const joined = boxes.map((box) => ({ box, cost: airCost(box, columns, prices, Infinity) }));
  for (let first = 0; first < joined.length; first++) {
    for (let second = first + 1; second < joined.length; second++) {
      const a = joined[first];
      const b = joined[second];
      if (!a || !b) continue;
      const box = around(a.box, b.box);
      const affordable = a.cost + b.cost + columns.detail.boxCost;
      const cost = airCost(box, columns, prices, affordable);
      if (cost > affordable) continue;
      // The merged box may now absorb boxes that neither could before.
      joined[first] = { box, cost };
      joined.splice(second, 1);
      second = first;
    }
  }
  return joined.map(({ box }) => box);
}

const around = (a: ColumnBox, b: ColumnBox): ColumnBox => ({
  i0: Math.min(a.i0, b.i0),
  i1: Math.max(a.i1, b.i1),
  j0: Math.min(a.j0, b.j0),
  j1: Math.max(a.j1, b.j1),
  from: Math.min(a.from, b.from),
  to: Math.max(a.to, b.to),
});

interface AirCosts {
  /** The cost per cubic metre below and above head height. */
  below: Float32Array;
  above: Float32Array;
}

function airCostsOf({ nx, nz, low, levels, detail: { airCost } }: ModelColumns): AirCosts {
  const below = new Float32Array(nx * nz);
  const above = new Float32Array(nx * nz);
  for (let j = 0; j < nz; j++) {
    for (let i = 0; i < nx; i++) {
      const column = j * nx + i;
      const top = low[column] ?? 0;
      above[column] = levels.some((level) => Math.abs(level - top) < 0.05)
        ? airCost.overRoofs
        : airCost.elsewhere;
      if (top > 0) {
        below[column] = above[column] ?? 0;
        continue;
      }
      above[column] = OPEN_AIR_COST;
      let price = WALKABLE_AIR_COST;
      for (let row = Math.max(j - 1, 0); row <= Math.min(j + 1, nz - 1); row++) {
        for (let at = Math.max(i - 1, 0); at <= Math.min(i + 1, nx - 1); at++) {
          if ((low[row * nx + at] ?? 0) > 0) price = ADJACENT_AIR_COST;
        }
      }
      below[column] = price;
    }
  }
  return { below, above };
}

/** The cost of the empty space in a box; Infinity once that is more than `affordable`. */
function airCost(
  { i0, i1, j0, j1, from, to }: ColumnBox,
  { nx, low, highFrom, highTo, cellX, cellZ }: ModelColumns,
  { below, above }: AirCosts,
  affordable: number,
): number {
  const limit = affordable / (cellX * cellZ);
  let sum = 0;
  for (let j = j0; j < j1; j++) {
    for (let column = j * nx + i0; column < j * nx + i1; column++) {
      const top = low[column] ?? 0;
      const underHeads = overlap(from, to, top, HEADROOM);
      const hangs = overlap(from, to, highFrom[column] ?? 0, highTo[column] ?? 0);
      const overHeads = Math.max(overlap(from, to, Math.max(top, HEADROOM), Infinity) - hangs, 0);
      sum += underHeads * (below[column] ?? 0) + overHeads * (above[column] ?? 0);
    }
    if (sum > limit) return Infinity;
  }
  return sum * cellX * cellZ;
}

const overlap = (from: number, to: number, otherFrom: number, otherTo: number): number =>
  Math.max(0, Math.min(to, otherTo) - Math.max(from, otherFrom));
