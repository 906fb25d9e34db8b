import { Vector3 } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import type { CharacterModel } from '../models/characters/characterModel.ts';
import { occupantMarkerOf } from '../models/vehicles/occupants.ts';

const scale = new Vector3();

/**
 * Puts a vehicle's occupant on its seat, or hides it if the vehicle's model marks none. The body stays outside the
 * vehicle's node tree, which is recoloured and disposed as a whole.
 */
export function placeOccupant(character: CharacterState, { group }: CharacterModel, belowSeat: number): void {
  const marker = occupantMarkerOf(character);
  // The camera decides about the viewer's own body.
  if (!character.isViewer) group.visible = marker !== undefined;
  if (!marker) return;
  marker.updateWorldMatrix(true, false);
  marker.matrixWorld.decompose(group.position, group.quaternion, scale);
  group.translateY(-belowSeat);
}
