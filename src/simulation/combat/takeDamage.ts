import { isWithin } from '#core/checks.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../characters/characterState.ts';
import type { DamageInfo } from '../characters/damageInfo.ts';
import { die } from './die.ts';
import { resolveDamage } from './resolveDamage.ts';

/** The hit details that the caller supplies. */
export type HitKind = Pick<DamageInfo, 'kind' | 'ammo' | 'zone'>;

/** The default ragdoll impulse strength. */
const DEFAULT_IMPULSE = 4;

export const isFriend = (person: CharacterState, other: CharacterState | undefined): boolean =>
  !!other && other !== person && other.team === person.team;

/** Returns a copy, or undefined if any component is not finite. */
const sound = (vector: V | undefined): V | undefined =>
  vector && Number.isFinite(vector.x + vector.y + vector.z) ? new V(vector.x, vector.y, vector.z) : undefined;

/**
 * The single entry point for damaging a character. `push` and `strength` give the ragdoll impulse if it dies. A
 * rejected hit changes nothing and notifies no listeners.
 */
export function takeDamage(
  person: CharacterState,
  amount: number,
  at?: V,
  attacker?: CharacterState,
  push?: V,
  strength = DEFAULT_IMPULSE,
  hit: HitKind = {},
): void {
  const { world } = person;
  if (!person.alive || person.scriptDamageProtected) return;
  if (!isWithin(amount, 0, Number.MAX_VALUE)) {
    world.guard.report('A hit', new Error(`Its damage is no number from 0 up: ${amount}`));
    return;
  }
  const isAllowed = (): boolean => world.mode?.canDamage?.(person, attacker, amount) !== false;
  if (!world.guard.run('The mode hook canDamage', isAllowed, true)) return;
  if (isFriend(person, attacker) && !world.friendlyFire) return;

  const point = sound(at);
  const dir = sound(push);
  const info: DamageInfo = { ...hit, dir, attacker, point };
  const taken = resolveDamage(person, amount, info);
  // A hook may have killed the character, whose death has then been reported already.
  if (!person.alive) return;
  const previousHealth = person.health;
  person.lastZone = info.zone;
  person.health = Math.max(0, previousHealth - taken);
  person.sinceHurt = 0;
  if (attacker && attacker !== person) recordAttacker(person, attacker, taken);
  if (dir) person.lastHit = { dir, point, strength };
  if (point) world.effects.burst(point, 'blood', 12, 4.5, 4.5);
  world.onCharacterHurt(person, attacker, {
    ...{ zone: info.zone, amount: taken, previousHealth },
    ...{ kind: hit.kind ?? 'other', fatal: person.health <= 0 },
  });
  if (person.health <= 0) die(person);
}

function recordAttacker(person: CharacterState, attacker: CharacterState, amount: number): void {
  const { world } = person;
  world.guard.run('A grudge', () => world.factions?.onHurt(person, attacker), undefined);
  person.lastAttacker = attacker;
  person.damagedBy ??= new Map();
  const before = person.damagedBy.get(attacker)?.amount ?? 0;
  person.damagedBy.set(attacker, { amount: before + amount, t: world.time });
}
