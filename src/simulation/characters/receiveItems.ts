// What somebody is given, and what they have no room for.
import { INVENTORY } from '#content/stock/inventory.ts';
import { ITEMS } from '#content/stock/items.ts';
import { type ItemInstance, makeItem } from '../inventory/item.ts';
import { stacksOf } from '../inventory/pickups/bundle.ts';
import type { Person } from './person.ts';
import { selectKey } from './quickKeys.ts';

export interface ReceiveOptions {
  /** What has no room lands in front of them; otherwise it is not made. */
  readonly drop?: boolean;
}

/**
 * Gives somebody a gun with `rounds` in it, a full magazine when absent, and `spare` rounds besides; of anything else
 * so many in all, one at least. A weapon goes to hand if its slot is free. Answers whether it had room.
 */
export function giveItem(
  person: Person,
  id: string,
  rounds?: number,
  spare = 0,
  options: ReceiveOptions = {},
): boolean {
  const { inv } = person;
  if (!inv.canCarry) return false;
  const def = ITEMS[id];
  if (def?.kind !== 'gun') {
    const hasRoom = carryItems(person, id, Math.max(1, (rounds ?? 0) + spare), options) === 0;
    if (hasRoom && def?.kind === 'melee') takeInHand(person, (item) => item.id === id);
    return hasRoom;
  }
  const gun = makeItem(id, { ammo: rounds });
  const hasRoom = inv.add(gun);
  if (!hasRoom && options.drop) dropItems(person, [gun]);
  if (spare > 0) carryItems(person, def.ammo, spare, options);
  takeInHand(person, (item) => item === gun);
  return hasRoom;
}

/** Takes the first weapon in hand that the test accepts, if it is in a slot. */
export function takeInHand(person: Person, accepts: (item: ItemInstance) => boolean): void {
  const { weapons } = person.inv;
  const slot = INVENTORY.weapons.find((name) => weapons[name] && accepts(weapons[name]));
  if (slot) selectKey(person, slot);
}

/** Gives somebody so many of an item. Answers how many had no room. */
export function carryItems(
  person: Person,
  id: string,
  count: number,
  { drop = false }: ReceiveOptions = {},
): number {
  const left = person.inv.addNew(id, { count });
  if (drop && left > 0) dropItems(person, stacksOf(id, left));
  return left;
}

/** Lays items down in front of somebody. */
export function dropItems(person: Person, items: readonly ItemInstance[]): void {
  if (items.length > 0) person.world.pickups?.drop(person, items);
}
