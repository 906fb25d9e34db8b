import { isWithin } from '#core/checks.ts';
import { V } from '#core/vector.ts';
import type { Person } from '../characters/person.ts';
import type { DamageInfo } from './damageInfo.ts';
import { die } from './die.ts';
import { resolveDamage } from './resolveDamage.ts';

/** What the caller knows of a hit. */
export type HitKind = Pick<DamageInfo, 'kind' | 'ammo' | 'zone'>;

/** How hard a body that is hit to death is thrown, unless the caller says otherwise. */
const STRENGTH = 4;

export const isFriend = (person: Person, other: Person | undefined): boolean =>
  !!other && other !== person && other.team === person.team;

/** A copy, unless some part of it is no number. */
const sound = (vector: V | undefined): V | undefined =>
  vector && Number.isFinite(vector.x + vector.y + vector.z) ? new V(vector.x, vector.y, vector.z) : undefined;

/**
 * Hits somebody: the one way to lose health. `dir` pushes the body, with `strength`, should it fall. A hit that is
 * refused changes nothing, and nobody hears of it.
 */
export function takeDamage(
  person: Person,
  amount: number,
  at?: V,
  attacker?: Person,
  push?: V,
  strength = STRENGTH,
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
  const previousHealth = person.health;
  person.lastZone = info.zone;
  person.health = Math.max(0, previousHealth - taken);
  person.sinceHurt = 0;
  if (attacker && attacker !== person) blame(person, attacker, taken);
  if (dir) person.lastHit = { dir, point, strength };
  if (point) world.effects.burst(point, 'blood', 12, 4.5, 4.5);
  world.onCharacterHurt(person, attacker, {
    ...{ zone: info.zone, amount: taken, previousHealth },
    ...{ kind: hit.kind ?? 'other', fatal: person.health <= 0 },
  });
  if (person.health <= 0) die(person);
}

function blame(person: Person, attacker: Person, amount: number): void {
  const { world } = person;
  world.guard.run('A grudge', () => world.factions?.onHurt(person, attacker), undefined);
  person.lastAttacker = attacker;
  person.damagedBy ??= new Map();
  const before = person.damagedBy.get(attacker)?.amount ?? 0;
  person.damagedBy.set(attacker, { amount: before + amount, t: world.time });
}
