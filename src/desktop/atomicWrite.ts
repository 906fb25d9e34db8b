import { randomUUID } from 'node:crypto';
import { access, constants, open, readdir, readlink, realpath, rename, rm, stat } from 'node:fs/promises';
import { basename, dirname, join, resolve } from 'node:path';
import { assert } from '#core/checks.ts';
import { retryWhileInUse } from './retryWhileInUse.ts';

/** Nothing takes this long to write. */
const LEFTOVER_AGE_MS = 10 * 60_000;
const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/;
const SUFFIX = '.tmp';
/** In bytes, as most file systems limit it. */
const MAX_NAME_LENGTH = 255;
const MAX_PREFIX_LENGTH = MAX_NAME_LENGTH - randomUUID().length - SUFFIX.length;

/** What the temporary names of `path` begin with: its own name, cut where the whole would be too long. */
function temporaryPrefix(path: string): string {
  const characters = [...basename(path)];
  const prefix = () => `.${characters.join('')}.`;
  while (Buffer.byteLength(prefix()) > MAX_PREFIX_LENGTH) characters.pop();
  return prefix();
}

/** A hidden, unused name beside `path`. Being on the same file system, it can be renamed to `path`. */
export const temporaryPath = (path: string): string =>
  join(dirname(path), temporaryPrefix(path) + randomUUID() + SUFFIX);

/**
 * Replaces a file in one step: after a failure or a power cut it holds either its old or its new text. A symbolic link
 * is followed, and the file keeps its mode. A write-protected file is refused. `newMode` is the mode of a new file.
 */
export async function writeAtomically(path: string, text: string, newMode?: number): Promise<void> {
  const target = await followLinks(path);
  const mode = await stat(target).then(
    (stats) => stats.mode,
    () => undefined,
  );
  if (mode !== undefined) {
    // `rename` needs no permission for the file that it replaces, and `access` grants the administrator everything.
    assert(mode & 0o222, `${basename(target)} is write-protected. Save under another name.`);
    await access(target, constants.W_OK);
  }
  const temporary = temporaryPath(target);
  const file = await open(temporary, 'wx', newMode);
  try {
    try {
      await file.writeFile(text);
      // Some network file systems refuse any mode.
      if (mode !== undefined) await file.chmod(mode).catch(() => {});
      await file.sync();
    } finally {
      await file.close();
    }
    await retryWhileInUse(() => rename(temporary, target));
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {});
    throw error;
  }
  await removeLeftovers(target);
}

/** Removes what interrupted writes left under the temporary names of `path`. */
export async function removeLeftovers(path: string): Promise<void> {
  const [folder, prefix] = [dirname(path), temporaryPrefix(path)];
  for (const name of await readdir(folder).catch(() => [])) {
    if (!name.startsWith(prefix) || !name.endsWith(SUFFIX)) continue;
    if (!UUID.test(name.slice(prefix.length, -SUFFIX.length))) continue;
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
