import { V } from '#core/vector.ts';
import type { BuiltMap } from '../map/builtMap.ts';
import type { NavNodes } from './navNodes.ts';
import { Surroundings, type WalkingBody } from './surroundings.ts';

/** What stands around is gathered for so many cells of a row at once. */
const STRETCH = 8;
/** Where in a cell a body is put to be pushed aside, in cells from its middle. */
const STARTS = [
  [0, 0],
  [0.25, 0.25],
  [-0.25, 0.25],
  [0.25, -0.25],
  [-0.25, -0.25],
] as const;

/**
 * Doorways and alleys little wider than the body rarely lead through the middles of cells. Finds the crowded nodes
 * that have room elsewhere in their cell: where the walls push a body that is put there.
 */
export function findNarrowPlaces(
  map: BuiltMap,
  body: WalkingBody,
  nodes: NavNodes,
  crowded: readonly number[],
): void {
  const near = new Surroundings(map, body);
  const half = nodes.cell / 2;
  const p = new V();
  for (const k of crowded) {
    const x = nodes.cx(k);
    const z = nodes.cz(k);
    if (!near.covers(x - half, z - half) || !near.covers(x + half, z + half)) {
      near.gather(x - half, z - half, x + STRETCH * nodes.cell - half, z + half);
    }
    const y = nodes.ground[k] ?? 0;
    for (const [di, dj] of STARTS) {
      near.pushOut(p.set(x + di * nodes.cell, y, z + dj * nodes.cell));
      if (Math.abs(p.x - x) > half || Math.abs(p.z - z) > half || !near.bodyFits(p.x, p.z, y)) continue;
      nodes.addNarrow(k, p.setY(near.surfaceHeight(p.x, p.z, y)));
      break;
    }
  }
}
