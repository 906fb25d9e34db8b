import type { ItemInstance } from '#simulation/inventory/item.ts';

/** An item as its owner is told of it, with everything in it. */
export function itemState(item: ItemInstance | undefined): object | null {
  if (!item) return null;
  const { uid, id, count, ammo, color, pieces, emissionIndex, durability, inserts, grids = [] } = item;
  const unlimited = count === Infinity;
  return {
    ...{ uid, id, ammo: ammo ?? null, color: color ?? null, pieces: pieces ?? null },
    ...{ emissionIndex: emissionIndex ?? null, count: unlimited ? null : count, unlimited },
    ...(durability !== undefined && { durability: Math.round(durability * 10) / 10 }),
    ...(inserts && { inserts: bySlot(inserts, itemState) }),
    grids: grids.map(({ w, h, items }) => ({
      ...{ w, h },
      items: items.map((entry) => ({ x: entry.x, y: entry.y, rot: entry.rot, item: itemState(entry.item) })),
    })),
  };
}

/** Packages name slots, so the record inherits nothing. */
export function bySlot(
  slots: Readonly<Record<string, ItemInstance | undefined>>,
  tell: (item: ItemInstance | undefined) => object | null,
): Record<string, object | null> {
  const told: Record<string, object | null> = Object.create(null);
  for (const slot of Object.keys(slots)) told[slot] = tell(slots[slot]);
  return told;
}
