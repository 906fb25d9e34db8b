// Keeps bodies out of what stands in the world.
import { CHARACTER } from '#content/stock/character.ts';
import type { V } from '#core/vector.ts';
import type { BuiltMap, CircleCollider, Solid } from '#simulation/map/builtMap.ts';

/** Boats and vehicles, as somebody who walks or swims into them meets them. */
export interface Obstacle {
  /** Moves the point out of the hull. */
  pushOut(point: V): void;
}

export interface FloatingObstacle extends Obstacle {
  /** Its middle. */
  readonly x: number;
  readonly z: number;
}

export interface PushingWorld {
  readonly map: BuiltMap;
  readonly boats: readonly FloatingObstacle[];
  readonly vehicles: readonly Obstacle[];
}

/** Metres from the middle of a boat within which its hull lies. */
const BOAT_REACH = 6;
/** Metres: who stands on a box doesn't touch its side. */
const SKIN = 0.05;
/** Metres: from the very middle of a post no way out is shorter than another. */
const MIDDLE = 0.001;
/** The lists at a point also hold what stands this far from it, in metres. */
const LISTED_AROUND = 1;

const solids: Solid[] = [];
const posts: CircleCollider[] = [];

/** Moves an upright body out of everything solid. */
export function pushOut(
  { map, boats, vehicles }: PushingWorld,
  pos: V,
  height: number,
  radius: number,
): void {
  map.staticMeshes?.pushOut(pos, height, radius, CHARACTER.stepUp);
  for (const boat of boats) {
    if (Math.abs(boat.x - pos.x) < BOAT_REACH && Math.abs(boat.z - pos.z) < BOAT_REACH) boat.pushOut(pos);
  }
  for (const vehicle of vehicles) vehicle.pushOut(pos);
  const isWide = radius > LISTED_AROUND;
  for (const { rect, minY, maxY } of isWide
    ? around(map.solidIndex, pos, radius, solids)
    : map.solidsAt(pos.x, pos.z)) {
    if (pos.y < maxY - SKIN && pos.y + height > minY) rect.pushOutCircle(pos, radius);
  }
  for (const post of isWide ? around(map.colliderIndex, pos, radius, posts) : map.collidersAt(pos.x, pos.z)) {
    if (pos.y < post.top) pushFromPost(pos, post, radius);
  }
}

/** The same for a round part of a vehicle between two heights. It moves over the ground alone. */
export function pushCircle(map: BuiltMap, pos: V, radius: number, y0: number, y1: number): void {
  if (map.staticMeshes) {
    const { y } = pos;
    pos.y = y0;
    map.staticMeshes.pushOut(pos, y1 - y0, radius, 0);
    pos.y = y;
  }
  for (const { rect, minY, maxY } of around(map.solidIndex, pos, radius, solids)) {
    if (maxY > y0 && minY < y1) rect.pushOutCircle(pos, radius);
  }
  for (const post of around(map.colliderIndex, pos, radius, posts)) {
    if (post.top > y0) pushFromPost(pos, post, radius);
  }
}

function around<Item>(
  index: { within(x0: number, z0: number, x1: number, z1: number, out: Item[]): Item[] },
  { x, z }: V,
  r: number,
  out: Item[],
): Item[] {
  return index.within(x - r, z - r, x + r, z + r, out);
}

function pushFromPost(pos: V, { x, z, r }: CircleCollider, radius: number): void {
  const dx = pos.x - x;
  const dz = pos.z - z;
  const distance = Math.sqrt(dx * dx + dz * dz);
  if (distance >= r + radius || distance <= MIDDLE) return;
  pos.x = x + (dx / distance) * (r + radius);
  pos.z = z + (dz / distance) * (r + radius);
}
