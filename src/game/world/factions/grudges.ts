import { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { Actor, HasTime } from '#simulation/world.ts';
import { FACTIONS } from './relations.ts';

export interface GrudgeWorld extends HasTime {
  readonly characters: readonly Character[];
  /** Whether allies can damage each other. */
  readonly friendlyFire: boolean;
  lineOfSight(from: V, to: V): boolean;
}

interface Sides {
  relation(a: Character, b: Character): string;
  grudge(a: Character, b: Character): void;
}

/** The reaction of a character's role: "flee", "surrender", "defend", "protect", "attack" or a custom one. */
export const reactionOf = ({ brain, roleDef }: Character): string =>
  brain?.role?.reaction ?? roleDef?.reaction ?? 'defend';

/** Whether a grudge is still active; deletes it if it has expired. */
export function holdsGrudge({ grudges }: Character, against: Actor, time: number): boolean {
  const until = grudges.get(against);
  if (until === undefined) return false;
  if (until >= time) return true;
  grudges.delete(against);
  return false;
}

const victimEyes = new V();
const eyes = new V();

/**
 * The victim and its sympathetic witnesses get a grudge against the attacker; the attacker's followers get one against
 * the victim.
 */
export function rememberHit(sides: Sides, world: GrudgeWorld, victim: Character, attacker: Character): void {
  sides.grudge(victim, attacker);
  victim.eyeWorld(victimEyes);
  for (const person of world.characters) {
    if (person === victim || person === attacker || !person.alive || person.removed || person.isPlayer)
      continue;
    if (person.brain?.leader === attacker && sides.relation(person, victim) !== 'ally') {
      sides.grudge(person, victim);
    } else if (caresFor(sides, person, victim, attacker) && sees(world, person)) {
      sides.grudge(person, attacker);
    }
  }
}

/** Only witnesses neutral to the attacker react: allies don't mind, and enemies are already hostile. */
function caresFor(sides: Sides, person: Character, victim: Character, attacker: Character): boolean {
  const reaction = reactionOf(person);
  if ((reaction !== 'defend' && reaction !== 'protect') || sides.relation(person, attacker) !== 'neutral') {
    return false;
  }
  const toVictim = sides.relation(person, victim);
  return reaction === 'defend' ? toVictim === 'ally' : toVictim !== 'hostile';
}

/** Whether the witness is in range of the victim, with an eye-to-eye line of sight. */
function sees(world: GrudgeWorld, person: Character): boolean {
  const { x, z } = person.eyeWorld(eyes);
  return (
    Math.abs(x - victimEyes.x) <= FACTIONS.witnessRadius &&
    Math.abs(z - victimEyes.z) <= FACTIONS.witnessRadius &&
    world.lineOfSight(eyes, victimEyes)
  );
}
