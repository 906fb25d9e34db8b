import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { CatalogEntry } from './catalogRecord.ts';
import { type DiscoverOptions, discoverCatalog, discoverModes } from './discoverCatalog.node.ts';

/** Writes `content-catalog.json` into the content folder and returns what it lists. */
export async function writeCatalog(root: string, options?: DiscoverOptions): Promise<CatalogEntry[]> {
  const catalog = await discoverCatalog(root, options);
  writeWhenChanged(join(root, 'content-catalog.json'), catalog);
  return catalog;
}

/** Writes `catalog.json` into the content folder's game modes, when it has any. */
export async function writeModeCatalog(root: string): Promise<void> {
  const modes = join(root, 'gamemodes');
  if (existsSync(modes)) writeWhenChanged(join(modes, 'catalog.json'), await discoverModes(modes));
}

/**
 * An unchanged file keeps its mtime, so that it triggers no rebuild. Who may not write here can play nevertheless: the
 * program's windows don't read the file, but scan the packages themselves.
 */
function writeWhenChanged(path: string, catalog: readonly CatalogEntry[]): void {
  const text = `${JSON.stringify(catalog, null, 2)}\n`;
  if (existsSync(path) && readFileSync(path, 'utf8') === text) return;
  try {
    writeFileSync(path, text);
  } catch (error) {
    if (!['EACCES', 'EPERM', 'EROFS'].includes((error as NodeJS.ErrnoException).code ?? '')) throw error;
  }
}
