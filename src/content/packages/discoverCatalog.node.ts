import type { CatalogEntry, PackageType } from './catalogRecord.ts';

export interface DiscoverOptions {
  /** Folder name → the type of the packages inside; the program's own roots when absent. */
  readonly roots?: Readonly<Record<string, PackageType>>;
  /** Folder name → the folder on disk to scan for it, in place of the one of that name in the content folder. */
  readonly paths?: Readonly<Record<string, string>>;
}

/**
 * Turns the package folders on disk into the content catalogue, without running any of their code. What is
 * wrong with one folder becomes an unavailable record; only a root that can't be listed rejects.
 */
export async function discoverCatalog(
  _root: string,
  _options: DiscoverOptions = {},
): Promise<CatalogEntry[]> {
  throw new Error('discoverCatalog is being built');
}

/** The catalogue of one folder of game modes. */
export async function discoverModes(_directory: string): Promise<CatalogEntry[]> {
  throw new Error('discoverModes is being built');
}
