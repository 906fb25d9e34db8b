import { CHARACTER } from '#content/stock/character.ts';
import type { Vector3Like } from '#core/vector.ts';
import type { CharacterState } from '../characterState.ts';
import { updateHitbox } from '../pose/hitBox.ts';
import { detachFromBoat } from './boats.ts';
import { leaveVehicle } from './leaveVehicle.ts';

/**
 * Teleports a character to the highest ground within step height of the point, leaving any vehicle or boat. Dead
 * characters are moved but stay dead. The top of an obstacle counts only if the point is on it: from high above, people
 * come to the street and not onto roofs and trees.
 */
export function placeOnGround(character: CharacterState, point: Vector3Like): void {
  const { world, pos } = character;
  const isFinitePoint = Number.isFinite(point.x + point.y + point.z);
  if (!isFinitePoint) world.guard.report('The placing of a character', new Error('the place is not finite'));
  leaveVehicle(character);
  detachFromBoat(character);
  const { x, y, z } = isFinitePoint ? point : pos;
  character.controllerState = {};
  character.viewPlacement++;
  const top = world.landingHeight(x, z, y);
  pos.set(x, y - top < CHARACTER.stepUp ? top : world.groundHeight(x, z, y), z);
  if (character.alive) character.setState('ground');
  updateHitbox(character);
}
