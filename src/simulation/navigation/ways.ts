import type { BuiltMap } from '../map/builtMap.ts';
import { DIRECTIONS, type NavNodes, ROUNDING } from './navNodes.ts';
import { squeezesThrough } from './squeeze.ts';
import { isTooSteep, type Walker, walkStraight } from './straightWalk.ts';
import { Surroundings } from './surroundings.ts';

/** The ways that lead away from a node: at most one a direction. Whoever searches keeps one and has it refilled. */
export class WayList {
  count = 0;
  readonly to = new Int32Array(DIRECTIONS.length);
  /** In tenths of a cell. */
  readonly cost = new Float64Array(DIRECTIONS.length);
}

/** What a step costs, in tenths of a cell, before its node's own cost; and a metre up or down. */
const STRAIGHT = 10;
const DIAGONAL = 14;
const CLIMB = 5;
/** A way past walls that brush the walker is taken only where there is no better one. */
const SQUEEZED = 0x80;
const SQUEEZE = 2;
/** A walk arrives at a node when it ends this near to its height, in metres. */
export const ARRIVAL = 0.3;
/** Ways are found for square blocks of so many cells a side, when one of their nodes is first asked for. */
const BLOCK = 4;
const COLUMNS = Int32Array.from(DIRECTIONS, ([column]) => column);
const ROWS = Int32Array.from(DIRECTIONS, ([, row]) => row);

/** Where one can walk from each node, found once and kept in eight bytes a node. */
export class Ways {
  readonly #nodes: NavNodes;
  /** What stands around the block, and around one node of it. */
  readonly #near: Surroundings;
  readonly #here: Surroundings;
  readonly #walker: Walker;
  /**
   * By node and direction: the layer of the neighbouring cell to which the way leads, from 1, and whether it
   * squeezes past walls; 0 where there is none.
   */
  readonly #ways: Uint8Array;
  /** By cell: whether the ways of its nodes were found. */
  readonly #known: Uint8Array;
  /** The first cell of the block whose ways are being found, −1 between blocks; and its next row. */
  #block = -1;
  #row = 0;

  constructor(nodes: NavNodes, map: BuiltMap, walker: Walker) {
    this.#nodes = nodes;
    this.#near = new Surroundings(map, walker);
    this.#here = new Surroundings(map, walker);
    this.#walker = walker;
    this.#ways = new Uint8Array(nodes.nodeCount * DIRECTIONS.length);
    this.#known = new Uint8Array(nodes.w * nodes.h);
  }

  /** Whether the ways of node `k` were found already. */
  knows(k: number): boolean {
    return this.#known[this.#nodes.nodeCells[k] ?? 0] === 1;
  }

  /**
   * Finds some of the ways around node `k`, for those who watch their time: `from` would find all of them at once.
   * Answers whether that was the last of them.
   */
  explore(k: number): boolean {
    return this.#findMore(this.#nodes.nodeCells[k] ?? 0);
  }

