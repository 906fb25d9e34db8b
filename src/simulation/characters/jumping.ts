import { CHARACTER } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import { detachFromBoat } from './boats.ts';
import { moveVector } from './moveVector.ts';
import type { Person } from './person.ts';

const direction = new V();
const carried = new V();

/** Jumps the usual way, off a deck too; answers whether that was possible. */
export function standardJump(person: Person): boolean {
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
