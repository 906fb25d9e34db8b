// Joins the authority's item snapshots with their definitions, for display.
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { sameData } from '#core/plainData.ts';
import { Grid, type GridEntry } from '#simulation/inventory/grid.ts';
import type { InventoryTarget } from '#simulation/inventory/service/inventoryTarget.ts';
import type { ItemSnapshot } from '#simulation/inventory/service/snapshots.ts';
import type { InventoryRecord, InventoryView } from '#simulation/inventory/service/views.ts';

export const SELF: InventoryTarget = { kind: 'self' };
/**
 * The width and height that the ground grid starts with. It never gets smaller than this.
 */
const GROUND_GRID_CELLS = 6;

/**
 * A key with an undefined value is an empty slot, which differs from a key that is absent.
 */
type Slots = ReadonlyMap<string, DisplayItem | undefined>;

/**
 * Inserts and grids are replaced by versions that hold display items, so nested items carry a
 * definition and a target too.
 */
export interface DisplayItem extends Omit<ItemSnapshot, 'inserts' | 'grids'> {
  readonly def: ItemDefinition;
  /** The inventory that holds it. */
  readonly target: InventoryTarget;
  readonly inserts: Slots;
  readonly grids: readonly DisplayGrid[];
}

export interface DisplayGrid {
  readonly w: number;
  readonly h: number;
  readonly items: readonly GridEntry<DisplayItem>[];
}

export interface DisplayRecord extends Pick<InventoryRecord, 'target' | 'label' | 'version'> {
  readonly slots: Slots;
  readonly weapons: Slots;
  readonly roots: readonly DisplayItem[];
}

export interface DisplayView {
  readonly self: DisplayRecord;
  /** The inventory being searched. */
  readonly selected: DisplayRecord | undefined;
  /** The items of all piles within reach. */
  readonly nearby: readonly DisplayItem[];
}

/**
 * Works down through inserts and grids with the same target, so an item deep inside a bag names
 * the inventory that holds the bag. An id without a definition gets only its id as name and a size
 * of 1×1, so its other definition fields are absent. Grid entries without an item are dropped.
 */
function hydrate({ inserts = {}, grids = [], ...item }: ItemSnapshot, target: InventoryTarget): DisplayItem {
  return {
    ...item,
    target,
    def: ITEMS[item.id] ?? ({ name: item.id, size: [1, 1] } as unknown as ItemDefinition),
    inserts: hydrateSlots(inserts, target),
    grids: grids.map(({ w, h, items }) => ({
      w,
      h,
      items: items.flatMap((entry) => (entry.item ? [{ ...entry, item: hydrate(entry.item, target) }] : [])),
    })),
  };
}

/**
 * Empty slots keep their key here, so that they can still be drawn and dropped on.
 */
const hydrateSlots = (slots: InventoryRecord['slots'], target: InventoryTarget): Slots =>
  new Map(Object.entries(slots).map(([key, item]) => [key, item ? hydrate(item, target) : undefined]));

const hydrateInventory = ({ slots, weapons, roots = [], ...record }: InventoryRecord): DisplayRecord => ({
  ...record,
  slots: hydrateSlots(slots, record.target),
  weapons: hydrateSlots(weapons, record.target),
  roots: roots.flatMap((item) => (item ? [hydrate(item, record.target)] : [])),
});

/**
 * Each pile's target goes on to its items, so the flat list still tells which pile an item lies
 * in.
 */
export const hydrateView = ({ self, selected, nearby }: InventoryView & { ok: true }): DisplayView => ({
  self: hydrateInventory(self),
  selected: selected ? hydrateInventory(selected) : undefined,
  nearby: nearby.flatMap(({ items, target }) => items.map((item) => hydrate(item, target))),
});

/** The items that aren't inside another one. */
export const rootItems = ({ slots, weapons, roots }: DisplayRecord): DisplayItem[] =>
  [...slots.values(), ...weapons.values(), ...roots].filter((item) => item !== undefined);

/** Every item of a record once, depth first. */
export function allItems(record: DisplayRecord): DisplayItem[] {
  // Keyed by uid, so an item reachable by two paths is listed once and a cycle can't recurse
  // forever. The map keeps insertion order: an item comes first, then its grid contents, then its
  // inserts.
  const found = new Map<number, DisplayItem>();
  function visit(item: DisplayItem | undefined): void {
    if (!item || found.has(item.uid)) return;
    found.set(item.uid, item);
    for (const grid of item.grids) for (const entry of grid.items) visit(entry.item);
    for (const inserted of item.inserts.values()) visit(inserted);
  }
  for (const item of rootItems(record)) visit(item);
  return [...found.values()];
}

/**
 * Compares targets by content, so an equal target from another snapshot matches. The result is
 * undefined for a target that is neither the player's own nor the selected inventory, such as a
 * pile that is only nearby.
 */
export const recordOf = (
  { self, selected }: DisplayView,
  target: InventoryTarget,
): DisplayRecord | undefined => [self, selected].find((record) => sameData(record?.target, target));

export type ItemRef = Pick<DisplayItem, 'uid' | 'target'>;

/**
 * Finds the item that a reference means in this view, even if the reference was taken from an
 * earlier one. It gives undefined once the item has gone or moved to another inventory, since both
 * the uid and the target must match.
 */
export function lookup(view: DisplayView, { uid, target }: ItemRef): DisplayItem | undefined {
  const record = recordOf(view, target);
  // Records are searched at every depth, but nearby items only at the top level, not inside them.
  const candidates = [...(record ? allItems(record) : []), ...view.nearby];
  return candidates.find((item) => item.uid === uid && sameData(item.target, target));
}

/** Packs loose items into a grid that grows as needed. The layout is for display only. */
export function groundGrid(items: readonly DisplayItem[]): DisplayGrid {
  let grid = new Grid<DisplayItem>(GROUND_GRID_CELLS, GROUND_GRID_CELLS);
  for (const item of items) {
    const [width, height] = Grid.size(item);
    let spot = grid.findSpot(item);
    while (!spot) {
      // Adds at least as many rows as the item is high and makes the grid at least as wide as the
      // item, so it fits in the new rows at the latest. An item of 7×1 turns an empty 6×6 grid
      // into 7×8.
      const grown = new Grid<DisplayItem>(Math.max(grid.w, width, height), grid.h + Math.max(2, height));
      // The entries keep their positions, which stay valid because the grid only grows to the
      // right and downward.
      grid = Object.assign(grown, { items: grid.items });
      spot = grid.findSpot(item);
    }
    // Uses the rotation that the search found, as the item may fit only when turned.
    grid.place(item, spot.x, spot.y, spot.rot);
  }
  return grid;
}
