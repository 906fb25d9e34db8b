// Depenetration: pushes bodies out of world geometry.
import { CHARACTER } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import type { PushLimit } from '#simulation/characters/characterWorld.ts';
import { limitPush } from '#simulation/characters/movement/pushLimit.ts';
import { substepCount } from '#simulation/characters/movement/substeps.ts';
import { STEP_TOLERANCE } from '#simulation/characters/movement/walkingHeight.ts';
import type { BuiltMap, CircleCollider, Solid } from '#simulation/map/builtMap.ts';
import { landingHeight, SKIN } from './ground.ts';

/** A boat or vehicle, as a collider for walking and swimming characters. */
interface Obstacle {
  /** Pushes the point out of the hull. */
  pushOut(point: V): void;
}

interface DrivingObstacle extends Obstacle {
  /** In m/s. */
  speed(): number;
}

interface FloatingObstacle extends Obstacle {
  /** In m/s; negative astern. */
  readonly speed: number;
  /** The centre. */
  readonly x: number;
  readonly z: number;
  readonly hullRadius: number;
}

interface PushingWorld {
  readonly map: BuiltMap;
  readonly boats: readonly FloatingObstacle[];
  readonly vehicles: readonly DrivingObstacle[];
}

/** Bound on the distance in metres that a boat keeps people from its hull. */
const MAX_HULL_MARGIN = 1;
/** Below this distance from a post's centre, in metres, the push direction is undefined. */
const MIN_PUSH_DISTANCE = 0.001;
/** Point queries on the spatial index also return shapes within this margin, in metres. */
const INDEX_QUERY_MARGIN = 1;

const solids: Solid[] = [];
const posts: CircleCollider[] = [];
const way = new V();

/** Pushes an upright body out of all solids, except floors that are at most `step` above its feet. */
export function pushOut(
  { map, boats, vehicles }: PushingWorld,
  pos: V,
  height: number,
  radius: number,
  step: number = CHARACTER.stepUp,
  limit?: PushLimit,
): void {
  const { x, z } = pos;
  pushFromStatics(map, pos, height, radius, step);
  if (limit) limitPush(x, z, pos, radius, limit);
  for (const boat of boats) {
    const reach = boat.hullRadius + MAX_HULL_MARGIN;
    if (Math.abs(boat.x - pos.x) >= reach || Math.abs(boat.z - pos.z) >= reach) continue;
    if (findWayOut(boat, pos)) leave(map, pos, height, radius, step, Math.abs(boat.speed), limit);
  }
  for (const vehicle of vehicles)
    if (findWayOut(vehicle, pos)) leave(map, pos, height, radius, step, vehicle.speed(), limit);
}

/** Pushes a body in the air out of vehicles, horizontally only. */
export function pushOutOfVehicles(
  { vehicles }: Pick<PushingWorld, 'vehicles'>,
  pos: V,
  limit?: PushLimit,
): void {
  for (const vehicle of vehicles) {
    if (!findWayOut(vehicle, pos)) continue;
    limitWayOut(vehicle.speed(), limit);
    pos.add(way);
  }
}

/** The vehicle that would push a character out from there. */
export const vehicleAt = <Vehicle extends Obstacle>(
  vehicles: readonly Vehicle[],
  pos: V,
): Vehicle | undefined => vehicles.find((vehicle) => findWayOut(vehicle, pos));

/** Writes the horizontal way out of an obstacle to `way`. Returns false if the point is not inside. */
function findWayOut(obstacle: Obstacle, pos: V): boolean {
  obstacle.pushOut(way.copy(pos));
  way.sub(pos).setY(0);
  return way.x !== 0 || way.z !== 0;
}

/** Obstacles that move may push further than the limit, by their own movement. */
function limitWayOut(speed: number, limit: PushLimit | undefined): void {
  if (limit) way.clampLength(0, limit.distance + speed * limit.seconds);
}

/** Takes the way out in substeps that follow the floor, so that nobody is pressed through a wall or below a ramp. */
function leave(
  map: BuiltMap,
  pos: V,
  height: number,
  radius: number,
  step: number,
  speed: number,
  limit: PushLimit | undefined,
): void {
  limitWayOut(speed, limit);
  const count = substepCount(way.length(), radius);
  const dx = way.x / count;
  const dz = way.z / count;
  for (let n = 0; n < count; n++) {
    pos.x += dx;
    pos.z += dz;
    pushFromStatics(map, pos, height, radius, step);
    pos.y = Math.max(pos.y, landingHeight(map, pos.x, pos.z, pos.y));
  }
}

function pushFromStatics(map: BuiltMap, pos: V, height: number, radius: number, step: number): void {
  map.staticMeshes?.pushOut(pos, height, radius, step);
  const isWide = radius > INDEX_QUERY_MARGIN;
  const near = isWide ? around(map.solidIndex, pos, radius, solids) : map.solidsAt(pos.x, pos.z);
  pushFromSolids(near, pos, radius, pos.y + SKIN, pos.y + height, pos.y + step + STEP_TOLERANCE);
  for (const post of isWide ? around(map.colliderIndex, pos, radius, posts) : map.collidersAt(pos.x, pos.z)) {
    if (pos.y < post.top - SKIN) pushFromPost(pos, post, radius);
  }
}

/**
 * Pushes a circle out of the solids between two heights, except floors up to `floorTop`. Sides push before corners: where
 * two pieces of a fence meet, the corner of one would push along the other.
 */
function pushFromSolids(
  near: readonly Solid[],
  pos: V,
  radius: number,
  y0: number,
  y1: number,
  floorTop: number,
): void {
  const { x, z } = pos;
  let pushes = 0;
  for (const solid of near)
    if (isBetween(solid, y0, y1, floorTop) && solid.rect.pushOutCircle(pos, radius)) pushes++;
  if (pushes <= 1) return;
  pos.x = x;
  pos.z = z;
  for (const solid of near)
    if (isBetween(solid, y0, y1, floorTop) && solid.rect.faces(pos.x, pos.z))
      solid.rect.pushOutCircle(pos, radius);
  for (const solid of near) if (isBetween(solid, y0, y1, floorTop)) solid.rect.pushOutCircle(pos, radius);
}

const isBetween = ({ minY, maxY, walkable }: Solid, y0: number, y1: number, floorTop: number): boolean =>
  maxY > y0 && minY < y1 && !(walkable && maxY <= floorTop);

/** Pushes a vehicle's collision circle, spanning two heights, out of static geometry. Horizontal only. */
export function pushCircle(
  map: BuiltMap,
  pos: V,
  radius: number,
  y0: number,
  y1: number,
  limit?: PushLimit,
): void {
  const { x, z } = pos;
  if (map.staticMeshes) {
    const { y } = pos;
    pos.y = y0;
    map.staticMeshes.pushOut(pos, y1 - y0, radius, 0);
    pos.y = y;
  }
  pushFromSolids(around(map.solidIndex, pos, radius, solids), pos, radius, y0, y1, -Infinity);
  for (const post of around(map.colliderIndex, pos, radius, posts)) {
    if (post.top > y0) pushFromPost(pos, post, radius);
  }
  if (limit) limitPush(x, z, pos, radius, limit);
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
  if (distance >= r + radius || distance <= MIN_PUSH_DISTANCE) return;
  pos.x = x + (dx / distance) * (r + radius);
  pos.z = z + (dz / distance) * (r + radius);
}
