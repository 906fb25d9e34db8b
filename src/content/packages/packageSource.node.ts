import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { type DiscoverOptions, discoverCatalog } from './discoverCatalog.node.ts';
import type { PackageSource } from './packageSource.ts';
import { importLocated } from './parseErrors.node.ts';

/** A disk package source for headless processes that run packages, such as a server. */
export function packagesOnDisk(root: string, options: DiscoverOptions = {}): PackageSource {
  const pathOf = (url: string): string => {
    const [directory = '', ...parts] = url.split('/').map(decodeURIComponent);
    return join(options.paths?.[directory] ?? join(root, directory), ...parts);
  };
  return {
    ...catalogOnDisk(root, options),
    module: (url) => importLocated(pathToFileURL(pathOf(url)).href),
    bytes: (url) => readFile(pathOf(url)),
    exists: (url) => {
      try {
        return existsSync(
          url.startsWith('file:') ? fileURLToPath(url) : pathOf(url.replace(/^(\.?\/)+/, '')),
        );
      } catch {
        // Not a valid address.
        return false;
      }
    },
    json: async (url) => {
      const path = pathOf(url);
      return existsSync(path) ? JSON.parse(await readFile(path, 'utf8')) : undefined;
    },
  };
}

/** A catalogue-only source, for privileged processes that must not run package code. */
export const catalogOnDisk = (root: string, options: DiscoverOptions = {}): PackageSource => ({
  catalog: () => discoverCatalog(root, options),
});
