/*
 * Draws the pack, category and text controls that narrow the asset library. They hold no state:
 * each shows a part of `workshop.libraryFilter` and, when used, stores a new filter there and
 * redraws the workshop. The choices come from the full entry list, so narrowing by one control
 * does not remove options from another.
 */
import { Field } from '#client/ui/field.tsx';
import type { BrowserEntry } from '#game/sandbox/catalog/spawnEntry.ts';
import { categoryOf, spawnPacks } from '#game/sandbox/catalog/spawnFilters.ts';
import { SelectField } from '#studio/shared/forms/fields.tsx';
import type { PanelProps } from '../mapWorkshop.ts';
import { type LibraryFilter, NO_FILTER, toggled } from './libraryFilter.ts';

export function LibraryFilters({
  workshop,
  entries,
}: PanelProps & { readonly entries: readonly BrowserEntry[] }) {
  const { pack, categories, query } = workshop.libraryFilter;
  // Lays the changes over the current filter, so choosing a pack keeps the categories and the
  // search text. It must build a new object: the library panel caches its groups by the identity
  // of the filter, and a change in place would leave the old tiles on show.
  function filter(changes: Partial<LibraryFilter>): void {
    workshop.libraryFilter = { ...workshop.libraryFilter, ...changes };
    workshop.redraw();
  }
  const packs = spawnPacks(entries).map(([value, label]) => ({ value, label }));
  // The Set drops repeated categories and keeps the order of first appearance. An empty list means
  // all categories, so switching off the last chosen one presses "All categories" again.
  return (
    <div class="library-filters">
      <div id="asset-filter-bar" class="asset-filter-bar">
        <SelectField
          id="asset-pack"
          label="Pack"
          options={[{ value: '', label: 'All packs' }, ...packs]}
          value={pack}
          onChange={(chosen) => filter({ pack: chosen })}
        />
        <nav id="asset-filters" aria-label="Categories (multiple allowed)">
          <button
            type="button"
            aria-pressed={categories.length === 0}
            onClick={() => filter({ categories: [] })}
          >
            All categories
          </button>
          {[...new Set(entries.map(categoryOf))].map((category) => (
            <button
              key={category}
              type="button"
              aria-pressed={categories.includes(category)}
              onClick={() => filter({ categories: toggled(categories, category) })}
            >
              {category}
            </button>
          ))}
        </nav>
        <button type="button" onClick={() => filter(NO_FILTER)}>
          Clear filters
        </button>
      </div>
      <Field label="Search assets">
        <input
          id="asset-search"
          type="text"
          enterkeyhint="search"
          placeholder="Chair, wall, tree…"
          spellcheck={false}
          autocomplete="off"
          value={query}
          onInput={(event) => filter({ query: event.currentTarget.value })}
        />
      </Field>
    </div>
  );
}
