import type { Bounds } from '#core/bounds.ts';
import type { BuiltMap } from '../map/builtMap.ts';
import { LocalColliders, type WalkingBody } from './localColliders.ts';

/** The layout of a grid: square cells in rows of `w`. */
export interface GridLayout {
  /** Cell size in metres. */
  readonly cell: number;
  /** The minimum corner. */
  readonly x0: number;
  readonly z0: number;
  /** Columns and rows. */
  readonly w: number;
  readonly h: number;
}

export function gridLayout(area: Bounds, cell: number): GridLayout {
  const x0 = Math.floor(area.minX);
  const z0 = Math.floor(area.minZ);
  const count = (metres: number): number => Math.max(0, Math.ceil(metres / cell));
  return { cell, x0, z0, w: count(area.maxX - x0), h: count(area.maxZ - z0) };
}

/**
 * One node per walkable surface above a cell. A cell's lowest node has the cell's index; the others follow after all
 * cells, ordered by cell and then by height.
 */
export interface Surfaces {
  /** Per node: its height, 1 if it is blocked, and its cell. */
  readonly ground: Float32Array;
  readonly blocked: Uint8Array;
  readonly nodeCells: Int32Array;
  /** Per cell: its second node, or 0 if it has only one. */
  readonly upper: Int32Array;
  /** Nodes that are blocked only because the body doesn't fit at the cell centre. */
  readonly crowded: readonly number[];
}

/** Surfaces closer than this are merged (metres). */
const LAYER_GAP = 0.05;
const MAX_WADE_DEPTH_METRES = 1.3;
/** The lowest walkable terrain height at the shore of the sea. */
const MIN_SHORE_HEIGHT = -0.15;
const SIDES = [
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
] as const;
/** Nearby colliders are gathered for square blocks of this many cells per side. */
const BLOCK_CELLS = 8;

/** Finds every surface above each cell's centre, and whether the body can stand there. Yields for time slicing. */
export function* findSurfaces(
  map: BuiltMap,
  body: WalkingBody,
  layout: GridLayout,
): Generator<void, Surfaces> {
  const { cell, x0, z0, w, h } = layout;
  const lowest = {
    ground: new Float32Array(w * h),
    blocked: new Uint8Array(w * h),
    nodeCells: new Int32Array(w * h),
  };
  const others: UpperNodes = { ground: [], blocked: [], cells: [] };
  const upper = new Int32Array(w * h);
  // One for each block that the current row of cells runs through.
  const around = Array.from({ length: Math.ceil(w / BLOCK_CELLS) }, () => new LocalColliders(map, body));
  const crowded: number[] = [];
  const heights: number[] = [];
  const lowestShore = map.ocean === false ? -Infinity : MIN_SHORE_HEIGHT;

  for (let c = 0; c < w * h; c++) {
    const i = c % w;
    const j = (c - i) / w;
    if (i % BLOCK_CELLS === 0) yield;
    const x = x0 + (i + 0.5) * cell;
    const z = z0 + (j + 0.5) * cell;
    const near = around[Math.floor(i / BLOCK_CELLS)] as LocalColliders;
    if (i % BLOCK_CELLS === 0 && j % BLOCK_CELLS === 0)
      near.gather(x, z, x + (BLOCK_CELLS - 1) * cell, z + (BLOCK_CELLS - 1) * cell);
    const terrain = map.heightAt(x, z);
    const floors = near.floors(x, z);
    const water = map.waterHeightAt?.(x, z) ?? -Infinity;
    const atBorder = i === 0 || j === 0 || i === w - 1 || j === h - 1;

    lowest.nodeCells[c] = c;
    distinct(terrain, floors, heights);
    for (let layer = 0; layer < heights.length; layer++) {
      const y = heights[layer] ?? 0;
      const closed =
        atBorder ||
        water - y > MAX_WADE_DEPTH_METRES ||
        y < terrain - LAYER_GAP ||
        // A body here would step up onto the next surface.
        (heights[layer + 1] ?? Infinity) <= y + body.maxStep ||
        isAtEdge(map, near, body, x, y, z) ||
        (y < lowestShore && !floors.some((floor) => Math.abs(floor - y) <= LAYER_GAP));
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

  return { ...(yield* joinLayers(lowest, others)), upper, crowded };
}

/**
 * Whether a wide body would be partly beyond the edge of a bridge or a quay, or in deep water. Ground that falls by no more
 * than `maxSlope` is no edge.
 */
export function isAtEdge(
  map: BuiltMap,
  near: LocalColliders,
  { footing, maxSlope = 0, maxStep }: Pick<WalkingBody, 'footing' | 'maxStep'> & { maxSlope?: number },
  x: number,
  y: number,
  z: number,
): boolean {
  if (!footing) return false;
  return SIDES.some(([dx, dz]) => {
    const [besideX, besideZ] = [x + dx * footing, z + dz * footing];
    const ground = near.surfaceHeight(besideX, besideZ, y);
    const water = map.waterHeightAt?.(besideX, besideZ) ?? -Infinity;
    if (water - ground > MAX_WADE_DEPTH_METRES) return true;
    if (ground >= y - maxStep) return false;
    const halfway = near.surfaceHeight((x + besideX) / 2, (z + besideZ) / 2, y);
    return Math.max(y - halfway, halfway - ground) > (maxSlope * footing) / 2;
  });
}

interface UpperNodes {
  readonly ground: number[];
  readonly blocked: number[];
  readonly cells: number[];
}

type Layers = Pick<Surfaces, 'ground' | 'blocked' | 'nodeCells'>;

/** Yields between the arrays, since copying one takes milliseconds. */
function* joinLayers(lowest: Layers, others: UpperNodes): Generator<void, Layers> {
  const cells = lowest.ground.length;
  const nodeCount = cells + others.cells.length;
  yield;
  const ground = new Float32Array(nodeCount);
  ground.set(lowest.ground);
  ground.set(others.ground, cells);
  yield;
  const blocked = new Uint8Array(nodeCount);
  blocked.set(lowest.blocked);
  blocked.set(others.blocked, cells);
  yield;
  const nodeCells = new Int32Array(nodeCount);
  nodeCells.set(lowest.nodeCells);
  nodeCells.set(others.cells, cells);
  return { ground, blocked, nodeCells };
}

/** Writes the sorted heights into `out`, dropping those just above another. */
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
