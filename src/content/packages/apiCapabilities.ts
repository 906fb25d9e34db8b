import { freezeData } from '#core/plainData.ts';

/**
 * The supported versions of every API that content may require, independent of the engine version. A version is listed
 * only once it is implemented.
 */
export const API_CAPABILITIES = freezeData({
  gameplayHelpers: [1],
  mapPlaces: [1],
  construction: [1],
  objectModels: [1],
  assemblies: [1],
  objectRuntime: [1],
  objectBehavior: [1],
  lighting: [1],
  world: [1],
  terrainAuthoring: [1],
  creatorProps: [1],
  staticMeshes: [1],
  texturedMeshes: [1],
  meshDoors: [1],
  modelDoors: [1],
  objectAssets: [1],
  chat: [1],
  screens: [1],
  death: [1],
  inventory: [1],
  vitals: [1],
  npcController: [1],
  npcAuthoring: [1],
  vehicleAuthoring: [1],
  modeFoundation: [1],
  scriptResources: [1, 2],
  logicScripts: [1, 2, 3, 4, 5, 6],
  logicBlocks: [1],
  hudDocuments: [1],
  objectAppearance: [1],
} as const satisfies Record<string, readonly number[]>);

/** The version of the mode API, which a mode declares as `apiVersion`. */
export const MODE_API_VERSION = 1;
