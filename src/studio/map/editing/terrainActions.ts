// The terrain settings that act on the whole map. Each is one undo step.
import type { SingleCommand } from '#content/documents/editorCommand.ts';
import type { Expansion } from '#content/documents/terrainGrid.ts';
import { clamp } from '#core/math.ts';
import type { ActionTable } from '#studio/shared/page/studioPage.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import { edit, reportMapSize } from './change.ts';

/** What one command can add at an edge. */
const MAX_ADDED_CELLS = 256;
/** More than the longest possible map needs. */
const MAX_STEPS = 512;

/** Absorbs the rounding error of a length that is a whole number of cells. */
const CELL_TOLERANCE = 1e-9;

/** The walkable land's extent in metres. */
export function footprint({ document }: MapWorkshop): { width: number; length: number } {
  const { minX, maxX, minZ, maxZ } = document.data.bounds;
  return { width: maxX - minX, length: maxZ - minZ };
}

/** The size fields: what was typed since the last edit, else the footprint. */
export function wantedSize(workshop: MapWorkshop): { width: number; length: number } {
  const { typedSize } = workshop.land;
  return typedSize?.document === workshop.document ? typedSize : footprint(workshop);
}

const cellsFor = ({ document }: MapWorkshop, metres: number): number =>
  Math.max(0, Math.ceil(metres / document.data.terrain.cell - CELL_TOLERANCE));

async function expand(workshop: MapWorkshop, ...steps: Expansion[]): Promise<void> {
  const { height } = workshop.tools.terrain.settings;
  const commands = steps.map((cells): SingleCommand => ({ action: 'terrain.expand', ...cells, height }));
  const [first] = commands;
  if (first) await edit(workshop, commands.length === 1 ? first : { action: 'batch', commands });
  reportMapSize(workshop);
}

async function growToSize(workshop: MapWorkshop): Promise<void> {
  const [wanted, current] = [wantedSize(workshop), footprint(workshop)];
  const extra = [wanted.width - current.width, wanted.length - current.length];
  if (!extra.every((metres) => Number.isFinite(metres) && metres >= -CELL_TOLERANCE)) {
    throw new Error(
      'Enter dimensions at least as large as the current land; shrinking could remove your work.',
    );
  }
  const [east, south] = extra.map((metres) => cellsFor(workshop, metres)) as [number, number];
  const length = Math.min(MAX_STEPS, Math.ceil(Math.max(east, south) / MAX_ADDED_CELLS));
  if (length === 0) return workshop.note('Increase Width or Length to add walkable land.');
  const addedIn = (step: number, cells: number): number =>
    clamp(cells - step * MAX_ADDED_CELLS, 0, MAX_ADDED_CELLS);
  const steps = Array.from({ length }, (_, n) => ({ east: addedIn(n, east), south: addedIn(n, south) }));
  await expand(workshop, ...steps);
}

function growAtEdge(workshop: MapWorkshop): Promise<void> {
  const { edge, distance } = workshop.land;
  const cells = cellsFor(workshop, distance);
  return expand(
    workshop,
    edge === 'all' ? { west: cells, east: cells, north: cells, south: cells } : { [edge]: cells },
  );
}

export const terrainActions = (workshop: MapWorkshop): ActionTable => ({
  'terrain-surface': {
    label: 'Apply surface to whole terrain',
    run: () =>
      edit(workshop, {
        action: 'terrain.style',
        surface: workshop.tools.terrain.settings.surface,
        textureScale: workshop.land.textureScale,
        clearPaint: true,
      }),
  },
  'terrain-size': { label: 'Increase map width / length', run: () => growToSize(workshop) },
  'terrain-expand': { label: 'Add walkable land', run: () => growAtEdge(workshop) },
  'water-clear': {
    label: 'Remove all local water',
    run: () => edit(workshop, { action: 'water', regions: [] }),
  },
});
