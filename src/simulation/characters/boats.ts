// On deck and in the seats of boats. Whoever is aboard stands in the boat's space, and faces as seen from its bow.
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { BoatCraft, BoatSeat } from './craft.ts';
import { leaveVehicle } from './leaveVehicle.ts';
import { moveVector, STANDS_STILL } from './moveVector.ts';
import type { Person } from './person.ts';
import { enterWater } from './water.ts';

/** Strides a second, as the legs count them. */
const STRIDE = 9;
/** Radians: who sits down looks at the bow, and a little down. */
const SEATED = { yaw: Math.PI, pitch: -0.08 };
/** Metres from the hull to who jumps off. */
const OVERBOARD = 0.9;

const direction = new V();
const aside = new V();

export function attachToBoat(person: Person, boat: BoatCraft, spot: V): void {
  boat.passengers.add(person);
  person.boat = boat;
  person.local.copy(spot);
  boat.group.add(person.model.group);
}

/** Leaves the seat, then the boat, and stands in the world where they were; the caller says in which state. */
export function detachFromBoat(person: Person): void {
  const { boat, seat } = person;
  if (!boat) return;
  boat.toWorld(seat ? seat.standSpot : person.local, person.pos);
  leaveSeat(person);
  if (person.aboard) person.yaw += boat.heading;
  boat.passengers.delete(person);
  person.boat = undefined;
  person.world.scene.add(person.model.group);
}

function leaveSeat(person: Person): void {
  if (person.seat?.occupant === person) person.seat.occupant = undefined;
  person.seat = undefined;
}

export function board(person: Person, boat: BoatCraft, spot: V): boolean {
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

/** From the water or the shore. */
export function climb(person: Person, boat: BoatCraft): boolean {
  if (!person.capabilities.vehicles || (person.state !== 'swim' && person.state !== 'ground')) return false;
  const spot = boat.climbSpot(person.pos);
  return !!spot && board(person, boat, spot);
}

export function sit(person: Person, seat: BoatSeat): boolean {
  const isFree = !seat.occupant && seat.boat === person.boat;
  if (!person.capabilities.vehicles || person.state !== 'deck' || !isFree) return false;
  seat.occupant = person;
  person.seat = seat;
  person.yaw = SEATED.yaw;
  person.pitch = SEATED.pitch;
  person.setState('seat');
  return true;
}

export function stand(person: Person): boolean {
  if (person.state !== 'seat' || !person.seat) return false;
  person.local.copy(person.seat.standSpot);
  leaveSeat(person);
  person.setState('deck');
  return true;
}

/** The living jump over one side or the other; the dead go down with the boat. */
export function leaveSinkingBoat(person: Person, boat: BoatCraft): void {
  if (!person.alive) return;
  const side = Math.random() < 0.5 ? 1 : -1;
  boat.right(aside).multiplyScalar(side * (boat.type.hull.maxX + OVERBOARD));
  detachFromBoat(person);
  person.pos.add(aside);
  enterWater(person);
}

export function walkOnDeck(person: Person, dt: number): void {
  const { boat, local } = person;
  moveVector(person.input, person.yaw, direction);
  if (!boat || direction.lengthSq() <= STANDS_STILL) return;
  const { deck } = boat.type;
  const way = person.walkSpeed * person.paceMultiplier * dt;
  local.x = clamp(local.x + direction.x * way, deck.minX, deck.maxX);
  local.z = clamp(local.z + direction.z * way, deck.minZ, deck.maxZ);
  person.walkPhase += STRIDE * dt;
  person.moving = true;
}

/** Steers from the helm; other seats are along for the ride. */
export function rideBoat(person: Person): void {
  const { moveX, moveY } = person.input;
  if (person.driving) person.boat?.drive(moveY || 0, -moveX || 0);
  person.moving = Math.abs(moveY) > 0.1;
}
