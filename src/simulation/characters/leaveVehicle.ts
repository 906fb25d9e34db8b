import type { Person } from './person.ts';

/** Gets out, whoever asked for it: nobody is in two places, and others find the seat free. */
export function leaveVehicle(person: Person): void {
  const { vehicle } = person;
  if (!vehicle) return;
  person.vehicle = undefined;
  person.vseat = -1;
  vehicle.removeOccupant(person);
  person.model.group.visible = !person.isViewer;
}
