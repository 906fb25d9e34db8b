import type { NavGrid, NavPoint } from './navGrid.ts';
import { OpenList } from './openList.ts';
import { WayList } from './ways.ts';

/** Nodes that a search leaves before it lets others have the time. */
const SLICE = 4;
const STRAIGHT = 10;
const EXTRA_DIAGONAL = 4;

/**
 * An A* search over the nodes of one grid and its views. Its lists are as long as the grid and serve every
 * search: each search marks what it touched with its own number, so that nothing needs clearing.
 */
export class PathSearch {
  /** By node: the lowest cost from the start, the node before it (−1 at the start), and the search that set them. */
  readonly g: Float32Array;
  readonly parent: Int32Array;
  readonly seen: Uint32Array;
  /** By node: the search that left it for its neighbours. */
  readonly closed: Uint32Array;
  /** The number of the current search. */
  run = 0;
  /** Nodes left by the current search. */
  expanded = 0;
  readonly open = new OpenList();
  readonly #ways = new WayList();

  constructor(nodeCount: number) {
    this.g = new Float32Array(nodeCount);
    this.parent = new Int32Array(nodeCount);
    this.seen = new Uint32Array(nodeCount);
    this.closed = new Uint32Array(nodeCount);
  }

  /**
   * Finds the nodes of the cheapest way from start to goal; nothing when there is none or when more than
   * `maxExpand` nodes were left on the search. It pauses now and then. A `weight` above 1 looks at fewer nodes and
   * finds ways that are up to that much dearer.
   */
  *find(
    nav: NavGrid,
    start: NavPoint,
    goal: NavPoint,
    weight: number,
    maxExpand: number,
  ): Generator<void, number[] | undefined> {
    const { g, parent, seen, closed, open } = this;
    const { w, x0, z0, cell, nodeCells } = nav;
    const goalColumn = (goal.x - x0) / cell - 0.5;
    const goalRow = (goal.z - z0) / cell - 0.5;
    const remaining = (k: number): number => {
      const at = nodeCells[k] ?? 0;
      const row = Math.floor(at / w);
      const columns = Math.abs(at - row * w - goalColumn);
      const rows = Math.abs(row - goalRow);
      return weight * (STRAIGHT * Math.max(columns, rows) + EXTRA_DIAGONAL * Math.min(columns, rows));
    };

    const run = ++this.run;
    this.expanded = 0;
    open.heapN = 0;
    g[start.k] = 0;
    parent[start.k] = -1;
    seen[start.k] = run;
    open.push(remaining(start.k), start.k);
    for (let turn = 1; open.heapN > 0 && this.expanded <= maxExpand; turn++) {
      if (turn % SLICE === 0) yield;
      const k = open.pop();
      if (closed[k] === run) continue;
      closed[k] = run;
      this.expanded++;
      if (k === goal.k) return this.#chain(k);
      // New ground takes a hundred times as long as ways that are known.
      if (!nav.isExplored(k)) {
        do yield;
        while (!nav.explore(k));
      }
      const ways = nav.neighbors(k, this.#ways);
      const from = g[k] ?? 0;
      for (let way = 0; way < ways.count; way++) {
        const next = ways.to[way] ?? 0;
        if (closed[next] === run) continue;
        const cost = Math.fround(from + (ways.cost[way] ?? 0));
        if (seen[next] === run && (g[next] ?? 0) <= cost) continue;
        g[next] = cost;
        parent[next] = k;
        seen[next] = run;
        open.push(cost + remaining(next), next);
      }
    }
    return undefined;
  }

  #chain(end: number): number[] {
    const chain: number[] = [];
    for (let k = end; k >= 0; k = this.parent[k] ?? -1) chain.push(k);
    return chain.reverse();
  }
}
