import type { BuiltMap } from '../map/builtMap.ts';
import { DIRECTIONS, type NavNodes, ROUNDING } from './navNodes.ts';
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
/** A walk arrives at a node when it ends this near to its height, in metres. */
export const ARRIVAL = 0.3;
/** Ways are found for square blocks of so many cells a side, when one of their nodes is first asked for. */
const BLOCK = 8;
const COLUMNS = Int32Array.from(DIRECTIONS, ([column]) => column);
const ROWS = Int32Array.from(DIRECTIONS, ([, row]) => row);

/** Where one can walk from each node, found once and kept in eight bytes a node. */
export class Ways {
  readonly #nodes: NavNodes;
  /** What stands around the block, and around one node of it. */
  readonly #near: Surroundings;
  readonly #here: Surroundings;
  readonly #walker: Walker;
  /** By node and direction: the layer of the neighbouring cell that it leads to, from 1; 0 where none does. */
  readonly #layers: Uint8Array;
  /** By cell: whether the ways of its nodes were found. */
  readonly #known: Uint8Array;

  constructor(nodes: NavNodes, map: BuiltMap, walker: Walker) {
    this.#nodes = nodes;
    this.#near = new Surroundings(map, walker);
    this.#here = new Surroundings(map, walker);
    this.#walker = walker;
    this.#layers = new Uint8Array(nodes.nodeCount * DIRECTIONS.length);
    this.#known = new Uint8Array(nodes.w * nodes.h);
  }

  /** Writes the ways that lead away from node `k`, in the order of the directions. */
  from(k: number, out: WayList): WayList {
    const { w, ground, cost, nodeCells, upper } = this.#nodes;
    const cell = nodeCells[k] ?? 0;
    if (!this.#known[cell]) this.#findAround(cell);

    const y = ground[k] ?? 0;
    const first = k * DIRECTIONS.length;
    let count = 0;
    for (let d = 0; d < DIRECTIONS.length; d++) {
      const layer = this.#layers[first + d];
      if (!layer) continue;
      const next = cell + (ROWS[d] ?? 0) * w + (COLUMNS[d] ?? 0);
      const to = layer === 1 ? next : (upper[next] ?? 0) + layer - 2;
      out.to[count] = to;
      out.cost[count++] =
        ((d < 4 ? STRAIGHT : DIAGONAL) * (cost[to] ?? 0)) / 10 + CLIMB * Math.abs((ground[to] ?? 0) - y);
    }
    out.count = count;
    return out;
  }

  /** Has the ways found anew between two corners, where something fixed came or went. */
  forget(minX: number, minZ: number, maxX: number, maxZ: number): void {
    const { w, h, x0, z0, cell } = this.#nodes;
    const reach = this.#walker.clearance * Math.SQRT2 + cell;
    const i0 = Math.max(0, Math.floor((minX - reach - x0) / cell));
    const i1 = Math.min(w, Math.ceil((maxX + reach - x0) / cell));
    const j1 = Math.min(h, Math.ceil((maxZ + reach - z0) / cell));
    for (let j = Math.max(0, Math.floor((minZ - reach - z0) / cell)); j < j1; j++) {
      this.#known.fill(0, j * w + i0, j * w + Math.max(i0, i1));
    }
  }

  /** Finds the ways of the whole block in which a cell lies. */
  #findAround(cell: number): void {
    const nodes = this.#nodes;
    const { w, h, x0, z0, cell: size } = nodes;
    const i0 = Math.floor((cell % w) / BLOCK) * BLOCK;
    const j0 = Math.floor(cell / w / BLOCK) * BLOCK;
    const i1 = Math.min(i0 + BLOCK, w);
    const j1 = Math.min(j0 + BLOCK, h);
    // The walks end in the middles of the cells around the block.
    this.#near.gather(x0 + (i0 - 1) * size, z0 + (j0 - 1) * size, x0 + (i1 + 1) * size, z0 + (j1 + 1) * size);
    for (let j = j0; j < j1; j++) {
      for (let c = j * w + i0; c < j * w + i1; c++) {
        for (let k = c; k >= 0; k = nodes.above(k)) if (!nodes.blocked[k]) this.#findFrom(k);
        this.#known[c] = 1;
      }
    }
  }

  #findFrom(k: number): void {
    const nodes = this.#nodes;
    const { maxStep } = this.#walker;
    const { w, cell: size } = nodes;
    const cell = nodes.nodeCells[k] ?? 0;
    const y = nodes.ground[k] ?? 0;
    const x = nodes.cx(k);
    const z = nodes.cz(k);
    this.#layers.fill(0, k * DIRECTIONS.length, (k + 1) * DIRECTIONS.length);
    const { isBare } = this.#here.narrow(this.#near, x, z, size * Math.SQRT2);
    for (let d = 0; d < DIRECTIONS.length; d++) {
      const di = COLUMNS[d] ?? 0;
      const dj = ROWS[d] ?? 0;
      const next = cell + dj * w + di;
      if (nodes.openNode(next, y, maxStep) < 0) continue;
      // Nobody cuts a corner.
      if (d >= 4 && nodes.openNode(cell + di, y, maxStep) < 0) continue;
      if (d >= 4 && nodes.openNode(cell + dj * w, y, maxStep) < 0) continue;
      const to = isBare ? next : this.#walkTo(next, k, x + di * size, z + dj * size);
      if (to < 0 || Math.abs((nodes.ground[to] ?? 0) - y) > maxStep + ROUNDING) continue;
      if (isBare && isTooSteep(nodes, k, next, this.#walker.maxSlope)) continue;
      this.#layers[k * DIRECTIONS.length + d] = to === next ? 1 : to - (nodes.upper[next] ?? 0) + 2;
    }
  }

  /** The node of a neighbouring cell at which a walk to its middle arrives, −1 when something is in the way. */
  #walkTo(cell: number, from: number, x: number, z: number): number {
    const nodes = this.#nodes;
    const y = nodes.ground[from] ?? 0;
    const arrival = walkStraight(nodes, this.#here, this.#walker, nodes.cx(from), nodes.cz(from), x, z, y);
    return arrival === undefined ? -1 : nodes.openNode(cell, arrival, ARRIVAL);
  }
}
