import { V } from '#core/vector.ts';
import { detachFromBoat } from './boats.ts';
import type { VehicleCraft } from './craft.ts';
import type { Person } from './person.ts';

/** Takes a seat that the vehicle keeps for the person. */
export function enterVehicle(person: Person, vehicle: VehicleCraft, seat: number): boolean {
  if (!person.capabilities.vehicles) return false;
  detachFromBoat(person);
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

/** The vehicle has freed the seat already. */
export function exitVehicle(person: Person, spot: V): void {
  person.placeOnGround(spot);
  person.vehicle = undefined;
  person.vseat = -1;
  person.model.group.visible = !person.isViewer;
}
