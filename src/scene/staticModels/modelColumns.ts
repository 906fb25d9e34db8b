// A model seen from above as a grid of columns: how much of each its surfaces fill, near the ground and above
// head height.
import type { CollisionDetail } from './collisionDetail.ts';
import { partBounds } from './partBounds.ts';
import type { ModelPart } from './staticModel.ts';

export type Triangles = Pick<ModelPart, 'position' | 'index'>;

/** What begins below this (metres) blocks characters; they duck under leaves and signs that hang higher. */
const MAX_OBSTACLE_BASE = 1.8;

export interface ModelColumns {
  /** The grid's low corner, its cells and their size in metres. */
  x0: number;
  z0: number;
  nx: number;
  nz: number;
  cellX: number;
  cellZ: number;
  /** The top of what blocks characters; 0 where nothing does. */
  low: Float32Array;
  /** The bottom and top of what hangs higher; Infinity and 0 where nothing does. */
  highFrom: Float32Array;
  highTo: Float32Array;
  /** Heights of level surfaces of some size, ascending: roofs and decks. */
  levels: number[];
  detail: CollisionDetail;
}

/** Level surfaces smaller than this (m²) are details. */
const MIN_LEVEL_AREA = 2;
/** Heights this close (metres) are one level. */
const LEVEL_TOLERANCE = 0.05;

export function modelColumns(
  parts: readonly Triangles[],
  cell: number,
  minHeight: number,
  detail: CollisionDetail,
): ModelColumns {
  const columns = emptyColumns(parts, cell, detail);
  const { x0, z0, cellX, cellZ } = columns;
  const levelAreas = new Map<number, number>();
  const t = triangle;
  for (const { position, index } of parts) {
    for (let at = 0; at < index.length; at += 3) {
      const a = (index[at] ?? 0) * 3;
      const b = (index[at + 1] ?? 0) * 3;
      const c = (index[at + 2] ?? 0) * 3;
      t.ay = position[a + 1] ?? 0;
      t.by = position[b + 1] ?? 0;
      t.cy = position[c + 1] ?? 0;
      if (t.ay < minHeight && t.by < minHeight && t.cy < minHeight) continue;
      t.au = ((position[a] ?? 0) - x0) / cellX;
      t.av = ((position[a + 2] ?? 0) - z0) / cellZ;
      t.bu = ((position[b] ?? 0) - x0) / cellX;
      t.bv = ((position[b + 2] ?? 0) - z0) / cellZ;
      t.cu = ((position[c] ?? 0) - x0) / cellX;
      t.cv = ((position[c + 2] ?? 0) - z0) / cellZ;
      addTriangle(columns, levelAreas);
    }
  }
  for (const [step, area] of levelAreas)
    if (area >= MIN_LEVEL_AREA) columns.levels.push(step * LEVEL_TOLERANCE);
  columns.levels.sort((first, second) => first - second);
  return columns;
}

function emptyColumns(parts: readonly Triangles[], cell: number, detail: CollisionDetail): ModelColumns {
  const { minX, maxX, minZ, maxZ } = partBounds(parts);
  // The cells fill the model's extent exactly, so that its outer walls are where they look.
  const nx = Math.max(1, Math.ceil((maxX - minX) / cell - 0.01));
  const nz = Math.max(1, Math.ceil((maxZ - minZ) / cell - 0.01));
  return {
    x0: minX,
    z0: minZ,
    nx,
    nz,
    cellX: Math.max(maxX - minX, 0.01) / nx,
    cellZ: Math.max(maxZ - minZ, 0.01) / nz,
    low: new Float32Array(nx * nz),
    highFrom: new Float32Array(nx * nz).fill(Infinity),
    highTo: new Float32Array(nx * nz),
    levels: [],
    detail,
  };
}

/** Scratch record of the current triangle: heights in metres, u and v in cells along x and z. */
const triangle = { au: 0, ay: 0, av: 0, bu: 0, by: 0, bv: 0, cu: 0, cy: 0, cv: 0 };

/** Surfaces are taken this far (cells) inside the body they bound, so that a wall on a cell's edge fills no more. */
const SURFACE_INSET_CELLS = 0.05;

