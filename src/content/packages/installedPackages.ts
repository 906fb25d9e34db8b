import type { CatalogRecord } from './catalogRecord.ts';

/** Where a process gets its packages from: over the content address in a window, from disk in Node. */
export interface PackageSource {
  /** The content catalogue as it is now. */
  catalog(): Promise<unknown>;
  /** Loads and runs an entry script. The address is relative to the content root. */
  module(address: string): Promise<PackageModule>;
  /** Reads a JSON file of a package. */
  json(address: string): Promise<unknown>;
}

export type PackageModule = { readonly default?: unknown; readonly [name: string]: unknown };

/** An addon's own definition with the presentation fields and the record of its package set over it. */
export interface InstalledAddon {
  readonly id: string;
  readonly version: string;
  readonly label: string;
  readonly summary: string;
  readonly about: string;
  readonly description: string;
  readonly author: string;
  readonly core: boolean;
  readonly packageManifest: CatalogRecord;
  readonly [field: string]: unknown;
}

/** The usable packages, each after those it requires. The list shrinks when a package fails; nothing is added. */
export const INSTALLED_PACKAGES: readonly CatalogRecord[] = [];
/** One sentence for every content problem, in the order found. */
export const PACKAGE_ISSUES: readonly string[] = [];
/** The loaded addons. Every world installs them. */
export const INSTALLED_ADDONS: readonly InstalledAddon[] = [];
