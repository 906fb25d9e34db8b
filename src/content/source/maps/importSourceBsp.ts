// Converts a compiled Source map (BSP versions 19 and 20) to a map document with untextured static meshes.
import type { MapData } from '#content/documents/mapDocument.ts';
import { envelope } from '#content/documents/newDocument.ts';
import { assert } from '#core/checks.ts';
import { entityData } from './bspEntities.ts';
import { readFaces } from './bspFaces.ts';
import { readBspFile } from './bspFile.ts';
import { readModels } from './bspModels.ts';
import { type BspImportReport, IMPORT_WARNINGS, type ImportedMap } from './importReport.ts';
import { type Box, boundingBox, meshObject } from './meshObjects.ts';
import { doorMarkers, spawnObjects, unsupportedEntities } from './pointEntities.ts';

const TERRAIN_CELL_METRES = 4;
/**
 * Points, not cells: 512 × 512.
 */
const MAX_TERRAIN_POINTS = 262_144;
const TARGET_NAVIGATION_CELLS = 200_000;

/** `report` is the record stored in the document, not a copy. Throws one sentence for a file that it refuses. */
export function importSourceBsp(
  input: Uint8Array | ArrayBuffer,
  { id = 'imported-source-map', label = 'Imported Source map' }: { id?: string; label?: string } = {},
): { document: ImportedMap; report: BspImportReport } {
  // The order matters: the models need the entities, which place them or mark them as invisible,
  // and the faces are read only for the models that remain.
  const bsp = readBspFile(input);
  const entities = entityData(bsp.entityText);
  const { models, skippedFaces } = readModels(bsp, entities);
  const faces = readFaces(bsp, models);
  const { groups, skippedDisplacements } = faces;
  const spawns = spawnObjects(entities);
  // The document's start position is taken from the first spawn, so there must be one.
  assert(spawns[0], 'BSP has no supported player spawn; cannot choose a safe starting location');
  const { bounds, navCell, terrain } = groundBelow(boundingBox(groups));
  // Meshes come first and spawns after them. Each kind numbers its ids from 0 by itself.
  const objects = [...groups.map(meshObject), ...spawns];

  const report: BspImportReport = {
    format: 'Source BSP',
    version: bsp.version,
    triangles: faces.triangles,
    meshObjects: objects.length,
    materials: [...new Set(groups.flatMap(({ runs }) => runs.map(({ material }) => material)))].sort(),
    spawnCount: spawns.length,
    skippedFaces: skippedFaces + faces.skippedFaces,
    skippedDisplacements,
    unsupportedEntities: unsupportedEntities(entities),
    warnings: Object.values(IMPORT_WARNINGS),
  };
  if (skippedDisplacements > 0) {
    // `Object.values` made a new array for this report, so the push does not change the shared
    // `IMPORT_WARNINGS`.
    report.warnings.push(`${skippedDisplacements} displacement faces were omitted; terrain may have holes.`);
  }
  // `spawn` is a copy, so moving the start position later does not move the first spawn object
  // with it.
  const data: MapData = {
    bounds,
    spawn: [...spawns[0].position],
    ocean: false,
    navCell,
    terrain,
    objects,
    markers: { sourceDoors: doorMarkers(entities) },
    importReport: report,
  };
  const compatibility = { apis: { world: 1, staticMeshes: 1, texturedMeshes: 1 } };
  return { document: envelope('map', id, label, data, { compatibility }) as ImportedMap, report };
}

/** A flat terrain far below the geometry, which catches whatever falls out of the map, and the bounds it spans. */
function groundBelow({ min, max }: Box): Pick<MapData, 'bounds' | 'navCell' | 'terrain'> {
  const cell = TERRAIN_CELL_METRES;
  // Rounds down to a multiple of the cell, then adds one cell as a margin: −30.5 becomes −32, then
  // −36.
  const minX = Math.floor(min[0] / cell) * cell - cell;
  const minZ = Math.floor(min[2] / cell) * cell - cell;
  // Counts points, which are one more than the cells; the other extra one is the margin on the far
  // side. From −4 to 3.25 is 1.8 cells, so 2 + 2 = 4 points, which reach to 8.
  const width = Math.ceil((max[0] - minX) / cell) + 2;
  const depth = Math.ceil((max[2] - minZ) / cell) + 2;
  // Must come before the heights are allocated, as their number is this product.
  assert(width * depth <= MAX_TERRAIN_POINTS, 'BSP footprint exceeds Studio navigation limits');
  const [sizeX, sizeZ] = [(width - 1) * cell, (depth - 1) * cell];
  // At least 16 m below zero and at least 8 m below the lowest corner.
  const bottom = Math.min(-16, Math.floor(min[1]) - 8);
  // `navCell` is a side in metres. It is rounded up, so the grid stays within the target number of
  // cells, and is never below 1 m.
  return {
    bounds: { minX, maxX: minX + sizeX, minZ, maxZ: minZ + sizeZ },
    navCell: Math.max(1, Math.ceil(Math.sqrt((sizeX * sizeZ) / TARGET_NAVIGATION_CELLS))),
    terrain: { width, depth, cell, origin: [minX, bottom, minZ], heights: Array(width * depth).fill(0) },
  };
}
