import type { BuiltMap } from '../map/builtMap.ts';
import { withoutMargin } from './doorwayNodes.ts';
import { LocalColliders } from './localColliders.ts';
import { DIRECTIONS, HEIGHT_EPSILON, NARROW_COST, type NavNodes } from './navNodes.ts';
import { squeezesThrough } from './squeeze.ts';
import { isTooSteep, STEERING_ERROR_METRES, type Walker, walkStraight } from './straightWalk.ts';

/** A node's outgoing edges, at most one per direction. A search reuses one as its output buffer. */
export class NavEdgeList {
  count = 0;
  readonly to = new Int32Array(DIRECTIONS.length);
  /** In tenths of a cell. */
  readonly cost = new Float64Array(DIRECTIONS.length);
}

/** Base step costs in tenths of a cell, scaled by the target node's cost; and the cost per metre of height change. */
const STRAIGHT_COST = 10;
const DIAGONAL_COST = 14;
const CLIMB_COST_PER_METRE = 5;
/** Edges that slide along walls or graze the side of a staircase are flagged and penalized, so that paths prefer other edges. */
const SQUEEZE_FLAG = 0x80;
const SQUEEZE_COST_FACTOR = 2;
/** A walk arrives at a node if it ends within this many metres of its height. */
export const ARRIVAL_TOLERANCE = 0.3;
/** Edges are computed on first use, for square blocks of this many cells per side. */
const BLOCK_CELLS = 4;
const COLUMNS = Int32Array.from(DIRECTIONS, ([column]) => column);
const ROWS = Int32Array.from(DIRECTIONS, ([, row]) => row);

/** The edges of a navigation grid, computed lazily and cached in eight bytes per node. */
export class NavEdges {
  readonly #nodes: NavNodes;
  /** The colliders around the current block, and around its current node. */
  readonly #near: LocalColliders;
  readonly #here: LocalColliders;
  /** The same for a body without its margin. */
  readonly #tight: LocalColliders;
  readonly #walker: Walker;
  /** How far neighbouring nodes may differ in height. A staircase may have several low steps between two cells. */
  readonly #maxClimb: number;
  /**
   * Per node and direction: the 1-based layer of the target node in the neighbouring cell, plus the squeeze flag; 0 if
   * there is no edge.
   */
  readonly #edges: Uint8Array;
  /** Per cell: whether its nodes' edges are cached. */
  readonly #cached: Uint8Array;
  /** The first cell of the block being computed (−1 between blocks), and its next row. */
  #block = -1;
  #row = 0;

  constructor(nodes: NavNodes, map: BuiltMap, walker: Walker) {
    this.#nodes = nodes;
    this.#near = new LocalColliders(map, walker);
    this.#here = new LocalColliders(map, walker);
    this.#tight = new LocalColliders(map, withoutMargin(walker));
    this.#walker = walker;
    this.#maxClimb = Math.max(walker.maxStep, walker.maxSlope * Math.min(nodes.cell, 1));
    this.#edges = new Uint8Array(nodes.nodeCount * DIRECTIONS.length);
    this.#cached = new Uint8Array(nodes.w * nodes.h);
  }

  /** Whether the edges of node `k` are cached. */
  isCached(k: number): boolean {
    return this.#cached[this.#nodes.nodeCells[k] ?? 0] === 1;
  }

  /**
   * Computes one slice of the edges around node `k`, for time-sliced callers; `from` would compute all at once. Returns
   * whether they are complete.
   */
  explore(k: number): boolean {
    return this.#computeSlice(this.#nodes.nodeCells[k] ?? 0);
  }

