import { writeFileSync } from 'node:fs';
import { removeFile } from './removeFile.mjs';
import { renameFile } from './renameFile.mjs';

/** What a process that was killed may leave beside the file. The next write removes it. */
export const draftOf = (path) => `${path}.new`;

/**
 * Replaces a file in one step: after a failure or a power cut it holds either its old or its new text. Only for files
 * that one process writes at a time.
 */
export function writeAtomically(path, text) {
  const draft = draftOf(path);
  try {
    writeFileSync(draft, text, { flush: true });
    renameFile(draft, path);
  } catch (error) {
    removeFile(draft);
    throw error;
  }
}
