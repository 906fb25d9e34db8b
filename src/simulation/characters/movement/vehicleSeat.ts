import { V } from '#core/vector.ts';
import type { CharacterState } from '../characterState.ts';
import type { RideableVehicle } from '../rideables.ts';
import { detachFromBoat } from './boats.ts';
import { leaveVehicle } from './leaveVehicle.ts';

/** Takes a seat that the vehicle has reserved for the character. */
export function enterVehicle(person: CharacterState, vehicle: RideableVehicle, seat: number): boolean {
  if (!person.capabilities.vehicles) return false;
  detachFromBoat(person);
  if (person.vehicle !== vehicle) leaveVehicle(person);
  person.vehicle = vehicle;
  person.vseat = seat;
  person.reloadT = 0;
  person.vel.set(0, 0, 0);
  person.input.fire = false;
  person.input.fire2 = false;
  person.aimPoint ??= new V();
  person.setState('vehicle');
  person.model.group.visible = false;
  return true;
}

/** Leaves the vehicle and stands on the ground at `spot`. */
export function exitVehicle(person: CharacterState, spot: V): void {
  leaveVehicle(person);
  person.placeOnGround(spot);
}
