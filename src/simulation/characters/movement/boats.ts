// Movement on boat decks and in boat seats. Aboard, position and yaw are in the boat's local space.
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../characterState.ts';
import type { RideableBoat, RideableBoatSeat } from '../rideables.ts';
import { leaveVehicle } from './leaveVehicle.ts';
import { MIN_MOVE_LENGTH_SQ, moveVector } from './moveVector.ts';
import { enterWater } from './water.ts';

/** Walk cycle phase per second. */
const WALK_PHASE_RATE = 9;
/** View angles on sitting down, in radians: towards the bow and slightly down. */
export const SEATED_VIEW = { yaw: Math.PI, pitch: -0.08 };
/** Metres from the hull at which a character enters the water. */
const OVERBOARD_DISTANCE = 0.9;

const direction = new V();
const aside = new V();

export function attachToBoat(person: CharacterState, boat: RideableBoat, spot: V): void {
  boat.passengers.add(person);
  person.boat = boat;
  person.local.copy(spot);
  boat.group.add(person.model.group);
}

/** Leaves the seat and the boat, converting position and yaw to world space. The caller sets the new state. */
export function detachFromBoat(person: CharacterState): void {
  const { boat, seat } = person;
  if (!boat) return;
  boat.toWorld(seat ? seat.standSpot : person.local, person.pos);
  leaveSeat(person);
  if (person.aboard) person.yaw += boat.heading;
  boat.passengers.delete(person);
  person.boat = undefined;
  person.world.scene.add(person.model.group);
}

function leaveSeat(person: CharacterState): void {
  if (person.seat?.occupant === person) person.seat.occupant = undefined;
  person.seat = undefined;
}

export function board(person: CharacterState, boat: RideableBoat, spot: V): boolean {
  if (!person.capabilities.vehicles) return false;
  const yaw = person.worldYaw();
  leaveVehicle(person);
  detachFromBoat(person);
  person.yaw = yaw - boat.heading;
  attachToBoat(person, boat, spot);
  person.vel.set(0, 0, 0);
  person.setState('deck');
  return true;
}

/** Boards from the water or the shore. */
export function climb(person: CharacterState, boat: RideableBoat): boolean {
  if (!person.capabilities.vehicles || (person.state !== 'swim' && person.state !== 'ground')) return false;
  const spot = boat.climbSpot(person.pos);
  return !!spot && board(person, boat, spot);
}

export function sit(person: CharacterState, seat: RideableBoatSeat): boolean {
  const isFree = !seat.occupant && seat.boat === person.boat;
  if (!person.capabilities.vehicles || person.state !== 'deck' || !isFree) return false;
  seat.occupant = person;
  person.seat = seat;
  person.yaw = SEATED_VIEW.yaw;
  person.pitch = SEATED_VIEW.pitch;
  person.setState('seat');
  return true;
}

export function stand(person: CharacterState): boolean {
  if (person.state !== 'seat' || !person.seat) return false;
  person.local.copy(person.seat.standSpot);
  leaveSeat(person);
  person.setState('deck');
  return true;
}

/** Living characters jump over a random side; dead ones go down with the boat. */
export function leaveSinkingBoat(person: CharacterState, boat: RideableBoat): void {
  if (!person.alive) return;
  const side = person.world.random() < 0.5 ? 1 : -1;
  boat.right(aside).multiplyScalar(side * (boat.type.hull.maxX + OVERBOARD_DISTANCE));
  detachFromBoat(person);
  person.pos.add(aside);
  enterWater(person);
}

export function walkOnDeck(person: CharacterState, dt: number): void {
  const { boat, local } = person;
  moveVector(person.input, person.yaw, direction);
  if (!boat || direction.lengthSq() <= MIN_MOVE_LENGTH_SQ) return;
  const { deck } = boat.type;
  const distance = person.walkSpeed * person.paceMultiplier * dt;
  local.x = clamp(local.x + direction.x * distance, deck.minX, deck.maxX);
  local.z = clamp(local.z + direction.z * distance, deck.minZ, deck.maxZ);
  person.walkPhase += WALK_PHASE_RATE * dt;
  person.moving = true;
}

/** Steers the boat if the character is at the helm. */
export function rideBoat(person: CharacterState): void {
  const { moveX, moveY } = person.input;
  if (person.driving) person.boat?.drive(moveY || 0, -moveX || 0);
  person.moving = Math.abs(moveY) > 0.1;
}
