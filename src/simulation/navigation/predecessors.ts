import { NavEdgeList } from './navEdges.ts';
import type { NavGrid } from './navGrid.ts';
import { DIRECTIONS } from './navNodes.ts';

const edges = new NavEdgeList();

/** The nodes with an edge to node `k`, except those in `known`. Yields for time slicing. */
export function* predecessors(
  nav: NavGrid,
  k: number,
  known?: ReadonlySet<number>,
): Generator<void, number[]> {
  const found: number[] = [];
  for (const [column, row] of DIRECTIONS) {
    for (let from = (nav.nodeCells[k] ?? 0) + row * nav.w + column; from >= 0; from = nav.above(from)) {
      if (known?.has(from) || (nav.blocked[from] && !nav.narrow.has(from))) continue;
      while (!nav.isExplored(from) && !nav.explore(from)) yield;
      const { to, count } = nav.neighbors(from, edges);
      if (to.subarray(0, count).includes(k)) found.push(from);
    }
  }
  return found;
}
