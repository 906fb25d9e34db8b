import type { CatalogRecord } from '#content/packages/catalogRecord.ts';
import {
  isPackageAvailable,
  onPackageFailure,
  packageModules,
  reportPackageFailure,
  reportPackageMistake,
} from '#content/packages/installedPackages.ts';
import { type PackageMetadata, packageMetadata } from '#content/packages/packageMetadata.ts';
import { MODELS } from '#content/stock/models.ts';
import { openTable } from '#content/stock/openTable.ts';
import { fieldsOf, isRecord, withFields } from '#core/plainData.ts';
import type { Object3D } from '#scene/three.ts';
import type { BuiltMap } from './builtMap.ts';
import { createCityMap } from './city/cityMap.ts';
import { completeMap } from './completeMap.ts';
import type { BuildOptions, MapBuilder, MapDefinition } from './mapDefinition.ts';
import { mapMistakes } from './mapMistakes.ts';
import type { MapOutline } from './mapOutline.ts';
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
  onPackageFailure(({ type, id }) => {
    if (type === 'map') delete MAPS[id];
  });
  for (const { manifest, module } of await packageModules('map')) {
    if (!isPackageAvailable(manifest)) continue;
    try {
      MAPS[manifest.id] = installedMap(manifest, module.default);
    } catch (error) {
      reportPackageFailure(manifest, error);
    }
  }
}

function installedMap(manifest: CatalogRecord, definition: unknown): InstalledMap {
  checkDefinition(manifest, definition);
  const metadata = packageMetadata(manifest, definition);
  return withFields(definition, {
    label: metadata.label,
    about: metadata.summary,
    packageMetadata: metadata,
    packageManifest: manifest,
  });
}

function checkDefinition({ id }: CatalogRecord, definition: unknown): asserts definition is MapDefinition {
  const { id: ownId, label, build, builder, bases = [] } = fieldsOf(definition);
  const isList = Array.isArray(bases);
  const faulty = isList ? bases.findIndex((base) => !Array.isArray(fieldsOf(base).districts)) : -1;
  const rules: readonly (readonly [holds: boolean, problem: string])[] = [
    [isRecord(definition), 'its entry has no map as its default export'],
    [ownId !== undefined, 'it exports no "id"'],
    [ownId === id, `it exports the id "${ownId}"`],
    [Boolean(label), 'it exports no "label"'],
    [
      Boolean(build) || sharedBuilder(builder) !== undefined,
      `it exports no "build" function and no "builder" out of: ${Object.keys(BUILDERS).join(', ')}`,
    ],
    [isList, '"bases" must be a list'],
    [faulty < 0, `"bases[${faulty}].districts" must list the names of districts`],
  ];
  const broken = rules.find(([holds]) => !holds);
  if (broken) throw new Error(`Invalid map package: ${id} (${broken[1]})`);
}

const sharedBuilder = (name: unknown): MapBuilder | undefined =>
  typeof name === 'string' && Object.hasOwn(BUILDERS, name) ? BUILDERS[name] : undefined;

/** Builds a map from any definition, installed or not. Without a scene it creates no visuals. */
export async function buildMap(
  def: MapDefinition,
  scene?: Object3D,
  onProgress?: (text: string) => void,
  options: BuildOptions = {},
): Promise<BuiltMap> {
  const build: MapBuilder<MapOutline> | undefined = def.build ?? sharedBuilder(def.builder);
  if (typeof build !== 'function') throw new Error(`No builder for map ${def.id}`);
  const built = await build.call(def, scene, def, MODELS, onProgress, options);
  const map = addPlaces(completeMap(def.id, built), def);
  const { packageManifest } = def as Partial<InstalledMap>;
  if (packageManifest) {
    for (const mistake of mapMistakes(map)) await reportPackageMistake(packageManifest, mistake);
  }
  return map;
}
