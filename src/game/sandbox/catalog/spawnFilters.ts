// Filtering and grouping for the content browsers: the spawn menu and the Studio's asset library.
import { BASE_SOURCE, type BrowserEntry, DEFAULT_CATEGORY } from './spawnEntry.ts';

type Filterable = Pick<BrowserEntry, 'label' | 'category' | 'source' | 'sourceLabel'>;

/** An empty member matches every entry. */
export interface SpawnFilter {
  /** A source id. */
  readonly pack?: string;
  readonly categories?: Iterable<string>;
  readonly query?: string;
}

export const packOf = ({ source }: Filterable): string => source || BASE_SOURCE.source;

export const categoryOf = ({ category }: Filterable): string => category || DEFAULT_CATEGORY;

/** The lowercase text that a query is matched against. */
export const searchText = (entry: Filterable): string =>
  `${entry.label} ${entry.sourceLabel ?? ''} ${categoryOf(entry)}`.toLowerCase();

export function filterSpawnEntries<Entry extends Filterable>(
  entries: readonly Entry[],
  { pack = '', categories = [], query = '' }: SpawnFilter = {},
): Entry[] {
  const wantedCategories = new Set(categories);
  const wantedText = query.trim().toLowerCase();
  return entries.filter(
    (entry) =>
      (!pack || packOf(entry) === pack) &&
      (wantedCategories.size === 0 || wantedCategories.has(categoryOf(entry))) &&
      (!wantedText || searchText(entry).includes(wantedText)),
  );
}

/** The distinct packs: base content first, then by source id. A pack's last entry decides its name. */
export function spawnPacks(entries: readonly Filterable[]): [source: string, label: string][] {
  const packs = new Map<string, string>();
  for (const entry of entries) {
    packs.set(packOf(entry), entry.sourceLabel || entry.source || BASE_SOURCE.sourceLabel);
  }
  const isBase = (source: string): number => Number(source === BASE_SOURCE.source);
  return [...packs].sort(([a], [b]) => isBase(b) - isBase(a) || a.localeCompare(b));
}
