import {
  type CatalogEntry,
  type CatalogRecord,
  isAvailable,
  packageKey,
  type UnavailableRecord,
} from './catalogRecord.ts';
import { importLocated } from './parseErrors.ts';

/** Where a process loads packages from. URLs are relative to the content root. */
export interface PackageSource {
  /** The current content catalogue. */
  catalog(): Promise<unknown>;
  /** Imports an entry script. Absent in processes that must not run package code. */
  module?: (url: string) => Promise<PackageModule>;
  /** Reads a JSON file; undefined when there is no such file. */
  json?: (url: string) => Promise<unknown>;
  /** Reads a binary file; undefined when the request is refused. */
  bytes?: (url: string) => Promise<Uint8Array | undefined>;
  /** Whether there is such a file. Absent where each answer would take a request. */
  exists?: (url: string) => boolean;
}

export type PackageModule = { readonly default?: unknown; readonly [name: string]: unknown };

/** An HTTP package source for the shell's windows. `contentRoot` is the URL of the page's folder. */
export const servedPackages = (contentRoot: string): PackageSource => ({
  async catalog() {
    const response = await fetch(new URL('content-catalog.json', contentRoot), { cache: 'no-store' });
    if (!response.ok) {
      throw new Error(
        'Content catalog unavailable. Run the content build (npm run build) before publishing.',
      );
    }
    return response.json();
  },
  module: (url) => importLocated(new URL(url, contentRoot).href),
  async bytes(url) {
    const response = await fetch(new URL(url, contentRoot));
    return response.ok ? new Uint8Array(await response.arrayBuffer()) : undefined;
  },
  async json(url) {
    const response = await fetch(new URL(url, contentRoot), { cache: 'no-store' });
    if (response.status === 404) return undefined;
    if (!response.ok) throw new Error(`${url} could not be read (${response.status})`);
    return response.json();
  },
});

/** Leaves out all packages but base content and those of the keys, which a server has. */
export const limitedTo = (source: PackageSource, keys: readonly unknown[]): PackageSource => ({
  ...source,
  async catalog() {
    const catalog = await source.catalog();
    return Array.isArray(catalog)
      ? catalog.map((entry) => (isLeftOut(entry, keys) ? leftOut(entry) : entry))
      : catalog;
  },
});

const isLeftOut = (entry: CatalogEntry, keys: readonly unknown[]): entry is CatalogRecord =>
  isAvailable(entry) && !entry.core && !keys.includes(packageKey(entry));

function leftOut({ directory, folder }: CatalogRecord): UnavailableRecord {
  const reason = "left out, as the server that you joined doesn't have it. F5 brings it back";
  return { unavailable: true, directory, folder, reason, issue: `${directory}/${folder}: ${reason}` };
}

/**
 * Names each package before its entry script runs, so that a script that never returns can be identified. `announce`
 * resolves once its text is visible.
 */
export function announcingLoads(source: PackageSource, announce: (text: string) => unknown): PackageSource {
  const load = source.module;
  if (!load) return source;
  const module = async (url: string): Promise<PackageModule> => {
    await announce(`Loading ${decodeURIComponent(url.split('/', 2).join('/'))}...`);
    return load(url);
  };
  return { ...source, module };
}
