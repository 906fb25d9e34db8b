import type { V } from '#core/vector.ts';
import type { ItemInstance } from '../inventory/item.ts';
import type { Actor } from '../world.ts';

/** The built-in kinds of damage. Modes and packages may deal others. */
export const DAMAGE_KINDS: readonly string[] = Object.freeze([
  'bullet',
  'explosion',
  'melee',
  'thrown',
  'crush',
  'other',
]);

/** What is known of a hit, besides how much it is. */
export interface DamageInfo {
  /** "other" when missing. */
  kind?: string | undefined;
  /** The item that was fired. */
  ammo?: string | undefined;
  /** Where the hit goes. */
  dir?: V | undefined;
  attacker?: Actor | undefined;
  /** Where it met the body. */
  point?: V | undefined;
  /** Left out, it is found from the point; there but undefined, the hit lands nowhere in particular. */
  zone?: string | undefined;
  /** What the zone made of the damage. */
  zoneMultiplier?: number;
}

/** What one thing that was worn kept off. */
export interface Absorbed {
  readonly item: ItemInstance;
  /** Points. */
  readonly absorbed: number;
}

/** What the hooks of the running mode are told of a hit. */
export interface DamageRecord extends DamageInfo {
  kind: string;
  /** Points, before anything changed them. */
  raw: number;
  zoneMultiplier: number;
  /** Points that protection and armour kept off. */
  absorbed: number;
  /** From the outside in. */
  layers: readonly Absorbed[];
}

/** A hit that was taken. */
export interface HurtInfo {
  readonly zone: string | undefined;
  /** Points that came through to the health. */
  readonly amount: number;
  readonly previousHealth: number;
  readonly kind: string;
  readonly fatal: boolean;
}
