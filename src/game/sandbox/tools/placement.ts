// Where the spawn tool aims, and whether an entry fits there. Clients run the same checks for their preview.
import { HUMAN_BODY } from '#content/definitions/bodyDefinition.ts';
import { V } from '#core/vector.ts';
import { bodyFits } from '#game/world/queries/bodyNavigation.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { SpawnEntry } from '../catalog/spawnEntry.ts';
import { floorBeside, isPieceAt, pieceStep, SIDES } from './buildingPieces.ts';

// All in metres.
const AIM_RANGE = 80;
const WALL_GAP = 0.1;
const MARCH_START = 0.5;
const MARCH_STEP = 0.3;
/** How far ahead things are placed when aiming at the sky. */
const SKY_DISTANCE = 10;
const MIN_BOAT_DEPTH = 0.8;
const LOWEST_FLOOR = -0.4;
const MAX_FLOOR_GAP = 0.35;
const MAX_WALL_PROBE_HEIGHT = 1.2;

/** From in front of a wall to well behind its middle, also when aiming at an angle. */
const BEHIND_WALL = 0.6;
const MIN_FLOOR_RISE = 0.05;
const MIN_ROOM_HEIGHT = 1.8;
/** Below a wall's top, and above its doorway and windows. */
const LINTEL_DEPTH = 0.3;
const MAX_ROOM_RADIUS = 9;

const WALL_PROBES = 8;

const origin = new V();
const direction = new V();

/** The height of the water without its waves; −Infinity where there is none. */
const calmWater = ({ ocean, waterHeightAt }: World['map'], x: number, z: number): number =>
  Math.max(waterHeightAt?.(x, z) ?? -Infinity, ocean === false ? -Infinity : 0);

/** The point that a character's tool gun aims at; with `floats`, water counts as ground. */
export function toolSurface(world: World, character: Character, floats = false): V {
  character.eyeWorld(origin);
  character.lookDir(direction);
  const point = new V();
  const along = (distance: number): V => point.copy(origin).addScaledVector(direction, distance);
  const obstacle = world.rayStatic(origin, direction, AIM_RANGE)?.t;
  for (let distance = MARCH_START; distance <= (obstacle ?? AIM_RANGE); distance += MARCH_STEP) {
    const { x, y, z } = along(distance);
    const terrain = world.map.heightAt(x, z);
    const surface = floats ? Math.max(terrain, calmWater(world.map, x, z)) : terrain;
    if (y <= surface) return point.setY(surface);
  }
  if (obstacle !== undefined) return along(Math.max(0, obstacle - WALL_GAP));
  const { x, z } = along(SKY_DISTANCE);
  return point.setY(world.groundHeight(x, z, character.pos.y));
}

/** A point just inside what a character aims at, from the point on its surface. */
const pointInside = (character: Character, surface: V): V =>
  surface.clone().addScaledVector(character.lookDir(direction), 2 * WALL_GAP);

/**
 * Where the tool gun puts what a character aims with. With a grid step, that is the nearest place on the grid, on top of
 * what is aimed at if a person could step up there from the aimed point. On top of a wall, it is the side with the room.
 */
export function toolSpot(world: World, character: Character, gridStep?: number): V {
  const point = toolSurface(world, character);
  if (!gridStep) return point;
  const { x, y, z } = pointInside(character, point);
  const top = world.groundHeight(x, z, y);
  const onGrid = (coordinate: number): number => Math.round(coordinate / gridStep) * gridStep;
  const snap = (spot: V): V => spot.set(onGrid(spot.x), top, onGrid(spot.z));
  const behind = snap(origin.copy(point).addScaledVector(direction.setY(0).normalize(), BEHIND_WALL));
  return isRoomBehind(world, snap(point), behind) ? point.copy(behind) : point;
}

