import { MATCH } from '#content/stock/match.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { HasGuard } from '#simulation/world.ts';
import type { Controller } from './controller.ts';
import type { Participant } from './participant.ts';

export interface PeopledWorld extends HasGuard {
  characters: readonly Character[];
  controllers: readonly Controller[];
}

/** Removes abandoned characters and the oldest corpses over the limit, with their controllers. */
export function clearBodies(world: PeopledWorld): void {
  const { characters } = world;
  let dead = 0;
  let isAnybodyGone = false;
  for (const person of characters) {
    if (isLeft(person)) isAnybodyGone = true;
    else if (isCorpse(person)) dead++;
  }
  if (!isAnybodyGone && dead <= MATCH.maxBodies) return;
  const oldest = characters
    .filter((person) => isCorpse(person) && !isLeft(person))
    .sort((a, b) => b.stateT - a.stateT)
    .slice(0, Math.max(0, dead - MATCH.maxBodies));
  removePeople(world, new Set([...characters.filter(isLeft), ...oldest]));
}

/** Disposes the characters, and removes them from their seats and from the world's lists. */
export function removePeople(world: PeopledWorld, gone: ReadonlySet<Character>): void {
  for (const person of gone) {
    letGo(person);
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

/** Removed, or a player character whose participant no longer controls it. */
const isLeft = (person: Character): boolean =>
  person.removed ||
  (person.isPlayer && (person.participant as Participant | undefined)?.character !== person);

const isCorpse = ({ alive, isPlayer }: Character): boolean => !alive && !isPlayer;
