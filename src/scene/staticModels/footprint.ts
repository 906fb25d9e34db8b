// The boxes in which a model is solid: few, covering everything that stops a body or a bullet, and leaving free
// what people walk under or over.
import { type ModelColumns, modelColumns, type Triangles } from './modelColumns.ts';
import type { FootprintRect } from './staticModel.ts';

/**
 * `cell` is the side of the columns in which the model is looked at, and what stays below `minHeight` is walked
 * over (metres).
 */
export function computeFootprint(
  parts: readonly Triangles[],
  cell: number,
  minHeight: number,
): FootprintRect[] {
  const columns = modelColumns(parts, cell, minHeight);
  closeInside(columns);
  return [...standingBoxes(columns), ...hangingBoxes(columns)];
}

/** A person fits under this (metres): what hangs lower only brushes their hair. */
const HEADROOM = 2;
/** What stands lower than this below something that hangs is one with it: a window between sill and lintel (metres). */
const WINDOW = 1.5;

/**
 * Walls, and everything that they enclose at head height, are solid up to the roof. Sills and plinths that stick
 * out of a wall by one column count as its decoration.
 */
function closeInside({ nx, nz, low, highFrom, highTo }: ModelColumns): void {
  for (let column = 0; column < nx * nz; column++) {
    const top = low[column] ?? 0;
    if (top > 0 && (highFrom[column] ?? 0) - top < WINDOW) low[column] = highTo[column] ?? 0;
  }
  const outside = openToOutside(nx, nz, low);
  const isBody = (column: number): boolean => outside[column] === 0;
  for (let column = 0; column < nx * nz; column++) {
    if (!isBody(column)) continue;
    low[column] = Math.max(low[column] ?? 0, highTo[column] ?? 0);
    highFrom[column] = Infinity;
    highTo[column] = 0;
  }
  const isFree = (column: number): boolean => low[column] === 0;
  const decoration: number[] = [];
  for (let column = 0; column < nx * nz; column++) {
    if (isBody(column) || isFree(column)) continue;
    const i = column % nx;
    const west = i > 0 ? column - 1 : -1;
    const east = i < nx - 1 ? column + 1 : -1;
    const north = column - nx;
    const south = column + nx < nx * nz ? column + nx : -1;
    const between = (wall: number, air: number): boolean =>
      wall >= 0 && isBody(wall) && (air < 0 || isFree(air));
    if (between(west, east) || between(east, west) || between(north, south) || between(south, north)) {
      decoration.push(column);
    }
  }
  for (const column of decoration) low[column] = 0;
}

/** Marks the columns whose air at head height is that around the model. */
function openToOutside(nx: number, nz: number, low: Float32Array): Uint8Array {
  const reached = new Uint8Array(nx * nz);
  const open = new Int32Array(nx * nz);
  let count = 0;
  const reach = (column: number): void => {
    if (reached[column] !== 0 || (low[column] ?? 0) >= HEADROOM) return;
    reached[column] = 1;
    open[count++] = column;
  };
  for (let i = 0; i < nx; i++) {
    reach(i);
    reach((nz - 1) * nx + i);
  }
  for (let j = 0; j < nz; j++) {
    reach(j * nx);
    reach(j * nx + nx - 1);
  }
  while (count > 0) {
    const column = open[--count] ?? 0;
    const i = column % nx;
    if (i > 0) reach(column - 1);
    if (i < nx - 1) reach(column + 1);
    if (column >= nx) reach(column - nx);
    if (column < nx * (nz - 1)) reach(column + nx);
  }
  return reached;
}

/** Sloping tops are cut into steps of this height (metres); level ones keep theirs. */
const STEP = 1.5;

/**
 * Boxes from the ground up. A lower box runs on under higher ones, so that a chimney costs one box more and does
 * not cut the roof to pieces.
 */
function standingBoxes(columns: ModelColumns): FootprintRect[] {
  const { nx, nz, low } = columns;
  const whole = wholeBox(columns);
  if (whole) return [whole];
  const tops = steppedTops(columns);
  const covered = new Float32Array(nx * nz);
  const boxes: FootprintRect[] = [];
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
      let floor = Infinity;
      for (let j = j0; j < j1; j++) {
        for (let at = j * nx + i0; at < j * nx + i1; at++) {
          floor = Math.min(floor, covered[at] ?? 0);
          covered[at] = top;
        }
      }
      boxes.push(boxOf(columns, i0, i1, j0, j1, floor, top));
    }
  }
  return boxes;
}

