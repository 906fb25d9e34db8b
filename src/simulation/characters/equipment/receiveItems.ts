// Giving items to characters, and handling what doesn't fit.
import { INVENTORY } from '#content/stock/inventory.ts';
import { ITEMS } from '#content/stock/items.ts';
import { type ItemInstance, makeItem } from '../../inventory/item.ts';
import { stacksOf } from '../../inventory/pickups/bundle.ts';
import type { CharacterState } from '../characterState.ts';
import { selectKey } from './quickKeys.ts';

export interface ReceiveOptions {
  /** Drops what doesn't fit in front of the character instead of discarding it. */
  readonly drop?: boolean;
}

/**
 * Gives a gun loaded with `rounds` (a full magazine by default) plus `spare` rounds. For other items the two add up to
 * the count, at least one. A weapon is equipped if its slot is free. Returns whether it fitted.
 */
export function giveItem(
  character: CharacterState,
  id: string,
  rounds?: number,
  spare = 0,
  options: ReceiveOptions = {},
): boolean {
  const { inv } = character;
  if (!inv.canCarry) return false;
  const def = ITEMS[id];
  if (def?.kind !== 'gun') {
    const hasRoom = carryItems(character, id, Math.max(1, (rounds ?? 0) + spare), options) === 0;
    if (hasRoom && def?.kind === 'melee') equipWeapon(character, (item) => item.id === id);
    return hasRoom;
  }
  const gun = makeItem(id, { ammo: rounds });
  const hasRoom = inv.add(gun);
  if (!hasRoom && options.drop) dropItems(character, [gun]);
  // The ammunition may belong to a package that isn't installed.
  if (spare > 0 && ITEMS[def.ammo]) carryItems(character, def.ammo, spare, options);
  equipWeapon(character, (item) => item === gun);
  return hasRoom;
}

/** Equips the first slotted weapon that matches the predicate. */
function equipWeapon(character: CharacterState, accepts: (item: ItemInstance) => boolean): void {
  const { weapons } = character.inv;
  const slot = INVENTORY.weapons.find((name) => weapons[name] && accepts(weapons[name]));
  if (slot) selectKey(character, slot);
}

/** Adds `count` of an item. Returns how many did not fit. */
export function carryItems(
  character: CharacterState,
  id: string,
  count: number,
  { drop = false }: ReceiveOptions = {},
): number {
  const left = character.inv.addNew(id, { count });
  if (drop && left > 0) dropItems(character, stacksOf(id, left));
  return left;
}

/** Drops items in front of a character. Replicas drop nothing: the server does. */
export function dropItems(character: CharacterState, items: readonly ItemInstance[]): void {
  if (items.length > 0 && !character.remote) character.world.pickups.drop(character, items);
}
