import { type CleanUp, runAll } from '#core/disposal.ts';
import { clamp } from '#core/math.ts';
import type { OrientedRect } from '#core/orientedRect.ts';
import { WAVE_REACH } from '#core/waves.ts';
import type { BuiltMap, CircleCollider, Solid } from '../map/builtMap.ts';
import { PLATFORM_THICKNESS } from '../map/mapRecord.ts';

/** What stands on one square of the ground. */
export interface RayCell {
  /** Six numbers for each box: its middle, the direction of its length, and half of each side. */
  readonly sides: Float32Array;
  /** Decks are boxes as well. */
  readonly boxes: readonly Solid[];
  readonly posts: readonly CircleCollider[];
}

/** Metres along a side of a square, unless so many of them don't cover the map. */
const SIDE = 8;
const MOST_CELLS = 250_000;
/** Numbers a box in `sides`. */
export const SIDES = 6;
/** Metres around a map in which things can still be met. */
const BEYOND = 256;
/** Along a side of a square: where the height of the ground is asked for. */
const POINTS = 8;
/** Metres: the short numbers are rounded, and no box may be missed for it. */
const ROUNDING = 0.01;
const BARE: RayCell = { sides: new Float32Array(0), boxes: [], posts: [] };

/**
 * The fixed things of a map, laid out for rays: each square lists only what reaches into it, and keeps the outlines
 * side by side in memory. A square is laid out when the first ray crosses it, and anew when something there changed.
 */
export class RayCells {
  /** Metres along a side of a square. */
  readonly size: number;
  readonly #map: BuiltMap;
  /** The lowest column and row, and how many there are. */
  readonly #i0: number;
  readonly #j0: number;
  readonly #columns: number;
  readonly #rows: number;
  readonly #cells: (RayCell | undefined)[];
  readonly #tops: Float32Array;
  readonly #unwatch: readonly CleanUp[];

  constructor(map: BuiltMap) {
    const { minX, minZ, maxX, maxZ } = map.bounds;
    const size = Math.max(
      SIDE,
      Math.sqrt(((maxX - minX + 2 * BEYOND) * (maxZ - minZ + 2 * BEYOND)) / MOST_CELLS),
    );
    this.size = size;
    this.#map = map;
    this.#i0 = Math.floor((minX - BEYOND) / size);
    this.#j0 = Math.floor((minZ - BEYOND) / size);
    this.#columns = Math.ceil((maxX + BEYOND) / size) - this.#i0;
    this.#rows = Math.ceil((maxZ + BEYOND) / size) - this.#j0;
    this.#cells = new Array<RayCell | undefined>(this.#columns * this.#rows).fill(undefined);
    this.#tops = new Float32Array(this.#cells.length).fill(Number.NaN);
    const { solidIndex, platformIndex, colliderIndex } = map;
    this.#unwatch = [solidIndex, platformIndex, colliderIndex].map((index) =>
      index.watch((...corners) => this.#forget(...corners)),
    );
  }

  at(i: number, j: number): RayCell {
    const column = i - this.#i0;
    const row = j - this.#j0;
    if (column < 0 || row < 0 || column >= this.#columns || row >= this.#rows) return BARE;
    const place = column * this.#rows + row;
    let cell = this.#cells[place];
    if (!cell) {
      cell = layOut(this.#map, i * this.size, j * this.size, this.size);
      this.#cells[place] = cell;
    }
    return cell;
  }

  /** No ground and no water of the square reaches higher. Far outside all is as at the edge. */
  top(i: number, j: number): number {
    const column = clamp(i - this.#i0, 0, this.#columns - 1);
    const row = clamp(j - this.#j0, 0, this.#rows - 1);
    const place = column * this.#rows + row;
    let top = this.#tops[place] ?? 0;
    if (Number.isNaN(top)) {
      const { size } = this;
      top = highestSurface(this.#map, (column + this.#i0) * size, (row + this.#j0) * size, size);
      this.#tops[place] = top;
    }
    return top;
  }

  dispose(): void {
    runAll(this.#unwatch);
  }

  #forget(minX: number, minZ: number, maxX: number, maxZ: number): void {
    const { size } = this;
    const i0 = Math.max(0, Math.floor(minX / size) - this.#i0);
    const i1 = Math.min(this.#columns - 1, Math.floor(maxX / size) - this.#i0);
    const j0 = Math.max(0, Math.floor(minZ / size) - this.#j0);
    const j1 = Math.min(this.#rows - 1, Math.floor(maxZ / size) - this.#j0);
    for (let i = i0; i <= i1; i++) for (let j = j0; j <= j1; j++) this.#cells[i * this.#rows + j] = undefined;
  }
}

function layOut(
  { solidIndex, platformIndex, colliderIndex }: BuiltMap,
  x0: number,
  z0: number,
  size: number,
): RayCell {
  const x1 = x0 + size;
  const z1 = z0 + size;
  const reaches = ({ cx, cz, ux, uz, halfLen, halfWid }: OrientedRect): boolean => {
    const halfX = Math.abs(ux) * halfLen + Math.abs(uz) * halfWid;
    const halfZ = Math.abs(uz) * halfLen + Math.abs(ux) * halfWid;
    return cx + halfX >= x0 && cx - halfX <= x1 && cz + halfZ >= z0 && cz - halfZ <= z1;
  };
  const boxes = solidIndex.within(x0, z0, x1, z1).filter(({ rect }) => reaches(rect));
  for (const { rect, top } of platformIndex.within(x0, z0, x1, z1)) {
    if (reaches(rect)) boxes.push({ rect, minY: top - PLATFORM_THICKNESS, maxY: top, effect: 'wood' });
  }
  const posts = colliderIndex
    .within(x0, z0, x1, z1)
    .filter(({ x, z, r }) => x + r >= x0 && x - r <= x1 && z + r >= z0 && z - r <= z1);
  if (boxes.length + posts.length === 0) return BARE;

  const sides = new Float32Array(boxes.length * SIDES);
  boxes.forEach(({ rect: { cx, cz, ux, uz, halfLen, halfWid } }, n) => {
    sides.set([cx, cz, ux, uz, halfLen + ROUNDING, halfWid + ROUNDING], n * SIDES);
  });
  return { sides, boxes, posts };
}

/** Asks at many points, and allows for what may rise between them. */
function highestSurface(
  { heightAt, waterHeightAt, ocean }: BuiltMap,
  x0: number,
  z0: number,
  size: number,
): number {
  const stride = size / POINTS;
  let highest = ocean === false ? -Infinity : WAVE_REACH;
  let steepest = 0;
  for (let i = 0; i <= POINTS; i++) {
    const x = x0 + i * stride;
    let before = heightAt(x, z0);
    for (let j = 0; j <= POINTS; j++) {
      const z = z0 + j * stride;
      const ground = heightAt(x, z);
      steepest = Math.max(steepest, Math.abs(ground - before));
      before = ground;
      highest = Math.max(highest, ground, waterHeightAt?.(x, z) ?? -Infinity);
    }
  }
  return highest + steepest;
}
