// Validates a whole document of any kind and throws on the first error.
import { versionParts } from '#content/packages/versions.ts';
import { atmosphereLighting } from '#content/stock/lighting.ts';
import { isFiniteNumber, isVector3Tuple } from '#core/checks.ts';
import { detailedReason } from '#core/packageLocation.ts';
import { fieldsOf, isRecord, plainData } from '#core/plainData.ts';
import { type ContentEnvelope, FORMAT_VERSION, type MapObject } from './mapDocument.ts';
import { MAX_TRIANGLES, trianglesOf, validateMeshMaterials } from './meshGeometry.ts';
import {
  type CheckedGeometry,
  isContentId,
  truncateForMessage,
  validateGroups,
  validateObject,
} from './objectCheck.ts';
import { validateTerrainStyle } from './terrainGrid.ts';

type Data = Record<string, unknown>;

export const MAX_OBJECTS = 100_000;

/** Returns the same document when it is valid. */
export function validateEnvelope<Document>(
  document: Document,
  checked?: CheckedGeometry,
): Document & ContentEnvelope {
  plainData(document);
  if (
    !isRecord(document) ||
    document.magic !== 'ZBM' ||
    !['map', 'setup', 'bundle'].includes(document.kind as string) ||
    !isContentId(document.id) ||
    typeof document.label !== 'string' ||
    document.label.trim() === ''
  ) {
    throw new Error('Invalid Zembrick content header');
  }
  if (document.formatVersion !== FORMAT_VERSION) {
    throw new Error(
      `Unsupported content format ${truncateForMessage(document.formatVersion)}; this runtime supports ${FORMAT_VERSION}. Keep the original file and use a compatible editor.`,
    );
  }
  versionParts(document.version);
  if (!isRecord(document.data)) throw new Error('Missing content data');
  if (document.kind === 'map') checkMap(document.data, declaredApis(document), checked);
  else if (document.kind === 'setup') checkSetup(document.data, document.dependencies);
  else checkBundle(document.data, document.dependencies);
  return document as Document & ContentEnvelope;
}

const declaredApis = ({ compatibility }: Record<string, unknown>): Data =>
  fieldsOf(fieldsOf(compatibility).apis);

function checkMap(data: Data, apis: Data, checked: CheckedGeometry | undefined): void {
  const requires = (api: string, uses: boolean, message: string): void => {
    if (uses && !(Object.hasOwn(apis, api) && apis[api] === 1)) throw new Error(message);
  };
  const { atmosphere, objects } = data;
  const listed: unknown[] = Array.isArray(objects) ? objects : [];
  const some = (test: (object: Data) => boolean): boolean =>
    listed.some((object) => isRecord(object) && test(object));

  checkAtmosphere(atmosphere);
  requires(
    'lighting',
    isRecord(atmosphere) && atmosphere.lighting !== undefined,
    'Configurable lighting requires lighting API 1',
  );
  requires(
    'mapPlaces',
    some(({ type }) => type === 'point' || type === 'zone'),
    'Named places require mapPlaces version 1 (compatibility: { apis: { mapPlaces: 1 } })',
  );
  if (!Array.isArray(objects) || objects.length > MAX_OBJECTS) throw new Error('Invalid world object list');
  const ids = new Set<string>();
  let triangles = 0;
  for (const object of listed) {
    validateListed(object, checked);
    if (ids.has(object.id)) throw new Error(`Duplicate object id ${object.id}`);
    ids.add(object.id);
    triangles += trianglesOf(object);
  }
  requires(
    'staticMeshes',
    some(({ type }) => type === 'mesh'),
    'Static mesh maps must declare staticMeshes API 1',
  );
  if (triangles > MAX_TRIANGLES) throw new Error(`Map exceeds ${MAX_TRIANGLES} static mesh triangles`);
  requires(
    'texturedMeshes',
    data.materials !== undefined || data.images !== undefined || some(isTextured),
    'Textured geometry requires texturedMeshes API 1',
  );
  requires('modelDoors', some(isModelDoor), 'Model doors require modelDoors API 1');
  requires('meshDoors', some(isMeshDoor), 'Mesh doors require meshDoors API 1');
  validateMeshMaterials(data);
  if (data.ocean !== undefined && typeof data.ocean !== 'boolean') throw new Error('Invalid ocean setting');
  requires('staticMeshes', data.ocean === false, 'Disabling the default ocean requires staticMeshes API 1');
  validateGroups(data.groups, ids);
  checkBounds(data.bounds);
  if (!isVector3Tuple(data.spawn)) throw new Error('Invalid map spawn');
  checkTerrain(data.terrain);
  checkWater(data.water);
}

