// Where a path starts and ends when nobody can stand at the requested points, or leave them or get there.
import { clamp, lerp } from '#core/math.ts';
import { waterSurface } from '../map/waterSurface.ts';
import { NavEdgeList } from './navEdges.ts';
import type { NavGrid, NavPoint } from './navGrid.ts';
import { predecessors } from './predecessors.ts';
import { isShortcut, type Waypoint } from './smoothPath.ts';

/** An open point farther away than this many cells is elsewhere, as for somebody halfway up narrow stairs. */
const NEAR_CELLS = 2;
/** A table top, or a corner behind furniture. A larger region without a way in or out is a place of its own. */
const MAX_ISLAND_NODES = 8;
const MAX_ISLANDS = 4;
/** In metres. */
const SHORE_SEARCH_RADIUS = 32;

export interface PathEnd {
  readonly x: number;
  readonly z: number;
  /** Default: the terrain height. */
  readonly y: number | undefined;
  /** The search radius in metres. */
  readonly radius: number;
}

/**
 * The nearest open point, or the narrow node of the point's own cell if that is much nearer; in deep water and
 * beyond the map's bounds, the shore.
 */
export function pointNear(
  nav: NavGrid,
  { x, z, y = nav.map.heightAt(x, z), radius }: PathEnd,
  accept?: (k: number) => boolean,
): NavPoint | undefined {
  const point = pointAtHeight(nav, { x, z, y, radius }, accept);
  if (point) return point;
  const shore = shoreHeight(nav, x, z);
  if (shore <= y) return undefined;
  return pointAtHeight(nav, { x, z, y: shore, radius: SHORE_SEARCH_RADIUS }, accept);
}

/** The height of the water's surface; beyond the map's bounds, that of the nearest edge if it is higher. */
function shoreHeight({ map }: NavGrid, x: number, z: number): number {
  const { minX, maxX, minZ, maxZ } = map.bounds;
  const surface = waterSurface(map, x, z);
  const edgeX = clamp(x, minX, maxX);
  const edgeZ = clamp(z, minZ, maxZ);
  return edgeX === x && edgeZ === z ? surface : Math.max(surface, map.heightAt(edgeX, edgeZ));
}

function pointAtHeight(
  nav: NavGrid,
  { x, z, y, radius }: PathEnd & { readonly y: number },
  accept?: (k: number) => boolean,
): NavPoint | undefined {
  const open = nav.nearestOpen(x, z, radius, y, accept);
  if (open && Math.hypot(open.x - x, open.z - z) <= NEAR_CELLS * nav.cell) return open;
  const narrow = nav.passableNode(nav.index(x, z), y, nav.maxStep);
  return narrow >= 0 && accept?.(narrow) !== false ? nav.point(narrow) : open;
}

/** Like `pointNear`, but not behind a wall for somebody who stands where the grid has no node, as beside that wall. */
export function startPoint(nav: NavGrid, end: PathEnd): NavPoint | undefined {
  const { x, z, y = nav.map.heightAt(x, z), radius } = end;
  const start = pointNear(nav, end);
  if (!start || nav.walkable(x, z, y) || nav.squeezes({ x, y, z }, start)) return start;
  return nav.nearestOpen(x, z, radius, y, (k) => nav.squeezes({ x, y, z }, nav.point(k))) ?? start;
}

/** Whether a straight way leads from a point beside a wall, where the grid has no node, to an open one. */
export function isWayOut(nav: NavGrid, { x, z, y = nav.map.heightAt(x, z) }: PathEnd, to: Waypoint): boolean {
  const part = nav.clearance / Math.max(nav.clearance, Math.hypot(to.x - x, to.z - z));
  return isShortcut(nav, { x: lerp(x, to.x, part), y, z: lerp(z, to.z, part) }, to);
}

type Neighbours = (nav: NavGrid, k: number) => Generator<void, Iterable<number>>;

function* successors(nav: NavGrid, k: number): Generator<void, Iterable<number>> {
  while (!nav.isExplored(k) && !nav.explore(k)) yield;
  const { to, count } = nav.neighbors(k, new NavEdgeList());
  return to.subarray(0, count);
}

/** The start, or a point beside it if nobody gets from there to the goal. */
export const startBeside = (nav: NavGrid, start: NavPoint, end: PathEnd, goal: NavPoint) =>
  offIslands(nav, start, end, goal.k, successors);

/** The goal, or a point beside it if nobody gets there from the start. */
export const goalBeside = (nav: NavGrid, goal: NavPoint, end: PathEnd, start: NavPoint) =>
  offIslands(nav, goal, end, start.k, predecessors);

function* offIslands(
  nav: NavGrid,
  point: NavPoint,
  end: PathEnd,
  other: number,
  neighbours: Neighbours,
): Generator<void, NavPoint> {
  const closed = new Set<number>();
  let candidate: NavPoint | undefined = point;
  for (let n = 0; candidate && n < MAX_ISLANDS; n++) {
    const island = yield* islandAround(nav, candidate.k, neighbours);
    if (!island || island.has(other)) return candidate;
    for (const k of island) closed.add(k);
    candidate = pointNear(nav, end, (k) => !closed.has(k));
  }
  return point;
}

/** The region around a node if it is small. */
function* islandAround(
  nav: NavGrid,
  start: number,
  neighbours: Neighbours,
): Generator<void, Set<number> | undefined> {
  const island = new Set([start]);
  for (const k of island) {
    for (const next of yield* neighbours(nav, k)) island.add(next);
    if (island.size > MAX_ISLAND_NODES) return undefined;
  }
  return island;
}
