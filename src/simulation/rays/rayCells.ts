import { type CleanUp, runAll } from '#core/disposal.ts';
import { clamp } from '#core/math.ts';
import { OrientedRect } from '#core/orientedRect.ts';
import { MAX_WAVE_HEIGHT } from '#core/waves.ts';
import type { BuiltMap, CircleCollider, Solid } from '../map/builtMap.ts';
import { PLATFORM_THICKNESS } from '../map/mapRecord.ts';
import { FLOATS_PER_BOX } from './enterShape.ts';

/** Platforms are represented as solids. */
export type Fixed = Solid | CircleCollider;

/** The cell size in metres. It grows if the map would need more than `MAX_CELLS`. */
const MIN_CELL_SIZE = 8;
const MAX_CELLS = 250_000;
/** Metres beyond the map's bounds that the grid covers. */
const GRID_MARGIN = 256;
/** Metres of padding, so that float32 rounding never misses a box. */
const BOUNDS_PADDING = 0.01;
/** Terrain sample intervals along each side of a cell. */
const TERRAIN_INTERVALS = 8;
const UNKNOWN = -1;

/**
 * A uniform grid of a map's static shapes for raycasts. Each cell lists the shapes that overlap it, and all bounding
 * boxes are packed in one array. Cells are built lazily and invalidated when their contents change.
 */
export class RayCells {
  /** The cell size in metres. */
  readonly size: number;
  /** Parallel arrays shared by all cells: each entry's bounding box and its shape. */
  boxes = new Float32Array(1024 * FLOATS_PER_BOX);
  readonly things: Fixed[] = [];
  /** Per cell: the half-open range of its entries. */
  readonly #starts: Int32Array;
  readonly #ends: Int32Array;
  readonly #tops: Float32Array;
  readonly #map: BuiltMap;
  /** The first column and row, and their counts. */
  readonly #i0: number;
  readonly #j0: number;
  readonly #columns: number;
  readonly #rows: number;
  readonly #unwatch: readonly CleanUp[];
  /** The number of entries in use; the rest belong to invalidated cells. */
  #used = 0;

  constructor(map: BuiltMap) {
    const { minX, minZ, maxX, maxZ } = map.bounds;
    const area = (maxX - minX + 2 * GRID_MARGIN) * (maxZ - minZ + 2 * GRID_MARGIN);
    const size = Math.max(MIN_CELL_SIZE, Math.sqrt(area / MAX_CELLS));
    this.size = size;
    this.#map = map;
    this.#i0 = Math.floor((minX - GRID_MARGIN) / size);
    this.#j0 = Math.floor((minZ - GRID_MARGIN) / size);
    this.#columns = Math.ceil((maxX + GRID_MARGIN) / size) - this.#i0;
    this.#rows = Math.ceil((maxZ + GRID_MARGIN) / size) - this.#j0;
    const count = this.#columns * this.#rows;
    this.#starts = new Int32Array(count).fill(UNKNOWN);
    this.#ends = new Int32Array(count);
    this.#tops = new Float32Array(count).fill(Number.NaN);
    const { solidIndex, platformIndex, colliderIndex } = map;
    this.#unwatch = [solidIndex, platformIndex, colliderIndex].map((index) =>
      index.watch((...corners) => this.#invalidate(...corners)),
    );
  }

