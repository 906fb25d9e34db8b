import type { BuiltMap } from '../map/builtMap.ts';
import type { Bounds } from '../map/mapRecord.ts';
import { Surroundings, type WalkingBody } from './surroundings.ts';

/** Square cells over the ground, in rows of `w`. */
export interface CellFrame {
  /** Metres along a side of a cell. */
  readonly cell: number;
  /** The low corner. */
  readonly x0: number;
  readonly z0: number;
  /** Columns and rows. */
  readonly w: number;
  readonly h: number;
}

export function frameOf(area: Bounds, cell: number): CellFrame {
  const x0 = Math.floor(area.minX);
  const z0 = Math.floor(area.minZ);
  return { cell, x0, z0, w: Math.ceil((area.maxX - x0) / cell), h: Math.ceil((area.maxZ - z0) / cell) };
}

/**
 * One node for each surface that can be walked on above a cell. A cell's lowest node has the cell's own number;
 * the others follow after all cells, in the order of their cells and within a cell from low to high.
 */
export interface Surfaces {
  /** By node: its height, 1 where it can never be stood on, and its cell. */
  readonly ground: Float32Array;
  readonly blocked: Uint8Array;
  readonly nodeCells: Int32Array;
  /** By cell: its second node, 0 where it has only one. */
  readonly upper: Int32Array;
  /** The blocked nodes that have no room in the middle of their cell, but nothing else against them. */
  readonly crowded: readonly number[];
}

/** Surfaces this near to each other are one, in metres. */
const LAYER_GAP = 0.05;
/** People wade this deep. */
const DEEPEST_WADE = 1.3;
/** The ground of a shore is walked on down to this height. */
const LOWEST_SHORE = -0.15;
/** What stands around is gathered for square blocks of so many cells a side. */
const BLOCK = 8;

/** Finds every surface above the middle of each cell, and whether the body can stand there. */
export function findSurfaces(map: BuiltMap, body: WalkingBody, frame: CellFrame): Surfaces {
  const { cell, x0, z0, w, h } = frame;
  const lowest = { ground: new Float32Array(w * h), blocked: new Uint8Array(w * h) };
  const others = { ground: [] as number[], blocked: [] as number[], cells: [] as number[] };
  const upper = new Int32Array(w * h);
  // One for each block that the current row of cells runs through.
  const around = Array.from({ length: Math.ceil(w / BLOCK) }, () => new Surroundings(map, body));
  const crowded: number[] = [];
  const heights: number[] = [];

  for (let c = 0; c < w * h; c++) {
    const i = c % w;
    const j = (c - i) / w;
    const x = x0 + (i + 0.5) * cell;
    const z = z0 + (j + 0.5) * cell;
    const near = around[Math.floor(i / BLOCK)] as Surroundings;
    if (i % BLOCK === 0 && j % BLOCK === 0) near.gather(x, z, x + (BLOCK - 1) * cell, z + (BLOCK - 1) * cell);
    const terrain = map.heightAt(x, z);
    const floors = near.floors(x, z);
    const water = map.waterHeightAt?.(x, z) ?? -Infinity;
    const atBorder = i === 0 || j === 0 || i === w - 1 || j === h - 1;

    distinct(terrain, floors, heights);
    for (let layer = 0; layer < heights.length; layer++) {
      const y = heights[layer] ?? 0;
      const closed =
        atBorder ||
        water - y > DEEPEST_WADE ||
        y < terrain - LAYER_GAP ||
        // Whoever comes here stands on the next surface instead.
        (heights[layer + 1] ?? Infinity) <= y + body.maxStep ||
        (y < LOWEST_SHORE && !floors.some((floor) => Math.abs(floor - y) <= LAYER_GAP));
      const isCrowded = !closed && !near.bodyFits(x, z, y);
      const node = layer === 0 ? c : w * h + others.cells.length;
      if (isCrowded) crowded.push(node);
      if (layer === 0) {
        lowest.ground[c] = y;
        lowest.blocked[c] = closed || isCrowded ? 1 : 0;
        continue;
      }
      if (layer === 1) upper[c] = node;
      others.ground.push(y);
      others.blocked.push(closed || isCrowded ? 1 : 0);
      others.cells.push(c);
    }
  }

  const nodeCount = w * h + others.cells.length;
  const ground = new Float32Array(nodeCount);
  const blocked = new Uint8Array(nodeCount);
  const nodeCells = new Int32Array(nodeCount);
  for (let c = 0; c < w * h; c++) nodeCells[c] = c;
  ground.set(lowest.ground);
  ground.set(others.ground, w * h);
  blocked.set(lowest.blocked);
  blocked.set(others.blocked, w * h);
  nodeCells.set(others.cells, w * h);
  return { ground, blocked, nodeCells, upper, crowded };
}

/** The heights from low to high, without those just above another, written into `out`. */
function distinct(terrain: number, floors: readonly number[], out: number[]): void {
  out.length = 0;
  out.push(terrain);
  if (floors.length === 0) return;
  out.push(...floors);
  out.sort((a, b) => a - b);
  let last = -Infinity;
  let kept = 0;
  for (const y of out) {
    if (y - last > LAYER_GAP) out[kept++] = y;
    last = y;
  }
  out.length = kept;
}