/** What stands on less ground than this (m²) is one box: posts, trunks, barriers. */
const SMALL_GROUND = 1.5;

function wholeBox(columns: ModelColumns): FootprintRect | undefined {
  const { nx, nz, low, cellX, cellZ } = columns;
  let i0 = nx;
  let i1 = 0;
  let j0 = nz;
  let j1 = 0;
  let highest = 0;
  for (let column = 0; column < low.length; column++) {
    const top = low[column] ?? 0;
    if (top === 0) continue;
    const i = column % nx;
    const j = (column - i) / nx;
    i0 = Math.min(i0, i);
    i1 = Math.max(i1, i + 1);
    j0 = Math.min(j0, j);
    j1 = j + 1;
    highest = Math.max(highest, top);
  }
  const isSmall = highest > 0 && (i1 - i0) * (j1 - j0) * cellX * cellZ <= SMALL_GROUND;
  return isSmall ? boxOf(columns, i0, i1, j0, j1, 0, highest) : undefined;
}

function rowReaches(tops: Float32Array, from: number, to: number, top: number): boolean {
  for (let at = from; at < to; at++) if ((tops[at] ?? 0) < top) return false;
  return true;
}

function steppedTops({ low, levels }: ModelColumns): Float32Array {
  const highest = low.reduce((most, top) => Math.max(most, top), 0);
  const known = new Map<number, number>([[0, 0]]);
  return low.map((top) => {
    let stepped = known.get(top);
    if (stepped === undefined) {
      const step = top < HEADROOM ? STEP / 3 : STEP;
      const next = Math.min(Math.ceil(top / step) * step, highest);
      stepped = levels.find((level) => level > top - 0.05 && level < next) ?? next;
      known.set(top, stepped);
    }
    return stepped;
  });
}

function boxOf(
  { x0, z0, cellX, cellZ }: ModelColumns,
  i0: number,
  i1: number,
  j0: number,
  j1: number,
  from: number,
  to: number,
): FootprintRect {
  return {
    x0: x0 + i0 * cellX,
    x1: x0 + i1 * cellX,
    z0: z0 + j0 * cellZ,
    z1: z0 + j1 * cellZ,
    ranges: [[from, to]],
  };
}

/** At most this share of a hanging box may be air, unless that is little (m³): a treetop is one box. */
const AIR = 0.5;
const LITTLE_AIR = 100;

/** Boxes above people's heads: awnings, eaves, treetops, lamps. They may be coarse, as only flying things meet them. */
function hangingBoxes(columns: ModelColumns): FootprintRect[] {
  const { nx, nz, low, highFrom, highTo, cellX, cellZ } = columns;
  const boxes: FootprintRect[] = [];
  if (highTo.some((top) => top > 0)) cover(0, nx, 0, nz);
  return boxes;

  function cover(fromI: number, toI: number, fromJ: number, toJ: number): void {
    let i0 = toI;
    let i1 = fromI;
    let j0 = toJ;
    let j1 = fromJ;
    let bottom = Infinity;
    let top = 0;
    for (let j = fromJ; j < toJ; j++) {
      for (let i = fromI; i < toI; i++) {
        const column = j * nx + i;
        const to = highTo[column] ?? 0;
        if (to === 0) continue;
        i0 = Math.min(i0, i);
        i1 = Math.max(i1, i + 1);
        j0 = Math.min(j0, j);
        j1 = j + 1;
        bottom = Math.min(bottom, highFrom[column] ?? 0);
        top = Math.max(top, to);
      }
    }
    if (top === 0) return;
    let air = 0;
    for (let j = j0; j < j1; j++) {
      for (let i = i0; i < i1; i++) {
        const column = j * nx + i;
        const to = highTo[column] ?? 0;
        const solid = to === 0 ? (low[column] ?? 0) - bottom : to - (highFrom[column] ?? 0);
        air += top - bottom - Math.min(Math.max(solid, 0), top - bottom);
      }
    }
    const area = cellX * cellZ;
    const volume = (i1 - i0) * (j1 - j0) * (top - bottom) * area;
    if (air * area <= Math.max(volume * AIR, LITTLE_AIR) || (i1 - i0 === 1 && j1 - j0 === 1)) {
      boxes.push(boxOf(columns, i0, i1, j0, j1, Math.max(bottom, HEADROOM), top));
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
