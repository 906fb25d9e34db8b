import { assert } from '#core/checks.ts';

type BusyGuard = <T>(operation: () => Promise<T>) => Promise<T>;

/** Runs one operation at a time, and rejects others with `message` meanwhile. */
export function busyGuard(message: string): BusyGuard {
  let busy = false;
  return async (operation) => {
    assert(!busy, message);
    busy = true;
    try {
      return await operation();
    } finally {
      busy = false;
    }
  };
}
