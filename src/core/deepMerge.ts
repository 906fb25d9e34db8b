import { fieldsOf, isRecord } from './plainData.ts';

/** Deep merge; later layers win. Records merge by key, and all other values are replaced. */
export function deepMerge(...layers: readonly unknown[]): Record<string, unknown> {
  const merged = new Map<string, unknown>();
  for (const layer of layers) {
    for (const [key, value] of Object.entries(fieldsOf(layer))) {
      const below = merged.get(key);
      merged.set(key, isRecord(value) && isRecord(below) ? deepMerge(below, value) : value);
    }
  }
  return Object.fromEntries(merged);
}
