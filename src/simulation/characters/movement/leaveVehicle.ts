import type { CharacterState } from '../characterState.ts';

/** Leaves the current vehicle unconditionally and frees the seat. */
export function leaveVehicle(character: CharacterState): void {
  const { vehicle } = character;
  if (!vehicle) return;
  character.vehicle = undefined;
  character.vseat = -1;
  vehicle.removeOccupant(character);
  character.model.group.visible = !character.isViewer;
}
