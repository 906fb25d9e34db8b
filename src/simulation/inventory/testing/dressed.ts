/*
 * Builds inventories for tests and reduces them to plain values that can be compared. Setup fails
 * loudly: an item that finds no room throws instead of leaving a test with less than it asked for.
 * Layouts identify items by uid, so two items of the same kind that trade places count as a
 * difference, while the supplies list shows only ids and counts.
 */
import { INVENTORY } from '#content/stock/inventory.ts';
import { Inventory } from '../inventory.ts';
import { type ItemInstance, type ItemOptions, makeItem, type Pocket } from '../item.ts';

/** An inventory with these items added in order. */
export function dressed(...ids: (string | ItemInstance)[]): Inventory {
  const inventory = new Inventory();
  for (const id of ids) {
    const item = typeof id === 'string' ? makeItem(id) : id;
    if (!inventory.add(item)) throw new Error(`${item.id} has no room`);
  }
  return inventory;
}

/** A comparable snapshot of the whole inventory. */
export const layoutOf = (inventory: Inventory): unknown => [
  inventory.version,
  INVENTORY.slots.map((slot) => inventory.slots[slot]?.uid),
  INVENTORY.weapons.map((slot) => inventory.weapons[slot]?.uid),
  inventory.all().map(({ uid, count, ammo, grids, inserts }) => ({
    uid,
    count,
    ammo,
    grids: grids?.map(({ items }) => items.map(({ item, x, y, rot }) => [item.uid, x, y, rot])),
    inserts: Object.entries(inserts ?? {}).map(([id, inserted]) => [id, inserted?.uid]),
  })),
];

/** The id and count of each stack in the pockets. */
export const supplies = (inventory: Inventory): string[] =>
  inventory.pocketed().map(({ id, count }) => `${id} ${count}`);

/**
 * Puts a new item at an exact cell, where `dressed` leaves the choice of place to the inventory. A
 * missing grid throws the same error as an occupied cell, so callers can pass the result of an
 * optional lookup.
 */
export const laid = (
  grid: Pocket | undefined,
  id: string,
  x = 0,
  y = 0,
  options?: ItemOptions,
): ItemInstance => {
  const item = makeItem(id, options);
  if (!grid?.fits(item, x, y)) throw new Error(`${id} doesn't fit at ${x}, ${y}`);
  grid.place(item, x, y);
  return item;
};
