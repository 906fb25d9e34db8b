// Item locations: equipment and weapon slots, the pockets of worn items, and anything nested in those.
import { type EquipmentSlot, INVENTORY, type WeaponSlot } from '#content/stock/inventory.ts';
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { contents, type ItemInstance, type Pocket } from './item.ts';

type Slots<Name extends string> = Record<Name, ItemInstance | undefined>;

export interface Holdings {
  readonly slots: Slots<EquipmentSlot>;
  readonly weapons: Slots<WeaponSlot>;
}

export type ItemPlace =
  | { readonly type: 'slot'; readonly key: EquipmentSlot }
  | { readonly type: 'weapon'; readonly key: WeaponSlot }
  | { readonly type: 'grid'; readonly grid: Pocket }
  | { readonly type: 'insert'; readonly key: string; readonly host: ItemInstance }
  /** Loose in a pile on the ground. */
  | { readonly type: 'pile' };

/** An accessible pocket and the item it belongs to. */
export interface Container {
  readonly item: ItemInstance;
  readonly slot?: EquipmentSlot;
  readonly grid: Pocket;
  /** The index in `item.grids`. */
  readonly index: number;
}

/** The slots whose pockets are accessible, in fill and search order. */
const POCKET_SLOTS = ['pants', 'shirt', 'jacket', 'vest', 'backpack'] as const satisfies EquipmentSlot[];

// An empty prototype, because slot names may come from the network.
const BARE: object = Object.freeze(Object.create(null));

export function emptySlots<Name extends string>(names: readonly Name[]): Slots<Name> {
  const slots: Slots<Name> = Object.create(BARE);
  for (const name of names) slots[name] = undefined;
  return slots;
}

export const isEquipmentSlot = (name: string | undefined): name is EquipmentSlot =>
  (INVENTORY.slots as readonly (string | undefined)[]).includes(name);

const isWeaponSlot = (name: string | undefined): name is WeaponSlot =>
  (INVENTORY.weapons as readonly (string | undefined)[]).includes(name);

/** The weapon slots that accept the item. */
export function weaponSlotsFor({ equip }: ItemDefinition): readonly WeaponSlot[] {
  if (equip === 'primary') return ['primary1', 'primary2'];
  return isWeaponSlot(equip) ? [equip] : [];
}

/** All carried items, depth first. */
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

/** The first pocket item that matches the predicate. Nested bags are not searched. */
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

/** Finds the item among the inserts and grids of `items`. */
export function placeInside(items: readonly ItemInstance[], item: ItemInstance): ItemPlace | undefined {
  for (const host of items) {
    for (const key in host.inserts) if (host.inserts[key] === item) return { type: 'insert', key, host };
  }
  for (const { grids = [] } of items) {
    for (const grid of grids) if (grid.entryOf(item)) return { type: 'grid', grid };
  }
  return undefined;
}

/** Whether the grid belongs to the bag or to anything nested in it. */
export const inside = (grid: Pocket, bag: ItemInstance): boolean =>
  bag.grids?.includes(grid) === true || contents(bag).some(({ grids }) => grids?.includes(grid));
