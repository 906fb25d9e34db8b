import type { ParticleKind } from '#content/stock/particleKind.ts';
import { V } from '#core/vector.ts';
import type { Quaternion } from '#scene/three.ts';
import type { ObjectRecord } from '../objects/state/objectRecord.ts';
import { bodyOf } from '../objects/state/pose.ts';
import type { BodyRecord, HitTarget, TargetHit } from '../physics/physicsState.ts';
import type { Actor } from '../world.ts';
import { type Column, Flight, type Hittable } from './flight.ts';
import type { MapRays } from './mapRays.ts';

interface ShotCharacter extends Actor, Hittable {
  /** The base of the hitbox and the height of its top, which is −Infinity while it can't be hit. */
  readonly hitBase: V;
  readonly hitTop: number;
  /** From 0 (upright) to 1 (face down). */
  readonly prone: number;
  readonly body: {
    readonly radius: number;
    readonly hitbox?: { readonly length: number; readonly offsetZ?: number | undefined } | undefined;
  };
  readonly vehicle?: object | undefined;
  readonly boat?: object | undefined;
}

interface ShotVehicle extends Hittable {
  readonly pos: V;
  readonly removed?: boolean;
}

export interface ShotBoat {
  readonly pos: V;
  /** The radius in metres of a sphere around `pos` that contains the hull. */
  readonly hullRadius: number;
  readonly removed?: boolean;
  toLocal(point: V, out: V): V;
  /** Whether a point in boat space is inside the hull, or below the deck for those aboard. */
  inHull(local: V, fromAboard?: boolean): boolean;
}

/** A raycast against dynamic bodies along a unit direction. */
type LooseThings = (origin: V, direction: V, range: number) => TargetHit | undefined;

/** What hitscan needs from its world. */
export interface ShotWorld<
  CharacterState extends ShotCharacter = ShotCharacter,
  Vehicle extends ShotVehicle = ShotVehicle,
  Boat extends ShotBoat = ShotBoat,
> {
  readonly characters: readonly CharacterState[];
  readonly vehicles: readonly Vehicle[];
  readonly boats: readonly Boat[];
  readonly objects: {
    readonly handles: Pick<WeakMap<object, ObjectRecord>, 'get'>;
    readonly moving: Iterable<ObjectRecord>;
  };
  /** Absent if physics failed to start. */
  readonly physics?: { rayProp: LooseThings } | undefined;
  readonly corpses: { ray: LooseThings };
  /** The water surface height; −Infinity where there is no water. */
  waveHeight(x: number, z: number): number;
}

/** A target where a player sees it. */
interface SeenTarget {
  /** Writes where a point of it as seen is in the present. */
  toPresent(point: V, out: V): V;
}

/**
 * What a remote player sees, which their line delays. A result is valid until the next call, and undefined for a target
 * that they see where it is.
 */
export interface SeenTargets {
  /** Moves a ray that starts at a player on foot along with their boat, to where they see that. */
  ray(origin: V, direction: V): { readonly origin: V; readonly direction: V };
  body(
    character: ShotCharacter,
  ): (SeenTarget & Hittable & Pick<ShotCharacter, 'hitBase' | 'hitTop' | 'prone'>) | undefined;
  /** Of a vehicle, a boat, or the node of an object. */
  hull(craft: object): (SeenTarget & { readonly position: V; readonly quaternion: Quaternion }) | undefined;
}

/** A shot's first hit. At most one of `character`, `vehicle`, `boat` and `prop` is set. */
export interface ShotHit<CharacterState = ShotCharacter, Vehicle = ShotVehicle, Boat = ShotBoat> {
  /** On the target in the present, and so not on the ray if the shooter sees the target elsewhere. */
  readonly point: V;
  /** Metres from the origin. */
  readonly distance: number;
  /** The particles of the impact; absent on a miss. */
  readonly effect?: ParticleKind | undefined;
  readonly character?: CharacterState | undefined;
  readonly vehicle?: Vehicle | undefined;
  readonly boat?: Boat | undefined;
  readonly prop?: HitTarget | undefined;
}

