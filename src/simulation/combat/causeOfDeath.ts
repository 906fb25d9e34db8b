import type { DamageKind } from '../characters/damageInfo.ts';
import type { CauseOfDeath } from '../corpses/corpseRecord.ts';
import type { Actor } from '../world.ts';

interface Named {
  readonly def: { readonly name: string };
}

/** What the sentence needs from a character. */
interface Killer extends Pick<Actor, 'pos' | 'inVehicle'> {
  readonly name?: string;
  readonly isPlayer?: boolean;
  readonly vehicle?: Named | undefined;
  readonly item?: Named;
}

/** What killed a character. */
export interface FatalHit {
  readonly kind?: DamageKind | undefined;
  readonly attacker?: Killer | undefined;
  /** The name of the weapon, the vehicle or the exploded object. */
  readonly weapon?: string | undefined;
  /** The name of the victim's own vehicle, if it was destroyed. */
  readonly wreck?: string | undefined;
}

/** The name of what a character fights with: the vehicle that it sits in, or the item in its hands. */
export const weaponOf = ({ inVehicle, vehicle, item }: Killer): string | undefined =>
  (inVehicle ? vehicle : item)?.def.name;

/** Undefined if nothing is known: the death screen already says that the player died. */
export function describeDeath(victim: Killer, hit: FatalHit = {}): CauseOfDeath | undefined {
  const { attacker } = hit;
  const text = textFor(victim, hit);
  const from = attacker && attacker !== victim ? attacker.pos.toArray() : undefined;
  return text === undefined ? undefined : { text, from };
}

function textFor(victim: Killer, hit: FatalHit): string | undefined {
  const { kind, attacker, weapon, wreck } = hit;
  if (!attacker) {
    if (wreck) return `Your ${wreck} was destroyed`;
    return weapon ? `You were killed: ${weapon}` : undefined;
  }
  if (attacker === victim) return weapon ? `You killed yourself: ${weapon}` : 'You killed yourself';
  const name = attacker.name || 'somebody';
  // An NPC may be "a civilian".
  const killer = attacker.isPlayer ? name : name.charAt(0).toUpperCase() + name.slice(1);
  if (kind === 'crush') return `${killer} ran you over: ${weapon}`;
  const metres = Math.max(1, Math.round(attacker.pos.distanceTo(victim.pos)));
  const means = weapon ? `${weapon}, ${metres} m` : `${metres} m`;
  return `${killer} ${wreck ? `destroyed your ${wreck}` : 'killed you'}: ${means}`;
}