function addTriangle(columns: ModelColumns, levelAreas: Map<number, number>): void {
  const { ay, by, cy } = triangle;
  let { au, av, bu, bv, cu, cv } = triangle;
  const normalU = (by - ay) * (cv - av) - (bv - av) * (cy - ay);
  const normalY = (bv - av) * (cu - au) - (bu - au) * (cv - av);
  const normalV = (bu - au) * (cy - ay) - (by - ay) * (cu - au);
  const length = Math.sqrt(normalU * normalU + normalY * normalY + normalV * normalV);
  if (length === 0) return;
  const bottom = ay < by ? Math.min(ay, cy) : Math.min(by, cy);
  const top = ay > by ? Math.max(ay, cy) : Math.max(by, cy);
  if (normalY > 0 && top - bottom < LEVEL_TOLERANCE / 2) {
    const step = Math.round(top / LEVEL_TOLERANCE);
    levelAreas.set(step, (levelAreas.get(step) ?? 0) + (normalY / 2) * columns.cellX * columns.cellZ);
  }

  const inU = (normalU / length) * SURFACE_INSET_CELLS;
  const inV = (normalV / length) * SURFACE_INSET_CELLS;
  au -= inU;
  bu -= inU;
  cu -= inU;
  av -= inV;
  bv -= inV;
  cv -= inV;
  const { nx, nz } = columns;
  const u0 = firstCell(au < bu ? Math.min(au, cu) : Math.min(bu, cu), nx);
  const u1 = lastCell(au > bu ? Math.max(au, cu) : Math.max(bu, cu), nx, u0);
  const v0 = firstCell(av < bv ? Math.min(av, cv) : Math.min(bv, cv), nz);
  const v1 = lastCell(av > bv ? Math.max(av, cv) : Math.max(bv, cv), nz, v0);
  if (u0 === u1 && v0 === v1) {
    fill(columns, v0 * nx + u0, bottom, top);
    return;
  }

  // Rasterize in one-cell bands along the longer axis; each cell gets the height range above it.
  const alongU = u1 - u0 > v1 - v0;
  const steep = Math.abs(normalY) < 0.05 * length;
  const perU = steep ? 0 : -normalU / normalY;
  const perV = steep ? 0 : -normalV / normalY;
  const spread = (Math.abs(perU) + Math.abs(perV)) / 2;
  const [first, last] = alongU ? [u0, u1] : [v0, v1];
  for (let band = first; band <= last; band++) {
    cut.low = Infinity;
    cut.high = -Infinity;
    cut.bottom = Infinity;
    cut.top = -Infinity;
    if (alongU) {
      cutEdge(band, au, av, ay, bu, bv, by);
      cutEdge(band, bu, bv, by, cu, cv, cy);
      cutEdge(band, cu, cv, cy, au, av, ay);
    } else {
      cutEdge(band, av, au, ay, bv, bu, by);
      cutEdge(band, bv, bu, by, cv, cu, cy);
      cutEdge(band, cv, cu, cy, av, au, ay);
    }
    if (cut.low > cut.high) continue;
    const across = alongU ? nz : nx;
    const from = firstCell(cut.low, across);
    const to = lastCell(cut.high, across, from);
    for (let cell = from; cell <= to; cell++) {
      const u = alongU ? band : cell;
      const v = alongU ? cell : band;
      if (steep || from === to) fill(columns, v * nx + u, cut.bottom, cut.top);
      else {
        const y = ay + perU * (u + 0.5 - au) + perV * (v + 0.5 - av);
        const lowest = y - spread;
        const highest = y + spread;
        fill(columns, v * nx + u, Math.max(lowest, cut.bottom), Math.min(highest, cut.top));
      }
    }
  }
}

/** What reaches less than this (cells) into a cell leaves it free. */
const MIN_OVERLAP_CELLS = 0.02;

function firstCell(from: number, cells: number): number {
  const cell = Math.floor(from + MIN_OVERLAP_CELLS);
  return cell < 0 ? 0 : cell >= cells ? cells - 1 : cell;
}

function lastCell(to: number, cells: number, first: number): number {
  const cell = Math.floor(to - MIN_OVERLAP_CELLS);
  return cell < first ? first : cell >= cells ? cells - 1 : cell;
}

/** The triangle clipped to a band: its extent across the band, and its height range. */
const cut = { low: 0, high: 0, bottom: 0, top: 0 };

/** Adds the part of an edge that lies in the band. p runs along the bands, q across them. */
function cutEdge(band: number, p0: number, q0: number, y0: number, p1: number, q1: number, y1: number): void {
  const end = band + 1;
  if ((p0 < band && p1 < band) || (p0 > end && p1 > end)) return;
  const length = p1 - p0;
  let from = 0;
  let to = 1;
  if (length > 1e-9 || length < -1e-9) {
    const enter = (band - p0) / length;
    const leave = (end - p0) / length;
    from = Math.max(0, length > 0 ? enter : leave);
    to = Math.min(1, length > 0 ? leave : enter);
  }
  const qFrom = q0 + (q1 - q0) * from;
  const qTo = q0 + (q1 - q0) * to;
  const yFrom = y0 + (y1 - y0) * from;
  const yTo = y0 + (y1 - y0) * to;
  if (qFrom < cut.low) cut.low = qFrom;
  if (qTo < cut.low) cut.low = qTo;
  if (qFrom > cut.high) cut.high = qFrom;
  if (qTo > cut.high) cut.high = qTo;
  if (yFrom < cut.bottom) cut.bottom = yFrom;
  if (yTo < cut.bottom) cut.bottom = yTo;
  if (yFrom > cut.top) cut.top = yFrom;
  if (yTo > cut.top) cut.top = yTo;
}

function fill({ low, highFrom, highTo }: ModelColumns, column: number, bottom: number, top: number): void {
  if (bottom < MAX_OBSTACLE_BASE) {
    if (top > (low[column] ?? 0)) low[column] = top;
  } else {
    if (bottom < (highFrom[column] ?? 0)) highFrom[column] = bottom;
    if (top > (highTo[column] ?? 0)) highTo[column] = top;
  }
}
