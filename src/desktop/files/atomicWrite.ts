import { randomUUID } from 'node:crypto';
import { open, rename, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';

/** A hidden, unused name beside `path`. Being on the same file system, it can be renamed to `path`. */
export const temporaryPath = (path: string): string =>
  join(dirname(path), `.${basename(path)}.${randomUUID()}.tmp`);

/** Replaces a file in one step: after a failure or a power cut it holds either its old or its new text. */
export async function writeAtomically(path: string, text: string): Promise<void> {
  const temporary = temporaryPath(path);
  const file = await open(temporary, 'wx');
  try {
    try {
      await file.writeFile(text);
      await file.sync();
    } finally {
      await file.close();
    }
    await rename(temporary, path);
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {});
    throw error;
  }
}
