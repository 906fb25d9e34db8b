// Serializable copies of inventories, for sending to players.
import { INVENTORY } from '#content/stock/inventory.ts';
import type { Turn } from '../grid.ts';
import type { Inventory } from '../inventory.ts';
import type { ItemInstance } from '../item.ts';

/**
 * Cell coordinates and rotation are copied for each entry, so a reader can rebuild the layout
 * without the live grid.
 */
interface GridSnapshot {
  readonly w: number;
  readonly h: number;
  readonly items: readonly {
    readonly x: number;
    readonly y: number;
    readonly rot: Turn;
    /**
     * Null where the nesting limit cut the item off; the entry still shows its position.
     */
    readonly item: ItemSnapshot | null;
  }[];
}

/**
 * The optional members are left out entirely when the item lacks them, instead of being sent as
 * undefined.
 */
export interface ItemSnapshot {
  readonly uid: number;
  readonly id: string;
  readonly count: number;
  readonly color?: number;
  readonly pieces?: readonly string[];
  readonly ammo?: number;
  readonly durability?: number;
  readonly inserts?: Readonly<Record<string, ItemSnapshot | null>>;
  readonly grids?: readonly GridSnapshot[];
}

type SlotSnapshots = Readonly<Record<string, ItemSnapshot | null>>;

export interface InventorySnapshot {
  readonly version: number;
  readonly slots: SlotSnapshots;
  readonly weapons: SlotSnapshots;
}

/** The deepest nesting level included. */
const MAX_DEPTH = 12;

/**
 * Copies an item and, recursively, its inserts and grid contents, each step inward adding one to
 * the depth. The outermost item has depth 0, so an item at depth 12 is still copied and one at
 * depth 13 becomes null, just like an empty slot. Color, ammo and durability are compared with
 * undefined because 0 is a real value: an empty gun keeps `ammo: 0`.
 */
export function itemSnapshot(item: ItemInstance | undefined, depth = 0): ItemSnapshot | null {
  if (!item || depth > MAX_DEPTH) return null;
  const { uid, id, count, color, pieces, ammo, durability, inserts, grids } = item;
  return {
    uid,
    id,
    count,
    ...(color !== undefined && { color }),
    ...(pieces && { pieces: [...pieces] }),
    ...(ammo !== undefined && { ammo }),
    ...(durability !== undefined && { durability }),
    ...(inserts && { inserts: slotSnapshots(Object.keys(inserts), inserts, depth + 1) }),
    ...(grids && {
      grids: grids.map(({ w, h, items }) => ({
        w,
        h,
        items: items.map(({ x, y, rot, item: inner }) => ({
          x,
          y,
          rot,
          item: itemSnapshot(inner, depth + 1),
        })),
      })),
    }),
  };
}

/**
 * Slot names come from the stock lists, not from the inventory's own keys, so an empty slot still
 * appears, as null.
 */
export const inventorySnapshot = ({ version, slots, weapons }: Inventory): InventorySnapshot => ({
  version,
  slots: slotSnapshots(INVENTORY.slots, slots),
  weapons: slotSnapshots(INVENTORY.weapons, weapons),
});

/**
 * The default depth serves an inventory's own slots; itemSnapshot passes its depth plus one for
 * inserts, which keeps the recursion bounded.
 */
function slotSnapshots(
  names: readonly string[],
  slots: Readonly<Record<string, ItemInstance | undefined>>,
  depth = 0,
): SlotSnapshots {
  // Null prototype, because packages name the slots.
  const snapshots: Record<string, ItemSnapshot | null> = Object.create(null);
  for (const name of names) snapshots[name] = itemSnapshot(slots[name], depth);
  return snapshots;
}
