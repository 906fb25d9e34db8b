import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { type ItemInstance, makeItem, stackOf } from '../item.ts';

/** A new item, and the spare rounds that a gun comes with. */
export function bundle(id: string): ItemInstance[] {
  const item = makeItem(id);
  const { def } = item;
  if (def.kind !== 'gun' || !def.startReserve) return [item];
  return [item, ...stacksOf(def.ammo, def.startReserve)];
}

/** So many of an item, in stacks as large as they may be. */
export function stacksOf(id: string, count: number): ItemInstance[] {
  const items: ItemInstance[] = [];
  const stack = ITEMS[id] ? stackOf(ITEMS[id]) : 1;
  for (let left = count; left > 0; left -= stack) items.push(makeItem(id, { count: Math.min(stack, left) }));
  return items;
}

/** What stands for money on the ground. Nobody ever carries it, so it only has to look like something. */
export const cashItem = (amount: number): ItemInstance => ({
  uid: 0,
  id: 'cash',
  count: 1,
  def: { name: `$${amount}`, model: 'cash', pickupScale: 2.4 } as ItemDefinition,
});
