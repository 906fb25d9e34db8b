import type { V } from '#core/vector.ts';
import type { GridLayout, Surfaces } from './surfaces.ts';

/** Offsets to the eight neighbouring cells, orthogonal ones first. */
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

/** The cost of entering a node, in tenths of a cell; higher beside a wall or a drop. */
const OPEN_COST = 10;
const NEAR_OBSTACLE_COST = 14;
export const NARROW_COST = 40;

const RATED_NODES_PER_SLICE = 1024;

/** Tolerance for comparing heights stored as float32 with exact ones. */
export const HEIGHT_EPSILON = 0.00001;

/** What a set of nodes is made from: surfaces, or the nodes of another set. */
type NodeSource = GridLayout &
  Omit<Surfaces, 'crowded'> &
  Partial<Pick<NavNodes, 'cost' | 'doorways' | 'narrow'>>;

/** The nodes of a navigation grid: indexed standing positions above its cells. */
export class NavNodes implements GridLayout, Omit<Surfaces, 'crowded'> {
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
  /** Per node: the cost of entering it, in tenths of a cell. */
  readonly cost: Uint8Array;
  /**
   * Narrow nodes in line with a door, between which the body passes without its usual margin. Each has a cost for
   * leaving that line, which is highest at the door.
   */
  readonly doorways: Map<number, number>;
  /**
   * Nodes that are passed off the cell centre: that position, and the height and cost at the centre. Most are blocked
   * there.
   */
  readonly narrow: Map<number, { x: number; z: number; ground: number; cost: number }>;

  constructor(source: NodeSource) {
    this.cell = source.cell;
    this.x0 = source.x0;
    this.z0 = source.z0;
    this.w = source.w;
    this.h = source.h;
    this.nodeCount = source.ground.length;
    this.ground = source.ground;
    this.blocked = source.blocked;
    this.nodeCells = source.nodeCells;
    this.upper = source.upper;
    this.cost = source.cost ?? new Uint8Array(this.nodeCount);
    this.doorways = source.doorways ?? new Map();
    this.narrow = source.narrow ?? new Map();
  }

  /** Sets the costs of the open nodes. Yields for time slicing. */
  *rate(maxStep: number): Generator<void, void> {
    for (let k = 0; k < this.nodeCount; k++) {
      if (k % RATED_NODES_PER_SLICE === 0) yield;
      if (!this.blocked[k]) this.cost[k] = this.#isNearObstacle(k, maxStep) ? NEAR_OBSTACLE_COST : OPEN_COST;
    }
  }

  /** The cell that contains the point; −1 outside the grid. */
  index(x: number, z: number): number {
    const i = Math.floor((x - this.x0) / this.cell);
    const j = Math.floor((z - this.z0) / this.cell);
    return i >= 0 && i < this.w && j >= 0 && j < this.h ? j * this.w + i : -1;
  }

  /** Moves a node off its cell centre, to a position where it is passable. */
  addNarrow(k: number, { x, y, z }: V): void {
    const centre = this.narrow.get(k);
    const { ground, cost } = centre ?? { ground: this.ground[k] ?? 0, cost: this.cost[k] ?? 0 };
    this.narrow.set(k, { x, z, ground, cost });
    this.ground[k] = y;
    this.cost[k] = NARROW_COST;
  }

  /** Moves it back. */
  removeNarrow(k: number): void {
    const centre = this.narrow.get(k);
    if (!centre) return;
    this.ground[k] = centre.ground;
    this.cost[k] = centre.cost;
    this.narrow.delete(k);
    this.doorways.delete(k);
  }

  /** A node's position: its cell centre, except for narrow nodes. */
  cx(k: number): number {
    const position = this.cost[k] === NARROW_COST ? this.narrow.get(k) : undefined;
    return position?.x ?? this.x0 + (((this.nodeCells[k] ?? 0) % this.w) + 0.5) * this.cell;
  }

  cz(k: number): number {
    const position = this.cost[k] === NARROW_COST ? this.narrow.get(k) : undefined;
    return position?.z ?? this.z0 + (Math.floor((this.nodeCells[k] ?? 0) / this.w) + 0.5) * this.cell;
  }

  /** The next higher node of the same cell, or −1. The lowest node's index is the cell's index. */
  above(k: number): number {
    const cells = this.upper.length;
    if (k < cells) return this.upper[k] || -1;
    return k + 1 < this.nodeCount && this.nodeCells[k + 1] === this.nodeCells[k] ? k + 1 : -1;
  }

  /** The cell's node nearest in height, blocked or not; −1 outside the grid. */
  nearestLayer(cell: number, y: number): number {
    let nearest = cell;
    let minDiff = Infinity;
    for (let k = cell; k >= 0; k = this.above(k)) {
      const heightDiff = Math.abs((this.ground[k] ?? 0) - y);
      if (heightDiff < minDiff) [nearest, minDiff] = [k, heightDiff];
    }
    return nearest;
  }

  /** The cell's open node nearest in height (the lower on a tie); −1 if none is within the tolerance. */
  openNode(cell: number, y: number, tolerance: number): number {
    return this.nearestNode(cell, y, tolerance, false);
  }

  /** Like `openNode`, but includes narrow nodes. */
  passableNode(cell: number, y: number, tolerance: number): number {
    return this.nearestNode(cell, y, tolerance, this.narrow.size > 0);
  }

  // Not a #private method: door views inherit from a grid by prototype.
  private nearestNode(cell: number, y: number, tolerance: number, narrow: boolean): number {
    let nearest = -1;
    let minDiff = tolerance + HEIGHT_EPSILON;
    for (let k = cell; k >= 0; k = this.above(k)) {
      const heightDiff = Math.abs((this.ground[k] ?? 0) - y);
      if (heightDiff > minDiff || (heightDiff === minDiff && nearest >= 0)) continue;
      if (this.blocked[k] && !(narrow && this.narrow.has(k))) continue;
      nearest = k;
      minDiff = heightDiff;
    }
    return nearest;
  }

  #isNearObstacle(k: number, maxStep: number): boolean {
    const y = this.ground[k] ?? 0;
    const c = this.nodeCells[k] ?? 0;
    // Open nodes are never on the border, so all neighbours exist.
    return DIRECTIONS.some(([di, dj]) => this.openNode(c + dj * this.w + di, y, maxStep) < 0);
  }
}
