import type { V } from '#core/vector.ts';
import type { Actor } from '../world.ts';
import type { DamageRecord, HurtInfo } from './damageInfo.ts';

export interface CombatHooks {
  /** False: the hit never happened. */
  canDamage(target: Actor, attacker: Actor | undefined, amount: number): boolean;
  /** A number takes the place of what the zone makes of the damage. */
  modifyHitZone(target: Actor, zone: string, hit: Partial<DamageRecord>): unknown;
  /** A number takes the place of what came through all protection. */
  modifyDamage(target: Actor, amount: number, hit: DamageRecord): unknown;
}

/** What the class of the running mode settles for all fights. */
export interface CombatRules {
  /** What zones make of damage, in place of the stock numbers. */
  readonly hitZoneDamage?: Readonly<Record<string, number>>;
}

/** Who can be hurt asks this of their world. */
export interface CombatWorld {
  /** Whether hits between friends count. */
  readonly friendlyFire: boolean;
  /** Missing where nobody takes sides. */
  readonly factions?: { onHurt(victim: Actor, attacker: Actor | undefined): void };
  readonly effects: { burst(at: V, kind: string, count: number, spread: number, up: number): void };
  /** Hears of every hit that counted, before it kills. */
  onCharacterHurt(character: Actor, attacker: Actor | undefined, hit: HurtInfo): void;
  /** Hears of every death, once. */
  onCharacterDied(character: Actor): void;
}
