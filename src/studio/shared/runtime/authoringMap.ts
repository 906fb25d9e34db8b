// How the map of an authoring world differs from the one that is played.
import { indexCellSize } from '#simulation/map/document/documentKit.ts';
import type { DocumentMapDefinition } from '#simulation/map/document/documentMapDefinition.ts';
import { INDEX_CELL_METRES } from '#simulation/map/kit.ts';

/** Each live object costs a draw call. The blocks before the last so many are batched, and editing one rebuilds. */
const MAX_LIVE_OBJECTS = 5000;
/** Nothing navigates while authoring, so a coarse grid is enough. */
const NAV_CELLS_PER_SIDE = 64;

/** The definition without its blocks, props and doors. They are patched in one by one, so that each can be edited. */
export function authoringDefinition(definition: DocumentMapDefinition): DocumentMapDefinition {
  const { mapDocument, navCell = 1 } = definition;
  const { objects, bounds } = mapDocument.data;
  // A map so large that its spatial indexes are coarser takes no patches.
  const patchable = indexCellSize(bounds) === INDEX_CELL_METRES ? objects : [];
  const live = new Set([
    ...patchable.filter(({ type }) => type === 'block').slice(-MAX_LIVE_OBJECTS),
    ...patchable.filter(({ type }) => type === 'prop' || type === 'door'),
  ]);
  const side = Math.max(bounds.maxX - bounds.minX, bounds.maxZ - bounds.minZ);
  return {
    ...definition,
    navCell: Math.max(navCell, side / NAV_CELLS_PER_SIDE),
    mapDocument: {
      ...mapDocument,
      data: { ...mapDocument.data, objects: objects.filter((object) => !live.has(object)) },
    },
  };
}
