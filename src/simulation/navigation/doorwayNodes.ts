import type { Bounds } from '#core/bounds.ts';
import { V } from '#core/vector.ts';
import type { BuiltMap } from '../map/builtMap.ts';
import { LocalColliders, type WalkingBody } from './localColliders.ts';
import type { NavNodes } from './navNodes.ts';
import { findOpenings, type Opening } from './openings.ts';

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
  const near = collidersNear(map, body);
  for (const opening of openings) {
    yield;
    for (const [k, point] of nodesInLine(nodes, body, near, opening, isCrowded))
      addToDoorway(nodes, k, point, opening);
  }
}

/** Does the same for an opening that was built after the grid. Returns the undo. */
export function addDoorway(map: BuiltMap, body: WalkingBody, nodes: NavNodes, opening: Opening): () => void {
  if (nodes.cell > MAX_CELL_METRES) return () => {};
  const line = nodesInLine(nodes, body, collidersNear(map, body), opening);
  for (const [k, point] of line) addToDoorway(nodes, k, point, opening);
  return () => {
    for (const k of line.keys()) nodes.removeNarrow(k);
  };
}

const collidersNear = (map: BuiltMap, body: WalkingBody) => ({
  roomy: new LocalColliders(map, body),
  tight: new LocalColliders(map, withoutMargin(body)),
});

/** Up to this far from its threshold, an opening moves nodes onto its line. */
export const reachOf = ({ width }: Opening): number => width + APPROACH_METRES;

function addToDoorway(nodes: NavNodes, k: number, point: V, opening: Opening): void {
  const { x, z } = opening.sill;
  nodes.addNarrow(k, point);
  nodes.doorways.set(k, (reachOf(opening) - Math.hypot(point.x - x, point.z - z)) * SIDE_EXIT_COST_PER_METRE);
}

/** The nodes that can move onto the line through an opening, and where to. */
function nodesInLine(
  nodes: NavNodes,
  { maxStep }: WalkingBody,
  { roomy, tight }: ReturnType<typeof collidersNear>,
  opening: Opening,
  isCrowded?: Uint8Array,
): Map<number, V> {
  const { x, y: sill, z } = opening.sill;
  const reach = reachOf(opening);
  for (const near of [roomy, tight]) near.gather(x - reach, z - reach, x + reach, z + reach);
  const line = new Map<number, V>();
  for (let along = -reach; along <= reach; along += SAMPLE_METRES) {
    const point = new V(x + Math.sin(opening.yaw) * along, sill, z + Math.cos(opening.yaw) * along);
    point.y = tight.surfaceHeight(point.x, point.z, sill);
    // Not the floor below a staircase, whose node would block the way up as a second one on the same step.
    const k = nodes.nearestLayer(nodes.index(point.x, point.z), point.y);
    if (k < 0 || Math.abs((nodes.ground[k] ?? 0) - point.y) > maxStep || nodes.doorways.has(k)) continue;
    const distanceTo = (p: V | undefined) =>
      p ? Math.hypot(p.x - nodes.cx(k), p.z - nodes.cz(k)) : Infinity;
    if (distanceTo(point) >= distanceTo(line.get(k))) continue;
    // An open node must stay a place where the body can stand, unless a wall has been built there.
    const isOpen =
      !nodes.blocked[k] &&
      !nodes.narrow.has(k) &&
      roomy.bodyFits(nodes.cx(k), nodes.cz(k), nodes.ground[k] ?? 0);
    const near = isOpen ? roomy : isCrowded?.[k] || !nodes.blocked[k] ? tight : undefined;
    if (near?.bodyFits(point.x, point.z, point.y)) line.set(k, point);
  }
  return line;
}
