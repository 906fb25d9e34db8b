import { CHARACTER } from '#content/stock/character.ts';
import type { Person } from './person.ts';
import { stanceValue } from './stances.ts';

/** Of the walking speed: everything that speeds somebody up or slows them down. */
export function paceOf(person: Person): number {
  const { crouch, prone, item, roleDef } = person;
  let pace = 1;
  if (person.sprinting) pace = CHARACTER.sprintMultiplier;
  else if (person.aiming) pace = CHARACTER.aimMoveMultiplier;
  pace *= 1 - (1 - CHARACTER.crouchSpeed) * crouch * (1 - prone);
  if (prone > 0) pace *= 1 - (1 - stanceValue(person, 'speed')) * prone;
  // Only guns of the program slow people down, but packages may have other heavy things.
  const { moveMultiplier = 1 } = item.def as { readonly moveMultiplier?: number };
  return pace * moveMultiplier * (roleDef?.speed ?? 1) * person.gearSpeed;
}