  /** Writes the ways that lead away from node `k`, in the order of the directions. */
  from(k: number, out: WayList): WayList {
    const { w, ground, cost, nodeCells, upper } = this.#nodes;
    const cell = nodeCells[k] ?? 0;
    while (!this.#known[cell]) this.#findMore(cell);

    const y = ground[k] ?? 0;
    const first = k * DIRECTIONS.length;
    let count = 0;
    for (let d = 0; d < DIRECTIONS.length; d++) {
      const way = this.#ways[first + d];
      if (!way) continue;
      const layer = way & ~SQUEEZED;
      const next = cell + (ROWS[d] ?? 0) * w + (COLUMNS[d] ?? 0);
      const to = layer === 1 ? next : (upper[next] ?? 0) + layer - 2;
      out.to[count] = to;
      const level = ((d < 4 ? STRAIGHT : DIAGONAL) * (cost[to] ?? 0)) / 10;
      out.cost[count++] =
        (way & SQUEEZED ? SQUEEZE * level : level) + CLIMB * Math.abs((ground[to] ?? 0) - y);
    }
    out.count = count;
    return out;
  }

  /** Has the ways found anew between two corners, where something fixed came or went. */
  forget(minX: number, minZ: number, maxX: number, maxZ: number): void {
    this.#block = -1;
    const { w, h, x0, z0, cell } = this.#nodes;
    const reach = this.#walker.clearance * Math.SQRT2 + cell;
    const i0 = Math.max(0, Math.floor((minX - reach - x0) / cell));
    const i1 = Math.min(w, Math.ceil((maxX + reach - x0) / cell));
    const j1 = Math.min(h, Math.ceil((maxZ + reach - z0) / cell));
    for (let j = Math.max(0, Math.floor((minZ - reach - z0) / cell)); j < j1; j++) {
      this.#known.fill(0, j * w + i0, j * w + Math.max(i0, i1));
    }
  }

  /**
   * The next bit of work on the block in which a cell lies: looks around once, then finds the ways of one row after
   * the other. Answers whether that was the last one.
   */
  #findMore(cell: number): boolean {
    const nodes = this.#nodes;
    const { w, h, x0, z0, cell: size } = nodes;
    const i0 = Math.floor((cell % w) / BLOCK) * BLOCK;
    const j0 = Math.floor(cell / w / BLOCK) * BLOCK;
    const i1 = Math.min(i0 + BLOCK, w);
    const j1 = Math.min(j0 + BLOCK, h);
    const block = j0 * w + i0;
    if (this.#block !== block) {
      // The walks end in the cells around the block.
      const [minX, minZ] = [x0 + (i0 - 2) * size, z0 + (j0 - 2) * size];
      this.#near.gather(minX, minZ, x0 + (i1 + 2) * size, z0 + (j1 + 2) * size);
      this.#block = block;
      this.#row = j0;
      return false;
    }
    const row = this.#row++ * w;
    for (let c = row + i0; c < row + i1; c++) {
      for (let k = c; k >= 0; k = nodes.above(k)) {
        if (!nodes.blocked[k] || nodes.narrow.has(k)) this.#findFrom(k);
      }
      this.#known[c] = 1;
    }
    if (this.#row < j1) return false;
    this.#block = -1;
    return true;
  }

  #findFrom(k: number): void {
    const nodes = this.#nodes;
    const { maxStep, maxSlope } = this.#walker;
    const { w, cell: size, blocked } = nodes;
    const cell = nodes.nodeCells[k] ?? 0;
    const y = nodes.ground[k] ?? 0;
    const first = k * DIRECTIONS.length;
    this.#ways.fill(0, first, first + DIRECTIONS.length);
    const { isBare } = this.#here.select(this.#near, nodes.cx(k), nodes.cz(k), size * 2);
    for (let d = 0; d < DIRECTIONS.length; d++) {
      const di = COLUMNS[d] ?? 0;
      const dj = ROWS[d] ?? 0;
      const next = cell + dj * w + di;
      const aim = nodes.passableNode(next, y, maxStep);
      if (aim < 0) continue;
      const isNarrow = !!blocked[k] || !!blocked[aim];
      // Nobody cuts a corner, but in narrow places it has to be passed closely.
      if (d >= 4 && !isNarrow && nodes.openNode(cell + di, y, maxStep) < 0) continue;
      if (d >= 4 && !isNarrow && nodes.openNode(cell + dj * w, y, maxStep) < 0) continue;
      let to = isBare ? next : this.#walk(k, aim);
      const squeezes = to < 0 && isNarrow && this.#squeezes(k, aim);
      if (squeezes) to = aim;
      if (to < 0 || Math.abs((nodes.ground[to] ?? 0) - y) > maxStep + ROUNDING) continue;
      if (isBare && isTooSteep(nodes, k, next, maxSlope)) continue;
      const layer = to === next ? 1 : to - (nodes.upper[next] ?? 0) + 2;
      if (layer < SQUEEZED) this.#ways[first + d] = squeezes ? layer | SQUEEZED : layer;
    }
  }

  /** The node at which a straight walk to a neighbouring one arrives, −1 when something is in the way. */
  #walk(from: number, aim: number): number {
    const nodes = this.#nodes;
    const [ax, az, bx, bz] = [nodes.cx(from), nodes.cz(from), nodes.cx(aim), nodes.cz(aim)];
    const arrival = walkStraight(nodes, this.#here, this.#walker, ax, az, bx, bz, nodes.ground[from] ?? 0);
    return arrival === undefined ? -1 : nodes.passableNode(nodes.nodeCells[aim] ?? 0, arrival, ARRIVAL);
  }

  #squeezes(from: number, aim: number): boolean {
    const nodes = this.#nodes;
    const [ax, az, bx, bz] = [nodes.cx(from), nodes.cz(from), nodes.cx(aim), nodes.cz(aim)];
    return squeezesThrough(this.#here, this.#walker, ax, az, bx, bz, nodes.ground[from] ?? 0);
  }
}
