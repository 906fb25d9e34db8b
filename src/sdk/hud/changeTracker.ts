import { cloneData, sameData } from '#core/plainData.ts';

export interface ChangeTracker {
  /** Whether plain data differ from those last seen under the name. */
  (name: string, value: unknown): boolean;
  /** Clears the stored value of one name, or of all. */
  reset(name?: string): void;
}

/** Dirty checking: tracks which parts of a HUD need redrawing. */
export function createChangeTracker(): ChangeTracker {
  const seen = new Map<string, unknown>();
  const changed = (name: string, value: unknown): boolean => {
    if (seen.has(name) && sameData(seen.get(name), value)) return false;
    // Store a copy, so that mutating the same record counts as a change.
    seen.set(name, cloneData(value));
    return true;
  };
  const reset = (name?: string): void => {
    if (name === undefined) seen.clear();
    else seen.delete(name);
  };
  return Object.assign(changed, { reset });
}
