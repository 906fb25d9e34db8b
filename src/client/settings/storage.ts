// Per-user persistent storage. It may be blocked, full or damaged, so nothing here throws. All windows share it.
import { isRecord, ownValue, sameData } from '#core/plainData.ts';

/** The prefix of all storage keys, and the one that older versions used. */
export const STORAGE_PREFIX = 'zembrick.';
export const LEGACY_STORAGE_PREFIX = 'quorvane.';

/** The saved value, whatever it is, or the fallback when there is none that can be read. */
export function readSaved(key: string, fallback: unknown, storage?: Pick<Storage, 'getItem'>): unknown {
  try {
    return JSON.parse((storage ?? localStorage).getItem(key) ?? 'null') ?? fallback;
  } catch {
    return fallback;
  }
}

/** False when the storage refuses. */
export function save(key: string, value: unknown, storage?: Pick<Storage, 'setItem'>): boolean {
  try {
    (storage ?? localStorage).setItem(key, JSON.stringify(value));
    return true;
  } catch {
    return false;
  }
}

/**
 * Applies the changes from `before` to `after` to the saved record, which another window may have changed since this one
 * read it.
 */
export function mergeChanges(saved: unknown, before: unknown, after: unknown): unknown {
  if (sameData(before, after)) return saved;
  if (!isRecord(saved) || !isRecord(before) || !isRecord(after)) return after;
  const keys = [...new Set([...Object.keys(saved), ...Object.keys(after)])];
  const merged = keys.map((key) => {
    const value = mergeChanges(ownValue(saved, key), ownValue(before, key), ownValue(after, key));
    return [key, value] as const;
  });
  return Object.fromEntries(merged.filter(([, value]) => value !== undefined));
}

/** Copies what was saved under the former prefix to keys that have no value yet; returns how many. */
export function migrateLegacyStorage(storage?: Storage): number {
  let copied = 0;
  try {
    const from = storage ?? localStorage;
    const keys = Array.from({ length: from.length }, (_, index) => from.key(index) ?? '');
    for (const key of keys) {
      if (!key.startsWith(LEGACY_STORAGE_PREFIX)) continue;
      const current = STORAGE_PREFIX + key.slice(LEGACY_STORAGE_PREFIX.length);
      if (from.getItem(current) !== null) continue;
      from.setItem(current, from.getItem(key) ?? '');
      copied++;
    }
  } catch {
    // What could not be copied falls back to its default.
  }
  return copied;
}
