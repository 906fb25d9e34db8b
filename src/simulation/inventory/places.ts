// Where somebody has things: worn, held, in the pockets of what is worn, and inside all of these.
import { type EquipmentSlot, INVENTORY, type WeaponSlot } from '#content/stock/inventory.ts';
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { contents, type ItemInstance, type Pocket } from './item.ts';

type Slots<Name extends string> = Record<Name, ItemInstance | undefined>;

export interface Holdings {
  readonly slots: Slots<EquipmentSlot>;
  readonly weapons: Slots<WeaponSlot>;
}

/** Where an item is. */
export type ItemPlace =
  | { readonly type: 'slot'; readonly key: EquipmentSlot }
  | { readonly type: 'weapon'; readonly key: WeaponSlot }
  | { readonly type: 'grid'; readonly grid: Pocket }
  | { readonly type: 'insert'; readonly key: string; readonly host: ItemInstance }
  /** On top of a pile on the ground, not inside anything. */
  | { readonly type: 'pile' };

/** A pocket within reach, and whose it is. */
export interface Container {
  readonly item: ItemInstance;
  readonly slot?: EquipmentSlot;
  readonly grid: Pocket;
  /** Among the pockets of the item. */
  readonly index: number;
}

/** Clothes whose pockets are within reach, in the order in which they are filled and searched. */
const POCKET_SLOTS = ['pants', 'shirt', 'jacket', 'vest', 'backpack'] as const satisfies EquipmentSlot[];

// Names come from the network too: the record behind the slots has nothing to inherit.
const BARE: object = Object.freeze(Object.create(null));

/** Fresh slots, all empty. */
export function emptySlots<Name extends string>(names: readonly Name[]): Slots<Name> {
  const slots: Slots<Name> = Object.create(BARE);
  for (const name of names) slots[name] = undefined;
  return slots;
}

export const isEquipmentSlot = (name: string | undefined): name is EquipmentSlot =>
  (INVENTORY.slots as readonly (string | undefined)[]).includes(name);

const isWeaponSlot = (name: string | undefined): name is WeaponSlot =>
  (INVENTORY.weapons as readonly (string | undefined)[]).includes(name);

/** The slots that the item can be held in. */
export function weaponSlotsFor({ equip }: ItemDefinition): readonly WeaponSlot[] {
  if (equip === 'primary') return ['primary1', 'primary2'];
  return isWeaponSlot(equip) ? [equip] : [];
}

/** Everything somebody carries, each item followed by what is inside it. */
export function allItems({ slots, weapons }: Holdings): ItemInstance[] {
  const items: ItemInstance[] = [];
  const add = (item: ItemInstance | undefined): void => {
    if (!item) return;
    items.push(item);
    contents(item, items);
  };
  for (const name of INVENTORY.slots) add(slots[name]);
  for (const name of INVENTORY.weapons) add(weapons[name]);
  return items;
}

export function containersOf({ slots }: Holdings): Container[] {
  const containers: Container[] = [];
  for (const slot of POCKET_SLOTS) {
    const item = slots[slot];
    item?.grids?.forEach((grid, index) => {
      containers.push({ item, slot, grid, index });
    });
  }
  return containers;
}

/** The first thing in the pockets that the test accepts; bags inside pockets are not searched. */
export function findPocketed(
  { slots }: Holdings,
  accepts: (item: ItemInstance) => unknown,
): ItemInstance | undefined {
  for (const slot of POCKET_SLOTS) {
    for (const { items } of slots[slot]?.grids ?? []) {
      for (const { item } of items) if (accepts(item)) return item;
    }
  }
  return undefined;
}

export function placeInSlots({ slots, weapons }: Holdings, item: ItemInstance): ItemPlace | undefined {
  for (const key of INVENTORY.slots) if (slots[key] === item) return { type: 'slot', key };
  for (const key of INVENTORY.weapons) if (weapons[key] === item) return { type: 'weapon', key };
  return undefined;
}

/** Where the item is fitted or packed within any of the others. */
export function placeInside(items: readonly ItemInstance[], item: ItemInstance): ItemPlace | undefined {
  for (const host of items) {
    for (const key in host.inserts) if (host.inserts[key] === item) return { type: 'insert', key, host };
  }
  for (const { grids = [] } of items) {
    for (const grid of grids) if (grid.entryOf(item)) return { type: 'grid', grid };
  }
  return undefined;
}

/** Whether the grid is one of the bag's own, or of anything inside the bag. */
export const inside = (grid: Pocket, bag: ItemInstance): boolean =>
  bag.grids?.includes(grid) === true || contents(bag).some(({ grids }) => grids?.includes(grid));
