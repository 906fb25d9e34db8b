import type { CatalogRecord } from '#content/packages/catalogRecord.ts';
import {
  isPackageAvailable,
  packageModules,
  reportPackageFailure,
} from '#content/packages/installedPackages.ts';
import { type PackageMetadata, packageMetadata } from '#content/packages/packageMetadata.ts';
import { MODELS } from '#content/stock/models.ts';
import { openTable } from '#content/stock/openTable.ts';
import { isRecord } from '#core/plainData.ts';
import type { Object3D } from '#scene/three.ts';
import type { BuiltMap } from './builtMap.ts';
import { createCityMap } from './city/cityMap.ts';
import type { BuildOptions, MapBuilder, MapDefinition } from './mapDefinition.ts';
import { addPlaces } from './places.ts';

/** A map package's definition, overlaid with the package's display metadata. */
interface InstalledMap extends MapDefinition {
  readonly about: string;
  readonly packageMetadata: PackageMetadata;
  readonly packageManifest: CatalogRecord;
}

/** The installed maps by id, in load order. */
export const MAPS = openTable<object, InstalledMap>({});

/** The shared builders, by the name in a definition's `builder`. */
export const BUILDERS: Readonly<Record<string, MapBuilder>> = { city: createCityMap };

/** Runs the entry scripts of the installed map packages and refills the catalogue. */
export async function loadMaps(): Promise<void> {
  for (const id of Object.keys(MAPS)) delete MAPS[id];
  for (const { manifest, module } of await packageModules('map')) {
    if (!isPackageAvailable(manifest)) continue;
    try {
      MAPS[manifest.id] = installedMap(manifest, module.default);
    } catch (error) {
      reportPackageFailure(manifest, error);
    }
  }
  // A late failure also removes earlier maps that depend on its package.
  for (const [id, map] of Object.entries(MAPS))
    if (!isPackageAvailable(map?.packageManifest)) delete MAPS[id];
}

function installedMap(manifest: CatalogRecord, definition: unknown): InstalledMap {
  if (!isMapDefinition(definition) || definition.id !== manifest.id) {
    throw new Error(`Invalid map package: ${manifest.id}`);
  }
  const metadata = packageMetadata(manifest, definition);
  return {
    ...definition,
    label: metadata.label,
    about: metadata.summary,
    packageMetadata: metadata,
    packageManifest: manifest,
  };
}

const isMapDefinition = (definition: unknown): definition is MapDefinition =>
  isRecord(definition) &&
  Boolean(definition.label) &&
  (Boolean(definition.build) || sharedBuilder(definition.builder) !== undefined);

const sharedBuilder = (name: unknown): MapBuilder | undefined =>
  typeof name === 'string' && Object.hasOwn(BUILDERS, name) ? BUILDERS[name] : undefined;

/** Builds a map from any definition, installed or not. Without a scene it creates no visuals. */
export async function buildMap(
  def: MapDefinition,
  scene?: Object3D,
  onProgress?: (text: string) => void,
  options: BuildOptions = {},
): Promise<BuiltMap> {
  const build = def.build ?? sharedBuilder(def.builder);
  if (typeof build !== 'function') throw new Error(`No builder for map ${def.id}`);
  return addPlaces(await build(scene, def, MODELS, onProgress, options), def);
}
