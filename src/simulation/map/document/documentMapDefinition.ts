import { contentReadiness } from '#content/documents/contentReadiness.ts';
import type { MapData, MapDocument, Shared } from '#content/documents/mapDocument.ts';
import { gridBounds } from '#content/documents/terrainGrid.ts';
import { API_CAPABILITIES } from '#content/packages/apiCapabilities.ts';
import type { CompatibilityEnvironment } from '#content/packages/compatibility.ts';
import { INSTALLED_PACKAGES } from '#content/packages/installedPackages.ts';
import { APP_VERSION } from '#core/buildVersion.ts';
import { isWithin } from '#core/checks.ts';
import { cloneData } from '#core/plainData.ts';
import type { MapBuilder, MapDefinition } from '../mapDefinition.ts';
import { buildDocumentMap } from './buildDocumentMap.ts';

/** The definition of an authored map. */
export interface DocumentMapDefinition extends MapDefinition {
  build: MapBuilder;
  /** The document that the map currently reflects. Read-only: live edits replace it. */
  mapDocument: Shared<MapDocument>;
}

/** Farther from the origin, rendering and physics lose too much float precision. */
const MAX_COORDINATE_METRES = 1_000_000;
const MAX_NAV_CELLS = 262_144;
const MAX_NAV_NODES = 2 * MAX_NAV_CELLS;

/**
 * Converts a saved map document into a buildable definition; throws on the first problem. Its requirements are checked
 * against the running game and its installed packages, unless `environment` says otherwise.
 */
export function documentMapDefinition(
  document: unknown,
  environment: Partial<CompatibilityEnvironment> = {},
): DocumentMapDefinition {
  const installed = {
    engineVersion: APP_VERSION,
    apis: API_CAPABILITIES,
    packages: INSTALLED_PACKAGES,
    ...environment,
  };
  const { ok, issues } = contentReadiness(document, installed);
  const isDocument = issues[0]?.code !== 'format';
  if (isDocument && (document as MapDocument).kind !== 'map') throw new Error('Expected a map document');
  if (!ok) throw new Error(issues.map(({ message }) => message).join('\n'));
  const { data } = document as MapDocument;
  if (!coversBounds(data)) {
    throw new Error('Map terrain must cover its declared bounds and fit the initial terrain sample limit.');
  }
  if (!isInCoordinateRange(data))
    throw new Error('Everything on a map must lie within 1000 km of its origin.');
  const navCell = navCellOf(data);
  const mapDocument = cloneData(document as MapDocument);
  const { id, label, version } = mapDocument;
  return {
    id,
    label,
    version,
    navCell,
    blocks: { world: { name: 'world', tags: [] } },
    start: 'world',
    bases: [],
    objectives: [],
    pickups: [],
    boatColors: [],
    vehicles: [],
    mapDocument,
    build: buildDocumentMap,
  };
}

function coversBounds({ bounds, terrain }: MapData): boolean {
  const covered = gridBounds(terrain);
  return (['minX', 'maxX', 'minZ', 'maxZ'] as const).every(
    (side) => Math.abs(covered[side] - bounds[side]) <= 0.001,
  );
}

export function isInCoordinateRange({
  bounds,
  spawn,
  terrain,
  objects,
  water = [],
}: Shared<MapData>): boolean {
  const isNear = (value: number): boolean => Math.abs(value) <= MAX_COORDINATE_METRES;
  return (
    Object.values(bounds).every(isNear) &&
    spawn.every(isNear) &&
    terrain.heights.every((height) => isNear(terrain.origin[1] + height)) &&
    objects.every(({ position }) => position.every(isNear)) &&
    water.every(({ x, z, level }) => isNear(x) && isNear(z) && isNear(level))
  );
}

/**
 * The document's navigation cell size, raised as needed to stay within the cell limit, so that a map of any size is
 * playable.
 */
function navCellOf({ bounds, navCell, objects }: MapData): number {
  if (navCell !== undefined && !isWithin(navCell, 0.25, 16)) {
    throw new Error(
      'Map navigation exceeds this initial loader limit; use a smaller map or coarser navigation grid.',
    );
  }
  const width = bounds.maxX - bounds.minX;
  const depth = bounds.maxZ - bounds.minZ;
  const finest = Math.max(Math.sqrt((width * depth) / MAX_NAV_CELLS), Math.max(width, depth) / MAX_NAV_CELLS);
  // Every floor above a cell is a node of its own.
  const floorArea = objects.reduce(
    (sum, { type, size }) => sum + (type === 'block' ? Math.min(size[0] * size[2], width * depth) : 0),
    width * depth,
  );
  let cell = Math.max(navCell ?? 1, finest, Math.sqrt(floorArea / MAX_NAV_NODES));
  // Partial cells at the edges count too.
  while (Math.ceil(width / cell) * Math.ceil(depth / cell) > MAX_NAV_CELLS) cell *= 1.001;
  return cell;
}