  /** Writes the outgoing edges of node `k`, in the order of `DIRECTIONS`. */
  from(k: number, out: NavEdgeList): NavEdgeList {
    const { w, ground, cost, nodeCells, upper, doorways } = this.#nodes;
    const cell = nodeCells[k] ?? 0;
    while (!this.#cached[cell]) this.#computeSlice(cell);

    const y = ground[k] ?? 0;
    const first = k * DIRECTIONS.length;
    let count = 0;
    for (let d = 0; d < DIRECTIONS.length; d++) {
      const edge = this.#edges[first + d];
      if (!edge) continue;
      const layer = edge & ~SQUEEZE_FLAG;
      const next = cell + (ROWS[d] ?? 0) * w + (COLUMNS[d] ?? 0);
      const to = layer === 1 ? next : (upper[next] ?? 0) + layer - 2;
      out.to[count] = to;
      const level = ((d < 4 ? STRAIGHT_COST : DIAGONAL_COST) * (cost[to] ?? 0)) / 10;
      out.cost[count++] =
        (edge & SQUEEZE_FLAG ? SQUEEZE_COST_FACTOR * level : level) +
        CLIMB_COST_PER_METRE * Math.abs((ground[to] ?? 0) - y) +
        (doorways.size > 0 && (cost[k] === NARROW_COST || cost[to] === NARROW_COST)
          ? sideExitCost(doorways, k, to)
          : 0);
    }
    out.count = count;
    return out;
  }

  /** Invalidates the edges in an area where static geometry changed. */
  invalidate(minX: number, minZ: number, maxX: number, maxZ: number): void {
    this.#block = -1;
    const { w, h, x0, z0, cell } = this.#nodes;
    const reach = this.#walker.clearance * Math.SQRT2 + cell;
    const i0 = Math.max(0, Math.floor((minX - reach - x0) / cell));
    const i1 = Math.min(w, Math.ceil((maxX + reach - x0) / cell));
    const j1 = Math.min(h, Math.ceil((maxZ + reach - z0) / cell));
    for (let j = Math.max(0, Math.floor((minZ - reach - z0) / cell)); j < j1; j++) {
      this.#cached.fill(0, j * w + i0, j * w + Math.max(i0, i1));
    }
  }

  /**
   * One slice of work on the cell's block: the first gathers colliders, each later one computes a row. Returns whether
   * the block is complete.
   */
  #computeSlice(cell: number): boolean {
    const nodes = this.#nodes;
    const { w, h, x0, z0, cell: size } = nodes;
    const i0 = Math.floor((cell % w) / BLOCK_CELLS) * BLOCK_CELLS;
    const j0 = Math.floor(cell / w / BLOCK_CELLS) * BLOCK_CELLS;
    const i1 = Math.min(i0 + BLOCK_CELLS, w);
    const j1 = Math.min(j0 + BLOCK_CELLS, h);
    const block = j0 * w + i0;
    if (this.#block !== block) {
      // Edges end in the cells around the block.
      const [minX, minZ] = [x0 + (i0 - 2) * size, z0 + (j0 - 2) * size];
      this.#near.gather(minX, minZ, x0 + (i1 + 2) * size, z0 + (j1 + 2) * size);
      this.#block = block;
      this.#row = j0;
      return false;
    }
    const row = this.#row++ * w;
    for (let c = row + i0; c < row + i1; c++) {
      for (let k = c; k >= 0; k = nodes.above(k)) {
        if (!nodes.blocked[k] || nodes.narrow.has(k)) this.#computeEdges(k);
      }
      this.#cached[c] = 1;
    }
    if (this.#row < j1) return false;
    this.#block = -1;
    return true;
  }

  #computeEdges(k: number): void {
    const nodes = this.#nodes;
    const { isEmpty } = this.#here.select(this.#near, nodes.cx(k), nodes.cz(k), nodes.cell * 2);
    const first = k * DIRECTIONS.length;
    for (let d = 0; d < DIRECTIONS.length; d++) this.#edges[first + d] = this.#edgeFrom(k, d, isEmpty);
  }

