// Holds a dynamic body on the line of sight with a damped spring, for position and for orientation. What is welded to it
// is accelerated with it, so that light parts can lift heavy ones without straining the joints.
import { CHARACTER } from '#content/stock/character.ts';
import { PHYSICS } from '#content/stock/physics.ts';
import { assert } from '#core/checks.ts';
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { landingHeight } from '#game/world/queries/ground.ts';
import type { World } from '#game/world/world.ts';
import { Euler, Quaternion } from '#scene/three.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { canStandOn } from '#simulation/characters/movement/falling.ts';
import { GROUPS } from '#simulation/physics/collisionGroups.ts';
import type { RigidBody } from '#simulation/physics/engine.ts';
import { joinedBodies } from '#simulation/physics/joinedBodies.ts';
import { hullBounds } from '#simulation/vehicles/base/hitBoxes.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import { isAllowed } from '../construction/permission.ts';
import { castToolRay, REACH_METRES } from '../construction/picking.ts';
import { halfHeight, heldSize, poseOf, targetOf } from '../construction/target.ts';
import type { ToolGunState } from './toolGunState.ts';
import { hasMoved, placesWith, undoCraftHold, undoHold } from './undoHold.ts';

/** The least hold distance in metres: at pick-up, by the wheel, and in front of a wall. */
const MIN_DISTANCE = { grab: 3, wheel: 2.5, wall: 2 };
const WALL_GAP_METRES = 1;
/** From whoever holds a vehicle to its hull. */
const HULL_GAP_METRES = 1.3;
/** Metres below the feet in which nobody lifts what they hold, or else they could fly on it. Higher than people jump. */
const OWN_FLOOR_DEPTH = 2;
/** Metres below its place to which such a thing is pulled, so that it sinks. */
const SAG = 0.1;
/** Metres above the feet, which may be a little below the top of what carries them. */
const FOOT_GAP = 0.1;
/** Metres by which people stand in thin things on the ground, at most. */
const MAX_SUNK = 0.15;
/** Metres above such a thing at which people come to stand on it. */
const CLEARANCE = 0.02;
/** Metres above its place to which a thing is pulled at most while people stand on it. */
const PASSENGER_RISE = 0.4;
/** Metres from the held part. Nobody is searched for farther away. */
const PASSENGER_RANGE = 12;
const LINEAR_SPRING = { stiffness: 28, damping: 9 };
const ANGULAR_SPRING = { stiffness: 12, damping: 3 };
/** In m/s². */
const MAX_ACCELERATION = 100;
/** Caps the angular spring's gain about each axis relative to the inertia: above it, bodies overshoot and spin up. */
const MAX_GAIN_PER_INERTIA = 20;
/** In m/s. */
const THROW_SPEED = 18;
const RADIANS_PER_MOUSE_UNIT = 0.01;

/** The held body, and what is welded to it. */
type Parts = [held: RigidBody, ...others: RigidBody[]];

const UP = new V(0, 1, 0);
const DOWN = new V(0, -1, 0);
const eye = new V();
const look = new V();
const current = new V();
const impulse = new V();
const offset = new V();
const error = new Quaternion();
const axes = new Quaternion();
const toAxes = new Quaternion();

/** Picks up the dynamic body under the crosshair, if there is one. Throws if that is refused. */
export function grab(tool: ToolGunState, character: Character): void {
  const { world, participant } = tool;
  assert(world.physics, 'Physics is unavailable');
  const { body, distance } = castToolRay(world.physics, character);
  if (!body?.isDynamic()) return;
  assert(!tool.isHeld(body), 'Someone else is holding that');
  const target = targetOf(world, body.userData);
  assert(!target || isAllowed(tool, target, 'grab'), 'You can only move your own spawned objects');
  const { vehicle, boat } = (body.userData ?? {}) as { readonly vehicle?: Vehicle; readonly boat?: Boat };
  const entity = vehicle ?? boat;
  assert(
    (entity?.sandboxOwner ?? participant.id) === participant.id,
    'You can only move your own spawned vehicles',
  );
  assert(!boat || boat !== character.boat, "You can't move the boat that you are on");
  const welded = partsWith(world, body).flatMap((part) => targetOf(world, part.userData) ?? []);
  assert(
    welded.every((part) => isAllowed(tool, part, 'grab', Infinity)),
    'This is welded to something that belongs to someone else',
  );
  if (entity) entity.gravityHeld = true;
  const rotation = new Quaternion().copy(body.rotation());
  tool.held = { body, entity, target, before: poseOf({ body }), places: placesWith(world, body), rotation };
  tool.distance = clamp(distance, Math.max(MIN_DISTANCE.grab, roomFor(entity)), REACH_METRES);
  body.wakeUp();
  tool.say('Left click release · right click throw · wheel distance · hold R + mouse rotate');
}

