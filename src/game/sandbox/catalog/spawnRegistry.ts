import type { CleanUp } from '#core/disposal.ts';
import { captureGrowth, type Restorable } from '#core/restorable.ts';
import { BASE_SOURCE, DEFAULT_CATEGORY, type NewSpawnEntry, type SpawnEntry } from './spawnEntry.ts';
import { searchText } from './spawnFilters.ts';
import { stockEntries } from './stockEntries.ts';

/** The spawn catalogue: everything that a sandbox mode can spawn, in registration order. */
export class SpawnRegistry implements Restorable {
  #entries: Map<string, SpawnEntry> | undefined;

  /** Seeded with the stock content on first use. Only whoever registered an entry may delete it. */
  get entries(): Map<string, SpawnEntry> {
    this.#entries ??= new Map(stockEntries().map((entry) => [entry.id, withDefaults(entry)]));
    return this.#entries;
  }

  capture(): CleanUp {
    return captureGrowth(this.entries);
  }

  /** Stores a copy with the defaults applied; returns the given entry. */
  register<Entry extends NewSpawnEntry>(entry: Entry): Entry {
    if (!entry.id || !entry.label) throw new Error('Spawn entry needs id and label');
    if (this.entries.has(entry.id)) throw new Error(`Duplicate spawn id: ${entry.id}`);
    this.entries.set(entry.id, withDefaults(entry));
    return entry;
  }

  get(id: string): SpawnEntry | undefined {
    return this.entries.get(id);
  }

  /** The query matches the label, pack name and category, ignoring case. Empty arguments match everything. */
  list(category = '', query = ''): SpawnEntry[] {
    const wanted = query.toLowerCase();
    return [...this.entries.values()].filter(
      (entry) =>
        (!category || entry.category === category) && (!wanted || searchText(entry).includes(wanted)),
    );
  }
}

const withDefaults = (entry: NewSpawnEntry): SpawnEntry => ({
  ...entry,
  category: entry.category || DEFAULT_CATEGORY,
  source: entry.source ?? BASE_SOURCE.source,
  sourceLabel: entry.sourceLabel ?? BASE_SOURCE.sourceLabel,
  radius: entry.radius ?? 0.5,
  height: entry.height ?? 1,
});

/** The catalogue of this process, shared by all its worlds. */
export const spawnRegistry = new SpawnRegistry();
