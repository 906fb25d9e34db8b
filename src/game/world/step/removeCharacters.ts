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

interface PrunedWorld extends CharacterListWorld {
  readonly participants: readonly Participant[];
}

/** Removes abandoned characters and the dead whose corpse is gone, with their controllers. */
export function pruneCharacters(world: PrunedWorld): void {
  const gone = world.characters.filter((character) => shouldRemove(character, world.participants));
  if (gone.length > 0) removeCharacters(world, new Set(gone));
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

/**
 * A player character stays, even without a corpse, for as long as a participant controls it. A mode's timer may have given
 * one to somebody who has left.
 */
function shouldRemove(character: Character, participants: readonly Participant[]): boolean {
  if (character.removed) return true;
  if (character.isPlayer) return !participants.some((participant) => participant.character === character);
  return !character.alive && character.corpse?.removed === true;
}
