import { unlinkSync } from 'node:fs';

/** Deletes a file if it exists. `rmSync` wouldn't below a folder with an umlaut: Node 24.12 and 24.13 on Windows. */
export function removeFile(path) {
  try {
    unlinkSync(path);
  } catch (error) {
    if (error.code !== 'ENOENT') throw error;
  }
}
