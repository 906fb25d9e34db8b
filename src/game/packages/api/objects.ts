// The package API for placeable objects, their models, and assemblies.
import {
  type BehaviorCatalog,
  OBJECT_BEHAVIOR_CATALOG,
} from '#content/definitions/objects/behaviorCatalog.ts';
import { type AuthoredObject, PHYSICS_FIELDS } from '#content/definitions/objects/objectDefinition.ts';
import type { ObjectDefinitions } from '#content/definitions/objects/objectDefinitions.ts';
import type {
  AuthoredObjectModel,
  ObjectModelDefinitions,
} from '#content/definitions/objects/objectModels.ts';
import type { AuthoredAssembly } from '#content/documents/assembly.ts';
import { validateAssembly } from '#content/documents/assemblyCheck.ts';
import type { AssemblyDefinitions } from '#content/documents/assemblyDefinitions.ts';
import { ASSET_FILES } from '#content/packages/assetTable.ts';
import { missingFileProblem } from '#content/packages/installedPackages.ts';
import { reportMisspelling, reportMistake } from '#content/packages/reportMistake.ts';
import { nearestName } from '#core/nearestName.ts';
import { cloneData, freezeData, isRecord } from '#core/plainData.ts';
import { registerAssemblySpawn, registerObjectSpawn } from '#game/sandbox/catalog/registerSpawns.ts';
import type { PackageScope } from '../packageScope.ts';

interface Definitions<Registry extends { get(id: string): unknown; list(): unknown }, Authored> {
  /** Adds a definition; returns its id, which starts with the package id and a dot. */
  define(id: string, definition: Authored): string;
  /** Returns a copy. */
  get(id: string): ReturnType<Registry['get']>;
  list(): ReturnType<Registry['list']>;
}

export type ObjectModelApi = Definitions<ObjectModelDefinitions, AuthoredObjectModel>;
export type AssemblyApi = Definitions<AssemblyDefinitions, AuthoredAssembly>;

export interface ObjectApi extends Definitions<ObjectDefinitions, AuthoredObject> {
  /** The building blocks of object behaviour rules. */
  catalog(): BehaviorCatalog;
}

export const createObjectModelApi = ({ host, id: owner }: PackageScope): ObjectModelApi => {
  const { objectModels } = host.world;
  return freezeData<ObjectModelApi>({
    define(id, definition) {
      host.claim(owner, 'objectModels', id);
      objectModels.define(owner, id, definition);
      const problem = missingFileProblem(definition.url);
      if (problem) reportMistake(`objectModels "${id}": ${problem}`);
      return id;
    },
    get: (id) => objectModels.get(id),
    list: () => objectModels.list(),
  });
};

export const createAssemblyApi = ({ host, id: owner, spawnSource }: PackageScope): AssemblyApi => {
  const { assemblyDefinitions, objectModels } = host.world;
  return freezeData<AssemblyApi>({
    define(id, definition) {
      const assembly = validateAssembly(definition);
      const modelIds = assembly.parts.flatMap((part) => part.definition.model ?? []);
      // Throws for the first unregistered model.
      const previewModels = Object.fromEntries(modelIds.map((model) => [model, objectModels.get(model)]));
      host.claim(owner, 'assemblies', id);
      assemblyDefinitions.define(owner, id, assembly);
      registerAssemblySpawn(id, assembly, { ...spawnSource, previewModels });
      return id;
    },
    get: (id) => assemblyDefinitions.get(id),
    list: () => assemblyDefinitions.list(),
  });
};

export const createObjectApi = ({ host, id: owner, spawnSource }: PackageScope): ObjectApi => {
  const { objectDefinitions, objectModels } = host.world;
  return freezeData<ObjectApi>({
    catalog: () => cloneData(OBJECT_BEHAVIOR_CATALOG),
    define(id, definition) {
      host.claim(owner, 'objects', id);
      const model = isRecord(definition) ? definition.model : undefined;
      if (model !== undefined && !objectModels.has(String(model))) {
        throw new Error(`Register the object model before its object: ${model}`);
      }
      objectDefinitions.define(owner, id, definition);
      reportMisspelling(`objects "${id}"`, definition.physics, PHYSICS_FIELDS, 'physics.');
      reportUnknownAsset(id, definition.asset);
      const stored = objectDefinitions.get(id);
      registerObjectSpawn(id, stored, {
        ...spawnSource,
        ...(stored.model && { previewModel: objectModels.get(stored.model) }),
        ...(stored.asset && { previewAsset: stored.asset }),
      });
      return id;
    },
    get: (id) => objectDefinitions.get(id),
    list: () => objectDefinitions.list(),
  });
};

/** Its pack may be missing on purpose, so only a likely misspelling is reported. */
function reportUnknownAsset(id: string, asset = ''): void {
  const meant = ASSET_FILES[asset] ? undefined : nearestName(asset, Object.keys(ASSET_FILES));
  if (meant !== undefined) {
    reportMistake(`objects "${id}" has an unknown asset "${asset}"; did you mean "${meant}"?`);
  }
}
