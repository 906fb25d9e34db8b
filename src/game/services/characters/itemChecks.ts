import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { isWithin } from '#core/checks.ts';

/** Bounds the memory that one call can allocate. */
const MAX_ITEMS_PER_CALL = 10_000;

export function itemDefinition(id: string): ItemDefinition {
  const definition = typeof id === 'string' ? ITEMS[id] : undefined;
  if (!definition) throw new Error(`Unknown item: ${id}`);
  return definition;
}

export function amountOf(value: unknown): number {
  if (!isWithin(value, 0, Number.MAX_VALUE)) throw new Error('Expected a nonnegative amount');
  return value;
}

/** Validates a number of items to create, and leaves out the fraction of a calculated one. */
export function countOf(value: unknown): number {
  const count = Math.floor(amountOf(value));
  if (count > MAX_ITEMS_PER_CALL) throw new Error(`At most ${MAX_ITEMS_PER_CALL} items can be given at once`);
  return count;
}
