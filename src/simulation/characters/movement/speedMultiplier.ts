import { CHARACTER } from '#content/stock/character.ts';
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
