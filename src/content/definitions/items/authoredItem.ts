// Items as packages write them.
import type { GunDefinition, ItemBase, ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import type { AuthoredWeapon } from '../weapons/weaponDefinition.ts';

export interface AuthoredGun extends Omit<GunDefinition, 'attachmentIds' | 'weapon' | 'spread'> {
  /** Half-angle in radians; defaults to 0. */
  readonly spread?: number;
  /** How it is held, aimed and fired. Without it, the gun is handled like the stock gun named by `view`. */
  readonly weapon?: AuthoredWeapon;
}

/** An item without a use of its own, such as a key or money. */
export interface OtherItem extends ItemBase {
  readonly kind: 'misc';
}

export type AuthoredItem = AuthoredGun | Exclude<ItemDefinition, GunDefinition> | OtherItem;
