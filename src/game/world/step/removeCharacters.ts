import type { Character } from '#simulation/characterEntity/character.ts';
import { forgetCharacters } from '#simulation/characterEntity/memories.ts';
import type { Corpses } from '#simulation/corpses/corpses.ts';
import type { HasGuard } from '#simulation/world.ts';
import type { Participant } from '../participant.ts';
import type { Controller } from './controller.ts';

export interface CharacterListWorld extends HasGuard {
  characters: readonly Character[];
  controllers: readonly Controller[];
  readonly corpses: Pick<Corpses, 'forget'>;
}

/** Removes abandoned characters and the dead whose corpse is gone, with their controllers. */
export function pruneCharacters(world: CharacterListWorld): void {
  if (world.characters.some(shouldRemove))
    removeCharacters(world, new Set(world.characters.filter(shouldRemove)));
}

/** Disposes the characters, and removes them from their seats and from the world's lists. */
export function removeCharacters(world: CharacterListWorld, gone: ReadonlySet<Character>): void {
  for (const character of gone) {
    detachParticipant(character);
    world.corpses.forget(character);
    world.guard.run('The removal of a character', () => character.dispose(), undefined);
  }
  world.characters = world.characters.filter((character) => !gone.has(character));
  for (const character of world.characters) forgetCharacters(character, gone);
  world.controllers = world.controllers.filter(({ c }) => !c || !gone.has(c));
}

function detachParticipant(character: Character): void {
  const participant = character.participant as Participant | undefined;
  if (participant?.character !== character) return;
  participant.character = undefined;
  participant.controller = undefined;
}

/** A player character stays, even without a corpse, for as long as its participant controls it. */
function shouldRemove(character: Character): boolean {
  if (character.removed) return true;
  if (character.isPlayer) return (character.participant as Participant | undefined)?.character !== character;
  return !character.alive && character.corpse?.removed === true;
}
