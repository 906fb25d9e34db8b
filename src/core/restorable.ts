import type { CleanUp } from './disposal.ts';

/** A registry that can be rolled back when a package installation fails. */
export interface Restorable {
  /** Captures the current contents and returns the callback that restores them. */
  capture(): CleanUp;
}

/** Constant-time capture for append-only tables: rollback truncates them to their captured sizes. */
export function captureGrowth(...tables: readonly (Map<unknown, unknown> | Set<unknown>)[]): CleanUp {
  const sizes = tables.map(({ size }) => size);
  return () => {
    for (const [index, table] of tables.entries()) {
      let left = sizes[index] ?? 0;
      for (const key of table.keys()) if (left-- <= 0) table.delete(key);
    }
  };
}