/** Moves the hold one metre in the wheel's direction. */
export function changeDistance(tool: ToolGunState, notches: number): void {
  const least = Math.max(MIN_DISTANCE.wheel, roomFor(tool.held?.entity));
  tool.distance = clamp(tool.distance + Math.sign(notches), least, REACH_METRES);
}

/** Turns an orientation by a mouse movement, about the world's Y and Z axes. */
export function rotateByMouse(rotation: Quaternion, dx: number, dy: number): void {
  const angles = new Euler(0, -RADIANS_PER_MOUSE_UNIT * dx, RADIANS_PER_MOUSE_UNIT * dy, 'YXZ');
  rotation.premultiply(new Quaternion().setFromEuler(angles));
}

/** Steers the held body for one physics step, or lets go if it may no longer be held. */
export function steerHeld(tool: ToolGunState, dt: number): void {
  const { held, character, world, distance } = tool;
  if (!held) return;
  const { body, entity, target, rotation } = held;
  const isAboard = entity !== undefined && entity === character?.boat;
  if (!character || isAboard || !body.isValid() || (target && !isAllowed(tool, target, 'grab'))) {
    release(tool, false);
    return;
  }
  const wall = world.rayStatic(character.eyeWorld(eye), character.lookDir(look), distance)?.t ?? Infinity;
  const reach = Math.max(MIN_DISTANCE.wall, Math.min(distance, wall - WALL_GAP_METRES));
  const parts = partsWith(world, body);
  const goal = eye.addScaledVector(look, reach);
  // Whoever looks down would pull a vehicle's hull to their feet.
  const missing = look.y < 0 ? roomFor(entity) - Math.hypot(look.x, look.z) * reach : 0;
  if (missing > 0) goal.addScaledVector(look.setY(0).normalize(), missing);
  const place = body.translation();
  // Aiming at the floor, where it is to stand, would press a tall thing into it and tip it over.
  if (target) {
    // Not the top of a ceiling or a cliff.
    const floor = landingHeight(world.map, goal.x, goal.z, place.y - CHARACTER.stepUp, CHARACTER.stepUp);
    if (floor < place.y) goal.y = Math.max(goal.y, floor + halfHeight(heldSize(target), rotation));
  }
  // Boats take along who is on deck.
  if (!entity) {
    const rise = goal.y - place.y;
    const passengers = passengersOn(world, parts, character);
    passengers.forEach(stepOnto);
    // Faster, people would drop through it, first on their own screens. Sideways, it would slide away below them.
    if (passengers.length > 0 && rise > PASSENGER_RISE) {
      goal.lerpVectors(current.copy(place), goal, PASSENGER_RISE / rise);
    }
  }
  if (isAbove(world, character, parts)) goal.y = Math.min(goal.y, place.y - SAG);
  pullToward(parts, goal, dt);
  turnToward(parts, rotation, dt);
}

/** The least hold distance of a vehicle: a hull that reaches whoever holds it would push them along for good. */
function roomFor(craft: Vehicle | Boat | undefined): number {
  if (!craft) return 0;
  const { minX, maxX, minZ, maxZ } = 'type' in craft ? craft.type.hull : hullBounds(craft.def);
  return Math.hypot(Math.max(-minX, maxX), Math.max(-minZ, maxZ)) + HULL_GAP_METRES;
}