  /** The entry of `#edges` for one direction. Where there are no colliders, the nodes alone decide. */
  #edgeFrom(k: number, d: number, isEmpty: boolean): number {
    const nodes = this.#nodes;
    const { maxStep, riserTolerance } = this.#walker;
    const { w, blocked, doorways } = nodes;
    const cell = nodes.nodeCells[k] ?? 0;
    const column = COLUMNS[d] ?? 0;
    const row = (ROWS[d] ?? 0) * w;
    const next = cell + row + column;
    const y = nodes.ground[k] ?? 0;
    const maxRise = this.#maxClimb + (isEmpty ? 0 : riserTolerance);
    const target = nodes.passableNode(next, y, maxRise);
    if (target < 0) return 0;
    const isNarrow = !!blocked[k] || !!blocked[target] || doorways.has(k) || doorways.has(target);
    // No corner cutting, except in narrow passages.
    const needsSides = d >= 4 && !isNarrow;
    if (needsSides && nodes.openNode(cell + column, y, maxStep) < 0) return 0;
    if (needsSides && nodes.openNode(cell + row, y, maxStep) < 0) return 0;
    if (isEmpty) return this.#rises(k, next, maxRise) || isTooSteep(nodes, k, next, this.#walker) ? 0 : 1;
    const arrival = this.#walk(k, target);
    if (arrival >= 0) {
      if (this.#rises(k, arrival, maxRise)) return 0;
      return this.#entry(next, arrival, arrival !== next && this.#grazes(k, arrival));
    }
    const squeezes = isNarrow && !this.#rises(k, target, this.#maxClimb) && this.#squeezes(k, target);
    return squeezes ? this.#entry(next, target, true) : 0;
  }

  /** Whether a node is more than `max` metres higher or lower than another. */
  #rises(from: number, to: number, max: number): boolean {
    const { ground } = this.#nodes;
    return Math.abs((ground[to] ?? 0) - (ground[from] ?? 0)) > max + HEIGHT_EPSILON;
  }

  /** The entry for a node above the cell `next`; 0 if the cell has too many. */
  #entry(next: number, to: number, squeezes: boolean): number {
    const layer = to === next ? 1 : to - (this.#nodes.upper[next] ?? 0) + 2;
    if (layer >= SQUEEZE_FLAG) return 0;
    return squeezes ? layer | SQUEEZE_FLAG : layer;
  }

  /** The node that a straight walk toward a neighbour arrives at; −1 if obstructed. */
  #walk(from: number, target: number): number {
    const nodes = this.#nodes;
    const arrival = walkStraight(
      nodes,
      this.#here,
      this.#walker,
      nodes.cx(from),
      nodes.cz(from),
      nodes.cx(target),
      nodes.cz(target),
      nodes.ground[from] ?? 0,
    );
    return arrival === undefined
      ? -1
      : nodes.passableNode(nodes.nodeCells[target] ?? 0, arrival, ARRIVAL_TOLERANCE);
  }

  /** Whether a climb fails for a walker who is a little to one side of it. */
  #grazes(from: number, to: number): boolean {
    const nodes = this.#nodes;
    const y = nodes.ground[from] ?? 0;
    if ((nodes.ground[to] ?? 0) - y <= ARRIVAL_TOLERANCE) return false;
    const [ax, az, bx, bz] = [nodes.cx(from), nodes.cz(from), nodes.cx(to), nodes.cz(to)];
    const scale = STEERING_ERROR_METRES / (Math.hypot(bx - ax, bz - az) || 1);
    return [scale, -scale].some((side) => {
      const [dx, dz] = [(bz - az) * side, (ax - bx) * side];
      return (
        walkStraight(nodes, this.#here, this.#walker, ax + dx, az + dz, bx + dx, bz + dz, y) === undefined
      );
    });
  }

  #squeezes(from: number, target: number): boolean {
    const nodes = this.#nodes;
    const [ax, az, bx, bz] = [nodes.cx(from), nodes.cz(from), nodes.cx(target), nodes.cz(target)];
    const isDoorway = nodes.doorways.has(from) || nodes.doorways.has(target);
    const near = isDoorway ? this.#tight.select(this.#near, ax, az, nodes.cell * 2) : this.#here;
    return squeezesThrough(near, this.#walker, ax, az, bx, bz, nodes.ground[from] ?? 0);
  }
}

/** The cost of an edge that joins or leaves the line through a door. */
const sideExitCost = (doorways: ReadonlyMap<number, number>, from: number, to: number): number =>
  doorways.has(from) === doorways.has(to) ? 0 : (doorways.get(from) ?? doorways.get(to) ?? 0);
