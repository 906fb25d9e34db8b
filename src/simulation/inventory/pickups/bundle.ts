import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { type ItemInstance, makeItem, stackOf } from '../item.ts';

/** Of one kind at once. A gun may have endless spare rounds. */
const MAX_NEW_ITEMS = 10_000;

/** A new item, plus a gun's starting reserve ammunition, if that is installed. Ammunition comes as a full stack. */
export function bundle(id: string): ItemInstance[] {
  const item = makeItem(id);
  const { def } = item;
  if (def.kind === 'ammo') item.count = stackOf(def);
  if (def.kind !== 'gun' || !def.startReserve || !ITEMS[def.ammo]) return [item];
  return [item, ...stacksOf(def.ammo, def.startReserve)];
}

/** Creates `count` of an item in full stacks, up to a limit. */
export function stacksOf(id: string, count: number): ItemInstance[] {
  const items: ItemInstance[] = [];
  const stack = ITEMS[id] ? stackOf(ITEMS[id]) : 1;
  for (let left = Math.min(count, MAX_NEW_ITEMS); left > 0; left -= stack)
    items.push(makeItem(id, { count: Math.min(stack, left) }));
  return items;
}

/** A placeholder item for cash on the ground. It is only displayed, never carried. */
export const cashItem = (amount: number): ItemInstance => ({
  uid: 0,
  id: 'cash',
  count: 1,
  def: { name: `$${amount}`, model: 'cash', pickupScale: 2.4 } as ItemDefinition,
});