/** Minimum hit distances in metres: for any body, and for the hull of the shooter's own boat. */
const MIN_HIT_DISTANCE = 0.3;
export const MIN_OWN_HULL_DISTANCE = 2.5;
/** Bounding cylinder radii in metres. A character's allows for leaning and lying prone. */
const BOUNDING_RADII = { character: 1.5, leaning: 0.6, vehicle: 14 };
/** Metres above and below the centre of a vehicle or boat. */
const CRAFT_HALF_HEIGHT = 10;
/** Metres below the feet that still count as a hit. */
const FOOT_TOLERANCE = 0.1;
/** Metres by which a slope may raise or lower the ends of a lying body. */
const LYING_RISE = 1;
/** Ray march step lengths in metres. */
const MARCH_STEPS = { character: 0.1, craft: 0.25 };
/** Metres of tolerance, so that a character touching a wall is hit before the wall. */
const WALL_EPSILON = 1e-6;

/**
 * Traces a shot along a unit direction, ignoring the shooter and its vehicle. With `seen`, it hits the characters,
 * vehicles, boats and moving objects where the shooter sees them.
 */
export function hitscan<
  CharacterState extends ShotCharacter,
  Vehicle extends ShotVehicle,
  Boat extends ShotBoat,
>(
  world: ShotWorld<CharacterState, Vehicle, Boat>,
  rays: MapRays,
  origin: V,
  direction: V,
  range: number,
  shooter: CharacterState,
  seen?: SeenTargets,
): ShotHit<CharacterState, Vehicle, Boat> {
  // A non-finite ray would hit everything.
  if (!Number.isFinite(origin.length() + direction.length()))
    return { point: shooter.pos.clone(), distance: 0 };
  const wall = rays.first(origin, direction, range);
  const prop = firstProp(world, origin, direction, wall?.t ?? range, seen);
  const corpse = world.corpses.ray(origin, direction, prop?.t ?? wall?.t ?? range);
  const loose = corpse && (!prop || corpse.t < prop.t) ? corpse : prop;
  const limit = loose?.t ?? wall?.t ?? range;

  // Each test shortens the ray, so a later hit is always nearer than an earlier one.
  const flight = new Flight(origin, direction, limit + WALL_EPSILON);
  const character = firstCharacter(flight, world.characters, shooter, seen);
  const vehicle = firstVehicle(flight, world.vehicles, shooter, seen);
  const boat = firstBoat(flight, world.boats, shooter, seen);
  const surface = (x: number, z: number): number => Math.max(rays.map.heightAt(x, z), world.waveHeight(x, z));
  const under = rays.under(origin, direction, MIN_HIT_DISTANCE, Math.min(flight.reach, limit), surface);
  if (under < Infinity) {
    const point = flight.at(under);
    const isWet = world.waveHeight(point.x, point.z) > rays.map.heightAt(point.x, point.z);
    return { point, distance: under, effect: isWet ? 'splash' : 'dirt' };
  }
  const end = (target: SeenTarget | undefined): ReturnType<Flight['end']> => {
    const { point, distance } = flight.end();
    return { point: target?.toPresent(point, point) ?? point, distance };
  };
  if (boat) return { ...end(seen?.hull(boat)), boat, effect: 'wood' };
  if (vehicle) return { ...end(seen?.hull(vehicle)), vehicle, effect: 'metal' };
  if (character) return { ...end(seen?.body(character)), character, effect: 'blood' };
  if (loose) {
    const { t: distance, point, prop } = loose;
    return { point, distance, prop, effect: prop.def?.effect ?? 'wood' };
  }
  const object = wall?.object && world.objects.handles.get(wall.object);
  return {
    point: flight.at(limit),
    distance: limit,
    effect: wall?.effect,
    prop: object && (bodyOf(object)?.userData as BodyRecord | undefined),
  };
}

const column: Column = { x: 0, z: 0, radius: 0, bottom: 0, top: 0 };
const local = new V();

