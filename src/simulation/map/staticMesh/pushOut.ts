import type { V } from '#core/vector.ts';
import type { AxisContact } from '#scene/triangles/axisContact.ts';
import { eachWall } from './capsuleQueries.ts';
import { SKIN_WIDTH, shortestExit, type WallLimit } from './shortestExit.ts';
import type { SolidTriangles } from './solidTriangles.ts';

const MAX_PASSES = 4;
/** Below this horizontal distance, in metres, the capsule's axis touches the wall. */
const MIN_DISTANCE = 1e-5;
/** Of the middle between walls, in metres. */
const PRECISION = 1e-5;

const move = { x: 0, z: 0 };

/**
 * The deepest first, since it often clears the others as well. No two compare equal, so that the resolved position doesn't
 * depend on how the BVH was built.
 */
const compare = (a: WallLimit, b: WallLimit): number => b.depth - a.depth || a.x - b.x || a.z - b.z;

/** Moves a capsule horizontally out of the walls that it touches, by the shortest way. */
export function pushOut(triangles: SolidTriangles, p: V, height: number, radius: number, step: number): void {
  const low = radius;
  const high = Math.max(radius, height - radius);
  const walls: WallLimit[] = [];
  for (let pass = 0; pass < MAX_PASSES; pass++) {
    const touched: WallLimit[] = [];
    eachWall(triangles, p, height, radius, step, (triangle, contact) => {
      touched.push(wallLimit(triangles, triangle, contact, p, low, high, radius));
      return false;
    });
    if (touched.length === 0) return;
    walls.push(...withoutNeighbours(touched, radius));
    walls.sort(compare);
    const isClear = findExit(walls, radius);
    p.x += move.x;
    p.z += move.z;
    for (const wall of walls) wall.depth -= wall.x * move.x + wall.z * move.z;
    if (!isClear) return;
  }
}

/**
 * Only the deepest limit, if the axis is close to its wall: the wall's other triangles would then push along it, and the
 * way out past all of them would be much too long.
 */
function withoutNeighbours(touched: WallLimit[], radius: number): WallLimit[] {
  const deepest = touched.reduce((most, wall) => (compare(wall, most) < 0 ? wall : most));
  return deepest.depth > radius / 2 ? [deepest] : touched;
}

/** Writes the shortest way out. Where the walls leave too little room, writes the way to the middle and returns false. */
function findExit(walls: WallLimit[], radius: number): boolean {
  const deepest = walls[0]?.depth ?? 0;
  const range = deepest + radius;
  if (shortestExit(walls, 0, range, move)) return true;
  let slack = deepest;
  for (let part = slack / 2; part > PRECISION; part /= 2) {
    if (shortestExit(walls, slack - part, range, move)) slack -= part;
  }
  shortestExit(walls, slack, range, move);
  return false;
}

/** How far the capsule must move away from a wall that it touches. */
function wallLimit(
  triangles: SolidTriangles,
  triangle: number,
  { axisY, x, y, z }: AxisContact,
  p: V,
  low: number,
  high: number,
  radius: number,
): WallLimit {
  const dx = p.x - x;
  const dz = p.z - z;
  const distance = Math.hypot(dx, dz);
  const reach = Math.sqrt(radius * radius - (axisY - y) ** 2);
  if (distance > MIN_DISTANCE)
    return { x: dx / distance, z: dz / distance, depth: reach - distance + SKIN_WIDTH };
  // The axis passes through the wall: leave on the side of the body's middle.
  const { tri, normal } = triangles.row(triangle);
  const across = Math.hypot(normal.x, normal.z);
  const overAt = (up: number): number =>
    (p.x - tri.a.x) * normal.x + (p.y + up - tri.a.y) * normal.y + (p.z - tri.a.z) * normal.z;
  const side = overAt((low + high) / 2) < 0 ? -1 : 1;
  const inside = Math.min(side * overAt(low), side * overAt(high));
  return {
    x: (side * normal.x) / across,
    z: (side * normal.z) / across,
    depth: (radius - inside) / across + SKIN_WIDTH,
  };
}
