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

interface FactionRelations {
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
export function rememberHit(
  factions: FactionRelations,
  world: GrudgeWorld,
  victim: Character,
  attacker: Character,
): void {
  factions.grudge(victim, attacker);
  victim.eyeWorld(victimEyes);
  for (const character of world.characters) {
    if (
      character === victim ||
      character === attacker ||
      !character.alive ||
      character.removed ||
      character.isPlayer
    )
      continue;
    if (character.brain?.leader === attacker && factions.relation(character, victim) !== 'ally') {
      factions.grudge(character, victim);
    } else if (takesVictimsSide(factions, character, victim, attacker) && canSeeVictim(world, character)) {
      factions.grudge(character, attacker);
    }
  }
}

/** Only witnesses neutral to the attacker react: allies don't mind, and enemies are already hostile. */
function takesVictimsSide(
  factions: FactionRelations,
  character: Character,
  victim: Character,
  attacker: Character,
): boolean {
  const reaction = reactionOf(character);
  if (
    (reaction !== 'defend' && reaction !== 'protect') ||
    factions.relation(character, attacker) !== 'neutral'
  ) {
    return false;
  }
  const toVictim = factions.relation(character, victim);
  return reaction === 'defend' ? toVictim === 'ally' : toVictim !== 'hostile';
}

/** Whether the witness is in range of the victim, with an eye-to-eye line of sight. */
function canSeeVictim(world: GrudgeWorld, character: Character): boolean {
  const { x, z } = character.eyeWorld(eyes);
  return (
    Math.abs(x - victimEyes.x) <= FACTIONS.witnessRadius &&
    Math.abs(z - victimEyes.z) <= FACTIONS.witnessRadius &&
    world.lineOfSight(eyes, victimEyes)
  );
}
