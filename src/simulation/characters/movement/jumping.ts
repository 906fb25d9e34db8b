import { CHARACTER } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../characterState.ts';
import { detachFromBoat } from './boats.ts';
import { moveVector } from './moveVector.ts';

const direction = new V();
const carried = new V();

/** The default jump, from the ground or a deck. Returns whether it happened. */
export function standardJump(character: CharacterState): boolean {
  const isUp = !character.crouching && !character.input.crouch && character.prone === 0;
  const stands = character.state === 'ground' || character.state === 'deck';
  if (!character.capabilities.jump || !stands || !isUp) return false;
  moveVector(character.input, character.worldYaw(), direction);
  if (character.state === 'deck' && character.boat) character.boat.velocity(carried);
  else carried.set(0, 0, 0);
  detachFromBoat(character);
  character.vel.copy(carried).addScaledVector(direction, CHARACTER.walkSpeed);
  character.vel.y = character.body.jumpSpeed;
  character.setState('air');
  return true;
}
