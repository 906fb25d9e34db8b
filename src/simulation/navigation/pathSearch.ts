import { Enclosures } from './enclosures.ts';
import { NavEdgeList } from './navEdges.ts';
import type { NavGrid, NavPoint } from './navGrid.ts';
import { OpenList } from './openList.ts';

export const NODES_PER_SLICE = 4;
/** A search that gets this long checks whether its goal is enclosed, before it goes on to flood the whole map. */
const ENCLOSURE_CHECK_AFTER = 1500;
const STRAIGHT_COST = 10;
const EXTRA_DIAGONAL_COST = 4;

/**
 * A* over one grid and its views. The per-node arrays are reused between searches: entries are stamped with the
 * search's id, so nothing needs clearing.
 */
export class PathSearch {
  /** Per node: the lowest cost from the start, the predecessor (−1 at the start), and the search that set them. */
  readonly g: Float32Array;
  readonly parent: Int32Array;
  readonly seen: Uint32Array;
  /** Per node: the last search that expanded it. */
  readonly closed: Uint32Array;
  /** The id of the current search. */
  run = 0;
  /** Nodes expanded by the current search. */
  expanded = 0;
  readonly open = new OpenList();
  readonly #edges = new NavEdgeList();
  readonly #enclosures: Enclosures;

  constructor(nodeCount: number) {
    this.#enclosures = new Enclosures(nodeCount);
    this.g = new Float32Array(nodeCount);
    this.parent = new Int32Array(nodeCount);
    this.seen = new Uint32Array(nodeCount);
    this.closed = new Uint32Array(nodeCount);
  }

  /**
   * Returns the nodes of the cheapest path; undefined if there is none or more than `maxExpand` nodes were expanded.
   * Yields regularly for time slicing. A `weight` above 1 (weighted A*) expands fewer nodes and finds paths up to that
   * factor more costly.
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
    const octileHeuristic = (k: number): number => {
      const at = nodeCells[k] ?? 0;
      const row = Math.floor(at / w);
      const columns = Math.abs(at - row * w - goalColumn);
      const rows = Math.abs(row - goalRow);
      return (
        weight * (STRAIGHT_COST * Math.max(columns, rows) + EXTRA_DIAGONAL_COST * Math.min(columns, rows))
      );
    };

    const run = ++this.run;
    this.expanded = 0;
    open.heapN = 0;
    g[start.k] = 0;
    parent[start.k] = -1;
    seen[start.k] = run;
    open.push(octileHeuristic(start.k), start.k);
    for (let iteration = 1; open.heapN > 0 && this.expanded <= maxExpand; iteration++) {
      if (iteration % NODES_PER_SLICE === 0) yield;
      const k = open.pop();
      if (closed[k] === run) continue;
      closed[k] = run;
      this.expanded++;
      if (k === goal.k) return this.#reconstructPath(k);
      if (
        this.expanded === ENCLOSURE_CHECK_AFTER &&
        (yield* this.#enclosures.isCutOff(nav, goal.k, (n) => seen[n] === run))
      )
        break;
      // Computing edges is about 100 times slower than reading cached ones, so it is time-sliced too.
      if (!nav.isExplored(k)) {
        do yield;
        while (!nav.explore(k));
      }
      const edges = nav.neighbors(k, this.#edges);
      const from = g[k] ?? 0;
      for (let edge = 0; edge < edges.count; edge++) {
        const next = edges.to[edge] ?? 0;
        if (closed[next] === run) continue;
        const cost = Math.fround(from + (edges.cost[edge] ?? 0));
        if (seen[next] === run && (g[next] ?? 0) <= cost) continue;
        g[next] = cost;
        parent[next] = k;
        seen[next] = run;
        open.push(cost + octileHeuristic(next), next);
      }
    }
    return undefined;
  }

  #reconstructPath(end: number): number[] {
    const chain: number[] = [];
    for (let k = end; k >= 0; k = this.parent[k] ?? -1) chain.push(k);
    return chain.reverse();
  }
}
