import { type GridEntry, overlaps } from './grid.ts';
import type { GridPlacement, Inventory, Placement } from './inventory.ts';
import { type ItemInstance, stackOf } from './item.ts';
import { type Refusal, refuse } from './transaction.ts';

export interface Success {
  readonly ok: true;
  /** A user-facing description of what happened. */
  readonly result: string;
}

export const succeed = (result: string): Success => ({ ok: true, result });

type Located = Placement & Partial<GridEntry<ItemInstance>>;

/** The item's location as a placement; undefined for inserts and loose items on the ground. */
export function inventoryLocation(inventory: Inventory, item: ItemInstance): Located | undefined {
  const place = inventory.locate(item);
  if (place?.type === 'slot') return { slot: place.key };
  if (place?.type === 'weapon') return { weapon: place.key };
  const entry = place?.type === 'grid' ? place.grid.entryOf(item) : undefined;
  return place?.type === 'grid' && entry ? { grid: place.grid, ...entry } : undefined;
}

/** The items that block a placement. */
export function occupiedAt(inventory: Inventory, item: ItemInstance, where: Placement): ItemInstance[] {
  if ('grid' in where) {
    const spot = { x: where.x, y: where.y, rot: where.rot ?? 0 };
    return where.grid.items
      .filter((entry) => entry.item !== item && overlaps(item, spot, entry))
      .map((entry) => entry.item);
  }
  const slots: Readonly<Record<string, ItemInstance | undefined>> =
    'slot' in where ? inventory.slots : inventory.weapons;
  const occupant = slots['slot' in where ? where.slot : where.weapon];
  return occupant && occupant !== item ? [occupant] : [];
}

function isThere(location: Placement, where: Placement): boolean {
  if ('slot' in where) return 'slot' in location && location.slot === where.slot;
  if ('weapon' in where) return 'weapon' in location && location.weapon === where.weapon;
  return (
    'grid' in location &&
    location.grid === where.grid &&
    location.x === where.x &&
    location.y === where.y &&
    (location.rot ?? 0) === (where.rot ?? 0)
  );
}

/**
 * Moves an item, merges it into a stack, or swaps it with the single item at the destination. `from` is undefined for a
 * newly split stack; `loose` is the pile's list if the item lies loose in one. A refusal may leave a swap half done, so
 * run this in a transaction.
 */
export function moveOrSwap(
  item: ItemInstance,
  from: Inventory | undefined,
  destination: Inventory,
  where: Placement,
  loose?: ItemInstance[],
): Success | Refusal {
  const location = from && inventoryLocation(from, item);
  if (location && from === destination && isThere(location, where)) return succeed('Already there');
  const [other, ...more] = occupiedAt(destination, item, where);
  if (more.length > 0) return refuse('That placement overlaps several items');
  if (other && 'grid' in where && other.id === item.id && stackOf(item.def) > 1) {
    return destination.moveTo(item, where, from ?? null) ? succeed('Merge') : refuse('That stack is full');
  }
  if (!other) {
    return destination.moveTo(item, where, from ?? null)
      ? succeed('Move')
      : refuse('Item does not fit that destination');
  }
  if (!location && !loose) return refuse('No valid return location for the other item');
  from?.remove(item);
  destination.remove(other);
  if (!destination.moveTo(item, where, null)) return refuse('Item cannot use that slot');
  if (loose) {
    loose.push(other);
    return succeed('Swap — current item goes to ground');
  }
  return from && location && putBack(from, other, location)
    ? succeed('Swap')
    : refuse('The other item has no room at the source');
}

/** Places an item at the vacated location, or else anywhere in the same grid. */
function putBack(inventory: Inventory, item: ItemInstance, location: Placement): boolean {
  if (arrives(inventory, item, location)) return true;
  const spot = 'grid' in location ? location.grid.findSpot(item) : undefined;
  return spot !== undefined && arrives(inventory, item, { grid: (location as GridPlacement).grid, ...spot });
}

/** A stack that only partly merges into another does not count as placed. */
const arrives = (inventory: Inventory, item: ItemInstance, where: Placement): boolean =>
  inventory.moveTo(item, where, null) && (item.count <= 0 || inventory.locate(item) !== undefined);
