// A uniform 2D grid of one model's triangles, for exact raycasts.
import { clamp } from '#core/math.ts';
import type { Triangles } from './modelColumns.ts';
import { partBounds } from './partBounds.ts';
import type { ModelRayGrid } from './staticModel.ts';

/** Target triangles per cell: fewer cost memory, more cost time. */
const TRIANGLES_PER_CELL = 1;
const MAX_CELLS_PER_AXIS = 64;
/** A triangle on a cell's edge belongs to both sides, whichever a rounded ray walks through (metres). */
const CELL_EPSILON = 1e-3;

export function buildRayGrid(parts: readonly Triangles[]): ModelRayGrid {
  const tris = cornersOf(parts);
  const box = partBounds([{ position: tris }]);
  const width = box.maxX - box.minX;
  const depth = box.maxZ - box.minZ;
  const longest = Math.max(width, depth, 0.01);
  const count = tris.length / 9;
  const fitting = Math.sqrt(
    (Math.max(width * depth, longest * longest * 0.01) * TRIANGLES_PER_CELL) / Math.max(count, 1),
  );
  const cell = Math.max(fitting, longest / MAX_CELLS_PER_AXIS);
  const nx = Math.floor(width / cell) + 1;
  const nz = Math.floor(depth / cell) + 1;
  const cells: number[][] = Array.from({ length: nx * nz }, () => []);
  const heights = new Float32Array(count * 2);
  for (let number = 0; number < count; number++) {
    const at = number * 9;
    const ax = tris[at] ?? 0;
    const bx = tris[at + 3] ?? 0;
    const cx = tris[at + 6] ?? 0;
    const az = tris[at + 2] ?? 0;
    const bz = tris[at + 5] ?? 0;
    const cz = tris[at + 8] ?? 0;
    const i0 = clampCell((Math.min(ax, bx, cx) - CELL_EPSILON - box.minX) / cell, nx);
    const i1 = clampCell((Math.max(ax, bx, cx) + CELL_EPSILON - box.minX) / cell, nx);
    const j0 = clampCell((Math.min(az, bz, cz) - CELL_EPSILON - box.minZ) / cell, nz);
    const j1 = clampCell((Math.max(az, bz, cz) + CELL_EPSILON - box.minZ) / cell, nz);
    for (let j = j0; j <= j1; j++) for (let i = i0; i <= i1; i++) cells[j * nx + i]?.push(number);
    const ay = tris[at + 1] ?? 0;
    const by = tris[at + 4] ?? 0;
    const cy = tris[at + 7] ?? 0;
    heights[number * 2] = Math.min(ay, by, cy) - CELL_EPSILON;
    heights[number * 2 + 1] = Math.max(ay, by, cy) + CELL_EPSILON;
  }
  return {
    box,
    x0: box.minX,
    z0: box.minZ,
    cell,
    nx,
    nz,
    cells,
    tris,
    heights,
    seen: new Uint32Array(count),
    stamp: 0,
  };
}

/** Builds the grid on the first raycast: most models of a map are never hit. */
export class LazyRayGrid implements ModelRayGrid {
  readonly box: ModelRayGrid['box'];
  stamp = 0;
  readonly #parts: () => readonly Triangles[];
  #built: ModelRayGrid | undefined;

  constructor(parts: () => readonly Triangles[], box: ModelRayGrid['box']) {
    this.#parts = parts;
    this.box = box;
  }

  get #grid(): ModelRayGrid {
    this.#built ??= buildRayGrid(this.#parts());
    return this.#built;
  }

  get x0(): number {
    return this.#grid.x0;
  }

  get z0(): number {
    return this.#grid.z0;
  }

  get cell(): number {
    return this.#grid.cell;
  }

  get nx(): number {
    return this.#grid.nx;
  }

  get nz(): number {
    return this.#grid.nz;
  }

  get cells(): ModelRayGrid['cells'] {
    return this.#grid.cells;
  }

  get tris(): Float32Array {
    return this.#grid.tris;
  }

  get heights(): Float32Array {
    return this.#grid.heights;
  }

  get seen(): Uint32Array {
    return this.#grid.seen;
  }
}

const clampCell = (coordinate: number, cells: number): number => clamp(Math.floor(coordinate), 0, cells - 1);

function cornersOf(parts: readonly Triangles[]): Float32Array {
  const tris = new Float32Array(parts.reduce((sum, { index }) => sum + index.length, 0) * 3);
  let to = 0;
  for (const { position, index } of parts) {
    for (let at = 0; at < index.length; at++) {
      const from = (index[at] ?? 0) * 3;
      tris[to++] = position[from] ?? 0;
      tris[to++] = position[from + 1] ?? 0;
      tris[to++] = position[from + 2] ?? 0;
    }
  }
  return tris;
}