/** Like `validateObject`, for one of many: says which one is wrong. */
function validateListed(object: unknown, checked: CheckedGeometry | undefined): asserts object is MapObject {
  try {
    validateObject(object, checked);
  } catch (failure) {
    const { id } = fieldsOf(object);
    throw new Error(`${detailedReason(failure)} (object ${truncateForMessage(id)})`);
  }
}

type ObjectAppearance = {
  readonly type?: unknown;
  readonly asset?: unknown;
  readonly model?: unknown;
  readonly geometry?: unknown;
};

export const isTextured = ({ geometry }: ObjectAppearance): boolean =>
  isRecord(geometry) && (geometry.uv !== undefined || geometry.groups !== undefined);
export const isModelDoor = ({ type, asset, model }: ObjectAppearance): boolean =>
  type === 'door' && (asset !== undefined || model !== undefined);
export const isMeshDoor = ({ type, geometry }: ObjectAppearance): boolean =>
  type === 'door' && geometry !== undefined;

export function checkAtmosphere(atmosphere: unknown): void {
  if (atmosphere !== undefined && !isRecord(atmosphere)) throw new Error('Expected lighting settings');
  atmosphereLighting(atmosphere ?? {});
}

function checkBounds(bounds: unknown): void {
  const { minX, maxX, minZ, maxZ } = fieldsOf(bounds);
  if (
    ![minX, maxX, minZ, maxZ].every(Number.isFinite) ||
    !((minX as number) < (maxX as number) && (minZ as number) < (maxZ as number))
  ) {
    throw new Error('Invalid map bounds');
  }
}

export function checkTerrain(terrain: unknown): void {
  const { width, depth, cell, origin, heights } = fieldsOf(terrain);
  const isSide = (value: unknown): value is number =>
    typeof value === 'number' && Number.isInteger(value) && value >= 2;
  if (
    !isSide(width) ||
    !isSide(depth) ||
    width * depth > 1_048_576 ||
    !(isFiniteNumber(cell) && cell > 0) ||
    !isVector3Tuple(origin) ||
    !Array.isArray(heights) ||
    heights.length !== width * depth ||
    !heights.every(Number.isFinite)
  ) {
    throw new Error('Invalid terrain height grid');
  }
  validateTerrainStyle(terrain);
}

export function checkWater(regions: unknown): void {
  if (regions === undefined) return;
  const isSide = (value: unknown) => typeof value === 'number' && value > 0 && value <= 8192;
  const isRegion = (region: unknown) =>
    isRecord(region) &&
    [region.x, region.z, region.level].every(Number.isFinite) &&
    isSide(region.width) &&
    isSide(region.depth);
  if (!Array.isArray(regions) || regions.length > 128 || !regions.every(isRegion)) {
    throw new Error('Invalid water regions');
  }
}

function checkSetup(data: Data, dependencies: unknown): void {
  for (const part of ['map', 'mode']) {
    const reference = data[part];
    if (!isRecord(reference) || typeof reference.key !== 'string' || !reference.key.startsWith(`${part}:`)) {
      throw new Error(`Setup requires a ${part} reference`);
    }
    versionParts(reference.version);
    const isDeclared = (entry: unknown) =>
      isRecord(entry) && entry.key === reference.key && entry.version === reference.version;
    if (!Array.isArray(dependencies) || !dependencies.some(isDeclared)) {
      throw new Error(`Setup ${part} must be declared as an exact dependency`);
    }
  }
}

function checkBundle(data: Data, dependencies: unknown): void {
  if (validateEnvelope(data.setup).kind !== 'setup') throw new Error('Bundle requires a setup');
  if (!Array.isArray(dependencies) || dependencies.length === 0) {
    throw new Error('Bundle requires locked dependencies');
  }
}
