import type { ParticleKind } from '#content/stock/particleKind.ts';
import type { V } from '#core/vector.ts';
import type { Actor } from '../world.ts';
import type { DamageRecord, HurtInfo } from './damageInfo.ts';

export interface DamageHooks {
  /** Returning false cancels the hit. */
  canDamage(target: Actor, attacker: Actor | undefined, amount: number): boolean;
  /** A returned number replaces the zone's damage multiplier. */
  modifyHitZone(target: Actor, zone: string, hit: Partial<DamageRecord>): unknown;
  /** A returned number replaces the damage left after all protection. */
  modifyDamage(target: Actor, amount: number, hit: DamageRecord): unknown;
}

/** Static damage rules of the running mode's class. */
export interface DamageRules {
  /** Overrides the default damage multipliers by zone. */
  readonly hitZoneDamage?: Readonly<Record<string, number>>;
}

/** What a character needs from its world to take damage. */
export interface DamageWorld {
  readonly friendlyFire: boolean;
  readonly factions: { onHurt(victim: Actor, attacker: Actor | undefined): void };
  readonly effects: { burst(at: V, kind: ParticleKind, count: number, spread: number, up: number): void };
  /** Called for every accepted hit, before any resulting death. */
  onCharacterHurt(character: Actor, attacker: Actor | undefined, hit: HurtInfo): void;
  /** Called once per death. */
  onCharacterDied(character: Actor): void;
}
