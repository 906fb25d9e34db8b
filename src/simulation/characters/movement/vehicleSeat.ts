import { V } from '#core/vector.ts';
import type { CharacterState } from '../characterState.ts';
import type { RideableVehicle } from '../rideables.ts';
import { detachFromBoat } from './boats.ts';
import { leaveVehicle } from './leaveVehicle.ts';

/** Takes a seat that the vehicle has reserved for the character. */
export function enterVehicle(character: CharacterState, vehicle: RideableVehicle, seat: number): boolean {
  if (!character.capabilities.vehicles) return false;
  detachFromBoat(character);
  if (character.vehicle !== vehicle) leaveVehicle(character);
  character.vehicle = vehicle;
  character.vseat = seat;
  character.reloadT = 0;
  character.vel.set(0, 0, 0);
  character.input.fire = false;
  character.input.fire2 = false;
  character.aimPoint ??= new V();
  character.setState('vehicle');
  character.model.group.visible = false;
  return true;
}

/** Leaves the vehicle and stands on the ground at `spot`. */
export function exitVehicle(character: CharacterState, spot: V): void {
  leaveVehicle(character);
  character.placeOnGround(spot);
}
