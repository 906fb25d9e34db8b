import { randomUUID } from 'node:crypto';
import { open, readdir, readlink, realpath, rename, rm, stat } from 'node:fs/promises';
import { basename, dirname, join, resolve } from 'node:path';

/** Nothing takes this long to write. */
const LEFTOVER_AGE_MS = 10 * 60_000;
const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/;

/** A hidden, unused name beside `path`. Being on the same file system, it can be renamed to `path`. */
export const temporaryPath = (path: string): string =>
  join(dirname(path), `.${basename(path)}.${randomUUID()}.tmp`);

/**
 * Replaces a file in one step: after a failure or a power cut it holds either its old or its new text. A symbolic link
 * is followed, and the file keeps its mode.
 */
export async function writeAtomically(path: string, text: string): Promise<void> {
  const target = await followLinks(path);
  const mode = await stat(target).then(
    (stats) => stats.mode,
    () => undefined,
  );
  const temporary = temporaryPath(target);
  const file = await open(temporary, 'wx');
  try {
    try {
      await file.writeFile(text);
      // Some network file systems refuse any mode.
      if (mode !== undefined) await file.chmod(mode).catch(() => {});
      await file.sync();
    } finally {
      await file.close();
    }
    await rename(temporary, target);
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {});
    throw error;
  }
  await removeLeftovers(target);
}

/** Removes what interrupted writes left under the temporary names of `path`. */
export async function removeLeftovers(path: string): Promise<void> {
  const [folder, prefix, suffix] = [dirname(path), `.${basename(path)}.`, '.tmp'];
  for (const name of await readdir(folder).catch(() => [])) {
    if (!name.startsWith(prefix) || !name.endsWith(suffix)) continue;
    if (!UUID.test(name.slice(prefix.length, -suffix.length))) continue;
    try {
      const leftover = join(folder, name);
      // Another window may be writing right now.
      if (Date.now() - (await stat(leftover)).mtimeMs > LEFTOVER_AGE_MS)
        await rm(leftover, { recursive: true });
    } catch {
      // The next write tries again.
    }
  }
}

/** The file that a path leads to, which need not exist. */
async function followLinks(path: string): Promise<string> {
  try {
    return await realpath(path);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
    const link = await readlink(path).catch(() => undefined);
    return link === undefined ? path : followLinks(resolve(dirname(path), link));
  }
}
