import type { CharacterState } from '../characters/characterState.ts';
import { CREDIT_SECONDS } from '../characters/deathCredit.ts';
import type { Actor } from '../world.ts';

// A removed character that others refer to stays in memory with everyone it refers to in turn, back to the start of
// the round.

/** Clears what a removed character remembers. */
export function clearMemories(character: CharacterState): void {
  const { grudges, provokedBy, damagedBy } = character;
  for (const memory of [grudges, provokedBy, damagedBy]) memory?.clear();
  character.stealthMemory = undefined;
  character.lastAttacker = undefined;
  character.diedIn = undefined;
  character.treating = undefined;
  character.healingTarget = undefined;
  character.healedBy = undefined;
  character.treatmentBy = undefined;
}

/** Makes a character forget removed ones. */
export function forgetCharacters(character: CharacterState, gone: ReadonlySet<Actor>): void {
  const { grudges, provokedBy, damagedBy, stealthMemory, healedBy, treatmentBy, lastAttacker } = character;
  const memories: readonly ({ delete(actor: Actor): boolean } | undefined)[] = [
    grudges,
    provokedBy,
    damagedBy,
    stealthMemory,
  ];
  for (const actor of gone) for (const memory of memories) memory?.delete(actor);
  if (healedBy && gone.has(healedBy)) character.healedBy = undefined;
  const isCredited = character.alive && character.sinceHurt < CREDIT_SECONDS;
  if (lastAttacker && gone.has(lastAttacker) && !isCredited) character.lastAttacker = undefined;
  if (treatmentBy && gone.has(treatmentBy)) character.treatmentBy = undefined;
}
