import type { Bounds } from '#core/bounds.ts';
import { V } from '#core/vector.ts';
import type { BuiltMap } from '../map/builtMap.ts';
import { LocalColliders, type WalkingBody } from './localColliders.ts';
import type { NavNodes } from './navNodes.ts';
import { findOpenings } from './openings.ts';

/** The part of a grid's clearance that is a margin around the body's real radius. */
const MARGIN_METRES = 0.1;
/** Nodes are aligned up to this far beyond the tip of the open leaf. */
const APPROACH_METRES = 0.6;
/** Paths keep to the line until they are clear of the jambs and of the leaf, whichever way it swings. */
const SIDE_EXIT_COST_PER_METRE = 400;
const SAMPLE_METRES = 0.02;
/** A coarser grid can't tell one side of a door from the other. */
const MAX_CELL_METRES = 2;

export const withoutMargin = <Body extends WalkingBody>(body: Body): Body => ({
  ...body,
  clearance: body.clearance - MARGIN_METRES,
});

/**
 * A doorway may be only centimetres wider than a body, so that no line between cell centres passes it. This moves the
 * nodes in front of and behind each one onto the line through its middle. Yields for time slicing.
 */
export function* alignDoorwayNodes(
  map: BuiltMap,
  body: WalkingBody,
  nodes: NavNodes,
  crowded: readonly number[],
  area: Bounds,
): Generator<void, void> {
  if (nodes.cell > MAX_CELL_METRES) return;
  const openings = yield* findOpenings(map, withoutMargin(body), area);
  if (openings.length === 0) return;
  const isCrowded = new Uint8Array(nodes.nodeCount);
  for (const k of crowded) isCrowded[k] = 1;
  const [roomy, tight] = [new LocalColliders(map, body), new LocalColliders(map, withoutMargin(body))];
  for (const {
    sill: { x, y: sill, z },
    width,
    yaw,
  } of openings) {
    yield;
    const reach = width + APPROACH_METRES;
    for (const near of [roomy, tight]) near.gather(x - reach, z - reach, x + reach, z + reach);
    const nearest = new Map<number, { point: V; distance: number }>();
    for (let along = -reach; along <= reach; along += SAMPLE_METRES) {
      const point = new V(x + Math.sin(yaw) * along, sill, z + Math.cos(yaw) * along);
      point.y = tight.surfaceHeight(point.x, point.z, sill);
      // Not the floor below a staircase, whose node would block the way up as a second one on the same step.
      const k = nodes.nearestLayer(nodes.index(point.x, point.z), point.y);
      if (k < 0 || Math.abs((nodes.ground[k] ?? 0) - point.y) > body.maxStep || nodes.doorways.has(k))
        continue;
      // An open node must stay a place where the body can stand.
      const near = isCrowded[k] ? tight : nodes.blocked[k] ? undefined : roomy;
      const distance = Math.hypot(point.x - nodes.cx(k), point.z - nodes.cz(k));
      const isNearer = distance < (nearest.get(k)?.distance ?? Infinity);
      if (isNearer && near?.bodyFits(point.x, point.z, point.y)) nearest.set(k, { point, distance });
    }
    for (const [k, { point }] of nearest) {
      nodes.addNarrow(k, point);
      nodes.doorways.set(k, (reach - Math.hypot(point.x - x, point.z - z)) * SIDE_EXIT_COST_PER_METRE);
    }
  }
}
