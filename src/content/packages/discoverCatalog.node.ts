import { existsSync, readdirSync } from 'node:fs';
import { basename, dirname, join, resolve } from 'node:path';
import {
  type CatalogEntry,
  isAvailable,
  PACKAGE_ROOTS,
  type PackageType,
  packageKey,
} from './catalogRecord.ts';
import { typeOf } from './packageFiles.node.ts';
import { readPackageFolder, type ScanCache, unavailable } from './packageFolder.node.ts';
import { strayFiles, strayFolders } from './strayPackages.node.ts';

export interface DiscoverOptions {
  /** Root folder name → package type; defaults to `PACKAGE_ROOTS`. */
  readonly roots?: Readonly<Record<string, PackageType>>;
  /** Root folder name → a path to scan instead of that folder in the content root. */
  readonly paths?: Readonly<Record<string, string>>;
}

/** Every window triggers a scan; the cache avoids rereading unchanged files. */
const cache: ScanCache = new Map();

/**
 * Builds the content catalogue from the package folders on disk, without running their code. A broken folder becomes an
 * unavailable record; the promise rejects only if a root can't be listed.
 */
export async function discoverCatalog(
  root: string,
  { roots = PACKAGE_ROOTS, paths = {} }: DiscoverOptions = {},
): Promise<CatalogEntry[]> {
  const catalog: CatalogEntry[] = [];
  for (const [directory, type] of Object.entries(roots)) {
    const path = resolve(paths[directory] ?? join(root, directory));
    for (const { name: folder, isLink } of packageFolders(path)) {
      const location = { path: join(path, folder), directory, folder, type };
      const entry = isLink
        ? unavailable(location, 'Package folder links are not supported')
        : await readPackageFolder(location, cache);
      if (entry) catalog.push(entry);
    }
    catalog.push(...strayFiles(path, directory));
  }
  if (paths.addons !== undefined) catalog.push(...strayFolders(dirname(paths.addons)));
  return withoutDuplicates(catalog);
}

function packageFolders(path: string): { readonly name: string; readonly isLink: boolean }[] {
  if (!existsSync(path)) return [];
  const folders = readdirSync(path, { withFileTypes: true })
    .map((entry) => ({ name: entry.name, type: typeOf(entry, path) }))
    .filter(({ type }) => type.isDirectory() || type.isSymbolicLink())
    .map(({ name, type }) => ({ name, isLink: type.isSymbolicLink() }))
    .sort((a, b) => (a.name < b.name ? -1 : 1));
  const names = new Set(folders.map(({ name }) => name));
  for (const known of cache.keys()) {
    if (dirname(known) === path && !names.has(basename(known))) cache.delete(known);
  }
  return folders;
}

/** Marks all copies of a duplicated package unavailable, since the choice is ambiguous. */
function withoutDuplicates(catalog: readonly CatalogEntry[]): CatalogEntry[] {
  const copies = new Map<string, number>();
  for (const entry of catalog) {
    if (isAvailable(entry)) copies.set(packageKey(entry), (copies.get(packageKey(entry)) ?? 0) + 1);
  }
  return catalog.map((entry) => {
    if (!isAvailable(entry)) return entry;
    const key = packageKey(entry);
    return copies.get(key) === 1
      ? entry
      : { ...entry, ...unavailable(entry, `Duplicate package: ${key}`, key) };
  });
}

/** The catalogue of one folder of game modes. */
export const discoverModes = (directory: string): Promise<CatalogEntry[]> =>
  discoverCatalog(dirname(directory), { roots: { [basename(directory)]: 'mode' } });
