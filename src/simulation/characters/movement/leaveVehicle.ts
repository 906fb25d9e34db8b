import type { CharacterState } from '../characterState.ts';

/** Leaves the current vehicle unconditionally and frees the seat. */
export function leaveVehicle(person: CharacterState): void {
  const { vehicle } = person;
  if (!vehicle) return;
  person.vehicle = undefined;
  person.vseat = -1;
  vehicle.removeOccupant(person);
  person.model.group.visible = !person.isViewer;
}
