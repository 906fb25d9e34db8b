import type { CatalogRecord } from './catalogRecord.ts';

export interface Resolution {
  /** The packages that can be installed, each after those it requires. */
  readonly packages: CatalogRecord[];
  /** One sentence for everything that was left out. */
  readonly issues: string[];
}

/** Decides which catalogued packages can be installed, and in which order. Never throws for a bad catalogue. */
export function resolvePackages(_catalog: unknown): Resolution {
  throw new Error('resolvePackages is being built');
}
