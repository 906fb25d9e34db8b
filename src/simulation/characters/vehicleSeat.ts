/*
 * Moves a person between the world and a vehicle's seat, clearing what they were doing on the way
 * in.
 */
import { V } from '#core/vector.ts';
import { detachFromBoat } from './boats.ts';
import type { VehicleCraft } from './craft.ts';
import { leaveVehicle } from './leaveVehicle.ts';
import type { Person } from './person.ts';

/** Takes a seat that the vehicle keeps for the person. */
export function enterVehicle(person: Person, vehicle: VehicleCraft, seat: number): boolean {
  if (!person.capabilities.vehicles) return false;
  detachFromBoat(person);
  // Runs while `person.vehicle` still names the old vehicle; changing seats within the same one
  // skips it.
  if (person.vehicle !== vehicle) leaveVehicle(person);
  person.vehicle = vehicle;
  person.vseat = seat;
  person.reloadT = 0;
  person.vel.set(0, 0, 0);
  person.input.fire = false;
  person.input.fire2 = false;
  // Keeps an aim point that is already there.
  person.aimPoint ??= new V();
  person.setState('vehicle');
  person.model.group.visible = false;
  return true;
}

/** Gets out, onto the ground there. */
export function exitVehicle(person: Person, spot: V): void {
  leaveVehicle(person);
  person.placeOnGround(spot);
}