/** Who stands on the parts, other than their holder. */
function passengersOn(world: World, parts: Parts, holder: Character): Character[] {
  const place = parts[0].translation();
  return world.characters.filter(
    (person) =>
      person !== holder &&
      person.state === 'ground' &&
      person.pos.distanceTo(place) < PASSENGER_RANGE &&
      isAbove(world, person, parts),
  );
}

/** Panels and boards on the ground are too thin to step onto: people stand in them, and would hold them down. */
function stepOnto(person: Character): void {
  const { world, pos } = person;
  const top = world.landingHeight(pos.x, pos.z, pos.y, MAX_SUNK);
  if (top > pos.y + CLEARANCE && canStandOn(person, top)) pos.y = top + CLEARANCE;
}

/** Whether a character stands on one of the parts, or may land on it. */
function isAbove({ physics }: World, { pos }: Character, parts: Parts): boolean {
  if (!physics) return false;
  const ray = new physics.R.Ray(current.copy(pos).addScaledVector(UP, FOOT_GAP), DOWN);
  const hit = physics.rw.castRay(ray, OWN_FLOOR_DEPTH, true, undefined, GROUPS.toolRay);
  const floor = hit?.collider.parent();
  return parts.some((part) => part.handle === floor?.handle);
}

/** Only the body itself if it is welded to something fixed. */
function partsWith({ physics }: World, body: RigidBody): Parts {
  const parts = physics ? joinedBodies(physics, body, 'welds') : [];
  return parts.every((part) => part.isDynamic()) ? [body, ...parts.slice(1)] : [body];
}

function pullToward(parts: Parts, goal: V, dt: number): void {
  const [body] = parts;
  body.translation(current);
  impulse.subVectors(goal, current).multiplyScalar(LINEAR_SPRING.stiffness);
  body.linvel(current);
  impulse.addScaledVector(current, -LINEAR_SPRING.damping).y += PHYSICS.bodyGravity;
  accelerate(parts, impulse.clampLength(0, MAX_ACCELERATION).multiplyScalar(dt));
}

function accelerate(parts: Parts, change: V): void {
  for (const part of parts) part.applyImpulse(current.copy(change).multiplyScalar(part.mass()), true);
}

function turnToward([body, ...others]: Parts, goal: Quaternion, dt: number): void {
  body.rotation(error);
  const { x, y, z, w } = error.invert().premultiply(goal);
  // The sign picks the shorter way round.
  impulse.set(x, y, z).multiplyScalar(w < 0 ? -ANGULAR_SPRING.stiffness : ANGULAR_SPRING.stiffness);
  body.angvel(current);
  impulse.addScaledVector(current, -ANGULAR_SPRING.damping);
  body.translation(current);
  for (const part of others) {
    offset.copy(part.translation()).sub(current).negate().cross(impulse);
    part.applyImpulse(offset.multiplyScalar(part.mass() * dt), true);
  }
  // The engine's principal axes are turned against the body's.
  axes.copy(body.rotation()).multiply(toAxes.copy(body.principalInertiaLocalFrame()));
  const gains = current.copy(body.principalInertia()).multiplyScalar(MAX_GAIN_PER_INERTIA);
  impulse.applyQuaternion(toAxes.copy(axes).invert()).multiply(gains.clampScalar(0, body.mass()));
  body.applyTorqueImpulse(impulse.applyQuaternion(axes).multiplyScalar(dt), true);
}

/** Ends the hold. What has moved leaves an undo step. */
export function release(tool: ToolGunState, throwIt: boolean): void {
  const { held, character, world } = tool;
  if (!held) return;
  const { body, entity, before, places } = held;
  if (entity) entity.gravityHeld = false;
  tool.held = undefined;
  if (!body.isValid()) return;
  if (throwIt && character) {
    accelerate(partsWith(world, body), character.lookDir(impulse).multiplyScalar(THROW_SPEED));
  }
  const [place, ...others] = places;
  if (place && hasMoved(place)) tool.construction.remember(undoHold(tool, [place, ...others]));
  if (entity) tool.construction.remember(undoCraftHold(world, body, entity, before));
}
