/*
 * Shows the placeable assets as tiles, with the filters above, the placement settings below and
 * the object list at the end. Entries are built from the world, grouped by the workshop's filter
 * and handed to the grid; a chosen tile goes to the spawn tool's placement. The panel keeps only
 * cached lists, so it can be unmounted at the side and mounted in the tool menu without losing the
 * filter or the choice.
 */
import { useMemo } from 'preact/hooks';
import { ContentGrid } from '#client/screens/contentGrid/contentGrid.tsx';
import { bind } from '#studio/shared/forms/bind.ts';
import { NumberField } from '#studio/shared/forms/fields.tsx';
import { Note } from '#studio/shared/forms/panels.tsx';
import type { PanelProps } from '../mapWorkshop.ts';
import { turnKeys } from '../tools/hints.ts';
import { libraryEntries } from './libraryEntries.ts';
import { libraryGroups } from './libraryFilter.ts';
import { LibraryFilters } from './libraryFilters.tsx';
import { ObjectList } from './objectList.tsx';

/**
 * Kept outside the component so that the grid receives the same object on each render.
 */
const TILES = { minTileWidth: 84, tileHeight: 112, headingHeight: 28, gap: 6 };

/** The asset library above the object list, as the left side panel or in the tool menu. */
export function LibraryPanel({ workshop }: PanelProps) {
  const { world, libraryFilter } = workshop;
  // Rebuilt only when the workshop holds another world object. Before there is a world, the list
  // has primitives and assets but no door templates.
  const entries = useMemo(() => libraryEntries(world), [world]);
  // Compares the filter by identity, which works because the filter controls replace it as a
  // whole.
  const groups = useMemo(() => libraryGroups(entries, libraryFilter), [entries, libraryFilter]);
  // Taken from the spawn tool by name, not from the current tool, so the tiles and fields act on
  // the same placement whichever tool is active.
  const { placement } = workshop.tools.spawn;
  // Supplies the props that tie a number field to one member of the placement, here its yaw and
  // scale.
  const field = bind(workshop, placement);
  return (
    <aside id="library" class="side-panel left library" aria-label="Asset library">
      <header>
        <h2>Asset library</h2>
        <Note>Map building essentials</Note>
      </header>
      <LibraryFilters workshop={workshop} entries={entries} />
      <div id="pack-assets" class="tiles">
        <ContentGrid
          label="Assets"
          groups={groups}
          metrics={TILES}
          empty="No matching assets. Clear filters to see all content."
          selected={placement.asset}
          onChoose={({ id }) => placement.chooseAsset(id)}
          tooltip={({ id }) => id}
          filterKey={JSON.stringify(libraryFilter)}
        >
          {({ label }) => label}
        </ContentGrid>
      </div>
      <div class="stack placement">
        <Note>
          {turnKeys()} rotate the placement preview 15°. In Manipulate, they rotate the selected objects.
        </Note>
        <NumberField id="spawn-yaw" label="Spawn rotation (degrees)" step={15} {...field('yaw')} />
        <NumberField
          id="spawn-scale"
          label="Spawn scale"
          min={0.01}
          max={100}
          step={0.1}
          {...field('scale')}
        />
      </div>
      <ObjectList workshop={workshop} />
    </aside>
  );
}