  /** Returns a cell's index, building the cell if needed. Negative outside the grid. */
  find(i: number, j: number): number {
    const column = i - this.#i0;
    const row = j - this.#j0;
    if (column < 0 || row < 0 || column >= this.#columns || row >= this.#rows) return UNKNOWN;
    const cell = column * this.#rows + row;
    if (this.#starts[cell] === UNKNOWN) this.#layOut(cell, i * this.size, j * this.size);
    return cell;
  }

  start(cell: number): number {
    return this.#starts[cell] ?? 0;
  }

  end(cell: number): number {
    return this.#ends[cell] ?? 0;
  }

  /** An upper bound on the cell's terrain and water height. Cells outside the grid clamp to its edge. */
  top(i: number, j: number): number {
    const column = clamp(i - this.#i0, 0, this.#columns - 1);
    const row = clamp(j - this.#j0, 0, this.#rows - 1);
    const cell = column * this.#rows + row;
    let top = this.#tops[cell] ?? 0;
    if (Number.isNaN(top)) {
      const { size } = this;
      top = highestSurface(this.#map, (column + this.#i0) * size, (row + this.#j0) * size, size);
      this.#tops[cell] = top;
    }
    return top;
  }

  dispose(): void {
    runAll(this.#unwatch);
  }

  #layOut(cell: number, x: number, z: number): void {
    const found = thingsIn(this.#map, x, z, this.size);
    this.#makeRoom(found.length);
    const { boxes, things } = this;
    this.#starts[cell] = things.length;
    for (const thing of found) {
      boxes.set(boxAround(thing), things.length * FLOATS_PER_BOX);
      things.push(thing);
    }
    this.#ends[cell] = things.length;
    this.#used += found.length;
  }

  #makeRoom(count: number): void {
    const { boxes, things } = this;
    const needed = (things.length + count) * FLOATS_PER_BOX;
    if (needed <= boxes.length) return;
    if (this.#used < things.length / 2) {
      // Mostly stale entries: reset all cells instead of growing.
      things.length = 0;
      this.#starts.fill(UNKNOWN);
      this.#used = 0;
      this.#makeRoom(count);
      return;
    }
    this.boxes = new Float32Array(needed * 2);
    this.boxes.set(boxes);
  }

  #invalidate(minX: number, minZ: number, maxX: number, maxZ: number): void {
    const { size } = this;
    const i0 = Math.max(0, Math.floor(minX / size) - this.#i0);
    const i1 = Math.min(this.#columns - 1, Math.floor(maxX / size) - this.#i0);
    const j0 = Math.max(0, Math.floor(minZ / size) - this.#j0);
    const j1 = Math.min(this.#rows - 1, Math.floor(maxZ / size) - this.#j0);
    for (let i = i0; i <= i1; i++) {
      for (let j = j0; j <= j1; j++) {
        const cell = i * this.#rows + j;
        if (this.#starts[cell] === UNKNOWN) continue;
        this.#used -= this.end(cell) - this.start(cell);
        this.#starts[cell] = UNKNOWN;
      }
    }
  }
}

export const isPost = (thing: Fixed): thing is CircleCollider => 'r' in thing;

function boxAround(thing: Fixed): readonly number[] {
  if (isPost(thing)) {
    const half = thing.r + BOUNDS_PADDING;
    return [thing.x, thing.z, 1, 0, half, half, -Infinity, thing.top + BOUNDS_PADDING];
  }
  const { rect, minY, maxY } = thing;
  const { cx, cz, ux, uz, halfLen, halfWid } = rect;
  return [
    cx,
    cz,
    ux,
    uz,
    halfLen + BOUNDS_PADDING,
    halfWid + BOUNDS_PADDING,
    minY - BOUNDS_PADDING,
    maxY + BOUNDS_PADDING,
  ];
}

function thingsIn(
  { solidIndex, platformIndex, colliderIndex }: BuiltMap,
  x0: number,
  z0: number,
  size: number,
): Fixed[] {
  const x1 = x0 + size;
  const z1 = z0 + size;
  const reaches = ({ cx, cz, ux, uz, halfLen, halfWid }: OrientedRect): boolean => {
    const halfX = Math.abs(ux) * halfLen + Math.abs(uz) * halfWid;
    const halfZ = Math.abs(uz) * halfLen + Math.abs(ux) * halfWid;
    return cx + halfX >= x0 && cx - halfX <= x1 && cz + halfZ >= z0 && cz - halfZ <= z1;
  };
  const decks = platformIndex.within(x0, z0, x1, z1).filter(({ rect }) => reaches(rect));
  return [
    ...solidIndex.within(x0, z0, x1, z1).filter(({ rect, railing }) => !railing && reaches(rect)),
    ...decks.map(({ rect, top, thickness = PLATFORM_THICKNESS }): Solid => {
      return { rect, minY: top - thickness, maxY: top, effect: 'wood' };
    }),
    ...colliderIndex
      .within(x0, z0, x1, z1)
      .filter(({ x, z, r }) => reaches(new OrientedRect(x, z, 1, 0, r, r))),
  ];
}

/** Samples the height on a grid and adds a margin for peaks between samples. */
function highestSurface(
  { heightAt, waterHeightAt, ocean }: BuiltMap,
  x0: number,
  z0: number,
  size: number,
): number {
  const stride = size / TERRAIN_INTERVALS;
  let highest = ocean === false ? -Infinity : MAX_WAVE_HEIGHT;
  let steepest = 0;
  /** Indexed by j: the previous row's heights, overwritten by the current row's. */
  const grounds: number[] = [];
  for (let i = 0; i <= TERRAIN_INTERVALS; i++) {
    const x = x0 + i * stride;
    for (let j = 0; j <= TERRAIN_INTERVALS; j++) {
      const z = z0 + j * stride;
      const ground = heightAt(x, z);
      const alongX = ground - (grounds[j] ?? ground);
      const alongZ = ground - (grounds[j - 1] ?? ground);
      steepest = Math.max(steepest, Math.abs(alongX), Math.abs(alongZ));
      grounds[j] = ground;
      highest = Math.max(highest, ground, waterHeightAt?.(x, z) ?? -Infinity);
    }
  }
  return highest + steepest;
}
