import { V } from '#core/vector.ts';
import type { BuiltMap } from '../map/builtMap.ts';
import { LocalColliders, type WalkingBody } from './localColliders.ts';
import type { NavNodes } from './navNodes.ts';

/** Nearby colliders are gathered for this many cells of a row at once. */
const GATHER_CELLS = 8;
/** Start positions for depenetration, in cells from the cell centre. */
const START_OFFSETS = [
  [0, 0],
  [0.25, 0.25],
  [-0.25, 0.25],
  [0.25, -0.25],
  [-0.25, -0.25],
] as const;

/**
 * Doorways and alleys barely wider than the body rarely line up with cell centres. For each crowded node, this pushes
 * the body out of the walls to find a position elsewhere in the cell where it fits. Yields for time slicing.
 */
export function* findNarrowPassages(
  map: BuiltMap,
  body: WalkingBody,
  nodes: NavNodes,
  crowded: readonly number[],
): Generator<void, void> {
  const near = new LocalColliders(map, body);
  const half = nodes.cell / 2;
  const p = new V();
  for (const k of crowded) {
    const x = nodes.cx(k);
    const z = nodes.cz(k);
    if (!near.covers(x - half, z - half) || !near.covers(x + half, z + half)) {
      yield;
      near.gather(x - half, z - half, x + GATHER_CELLS * nodes.cell - half, z + half);
    }
    const y = nodes.ground[k] ?? 0;
    for (const [di, dj] of START_OFFSETS) {
      near.pushOut(p.set(x + di * nodes.cell, y, z + dj * nodes.cell));
      if (Math.abs(p.x - x) > half || Math.abs(p.z - z) > half || !near.bodyFits(p.x, p.z, y)) continue;
      nodes.addNarrow(k, p.setY(near.surfaceHeight(p.x, p.z, y)));
      break;
    }
  }
}
