import { INVENTORY } from '#content/stock/inventory.ts';
import type { InventoryState } from '#game/replication/inventoryState.ts';
import { itemFromState } from '#game/replication/itemState.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { CharacterFields } from './characterFields.ts';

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
