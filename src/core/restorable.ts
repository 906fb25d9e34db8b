import type { CleanUp } from './disposal.ts';

/** A registry that an installation fills, and that is as before when the installation fails. */
export interface Restorable {
  /** Remembers what is registered now; the answer puts exactly that back. */
  capture(): CleanUp;
}

/**
 * For tables in which nothing is replaced and nothing taken out: however much they hold, to remember them costs nothing.
 */
export function captureGrowth(...tables: readonly (Map<unknown, unknown> | Set<unknown>)[]): CleanUp {
  const sizes = tables.map(({ size }) => size);
  return () => {
    for (const [index, table] of tables.entries()) {
      let left = sizes[index] ?? 0;
      for (const key of table.keys()) if (left-- <= 0) table.delete(key);
    }
  };
}
