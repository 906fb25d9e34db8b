import { renameSync, rmSync, writeFileSync } from 'node:fs';

/** Replaces a file in one step: after a failure or a power cut it holds either its old or its new text. */
export function writeAtomically(path, text) {
  // Two programs that start at once may write the same file.
  const draft = `${path}.${process.pid}.new`;
  try {
    writeFileSync(draft, text, { flush: true });
    renameSync(draft, path);
  } catch (error) {
    rmSync(draft, { force: true });
    throw error;
  }
}
