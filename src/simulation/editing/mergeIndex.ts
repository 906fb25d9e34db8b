import type { CleanUp } from '#core/disposal.ts';
import type { SpatialHash } from '#core/spatialHash.ts';

/**
 * Lists the items of one index in another as well; answers how to take exactly those out again. Whoever does either
 * tells those who watch the index, once for all that changed.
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
