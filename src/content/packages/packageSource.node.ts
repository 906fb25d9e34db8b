import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { type DiscoverOptions, discoverCatalog } from './discoverCatalog.node.ts';
import type { PackageSource } from './packageSource.ts';

/** The packages on disk, for a process without a window that runs them, such as a server. */
export function packagesOnDisk(root: string, options: DiscoverOptions = {}): PackageSource {
  const pathOf = (address: string): string => {
    const [directory = '', ...parts] = address.split('/').map(decodeURIComponent);
    return join(options.paths?.[directory] ?? join(root, directory), ...parts);
  };
  return {
    ...catalogOnDisk(root, options),
    module: (address) => import(/* @vite-ignore */ pathToFileURL(pathOf(address)).href),
    json: async (address) => {
      const path = pathOf(address);
      return existsSync(path) ? JSON.parse(await readFile(path, 'utf8')) : undefined;
    },
  };
}

/** The catalogue alone, for a process with rights that package code must not get. */
export const catalogOnDisk = (root: string, options: DiscoverOptions = {}): PackageSource => ({
  catalog: () => discoverCatalog(root, options),
});
