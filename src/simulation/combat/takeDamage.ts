import { isWithin } from '#core/checks.ts';
import { V } from '#core/vector.ts';
import { callMode } from '../callMode.ts';
import type { CharacterState } from '../characters/characterState.ts';
import type { DamageInfo } from '../characters/damageInfo.ts';
import { MAX_DAMAGE } from '../endlessDamage.ts';
import { weaponOf } from './causeOfDeath.ts';
import { die } from './die.ts';
import { resolveDamage } from './resolveDamage.ts';

/** The hit details that the caller supplies. */
export type HitKind = Pick<DamageInfo, 'kind' | 'ammo' | 'weapon' | 'zone'>;

/** The default ragdoll impulse strength. */
const DEFAULT_IMPULSE = 4;

type Teammate = Pick<CharacterState, 'team'>;

export const isFriend = (character: Teammate, other: Teammate | undefined): boolean =>
  !!other && other !== character && other.team === character.team;

/** Returns a copy, or undefined if any component is not finite. */
const finiteCopy = (vector: V | undefined): V | undefined =>
  vector && Number.isFinite(vector.x + vector.y + vector.z) ? new V(vector.x, vector.y, vector.z) : undefined;

/**
 * The single entry point for damaging a character. `push` and `strength` give the ragdoll impulse if it dies. A
 * rejected hit changes nothing and notifies no listeners. Only the server hurts replicas.
 */
export function takeDamage(
  character: CharacterState,
  amount: number,
  at?: V,
  attacker?: CharacterState,
  push?: V,
  strength = DEFAULT_IMPULSE,
  hit: HitKind = {},
): void {
  const { world } = character;
  if (!character.alive || character.remote || character.scriptDamageProtected) return;
  if (!isWithin(amount, 0, Infinity)) {
    world.guard.report('A hit', new Error(`Its damage is no number from 0 up: ${amount}`));
    return;
  }
  if (callMode(world, 'canDamage', character, attacker, amount) === false) return;
  if (isFriend(character, attacker) && !world.friendlyFire) return;

  const point = finiteCopy(at);
  const dir = finiteCopy(push);
  const info: DamageInfo = { ...hit, dir, attacker, point };
  const taken = resolveDamage(character, Math.min(amount, MAX_DAMAGE), info);
  // A hook may have killed the character, whose death has then been reported already.
  if (!character.alive) return;
  const previousHealth = character.health;
  character.lastZone = info.zone;
  character.health = Math.max(0, previousHealth - taken);
  character.sinceHurt = 0;
  if (attacker && attacker !== character) recordAttacker(character, attacker, taken);
  if (dir) character.lastHit = { dir, point, strength };
  if (point) world.effects.burst(point, 'blood', 12, 4.5, 4.5);
  world.onCharacterHurt(character, attacker, {
    zone: info.zone,
    amount: taken,
    previousHealth,
    kind: hit.kind ?? 'other',
    dir,
    fatal: character.health <= 0,
  });
  if (character.health > 0) return;
  die(character, { kind: hit.kind, attacker, weapon: hit.weapon ?? (attacker && weaponOf(attacker)) });
}

function recordAttacker(character: CharacterState, attacker: CharacterState, amount: number): void {
  const { world } = character;
  world.guard.run('A grudge', () => world.factions.onHurt(character, attacker), undefined);
  character.lastAttacker = attacker;
  character.damagedBy ??= new Map();
  const before = character.damagedBy.get(attacker)?.amount ?? 0;
  character.damagedBy.set(attacker, { amount: before + amount, t: world.time });
}
