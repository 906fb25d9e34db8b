import type { V } from '#core/vector.ts';
import type { CellFrame, Surfaces } from './surfaces.ts';

/** The steps to the eight cells around one, the straight ones first. */
export const DIRECTIONS = [
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
  [1, 1],
  [1, -1],
  [-1, 1],
  [-1, -1],
] as const;

/** What a step onto a node costs, in tenths of a cell. Beside a wall or a drop it counts for more. */
const OPEN_COST = 10;
const EDGE_COST = 14;
const NARROW_COST = 40;

/** Heights are kept as 32-bit numbers: a comparison with an exact one must allow for that. */
export const ROUNDING = 0.00001;

/** The places on which a body can stand: numbered nodes over the cells of a frame. */
export class NavNodes implements CellFrame, Omit<Surfaces, 'crowded'> {
  readonly cell: number;
  readonly x0: number;
  readonly z0: number;
  readonly w: number;
  readonly h: number;
  readonly nodeCount: number;
  readonly ground: Float32Array;
  readonly blocked: Uint8Array;
  readonly nodeCells: Int32Array;
  readonly upper: Int32Array;
  /** By node: what a step onto it costs, in tenths of a cell. */
  readonly cost: Uint8Array;
  /** Blocked nodes through which one can still walk, and where: beside the middle of their cell. */
  readonly narrow = new Map<number, { x: number; z: number }>();

  constructor(frame: CellFrame, surfaces: Surfaces, maxStep: number) {
    this.cell = frame.cell;
    this.x0 = frame.x0;
    this.z0 = frame.z0;
    this.w = frame.w;
    this.h = frame.h;
    this.nodeCount = surfaces.ground.length;
    this.ground = surfaces.ground;
    this.blocked = surfaces.blocked;
    this.nodeCells = surfaces.nodeCells;
    this.upper = surfaces.upper;
    this.cost = new Uint8Array(this.nodeCount);
    for (let k = 0; k < this.nodeCount; k++) {
      if (!this.blocked[k]) this.cost[k] = this.#isBesideEdge(k, maxStep) ? EDGE_COST : OPEN_COST;
    }
  }

  /** The cell that holds the point, −1 outside. */
  index(x: number, z: number): number {
    const i = Math.floor((x - this.x0) / this.cell);
    const j = Math.floor((z - this.z0) / this.cell);
    return i >= 0 && i < this.w && j >= 0 && j < this.h ? j * this.w + i : -1;
  }

  /** Lets people walk through a node that is blocked in the middle of its cell. */
  addNarrow(k: number, { x, y, z }: V): void {
    this.narrow.set(k, { x, z });
    this.ground[k] = y;
    this.cost[k] = NARROW_COST;
  }

  /** Where one stands on a node: in the middle of its cell, but for narrow places. */
  cx(k: number): number {
    const place = this.blocked[k] ? this.narrow.get(k) : undefined;
    return place?.x ?? this.x0 + (((this.nodeCells[k] ?? 0) % this.w) + 0.5) * this.cell;
  }

  cz(k: number): number {
    const place = this.blocked[k] ? this.narrow.get(k) : undefined;
    return place?.z ?? this.z0 + (Math.floor((this.nodeCells[k] ?? 0) / this.w) + 0.5) * this.cell;
  }

  /** The next higher node of the same cell, −1 above the last. The lowest has the cell's own number. */
  above(k: number): number {
    const cells = this.upper.length;
    if (k < cells) return this.upper[k] || -1;
    return k + 1 < this.nodeCount && this.nodeCells[k + 1] === this.nodeCells[k] ? k + 1 : -1;
  }

  /** The open node of a cell that is nearest in height, the lower of two; −1 when none is near enough. */
  openNode(cell: number, y: number, tolerance: number): number {
    return this.#nearestNode(cell, y, tolerance, false);
  }

  /** The same among all nodes through which one can walk, narrow places included. */
  passableNode(cell: number, y: number, tolerance: number): number {
    return this.#nearestNode(cell, y, tolerance, this.narrow.size > 0);
  }

  #nearestNode(cell: number, y: number, tolerance: number, narrow: boolean): number {
    let nearest = -1;
    let least = tolerance + ROUNDING;
    for (let k = cell; k >= 0; k = this.above(k)) {
      const apart = Math.abs((this.ground[k] ?? 0) - y);
      if (apart > least || (apart === least && nearest >= 0)) continue;
      if (this.blocked[k] && !(narrow && this.narrow.has(k))) continue;
      nearest = k;
      least = apart;
    }
    return nearest;
  }

  #isBesideEdge(k: number, maxStep: number): boolean {
    const y = this.ground[k] ?? 0;
    const c = this.nodeCells[k] ?? 0;
    // An open node never stands at the border, so that all its neighbours exist.
    return DIRECTIONS.some(([di, dj]) => this.openNode(c + dj * this.w + di, y, maxStep) < 0);
  }
}
