import { rm } from 'node:fs/promises';

/**
 * Removes a folder into which a closing browser may still write for some seconds. `rmSync` would fail: it doesn't remove
 * what is written while it runs, however often it retries.
 */
export const removeUsedFolder = (path: string): Promise<void> =>
  rm(path, { recursive: true, force: true, maxRetries: 10 });
