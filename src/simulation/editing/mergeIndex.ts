import type { CleanUp } from '#core/disposal.ts';
import type { SpatialHash } from '#core/spatialHash.ts';

/**
 * Adds the items of one spatial hash to another; returns a function that removes exactly those. In both cases the
 * caller notifies the target's listeners, once per batch.
 */
export function mergeIndex<Item>(source: SpatialHash<Item>, target: SpatialHash<Item>): CleanUp {
  if (source.size !== target.size) throw new Error('Authoring spatial index mismatch');
  for (const [key, items] of source.cells) {
    const cell = target.cells.get(key);
    if (cell) cell.push(...items);
    else target.cells.set(key, items.slice());
  }
  return () => {
    for (const [key, items] of source.cells) {
      const cell = target.cells.get(key);
      if (!cell) continue;
      const kept = cell.filter((item) => !items.includes(item));
      if (kept.length > 0) target.cells.set(key, kept);
      else target.cells.delete(key);
    }
  };
}
