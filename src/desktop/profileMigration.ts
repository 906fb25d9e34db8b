// Brings the settings of the former product into the current profile folder, once. The former folder is only read.
import { existsSync } from 'node:fs';
import { cp, mkdir, mkdtemp, readdir, rename, rm, rmdir, writeFile } from 'node:fs/promises';
import { basename, dirname, isAbsolute, join, parse, relative, resolve, sep } from 'node:path';

/** Caches and locks of the browser: no settings, and locked while the former program runs. */
export const SKIP: ReadonlySet<string> = new Set([
  'lockfile',
  'SingletonLock',
  'SingletonCookie',
  'SingletonSocket',
  'Cache',
  'Code Cache',
  'GPUCache',
  'DawnCache',
  'DawnGraphiteCache',
  'DawnWebGPUCache',
  'GrShaderCache',
  'ShaderCache',
  'Crashpad',
  'blob_storage',
]);

const MARKER = '.migrated-from-quorvane';
/** Stands in a profile that is in use although the former one could not be copied yet. */
const POSTPONED = '.migration-postponed';

/** True when the former profile was copied, false when there was nothing to copy or the new one is in use. */
export async function migrateProfile(from: string, to: string): Promise<boolean> {
  const [source, target] = [resolve(from), resolve(to)];
  if (target === parse(target).root || isInside(source, target) || isInside(target, source)) {
    throw new Error('Profile migration requires separate sibling locations');
  }
  if (!existsSync(source) || (await entriesOf(target)).length > 0) return false;

  return withStaging(source, target, async (staging) => {
    try {
      await rmdir(target);
    } catch (error) {
      const code = codeOf(error);
      if (code === 'ENOTEMPTY' || code === 'EEXIST') return false;
      if (code !== 'ENOENT') throw error;
    }
    try {
      await rename(staging, target);
    } catch (error) {
      // Another start was quicker.
      if (['EEXIST', 'ENOTEMPTY', 'EPERM'].includes(codeOf(error)) && existsSync(target)) return false;
      throw error;
    }
    return true;
  });
}

/** Remembers a copy that failed, so that the next start tries again although the new profile is in use by then. */
export async function postponeMigration(to: string): Promise<void> {
  await mkdir(to, { recursive: true });
  await writeFile(join(to, POSTPONED), '');
}

export const isMigrationPostponed = (to: string): boolean => existsSync(join(to, POSTPONED));

/**
 * Repeats a copy that failed, inside a profile that only this process uses. What was saved there meanwhile is kept
 * in a folder beside the copied settings.
 */
export async function retryMigration(from: string, to: string): Promise<void> {
  if (existsSync(from)) {
    await withStaging(resolve(from), resolve(to), async (staging) => {
      const aside = await mkdtemp(join(to, KEPT));
      for (const name of await readdir(to)) if (!stays(name)) await rename(join(to, name), join(aside, name));
      for (const name of await readdir(staging)) {
        if (!stays(name)) await rename(join(staging, name), join(to, name));
      }
    });
  }
  await rm(join(to, POSTPONED));
}

const KEPT = 'before-migration-';
/** Locks belong to whoever uses the profile now. */
const stays = (name: string): boolean =>
  name === POSTPONED || name.startsWith(KEPT) || name.endsWith('.lock');

/** Copies the source into a new folder beside the target and removes whatever is left of it in the end. */
async function withStaging<T>(
  source: string,
  target: string,
  move: (staging: string) => Promise<T>,
): Promise<T> {
  await mkdir(dirname(target), { recursive: true });
  const staging = await mkdtemp(`${target}.migrating-`);
  try {
    await cp(source, staging, {
      recursive: true,
      filter: (path) => path === source || !SKIP.has(basename(path)),
    });
    await writeFile(join(staging, MARKER), source);
    return await move(staging);
  } finally {
    await rm(staging, { recursive: true, force: true });
  }
}

function isInside(path: string, folder: string): boolean {
  const way = relative(folder, path);
  return way.split(sep, 1)[0] !== '..' && !isAbsolute(way);
}

async function entriesOf(folder: string): Promise<string[]> {
  try {
    return await readdir(folder);
  } catch (error) {
    if (codeOf(error) === 'ENOENT') return [];
    throw error;
  }
}

const codeOf = (error: unknown): string => (error as NodeJS.ErrnoException).code ?? '';
