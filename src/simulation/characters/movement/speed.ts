import { CHARACTER } from '#content/stock/character.ts';
import type { V } from '#core/vector.ts';
import type { CharacterState } from '../characterState.ts';
import { stanceValue } from '../pose/stances.ts';

/** The product of all walk speed modifiers. */
export function speedMultiplier(character: CharacterState): number {
  const { crouch, prone, item, roleDef } = character;
  let pace = 1;
  if (character.sprinting) pace = CHARACTER.sprintMultiplier;
  else if (character.aiming) pace = CHARACTER.aimMoveMultiplier;
  pace *= 1 - (1 - CHARACTER.crouchSpeed) * crouch * (1 - prone);
  if (prone > 0) pace *= 1 - (1 - stanceValue(character, 'speed')) * prone;
  // Of the built-in items only guns have a multiplier, but any package item may.
  const { moveMultiplier = 1 } = item.def as { readonly moveMultiplier?: number };
  return pace * moveMultiplier * (roleDef?.speed ?? 1) * character.gearSpeed;
}

/** Writes the velocity in the world, which aboard a vehicle or boat is that of the craft. */
export function velocityOf(character: CharacterState, out: V): V {
  const { state, aboard, vehicle, boat, vel, moveVel } = character;
  if (state === 'vehicle' && vehicle) return out.copy(vehicle.vel);
  if (aboard && boat) return boat.velocity(out);
  if (state === 'air') return out.copy(vel);
  return state === 'swim' || state === 'ground' ? out.copy(moveVel) : out.set(0, 0, 0);
}
