import { rmSync, unlinkSync } from 'node:fs';
import { retryWhileInUse } from './retryWhileInUse.mjs';

/** Deletes a file if it exists. Waits on Windows, where a virus scanner may hold new files for a moment. */
export const removeFile = (path) => retryWhileInUse(() => removeFileAtOnce(path));

/** Deletes a folder and its content if it exists. Waits like `removeFile`. */
export const removeFolder = (path) => retryWhileInUse(() => rmSync(path, { recursive: true, force: true }));

/**
 * Deletes a file if it exists, and fails if another program holds it. `rmSync` wouldn't delete below a folder with an
 * umlaut: Node 24.12 and 24.13 on Windows.
 */
export function removeFileAtOnce(path) {
  try {
    unlinkSync(path);
  } catch (error) {
    if (error.code !== 'ENOENT') throw error;
  }
}
