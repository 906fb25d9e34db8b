import type { QuickKey } from '#content/stock/inventory.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { Inventory } from '#simulation/inventory/inventory.ts';
import type { ItemInstance } from '#simulation/inventory/item.ts';
import { bySlot, type ItemState, itemState, type SlotStates, WEARING } from './itemState.ts';

/** What changes in an item without a new version of its inventory. */
interface Wear {
  readonly item: ItemInstance;
  /** In the order of `WEARING`. */
  readonly values: readonly unknown[];
}

export interface InventoryState {
  readonly slots: SlotStates<ItemState>;
  readonly weapons: SlotStates<ItemState>;
  readonly held: QuickKey | null;
}

interface Reading {
  readonly version: number;
  readonly held: string | undefined;
  readonly wear: readonly Wear[];
  readonly state: InventoryState;
}

const lastReadings = new WeakMap<Inventory, Reading>();

const wearOf = (item: ItemInstance): Wear => ({ item, values: WEARING.map((name) => item[name]) });

const isUnchanged = ({ item, values }: Wear): boolean =>
  WEARING.every((name, index) => item[name] === values[index]);

/** An inventory as its owner sees it. Returns the same object while nothing changes: it is the largest part of a character. */
export function inventoryState({ inv, held }: Pick<Character, 'inv' | 'held'>): InventoryState {
  const { version } = inv;
  const last = lastReadings.get(inv);
  if (last?.version === version && last.held === held && last.wear.every(isUnchanged)) return last.state;
  const state = Object.freeze({
    slots: bySlot(inv.slots, itemState),
    weapons: bySlot(inv.weapons, itemState),
    held: held ?? null,
  });
  lastReadings.set(inv, { version, held, wear: inv.all().map(wearOf), state });
  return state;
}
