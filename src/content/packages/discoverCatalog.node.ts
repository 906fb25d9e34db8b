import { existsSync, readdirSync } from 'node:fs';
import { basename, dirname, join, resolve } from 'node:path';
import {
  type CatalogEntry,
  isAvailable,
  PACKAGE_ROOTS,
  type PackageType,
  packageKey,
} from './catalogRecord.ts';
import { readPackageFolder, type ScanMemory, unavailable } from './packageFolder.node.ts';

export interface DiscoverOptions {
  /** Folder name → the type of the packages inside; the program's own roots when absent. */
  readonly roots?: Readonly<Record<string, PackageType>>;
  /** Folder name → the folder on disk to scan for it, in place of the one of that name in the content folder. */
  readonly paths?: Readonly<Record<string, string>>;
}

/** Every window asks for a new scan: files that lie unchanged are not read again. */
const memory: ScanMemory = new Map();

/**
 * Turns the package folders on disk into the content catalogue, without running any of their code. What is
 * wrong with one folder becomes an unavailable record; only a root that can't be listed rejects.
 */
export async function discoverCatalog(
  root: string,
  { roots = PACKAGE_ROOTS, paths = {} }: DiscoverOptions = {},
): Promise<CatalogEntry[]> {
  const catalog: CatalogEntry[] = [];
  for (const [directory, type] of Object.entries(roots)) {
    const path = resolve(paths[directory] ?? join(root, directory));
    for (const { name: folder, isLink } of packageFolders(path)) {
      const place = { path: join(path, folder), directory, folder, type };
      const entry = isLink
        ? unavailable(place, 'Package folder links are not supported')
        : await readPackageFolder(place, memory);
      if (entry) catalog.push(entry);
    }
  }
  return withoutDuplicates(catalog);
}

function packageFolders(path: string): { readonly name: string; readonly isLink: boolean }[] {
  if (!existsSync(path)) return [];
  const folders = readdirSync(path, { withFileTypes: true })
    .filter((entry) => entry.isDirectory() || entry.isSymbolicLink())
    .map((entry) => ({ name: entry.name, isLink: entry.isSymbolicLink() }))
    .sort((a, b) => (a.name < b.name ? -1 : 1));
  const names = new Set(folders.map(({ name }) => name));
  for (const known of memory.keys()) {
    if (dirname(known) === path && !names.has(basename(known))) memory.delete(known);
  }
  return folders;
}

/** Every copy of a package becomes unavailable: nobody can tell which of them was meant. */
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
