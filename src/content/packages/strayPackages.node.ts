// Finds packages that new users have put where the game doesn't look for them.
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { basename, join } from 'node:path';
import { fieldsOf } from '#core/plainData.ts';
import { PACKAGE_ROOTS, type UnavailableRecord } from './catalogRecord.ts';
import { isSavedMap, unavailable } from './packageFolder.node.ts';

const ARCHIVE = /\.(?:zip|rar|7z)$/i;

/** Without hidden ones: macOS writes "._car.zip" beside "car.zip". */
const namesIn = (path: string): string[] =>
  existsSync(path) ? readdirSync(path).filter((name) => !name.startsWith('.')) : [];

const isFile = (path: string): boolean => statSync(path, { throwIfNoEntry: false })?.isFile() ?? false;

/** "Cool_Cars-1.0" may hold the folder "cool-cars". */
const lettersOf = (name: string): string => name.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '');

/** Reports the archives in a folder of packages that nobody has unpacked, and a package's loose files. */
export function strayFiles(path: string, directory: string): UnavailableRecord[] {
  const names = namesIn(path);
  // Many keep the archive beside the folder that came out of it.
  const isUnpacked = (stem: string, archive: string) =>
    names
      .filter((name) => name !== archive)
      .map(lettersOf)
      .some((name) => name.startsWith(lettersOf(stem)) || lettersOf(stem).startsWith(name));
  return names.flatMap((name) => {
    const stray = (reason: string) => [unavailable({ directory, folder: name }, reason)];
    if (name === 'manifest.json') return stray('Move the files of this package into a folder of their own');
    if (isSavedMap(name)) return stray('Move this map into a folder of its own in "maps"');
    const stem = name.replace(ARCHIVE, '');
    const isPacked = stem !== name && !isUnpacked(stem, name) && isFile(join(path, name));
    return isPacked ? stray('Unpack this archive') : [];
  });
}

/** Reports the packages that lie beside the folders for them. */
export function strayFolders(installed: string): UnavailableRecord[] {
  const directory = basename(installed);
  const folders = namesIn(installed).flatMap((folder) => {
    const manifest = join(installed, folder, 'manifest.json');
    if (Object.hasOwn(PACKAGE_ROOTS, folder) || !existsSync(manifest)) return [];
    const root = Object.entries(PACKAGE_ROOTS).find(([, type]) => type === typeIn(manifest))?.[0] ?? 'addons';
    return [unavailable({ directory, folder }, `Move this folder to "${root}"`)];
  });
  return [...strayFiles(installed, directory), ...folders];
}

function typeIn(manifest: string): unknown {
  try {
    return fieldsOf(JSON.parse(readFileSync(manifest, 'utf8'))).type;
  } catch {
    return undefined;
  }
}