function firstProp(
  { physics, objects }: Pick<ShotWorld, 'physics' | 'objects'>,
  origin: V,
  direction: V,
  range: number,
  seen: SeenTargets | undefined,
): TargetHit | undefined {
  let first = physics?.rayProp(origin, direction, range);
  for (const { node, body, definition } of seen ? objects.moving : []) {
    const past = node && seen?.hull(node);
    if (!past) continue;
    const aside = local.subVectors(past.position, origin).cross(direction).length();
    if (aside > Math.hypot(...definition.size)) continue;
    const from = past.toPresent(origin, new V());
    const ahead = past.toPresent(local.addVectors(origin, direction), new V()).sub(from);
    const hit = physics?.rayProp(from, ahead, first?.t ?? range);
    // At 0, the ray starts within the object.
    if (hit?.t && hit.prop === body?.userData) first = hit;
  }
  return first;
}

function firstCharacter<CharacterState extends ShotCharacter>(
  flight: Flight,
  candidates: readonly CharacterState[],
  shooter: CharacterState,
  seen: SeenTargets | undefined,
): CharacterState | undefined {
  let first: CharacterState | undefined;
  for (const candidate of candidates) {
    if (candidate === shooter) continue;
    const { body } = candidate;
    const target = seen?.body(candidate) ?? candidate;
    const { hitBase, hitTop, prone } = target;
    column.x = hitBase.x;
    column.z = hitBase.z;
    column.radius = Math.max(BOUNDING_RADII.character, body.radius + BOUNDING_RADII.leaning);
    if (body.hitbox) {
      const { length, offsetZ = 0 } = body.hitbox;
      column.radius = Math.max(column.radius, length / 2 + Math.abs(offsetZ));
    }
    const rise = prone > 0 ? LYING_RISE : 0;
    column.bottom = hitBase.y - FOOT_TOLERANCE - rise;
    column.top = hitTop + rise;
    if (flight.enters(target, column, MIN_HIT_DISTANCE, MARCH_STEPS.character)) first = candidate;
  }
  return first;
}

function firstVehicle<Vehicle extends ShotVehicle>(
  flight: Flight,
  vehicles: readonly Vehicle[],
  shooter: ShotCharacter,
  seen: SeenTargets | undefined,
): Vehicle | undefined {
  let first: Vehicle | undefined;
  for (const vehicle of vehicles) {
    if (vehicle.removed || vehicle === shooter.vehicle) continue;
    const past = seen?.hull(vehicle);
    const { x, y, z } = past?.position ?? vehicle.pos;
    column.x = x;
    column.z = z;
    column.radius = BOUNDING_RADII.vehicle;
    column.bottom = y - CRAFT_HALF_HEIGHT;
    column.top = y + CRAFT_HALF_HEIGHT;
    const hull = past ? { hitTest: (point: V) => vehicle.hitTest(past.toPresent(point, local)) } : vehicle;
    if (flight.enters(hull, column, MIN_HIT_DISTANCE, MARCH_STEPS.craft)) first = vehicle;
  }
  return first;
}

function firstBoat<Boat extends ShotBoat>(
  flight: Flight,
  boats: readonly Boat[],
  shooter: ShotCharacter,
  seen: SeenTargets | undefined,
): Boat | undefined {
  let first: Boat | undefined;
  for (const boat of boats) {
    if (boat.removed) continue;
    const past = seen?.hull(boat);
    const { x, y, z } = past?.position ?? boat.pos;
    column.x = x;
    column.z = z;
    column.radius = boat.hullRadius;
    column.bottom = y - CRAFT_HALF_HEIGHT;
    column.top = y + CRAFT_HALF_HEIGHT;
    const isAboard = boat === shooter.boat;
    const hull: Hittable = {
      hitTest: (point) => boat.inHull(boat.toLocal(past?.toPresent(point, local) ?? point, local), isAboard),
    };
    const from = isAboard ? MIN_OWN_HULL_DISTANCE : MIN_HIT_DISTANCE;
    if (flight.enters(hull, column, from, MARCH_STEPS.craft)) first = boat;
  }
  return first;
}
