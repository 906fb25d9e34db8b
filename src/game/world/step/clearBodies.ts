import type { Character } from '#simulation/characterEntity/character.ts';
import type { Corpses } from '#simulation/corpses/corpses.ts';
import type { HasGuard } from '#simulation/world.ts';
import type { Participant } from '../participant.ts';
import type { Controller } from './controller.ts';

export interface PeopledWorld extends HasGuard {
  characters: readonly Character[];
  controllers: readonly Controller[];
  readonly corpses: Pick<Corpses, 'forget'>;
}

/** Removes abandoned characters and the dead whose corpse is gone, with their controllers. */
export function clearBodies(world: PeopledWorld): void {
  if (world.characters.some(isGone)) removePeople(world, new Set(world.characters.filter(isGone)));
}

/** Disposes the characters, and removes them from their seats and from the world's lists. */
export function removePeople(world: PeopledWorld, gone: ReadonlySet<Character>): void {
  for (const person of gone) {
    letGo(person);
    world.corpses.forget(person);
    world.guard.run('The removal of a character', () => person.dispose(), undefined);
  }
  world.characters = world.characters.filter((person) => !gone.has(person));
  world.controllers = world.controllers.filter(({ c }) => !c || !gone.has(c));
}

/** Detaches the character's participant. */
function letGo(person: Character): void {
  const participant = person.participant as Participant | undefined;
  if (participant?.character !== person) return;
  participant.character = undefined;
  participant.controller = undefined;
}

/** A player character stays, even without a corpse, for as long as its participant controls it. */
function isGone(person: Character): boolean {
  if (person.removed) return true;
  if (person.isPlayer) return (person.participant as Participant | undefined)?.character !== person;
  return !person.alive && person.corpse?.removed === true;
}
