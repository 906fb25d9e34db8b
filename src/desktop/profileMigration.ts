// One-time migration of the legacy product's profile. The legacy folder is never modified.
import { existsSync } from 'node:fs';
import { cp, mkdir, mkdtemp, readdir, rename, rm, rmdir, writeFile } from 'node:fs/promises';
import { basename, dirname, isAbsolute, join, parse, relative, resolve, sep } from 'node:path';

/** Browser caches and locks: they hold no settings, and are locked while the legacy product runs. */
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
/** Marker file in a profile whose migration failed and is to be retried. */
const POSTPONED_MARKER = '.migration-postponed';

/** Returns true if the legacy profile was copied; false if there is none or the target is already in use. */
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
      // A concurrent launch won the race.
      if (['EEXIST', 'ENOTEMPTY', 'EPERM'].includes(codeOf(error)) && existsSync(target)) return false;
      throw error;
    }
    return true;
  });
}

/** Marks a failed migration, so that the next launch retries even though the profile is no longer empty. */
export async function postponeMigration(to: string): Promise<void> {
  await mkdir(to, { recursive: true });
  await writeFile(join(to, POSTPONED_MARKER), '');
}

export const isMigrationPostponed = (to: string): boolean => existsSync(join(to, POSTPONED_MARKER));

/**
 * Retries a failed migration; the caller must hold the profile lock. Data saved in the meantime is moved to a backup
 * folder inside the profile.
 */
export async function retryMigration(from: string, to: string): Promise<void> {
  if (existsSync(from)) {
    await withStaging(resolve(from), resolve(to), async (staging) => {
      const aside = await mkdtemp(join(to, BACKUP_PREFIX));
      for (const name of await readdir(to)) if (!stays(name)) await rename(join(to, name), join(aside, name));
      for (const name of await readdir(staging)) {
        if (!stays(name)) await rename(join(staging, name), join(to, name));
      }
    });
  }
  await rm(join(to, POSTPONED_MARKER));
}

const BACKUP_PREFIX = 'before-migration-';
/** Entries that a retry leaves in place. Locks belong to the process that uses the profile now. */
const stays = (name: string): boolean =>
  name === POSTPONED_MARKER || name.startsWith(BACKUP_PREFIX) || name.endsWith('.lock');

/** Copies the source to a staging folder next to the target, calls `move`, and cleans up afterwards. */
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
  const relativePath = relative(folder, path);
  return relativePath.split(sep, 1)[0] !== '..' && !isAbsolute(relativePath);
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
