import { type CleanUp, runAll } from '#core/disposal.ts';
import { clamp } from '#core/math.ts';
import { OrientedRect } from '#core/orientedRect.ts';
import { WAVE_REACH } from '#core/waves.ts';
import type { BuiltMap, CircleCollider, Solid } from '../map/builtMap.ts';
import { PLATFORM_THICKNESS } from '../map/mapRecord.ts';
import { NUMBERS } from './enterShape.ts';

/** Decks are boxes as well. */
export type Fixed = Solid | CircleCollider;

/** Metres along a side of a square, unless so many of them don't cover the map. */
const SIDE = 8;
const MOST_CELLS = 250_000;
/** Metres around a map in which things can still be met. */
const BEYOND = 256;
/** Metres: the short numbers are rounded, and no box may be missed for it. */
const ROUNDING = 0.01;
/** Along a side of a square: where the height of the ground is asked for. */
const POINTS = 8;
const UNKNOWN = -1;

/**
 * The fixed things of a map, laid out for rays: each square of the ground lists only what reaches into it, and the boxes
 * around all things stand side by side in memory. A square is laid out when the first ray crosses it, and anew when
 * something there changed.
 */
export class RayCells {
  /** Metres along a side of a square. */
  readonly size: number;
  /** By place, which the squares share: the box around each thing, and the thing. */
  boxes = new Float32Array(1024 * NUMBERS);
  readonly things: Fixed[] = [];
  /** By square: its first place, and the one after its last. */
  readonly #starts: Int32Array;
  readonly #ends: Int32Array;
  readonly #tops: Float32Array;
  readonly #map: BuiltMap;
  /** The lowest column and row, and how many there are. */
  readonly #i0: number;
  readonly #j0: number;
  readonly #columns: number;
  readonly #rows: number;
  readonly #unwatch: readonly CleanUp[];
  /** Places that squares still have; others were given up. */
  #used = 0;

  constructor(map: BuiltMap) {
    const { minX, minZ, maxX, maxZ } = map.bounds;
    const area = (maxX - minX + 2 * BEYOND) * (maxZ - minZ + 2 * BEYOND);
    const size = Math.max(SIDE, Math.sqrt(area / MOST_CELLS));
    this.size = size;
    this.#map = map;
    this.#i0 = Math.floor((minX - BEYOND) / size);
    this.#j0 = Math.floor((minZ - BEYOND) / size);
    this.#columns = Math.ceil((maxX + BEYOND) / size) - this.#i0;
    this.#rows = Math.ceil((maxZ + BEYOND) / size) - this.#j0;
    const count = this.#columns * this.#rows;
    this.#starts = new Int32Array(count).fill(UNKNOWN);
    this.#ends = new Int32Array(count);
    this.#tops = new Float32Array(count).fill(Number.NaN);
    const { solidIndex, platformIndex, colliderIndex } = map;
    this.#unwatch = [solidIndex, platformIndex, colliderIndex].map((index) =>
      index.watch((...corners) => this.#forget(...corners)),
    );
  }

  /** The number of a square, laid out; below 0 far outside the map, where nothing stands. */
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

  /** No ground and no water of the square reaches higher. Far outside all is as at the edge. */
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
      boxes.set(boxAround(thing), things.length * NUMBERS);
      things.push(thing);
    }
    this.#ends[cell] = things.length;
    this.#used += found.length;
  }

  #makeRoom(count: number): void {
    const { boxes, things } = this;
    const needed = (things.length + count) * NUMBERS;
    if (needed <= boxes.length) return;
    if (this.#used < things.length / 2) {
      // Mostly places that were given up: all squares start anew.
      things.length = 0;
      this.#starts.fill(UNKNOWN);
      this.#used = 0;
      this.#makeRoom(count);
      return;
    }
    this.boxes = new Float32Array(needed * 2);
    this.boxes.set(boxes);
  }

  #forget(minX: number, minZ: number, maxX: number, maxZ: number): void {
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
    const half = thing.r + ROUNDING;
    return [thing.x, thing.z, 1, 0, half, half, -Infinity, thing.top + ROUNDING];
  }
  const { rect, minY, maxY } = thing;
  const { cx, cz, ux, uz, halfLen, halfWid } = rect;
  return [cx, cz, ux, uz, halfLen + ROUNDING, halfWid + ROUNDING, minY - ROUNDING, maxY + ROUNDING];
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
    ...solidIndex.within(x0, z0, x1, z1).filter(({ rect }) => reaches(rect)),
    ...decks.map(({ rect, top }): Solid => {
      return { rect, minY: top - PLATFORM_THICKNESS, maxY: top, effect: 'wood' };
    }),
    ...colliderIndex
      .within(x0, z0, x1, z1)
      .filter(({ x, z, r }) => reaches(new OrientedRect(x, z, 1, 0, r, r))),
  ];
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
  /** By j: of the row before, until that of this one takes its place. */
  const grounds: number[] = [];
  for (let i = 0; i <= POINTS; i++) {
    const x = x0 + i * stride;
    for (let j = 0; j <= POINTS; j++) {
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
