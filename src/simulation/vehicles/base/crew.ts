// Entering, leaving and changing seats.
import type { VehicleSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { wrapAngle } from '#core/math.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import { enterVehicle, exitVehicle } from '../../characters/movement/vehicleSeat.ts';
import type { Actor } from '../../world.ts';
import { seatWeapon } from './seatWeapons.ts';
import type { VehicleSeat, VehicleState } from './vehicleState.ts';

export const createSeats = (def: VehicleSpec): VehicleSeat[] =>
  def.seats.map((seat, index) => ({
    def: seat,
    index,
    occupant: undefined,
    weapons: seat.weapons.map((id) => seatWeapon(def, id)),
  }));

export function freeSeat(seats: readonly VehicleSeat[], from: number): VehicleSeat | undefined {
  for (let n = 0; n < seats.length; n++) {
    const seat = seats[(from + n) % seats.length];
    if (seat && !seat.occupant) return seat;
  }
  return undefined;
}

export function enter(vehicle: VehicleState, character: CharacterState, seat?: VehicleSeat): boolean {
  if (!seat || seat.occupant || !vehicle.admits(character)) return false;
  vehicle.removeOccupant(character);
  seat.occupant = character;
  character.pos.copy(vehicle.pos);
  return enterVehicle(character, vehicle, seat.index);
}

export function exit(vehicle: VehicleState, character: Actor): boolean {
  const occupant = vehicle.seatOf(character)?.occupant;
  if (!occupant || !vehicle.canExit()) return false;
  eject(vehicle, occupant);
  return true;
}

/** Puts an occupant beside the vehicle, at any speed and height. */
export function eject(vehicle: VehicleState, occupant: CharacterState): void {
  const deck = vehicle.deckSpot();
  if (!deck || !occupant.board(deck.boat, deck.spot)) exitVehicle(occupant, vehicle.exitSpot());
}

export function switchSeat(vehicle: VehicleState, character: Actor): boolean {
  const seat = vehicle.seatOf(character);
  const next = seat && vehicle.freeSeat(seat.index + 1);
  if (!seat?.occupant || !next) return false;
  next.occupant = seat.occupant;
  next.occupant.vseat = next.index;
  seat.occupant = undefined;
  return true;
}

/** Turns the view of a driver who has just got in along the heading. */
export function lookAhead(
  { heading, alignsDriverView }: { readonly heading: number; readonly alignsDriverView: boolean },
  character: CharacterState,
): void {
  if (!alignsDriverView || character.vseat !== 0) return;
  character.yaw = heading + Math.PI;
  character.pitch = 0;
}

/** The angle from the hull's heading to an occupant's view, −π to π. */
export const aimAngle = ({ heading }: VehicleState, { yaw }: CharacterState): number =>
  wrapAngle(yaw + Math.PI - heading);
