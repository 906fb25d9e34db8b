import { bareRecord } from '#session/replication/copyState.ts';
import type { ItemInstance, Pocket } from '#simulation/inventory/item.ts';

/** An item and its contents, as replicated to its owner. */
export function itemState(item: ItemInstance): object {
  const { count, durability, inserts, grids } = item;
  const unlimited = count === Infinity;
  return {
    uid: item.uid,
    id: item.id,
    ammo: item.ammo ?? null,
    color: item.color ?? null,
    pieces: item.pieces ?? null,
    emissionIndex: item.emissionIndex ?? null,
    count: unlimited ? null : count,
    unlimited,
    grids: grids?.map(pocketState) ?? [],
    ...(durability !== undefined && { durability: Math.round(durability * 10) / 10 }),
    ...(inserts && { inserts: bySlot(inserts, itemState) }),
  };
}

const pocketState = ({ w, h, items }: Pocket): object => ({
  w,
  h,
  items: items.map(({ x, y, rot, item }) => ({ x, y, rot, item: itemState(item) })),
});

/** Serializes each slot's item, null if empty. Packages name the slots, so the record has no prototype. */
export function bySlot(
  slots: Readonly<Record<string, ItemInstance | undefined>>,
  serialize: (item: ItemInstance) => object,
): Record<string, object | null> {
  const states = bareRecord<object | null>();
  for (const slot in slots) {
    const item = slots[slot];
    states[slot] = item ? serialize(item) : null;
  }
  return states;
}