/** Whether a wall's top is aimed at from outside, and nothing covers the spot behind it yet. */
function isRoomBehind(world: World, front: V, behind: V): boolean {
  const floorBelow = ({ x, y, z }: V): number => world.groundHeight(x, z, y);
  const [inside, outside] = [floorBelow(behind), floorBelow(front)];
  const isCovered = inside > behind.y + MIN_FLOOR_RISE;
  if (isCovered || outside > front.y - MIN_ROOM_HEIGHT) return false;
  const hasFloor = inside > outside + MIN_FLOOR_RISE && inside < behind.y - MIN_ROOM_HEIGHT;
  return hasFloor || wallsAround(world, behind) > wallsAround(world, front);
}

/** On how many of its four sides a spot on top of the walls has one. */
function wallsAround(world: World, { x, y, z }: V): number {
  const lintel = new V(x, y - LINTEL_DEPTH, z);
  return SIDES.filter((side) => world.rayStatic(lintel, side, MAX_ROOM_RADIUS)).length;
}

/** Where the tool gun puts an entry: a boat on the water that is aimed at, and a floor beside the one whose edge is. */
export function entrySpot(world: World, character: Character, { kind, previewObject }: SpawnEntry): V {
  if (kind === 'boat') return toolSurface(world, character, true);
  const inside = pointInside(character, toolSurface(world, character));
  const beside = previewObject && floorBeside(world, previewObject, inside, character.yaw);
  return beside ?? toolSpot(world, character, pieceStep(previewObject));
}

/** Why a creator with this yaw can't place the entry at the point; empty if they can. */
export function placementProblem(world: World, entry: SpawnEntry, point: V, yaw = 0): string {
  const { map, bounds, characters, vehicles } = world;
  const { x, z } = point;
  const body = entry.kind === 'npc' ? bodyOfRole(world, entry.content) : undefined;
  const { radius, height } = body ?? entry;
  if (body && body.id !== HUMAN_BODY.id && !bodyFits(map, body, point)) {
    return 'Not enough room for this body';
  }
  const margin = Math.min(x - bounds.minX, bounds.maxX - x, z - bounds.minZ, bounds.maxZ - z);
  if (margin < radius) return 'Outside map';
  if (entry.kind === 'boat') {
    return map.heightAt(x, z) < calmWater(map, x, z) - MIN_BOAT_DEPTH ? '' : 'Rowboats need water';
  }
  if (entry.kind === 'prop' && !world.physics) return 'Physics is unavailable';
  if (entry.kind === 'npc' && !isOnFloor(world, point)) return 'NPCs need a walkable floor';
  const { size } = entry;
  const isPiece = size !== undefined && pieceStep(entry.previewObject) !== undefined;
  if (isPiece && isPieceAt(world, { size, base: point, yaw })) return 'Something is built here already';
  if (!isPiece && isNearWall(world, point, radius, height)) return 'Too close to a wall';
  const blocks = ({ pos }: { readonly pos: V }, size: number): boolean =>
    pos.distanceTo(point) < radius + size;
  if (!isPiece && characters.some((c) => c.alive && !c.removed && blocks(c, c.radius))) {
    return 'Too close to a person';
  }
  if (vehicles.some((vehicle) => !vehicle.removed && blocks(vehicle, vehicle.def.radius ?? 0))) {
    return 'Too close to a vehicle';
  }
  return '';
}

function bodyOfRole({ packages }: World, roleId: string): Character['body'] | undefined {
  if (!packages.roles.has(roleId)) return undefined;
  return packages.bodies.get(packages.roles.resolve(roleId).body ?? HUMAN_BODY.id);
}

function isOnFloor(world: World, { x, y, z }: V): boolean {
  const floor = world.groundHeight(x, z, y);
  return floor >= LOWEST_FLOOR && Math.abs(floor - y) <= MAX_FLOOR_GAP;
}

function isNearWall(world: World, point: V, radius: number, height: number): boolean {
  origin.copy(point).y += Math.min(height / 2, MAX_WALL_PROBE_HEIGHT);
  for (let n = 0; n < WALL_PROBES; n++) {
    const angle = (n * 2 * Math.PI) / WALL_PROBES;
    direction.set(Math.cos(angle), 0, Math.sin(angle));
    if (world.rayStatic(origin, direction, radius + WALL_GAP)) return true;
  }
  return false;
}
