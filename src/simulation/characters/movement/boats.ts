// Movement on boat decks and in boat seats. Aboard, position and yaw are in the boat's local space.
import { WALK_PHASE_RATE } from '#content/stock/character.ts';
import { clamp, flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../characterState.ts';
import type { RideableBoat, RideableBoatSeat } from '../rideables.ts';
import { leaveVehicle } from './leaveVehicle.ts';
import { MIN_MOVE_LENGTH_SQ, moveVector } from './moveVector.ts';
import { enterWater } from './water.ts';

/** View angles on sitting down, in radians: towards the bow and slightly down. */
export const SEATED_VIEW = { yaw: Math.PI, pitch: -0.08 };
/** Metres from the hull at which a character enters the water. */
const OVERBOARD_DISTANCE = 0.9;
/** Metres by which somebody who climbs aboard is moved away from who stands there, in order of preference. */
const BOARDING_SHIFTS = [0, 0.8, -0.8];
/** Closer than this, in metres, two people on a deck stand in each other. */
const DECK_SPACE = 0.6;

const direction = new V();
const aside = new V();

export function attachToBoat(character: CharacterState, boat: RideableBoat, spot: V): void {
  boat.passengers.add(character);
  character.boat = boat;
  character.local.copy(spot);
  boat.group.add(character.model.group);
}

/** Leaves the seat and the boat, converting position and yaw to world space. The caller sets the new state. */
export function detachFromBoat(character: CharacterState): void {
  const { boat, seat } = character;
  if (!boat) return;
  boat.toWorld(seat ? seat.standSpot : character.local, character.pos);
  leaveSeat(character);
  if (character.aboard) character.yaw += boat.heading;
  boat.passengers.delete(character);
  character.boat = undefined;
  character.world.scene.add(character.model.group);
}

function leaveSeat(character: CharacterState): void {
  if (character.seat?.occupant === character) character.seat.occupant = undefined;
  character.seat = undefined;
}

export function board(character: CharacterState, boat: RideableBoat, spot: V): boolean {
  if (!character.alive || !character.capabilities.vehicles) return false;
  const yaw = character.worldYaw();
  leaveVehicle(character);
  detachFromBoat(character);
  character.yaw = yaw - boat.heading;
  attachToBoat(character, boat, spot);
  character.vel.set(0, 0, 0);
  character.setState('deck');
  return true;
}

/** Boards from the water or the shore. */
export function climb(character: CharacterState, boat: RideableBoat): boolean {
  if (!character.capabilities.vehicles || (character.state !== 'swim' && character.state !== 'ground'))
    return false;
  const spot = boat.climbSpot(character.pos);
  return !!spot && board(character, boat, freeSpot(boat, spot));
}

/** People on a deck don't push each other aside. */
function freeSpot({ passengers, type: { deck } }: RideableBoat, { x, y, z }: V): V {
  const isFree = (spot: V): boolean =>
    ![...passengers].some(
      ({ alive, seat, local }) => alive && flatDistance(seat?.pos ?? local, spot) < DECK_SPACE,
    );
  const spots = BOARDING_SHIFTS.flatMap((along) =>
    BOARDING_SHIFTS.map(
      (across) => new V(clamp(x + across, deck.minX, deck.maxX), y, clamp(z + along, deck.minZ, deck.maxZ)),
    ),
  );
  return spots.find(isFree) ?? new V(x, y, z);
}

export function sit(character: CharacterState, seat: RideableBoatSeat): boolean {
  const isFree = !seat.occupant && seat.boat === character.boat;
  if (!character.capabilities.vehicles || character.state !== 'deck' || !isFree) return false;
  seat.occupant = character;
  character.seat = seat;
  character.yaw = SEATED_VIEW.yaw;
  character.pitch = SEATED_VIEW.pitch;
  character.setState('seat');
  return true;
}

export function stand(character: CharacterState): boolean {
  if (character.state !== 'seat' || !character.seat) return false;
  character.local.copy(character.seat.standSpot);
  leaveSeat(character);
  character.setState('deck');
  return true;
}

/** Living characters jump over a random side; dead ones go down with the boat. */
export function leaveSinkingBoat(character: CharacterState, boat: RideableBoat): void {
  if (!character.alive) return;
  const side = character.world.random() < 0.5 ? 1 : -1;
  boat.right(aside).multiplyScalar(side * (boat.type.hull.maxX + OVERBOARD_DISTANCE));
  detachFromBoat(character);
  character.pos.add(aside);
  enterWater(character);
}

export function walkOnDeck(character: CharacterState, dt: number): void {
  const { boat, local } = character;
  moveVector(character.input, character.yaw, direction);
  if (!boat || direction.lengthSq() <= MIN_MOVE_LENGTH_SQ) return;
  const { deck } = boat.type;
  const distance = character.walkSpeed * character.paceMultiplier * dt;
  local.x = clamp(local.x + direction.x * distance, deck.minX, deck.maxX);
  local.z = clamp(local.z + direction.z * distance, deck.minZ, deck.maxZ);
  character.walkPhase += WALK_PHASE_RATE * dt;
  character.moving = true;
}

/** Keeps `pos` where the boat carries the character, for everything that asks who is near a place. */
export function followBoat({ boat, local, pos }: CharacterState): void {
  boat?.toWorld(local, pos);
}

/** Steers the boat if the character is at the helm. */
export function rideBoat(character: CharacterState): void {
  const { moveX, moveY } = character.input;
  if (character.driving) character.boat?.drive(moveY || 0, -moveX || 0);
  character.moving = Math.abs(moveY) > 0.1;
}
