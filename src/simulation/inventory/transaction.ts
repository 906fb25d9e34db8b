// Atomic inventory changes. Rollback restores state in place, so references to items, grids and inventories stay valid.
// Listeners are notified only on commit.
import type { GridEntry } from './grid.ts';
import type { Inventory } from './inventory.ts';
import { contents, type ItemInstance, type Pocket } from './item.ts';

export interface Refusal {
  readonly ok: false;
  /** The user-facing message. */
  readonly reason: string;
}

/** Aborts an operation with a user-facing message. */
export class Refused extends Error {}

export const refuse = (reason: string): Refusal => ({ ok: false, reason });

/**
 * Runs the operation and rolls back the inventories and loose item lists unless it returns `ok`. An exception becomes a
 * refusal.
 */
export function inventoryTransaction<Result extends { readonly ok: boolean }>(
  inventories: readonly (Inventory | undefined)[],
  lists: readonly (ItemInstance[] | undefined)[],
  operation: () => Result,
): Result | Refusal {
  // Without the set, an inventory listed twice would be notified twice on commit.
  const taking = [...new Set(inventories)].filter((inventory) => inventory !== undefined);
  const restore = saveAll(taking, lists);
  // Undefined outside a transaction; within one, the set of the enclosing transaction.
  const outer = taking.map(({ deferral }) => deferral);
  const changed = new Set<Inventory>();
  for (const inventory of taking) inventory.deferral = changed;
  let result: Result | Refusal;
  try {
    // Must do its work synchronously, because the result is judged as soon as it returns.
    result = operation();
  } catch (failure) {
    result = refuse((failure instanceof Error && failure.message) || 'Inventory operation failed');
  }
  const done = result.ok === true;
  if (!done) restore();
  taking.forEach((inventory, index) => {
    inventory.deferral = outer[index];
  });
  // Runs after the outer deferrals are back. In a nested transaction the change is thus passed to
  // the enclosing set, and listeners hear of it only when the outermost one commits.
  if (done) for (const inventory of taking) if (changed.has(inventory)) inventory.changed();
  return result;
}

function saveAll(
  inventories: readonly Inventory[],
  lists: readonly (ItemInstance[] | undefined)[],
): () => void {
  // Covers everything reachable before the operation. Items created during it need no saving: they
  // drop out when their containers are restored.
  const items = new Set<ItemInstance>();
  for (const inventory of inventories) for (const item of inventory.all()) items.add(item);
  for (const list of lists) {
    for (const item of list ?? []) for (const one of [item, ...contents(item)]) items.add(one);
  }
  const steps = [
    ...[...items].map(saveItem),
    ...lists.map((list) => list && saveList(list)),
    ...inventories.map(saveInventory),
  ];
  return () => {
    for (const step of steps) step?.();
  };
}

function saveItem(item: ItemInstance): () => void {
  const members = { ...item };
  const inserts = { ...item.inserts };
  // Entries are cloned because a move may change their position in place. The items in them stay
  // the same objects and have their own restore steps.
  const grids = item.grids?.map((grid): [Pocket, GridEntry<ItemInstance>[]] => [
    grid,
    grid.items.map((entry) => ({ ...entry })),
  ]);
  return () => {
    // Assigning the old members can't remove new ones, such as a `baseDef` set when attachments
    // changed the stats.
    for (const name of Object.keys(item))
      if (!Object.hasOwn(members, name)) Reflect.deleteProperty(item, name);
    Object.assign(item, members);
    // The members are back by now, so this refills the original inserts object.
    if (item.inserts) Object.assign(item.inserts, inserts);
    for (const [grid, entries] of grids ?? []) grid.items = entries;
  };
}

function saveList(list: ItemInstance[]): () => void {
  const items = [...list];
  return () => {
    // Refills the caller's own array, so references to it stay valid.
    list.splice(0, list.length, ...items);
  };
}

function saveInventory(inventory: Inventory): () => void {
  const slots = { ...inventory.slots };
  const weapons = { ...inventory.weapons };
  const { version } = inventory;
  return () => {
    Object.assign(inventory.slots, slots);
    Object.assign(inventory.weapons, weapons);
    inventory.version = version;
    // Counts taken during the operation would otherwise outlive it.
    inventory.invalidateCounts();
  };
}
