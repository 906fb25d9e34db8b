// Rebuilds items and inventories from their replicated state.
import { INVENTORY } from '#content/stock/inventory.ts';
import { ITEMS } from '#content/stock/items.ts';
import type { InventoryState } from '#game/replication/inventoryState.ts';
import type { ItemState, PocketState } from '#game/replication/itemState.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { Grid } from '#simulation/inventory/grid.ts';
import { type ItemInstance, makeItem, type Pocket } from '#simulation/inventory/item.ts';
import { refreshItemStats } from '#simulation/inventory/weaponStats.ts';
import type { CharacterFields } from './characterFields.ts';

/** Returns undefined for an empty slot or an unknown item. */
export function itemFromState(
  state: (Pick<ItemState, 'id'> & Partial<ItemState>) | null | undefined,
): ItemInstance | undefined {
  if (!state || !ITEMS[state.id]) return undefined;
  const { uid, emissionIndex, durability, inserts, grids } = state;
  const item = makeItem(state.id, {
    count: state.unlimited ? Infinity : (state.count ?? 1),
    color: state.color ?? undefined,
    pieces: state.pieces ?? undefined,
    ammo: state.ammo ?? undefined,
    durability: Number.isFinite(durability) ? durability : undefined,
  });
  if (item.inserts && inserts) {
    for (const slot of Object.keys(item.inserts)) item.inserts[slot] = itemFromState(inserts[slot]);
    refreshItemStats(item);
  }
  if (Number.isInteger(emissionIndex) && Number(emissionIndex) >= 0)
    item.emissionIndex = Number(emissionIndex);
  if (Number.isSafeInteger(uid)) item.uid = Number(uid);
  if (grids?.length) item.grids = grids.map(pocketFromState);
  return item;
}

function pocketFromState({ w, h, items }: PocketState): Pocket {
  const pocket: Pocket = new Grid(w, h);
  pocket.items = items.flatMap(({ x, y, rot, item: state }) => {
    const item = itemFromState(state);
    return item ? [{ x, y, rot, item }] : [];
  });
  return pocket;
}

/** Replaces everything that the character wears, holds and carries. */
export function loadInventory(character: Character, { slots, weapons, held }: InventoryState): void {
  for (const slot of INVENTORY.weapons) character.inv.weapons[slot] = itemFromState(weapons[slot]);
  if (typeof held === 'string') character.held = held;
  loadClothing(character, slots);
}

export function loadClothing({ inv }: Character, slots: NonNullable<CharacterFields['clothing']>): void {
  for (const slot of INVENTORY.slots) inv.slots[slot] = itemFromState(slots[slot]);
  inv.changed();
}
