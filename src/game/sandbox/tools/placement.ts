// Where the tool gun puts things, and whether they fit there. Clients run the same checks for their preview.
import { HUMAN_BODY } from '#content/definitions/bodyDefinition.ts';
import type { ObjectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import type { VehicleSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { surfacePlacement } from '#content/documents/placement.ts';
import { CHARACTER } from '#content/stock/character.ts';
import { distanceToEdge } from '#core/bounds.ts';
import { headingFromDir, nearestQuarterTurn } from '#core/math.ts';
import { OrientedRect } from '#core/orientedRect.ts';
import { V } from '#core/vector.ts';
import { MAX_WAVE_HEIGHT } from '#core/waves.ts';
import { bodyFits } from '#game/world/queries/bodyNavigation.ts';
import type { World } from '#game/world/world.ts';
import { type Quaternion, Ray } from '#scene/three.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { PLATFORM_THICKNESS } from '#simulation/map/mapRecord.ts';
import { waterSurface } from '#simulation/map/waterSurface.ts';
import type { PlacedObject } from '#simulation/objects/state/objectRecord.ts';
import { headingOf, orientation, quaternionToEuler } from '#simulation/objects/state/pose.ts';
import { BOAT_CLEARANCE } from '#simulation/physics/staticWorld.ts';
import { isLostAtSea } from '#simulation/vehicles/base/sea.ts';
import type { SpawnEntry, SpawnKind } from '../catalog/spawnEntry.ts';
import { halfHeight, previewSize } from '../construction/target.ts';
import { boxContains, isPieceAt, type MovedPiece, type Spot, standingOf } from './buildingPieces.ts';
import { footprintOf, isNearWall, reaches } from './footprint.ts';
import { hitsLooseThing, looseTop, SAME_PLACE } from './looseThings.ts';
import { pieceSpot } from './pieceSpots.ts';
import type { Aim } from './pieceSupports.ts';
import { hullObstacle, isInWall, vehicleOf } from './vehicleHull.ts';
import { outlineOf } from './vehicleOutline.ts';

// All in metres.
const AIM_RANGE = 80;
const WALL_GAP = 0.1;
const MARCH_START = 0.5;
const MARCH_STEP = 0.3;
/** How far ahead things are placed when aiming at the sky. */
const SKY_DISTANCE = 10;
/** At least, above the water. Between two waves, a swimmer's eyes are below the mean level of the sea. */
const SWIMMER_EYE_HEIGHT = 0.1;
const MIN_BOAT_DEPTH = 0.8;
const LOWEST_FLOOR = -0.4;
const MAX_FLOOR_GAP = 0.35;
/** Of a thing with the floor or ceiling. On a ramp, it stands between two steps. */
const MAX_OVERLAP = 0.1;
/** Between the rays that find out which way a surface faces. */
const NORMAL_PROBE = 0.01;
const SAME_SPOT = 0.01;
/** Frozen things may lean, but rays hit an upright box. */
const MAX_LEAN = 0.05;

const LOOSE_KINDS: readonly SpawnKind[] = ['prop', 'item', 'assembly'];
/** Those whose height is known exactly. */
const SOLID_KINDS: readonly SpawnKind[] = ['prop', 'object'];

/** A surface is a wall if its normal rises or falls less than this. */
const MAX_WALL_SLOPE = 0.5;

const UP = new V(0, 1, 0);

/** Whether the sea would destroy a vehicle at the point, if not now, then with the next high wave. */
const wouldSink = (world: World, { kind }: VehicleSpec, point: V): boolean =>
  isLostAtSea(world, kind, point, waterSurface(world.map, point.x, point.z, MAX_WAVE_HEIGHT));

/** The point that a character's tool gun aims at; with `floats`, water counts as ground. */
export function toolSurface(world: World, character: Character, floats = false): V {
  const { origin, direction } = sightOf(character);
  const point = new V();
  const along = (distance: number): V => point.copy(origin).addScaledVector(direction, distance);
  const sea = Math.min(0, origin.y - SWIMMER_EYE_HEIGHT);
  const waterAt = ({ x, z }: V): number => (floats ? waterSurface(world.map, x, z, sea) : -Infinity);
  const surfaceAt = (at: V): number => Math.max(world.map.heightAt(at.x, at.z), waterAt(at));
  const obstacle = world.rayStatic(origin, direction, AIM_RANGE)?.t;
  let gap = 0;
  for (let distance = MARCH_START; distance <= (obstacle ?? AIM_RANGE); distance += MARCH_STEP) {
    const last = gap;
    gap = along(distance).y - surfaceAt(point);
    if (gap > 0) continue;
    // The surface is met between the last two samples.
    if (last > 0) along(distance + (MARCH_STEP * gap) / (last - gap));
    return point.setY(surfaceAt(point));
  }
  if (obstacle !== undefined) return along(Math.max(0, obstacle - WALL_GAP));
  const { x, z } = along(SKY_DISTANCE);
  return point.setY(Math.max(world.landingHeight(x, z, character.pos.y), waterAt(point)));
}

function aimOf(world: World, character: Character): Aim {
  const surface = toolSurface(world, character);
  const sight = sightOf(character);
  const inside = surface.clone().addScaledVector(sight.direction, 2 * WALL_GAP);
  return { sight, surface, inside, ahead: sight.direction.clone().setY(0).normalize() };
}

const sightOf = (character: Character): Ray =>
  new Ray(character.eyeWorld(new V()), character.lookDir(new V()));

/** Where a character's tool gun puts an entry. Boats and loose things go on the water, and loose things on others. */
export function entrySpot(world: World, character: Character, entry: SpawnEntry): Spot {
  const { kind, previewObject } = entry;
  const isLoose = previewObject ? previewObject.physics.mode === 'dynamic' : LOOSE_KINDS.includes(kind);
  if (previewObject && !isLoose) return objectSpot(world, character, previewObject);
  const yaw = character.worldYaw() + Math.PI;
  if (isLoose) return { base: looseSpot(world, character), yaw };
  const base = toolSurface(world, character, kind === 'boat');
  const vehicle = vehicleOf(world, entry);
  // On the sea floor, nobody would see that the preview is red.
  const isLost = vehicle && wouldSink(world, vehicle, base);
  return { base: isLost ? toolSurface(world, character, true) : base, yaw };
}

/** On the top of a loose thing that is aimed at, other than the moved one whose middle is at `moved`, or on the surface. */
function looseSpot(world: World, character: Character, moved?: V): V {
  const sight = sightOf(character);
  const surface = toolSurface(world, character, true);
  // Up to just inside what is frozen, where the surface is in front of it.
  const range = surface.distanceTo(sight.origin) + WALL_GAP + NORMAL_PROBE;
  const loose = looseTop(world, sight, range, moved);
  if (loose) return loose;
  // The surface is a little in front of what is aimed at. From the narrow top of a wall or a post, things would fall.
  const face = faceHit(world, sight, range);
  return face && face.normal.y > MAX_WALL_SLOPE ? face.point : surface;
}

/** Where a character's tool gun puts an object. One that is moved stays where it is while it is aimed at itself. */
function objectSpot(
  world: World,
  character: Character,
  definition: ObjectDefinition,
  moved?: MovedPiece,
): Spot {
  const standing = standingOf(definition);
  const aim = aimOf(world, character);
  const free: Spot = { base: aim.surface, yaw: moved?.yaw ?? character.worldYaw() + Math.PI };
  if (standing === 'free') return free;
  const own = moved && world.objects.placed.get(moved.id);
  if (own && isAimedAt(own, aim)) return { base: undersideOf(own), yaw: moved.yaw };
  if (standing === 'piece') return pieceSpot(world, definition, aim, moved);
  return mountedSpot(world, definition, aim, free.yaw) ?? free;
}

function isAimedAt(
  { definition: { size }, position, rotation }: PlacedObject,
  aim: Pick<Aim, 'sight' | 'surface'>,
): boolean {
  const local = justInside(aim)
    .sub(new V(...position))
    .applyQuaternion(orientation(rotation).invert());
  return boxContains({ size, base: new V(0, -size[1] / 2, 0) }, local, MAX_LEAN);
}

const justInside = ({ sight, surface }: Pick<Aim, 'sight' | 'surface'>): V =>
  surface.clone().addScaledVector(sight.direction, WALL_GAP + NORMAL_PROBE);

/** Whether the point is in the frozen prop whose middle is at `place`. */
const isInFrozenProp = ({ map }: World, { x, y, z }: V, place: V): boolean =>
  map.solidsAt(x, z).some(({ rect, minY, maxY }) => {
    const middle = new V(rect.cx, (minY + maxY) / 2, rect.cz);
    return middle.distanceTo(place) < SAME_PLACE && y > minY && y < maxY && rect.contains(x, z);
  });

/** The middle of an object's underside, also if it stands on its end. */
const undersideOf = ({ definition: { size }, position: [x, y, z], rotation }: PlacedObject): V =>
  new V(x, y - halfHeight(size, orientation(rotation)), z);

/**
 * Where a character's tool gun moves something that it has turned like this: an object by its id, or a prop. `from` is
 * where its middle is now. The yaw is undefined where it may stay turned as it is.
 */
export function movedSpot(
  world: World,
  character: Character,
  id: number | undefined,
  turned: Quaternion,
  from: V,
): { readonly base: V; readonly yaw: number | undefined } {
  const placed = id === undefined ? undefined : world.objects.placed.get(id);
  if (!placed || standingOf(placed.definition) === 'free') {
    const sight = sightOf(character);
    const surface = looseSpot(world, character, from);
    // A frozen thing that leans may be a little behind where fixed rays hit it.
    const range = surface.distanceTo(sight.origin) + 2 * WALL_GAP;
    const isOwn =
      (placed
        ? isAimedAt(placed, { sight, surface })
        : isInFrozenProp(world, justInside({ sight, surface }), from)) ||
      hitsLooseThing(world, sight, range, from);
    if (!isOwn) return { base: surface, yaw: undefined };
    const base = placed
      ? undersideOf(placed)
      : from.clone().setY(from.y - halfHeight(previewSize(undefined), turned));
    return { base, yaw: undefined };
  }
  const heading = headingOf(quaternionToEuler(turned, [0, 0, 0]));
  const isPiece = standingOf(placed.definition) === 'piece';
  const moved = { id: placed.id, yaw: isPiece ? nearestQuarterTurn(heading) : heading };
  const { base, yaw } = objectSpot(world, character, placed.definition, moved);
  return { base, yaw: isPiece || yaw !== heading ? yaw : undefined };
}

/**
 * On top of what is aimed at, below a ceiling, or with its back to a wall, but no lower than on the floor. Undefined on
 * terrain.
 */
function mountedSpot(world: World, { size }: ObjectDefinition, aim: Aim, freeYaw: number): Spot | undefined {
  let face = faceHit(world, aim.sight, AIM_RANGE);
  // Terrain may hide what the ray hits.
  if (face && face.point.distanceTo(aim.surface) > 2 * WALL_GAP) face = undefined;
  if (!face || face.normal.y > MAX_WALL_SLOPE) {
    // It stands on the ground or a floor. A wall may be right behind.
    const { x, y, z } = face?.point ?? aim.surface;
    const behind = new Ray(new V(x, y + size[1] / 2, z), aim.ahead);
    face = faceHit(world, behind, Math.hypot(size[0], size[2]) / 2) ?? face;
  }
  if (!face) return undefined;
  const { point, normal } = face;
  const isWall = Math.abs(normal.y) <= MAX_WALL_SLOPE;
  const yaw = isWall ? headingFromDir(-normal.x, -normal.z) : freeYaw;
  const away = isWall ? [normal.x, 0, normal.z] : [0, Math.sign(normal.y), 0];
  if (!isWall && normal.y < 0) point.y = undersideAt(world, point);
  const [x, y, z] = surfacePlacement(point.toArray(), away, size, yaw);
  const floor = world.landingHeight(x, z, point.y - CHARACTER.stepUp);
  return { base: new V(x, Math.max(floor, y - size[1] / 2), z), yaw };
}

/** The height of a ceiling that a ray hits at the point. To rays, thin floors reach lower than they do. */
function undersideAt({ map }: World, { x, y, z }: V): number {
  const undersides = map
    .solidsAt(x, z)
    .filter(({ rect, minY }) => minY > y && minY < y + PLATFORM_THICKNESS && rect.contains(x, z))
    .map(({ minY }) => minY);
  return undersides.length > 0 ? Math.min(...undersides) : y;
}

/** The nearest surface that a ray hits. */
function faceHit(
  world: World,
  ray: Ray,
  range: number,
): { readonly point: V; readonly normal: V } | undefined {
  const distance = world.rayStatic(ray.origin, ray.direction, range)?.t;
  if (distance === undefined) return undefined;
  return { point: ray.at(distance, new V()), normal: normalAt(world, ray, distance) };
}

/** Which way the surface faces that a ray hits at this distance, from more rays beside it. */
function normalAt(world: World, { origin, direction }: Ray, distance: number): V {
  const right = new V(-direction.z, 0, direction.x).normalize();
  const up = right.clone().cross(direction);
  const [across, upward] = [right, up].map((axis) => {
    // On one side there may be an edge.
    const slopes = [NORMAL_PROBE, -NORMAL_PROBE].map((offset) => {
      const beside = origin.clone().addScaledVector(axis, offset);
      return ((world.rayStatic(beside, direction, AIM_RANGE)?.t ?? Infinity) - distance) / offset;
    });
    const slope = slopes.reduce((best, other) => (Math.abs(other) < Math.abs(best) ? other : best));
    return axis.addScaledVector(direction, Number.isFinite(slope) ? slope : 0);
  }) as [V, V];
  const normal = across.cross(upward).normalize();
  return normal.dot(direction) > 0 ? normal.negate() : normal;
}

/** The yaw of an object that a character puts at the point: as its tool gun shows it there, or facing the character. */
export function yawAt(world: World, character: Character, definition: ObjectDefinition, point: V): number {
  const { base, yaw } = objectSpot(world, character, definition);
  if (base.distanceTo(point) < SAME_SPOT) return yaw;
  const facing = character.worldYaw() + Math.PI;
  return standingOf(definition) === 'piece' ? nearestQuarterTurn(facing) : facing;
}

/** Why the entry can't be placed at the point with this yaw; empty if it can. */
export function placementProblem(world: World, entry: SpawnEntry, point: V, yaw = 0): string {
  const { map, bounds, characters, vehicles } = world;
  const body = entry.kind === 'npc' ? bodyOfRole(world, entry.content) : undefined;
  const { radius, height } = body ?? entry;
  if (body && body.id !== HUMAN_BODY.id && !bodyFits(map, body, point)) {
    return 'Not enough room for this body';
  }
  // The sea goes on where a map ends.
  if (entry.kind !== 'boat' && distanceToEdge(bounds, point) < radius) return 'Outside map';
  if (entry.kind === 'boat') return boatProblem(world, entry, point, yaw);
  if (entry.kind === 'prop' && !world.physics) return 'Physics is unavailable';
  if (entry.kind === 'npc' && !isOnFloor(world, point)) return 'NPCs need a walkable floor';
  const definition = entry.previewObject;
  const standing = standingOf(definition);
  const isPiece = standing === 'piece';
  if (definition && isPiece && isPieceAt(world, { definition, base: point, yaw })) {
    return 'Something is built here already';
  }
  const vehicle = vehicleOf(world, entry);
  if (vehicle && wouldSink(world, vehicle, point)) return 'This vehicle would sink here';
  const footprint = footprintOf(entry, point, yaw, radius);
  if (standing === 'free' && isNearWall(world, footprint, height)) return 'Too close to a wall';
  if (standing === 'free' && SOLID_KINDS.includes(entry.kind) && isBelowCeiling(world, point, height)) {
    return 'Not enough room below the ceiling';
  }
  const obstacle = vehicle && hullObstacle(world, vehicle, point, yaw);
  if (obstacle) return `Too close to a ${obstacle}`;
  if (!isPiece && characters.some((c) => c.alive && !c.removed && reaches(footprint, c.pos, c.radius))) {
    return 'Too close to a person';
  }
  if (vehicles.some(({ removed, pos, def }) => !removed && reaches(footprint, pos, def.radius ?? 0))) {
    return 'Too close to a vehicle';
  }
  return '';
}

/** Whether physics would press a thing of that height through what is above the point. */
const isBelowCeiling = (world: World, { x, y, z }: V, height: number): boolean =>
  height > 2 * MAX_OVERLAP &&
  world.rayStatic(new V(x, y + MAX_OVERLAP, z), UP, height - 2 * MAX_OVERLAP) !== undefined;

function boatProblem(world: World, boat: SpawnEntry, point: V, yaw: number): string {
  const water = waterSurface(world.map, point.x, point.z);
  const bottom = water - MIN_BOAT_DEPTH;
  // On a jetty, there is water only below.
  if (world.landingHeight(point.x, point.z, point.y) >= bottom) return 'Rowboats need water';
  const rect = hullRect(world, boat, point, yaw);
  if (!rect) return '';
  const top = water + BOAT_CLEARANCE.height;
  if (isInWall(world.map, { rect, bottom, top })) return 'Too close to a wall';
  const isInBoat = world.boats.some(({ removed, typeId, pos, heading }) => {
    const other = removed ? undefined : hullRect(world, { ...boat, content: typeId }, pos, heading);
    return other && rect.overlaps(other);
  });
  return isInBoat ? 'Too close to a vehicle' : '';
}

function hullRect(world: World, boat: SpawnEntry, base: V, yaw: number): OrientedRect | undefined {
  const hull = outlineOf(world, boat, base, yaw);
  return hull && OrientedRect.ofBox(hull.centre.x, hull.centre.z, hull.size.x, hull.size.z, yaw);
}

function bodyOfRole({ packages }: World, roleId: string): Character['body'] | undefined {
  if (!packages.roles.has(roleId)) return undefined;
  return packages.bodies.get(packages.roles.resolve(roleId).body ?? HUMAN_BODY.id);
}

function isOnFloor(world: World, { x, y, z }: V): boolean {
  const floor = world.landingHeight(x, z, y);
  return floor >= LOWEST_FLOOR && Math.abs(floor - y) <= MAX_FLOOR_GAP;
}
