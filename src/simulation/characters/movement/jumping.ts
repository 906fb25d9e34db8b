import { CHARACTER } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../characterState.ts';
import { detachFromBoat } from './boats.ts';
import { moveVector } from './moveVector.ts';

const direction = new V();
const carried = new V();

/** The default jump, from the ground or a deck. Returns whether it happened. */
export function standardJump(person: CharacterState): boolean {
  const isUp = !person.crouching && !person.input.crouch && person.prone === 0;
  const stands = person.state === 'ground' || person.state === 'deck';
  if (!person.capabilities.jump || !stands || !isUp) return false;
  moveVector(person.input, person.worldYaw(), direction);
  if (person.state === 'deck' && person.boat) person.boat.velocity(carried);
  else carried.set(0, 0, 0);
  detachFromBoat(person);
  person.vel.copy(carried).addScaledVector(direction, CHARACTER.walkSpeed);
  person.vel.y = person.body.jumpSpeed;
  person.setState('air');
  return true;
}
