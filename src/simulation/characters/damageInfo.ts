import type { StockDamageKind } from '#content/stock/damageKind.ts';
import type { V } from '#core/vector.ts';
import type { ItemInstance } from '../inventory/item.ts';
import type { Actor } from '../world.ts';

/** Modes and packages may deal kinds of their own. */
export type DamageKind = StockDamageKind | (string & {});

/** The details of a hit, apart from its amount. */
export interface DamageInfo {
  /** Defaults to "other". */
  kind?: DamageKind | undefined;
  /** The id of the ammunition item. */
  ammo?: string | undefined;
  /** The name of what dealt it; defaults to the attacker's vehicle or held item. */
  weapon?: string | undefined;
  /** The direction of travel. */
  dir?: V | undefined;
  attacker?: Actor | undefined;
  /** The impact point. */
  point?: V | undefined;
  /** If omitted, derived from `point`. An explicit undefined means no zone. */
  zone?: string | undefined;
  /** The zone's damage multiplier. */
  zoneMultiplier?: number;
}

/** The damage absorbed by one worn item. */
export interface Absorbed {
  readonly item: ItemInstance;
  /** Damage points. */
  readonly absorbed: number;
}

/** The hit data passed to mode hooks. */
export interface DamageRecord extends DamageInfo {
  kind: DamageKind;
  /** Damage points before any modifier. */
  raw: number;
  zoneMultiplier: number;
  /** Damage points absorbed by protection and armour. */
  absorbed: number;
  /** Outermost first. */
  layers: readonly Absorbed[];
}

/** An applied hit. */
export interface HurtInfo {
  readonly zone: string | undefined;
  /** Damage points dealt to health. */
  readonly amount: number;
  readonly previousHealth: number;
  readonly kind: DamageKind;
  /** The direction of travel. */
  readonly dir: V | undefined;
  readonly fatal: boolean;
}
