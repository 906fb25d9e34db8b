import type { Bounds } from '#core/bounds.ts';
import type { BuiltMap } from '../map/builtMap.ts';
import { alignDoorwayNodes } from './doorwayNodes.ts';
import { findNarrowPassages } from './narrowPassages.ts';
import { NavNodes } from './navNodes.ts';
import type { Walker } from './straightWalk.ts';
import { findSurfaces, gridLayout } from './surfaces.ts';

/** Finds the nodes of a grid, for square cells of `cell` metres. Yields for time slicing. */
export function* buildNodes(
  map: BuiltMap,
  walker: Walker,
  cell: number,
  area: Bounds,
): Generator<void, NavNodes> {
  const layout = gridLayout(area, cell);
  const surfaces = yield* findSurfaces(map, walker, layout);
  const nodes = new NavNodes({ ...layout, ...surfaces });
  yield* nodes.rate(walker.maxStep);
  yield* findNarrowPassages(map, walker, nodes, surfaces.crowded);
  yield* alignDoorwayNodes(map, walker, nodes, surfaces.crowded, area);
  return nodes;
}
