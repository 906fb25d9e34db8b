import { cloneData, sameData } from '#core/plainData.ts';

export interface ChangeTracker {
  /** Whether plain data differ from those last seen under the name. */
  (name: string, value: unknown): boolean;
  /** Forgets one name, or all. */
  reset(name?: string): void;
}

/** Tells a HUD what it has to draw anew. */
export function createChangeTracker(): ChangeTracker {
  const seen = new Map<string, unknown>();
  const changed = (name: string, value: unknown): boolean => {
    if (seen.has(name) && sameData(seen.get(name), value)) return false;
    // A copy: whoever changes their record and hands it in again has changed it.
    seen.set(name, cloneData(value));
    return true;
  };
  const reset = (name?: string): void => {
    if (name === undefined) seen.clear();
    else seen.delete(name);
  };
  return Object.assign(changed, { reset });
}
