/*
 * Describes what the library is narrowed to and turns the flat entry list into headed groups, one
 * per pack. Filters and category lists are replaced, not changed in place.
 */
import { BASE_SOURCE, type BrowserEntry } from '#game/sandbox/catalog/spawnEntry.ts';
import { filterSpawnEntries, packOf, spawnPacks } from '#game/sandbox/catalog/spawnFilters.ts';

/** An empty member matches every entry. */
export interface LibraryFilter {
  readonly pack: string;
  readonly categories: readonly string[];
  readonly query: string;
}

export const NO_FILTER: LibraryFilter = { pack: '', categories: [], query: '' };

/**
 * Returns a new list: toggling 'Doors' in ['Doors', 'Markers'] gives ['Markers'], and toggling it
 * again appends it at the end.
 */
export const toggled = (categories: readonly string[], category: string): string[] =>
  categories.includes(category)
    ? categories.filter((other) => other !== category)
    : [...categories, category];

/** The matching entries by pack. */
export function libraryGroups(entries: readonly BrowserEntry[], filter: LibraryFilter) {
  // Packs are taken from the matching entries, so a pack without a match gets no heading.
  const matching = filterSpawnEntries(entries, filter);
  return spawnPacks(matching).map(([id, name]) => ({
    id,
    heading: id === BASE_SOURCE.source ? BASE_SOURCE.sourceLabel : `Addon · ${name}`,
    entries: matching.filter((entry) => packOf(entry) === id),
  }));
}
