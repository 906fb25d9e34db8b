// For content creators: the formats of maps, assemblies, objects and weapons, and the tools that edit them.
export { HUMANOID_JOINTS, suggestHumanoidBones } from '#content/characters/humanoidBones.ts';
export { OBJECT_BEHAVIOR_CATALOG } from '#content/definitions/objects/behaviorCatalog.ts';
export { objectAction, objectBehavior } from '#content/definitions/objects/behaviorRules.ts';
export { objectDefinition } from '#content/definitions/objects/objectDefinition.ts';
export { objectModelDefinition } from '#content/definitions/objects/objectModels.ts';
export { vehicleDefinition } from '#content/definitions/vehicles/vehicleDefinition.ts';
export {
  ammoDefinition,
  WEAPON_PRESETS,
  weaponDefinition,
} from '#content/definitions/weapons/weaponDefinition.ts';
export { assemblyBounds } from '#content/documents/assemblyBounds.ts';
export { validateAssembly } from '#content/documents/assemblyCheck.ts';
export { contentReadiness } from '#content/documents/contentReadiness.ts';
export {
  CREATOR_ITEM_KIND,
  CREATOR_MODES,
  CreatorTool,
  ITEM_TOOL_MODES,
} from '#content/documents/creatorTool.ts';
export { parseDocument, serializeDocument } from '#content/documents/documentText.ts';
export { doorFromDefinition } from '#content/documents/doorFromDefinition.ts';
export { doorFromObject } from '#content/documents/doorFromObject.ts';
export { EditorDocument } from '#content/documents/editorDocument.ts';
export { validateEnvelope } from '#content/documents/envelopeCheck.ts';
export { LandDrawStroke } from '#content/documents/landDrawStroke.ts';
export { FORMAT_VERSION } from '#content/documents/mapDocument.ts';
export { validateMeshGeometry } from '#content/documents/meshGeometry.ts';
export { envelope, newMap } from '#content/documents/newDocument.ts';
export { placementSnap, surfacePlacement } from '#content/documents/placement.ts';
export {
  childUnder,
  duplicateSelection,
  groupObjects,
  groupOf,
  rotationCommand,
  scaleSelectionCommand,
  topGroupOf,
} from '#content/documents/selection.ts';
export { convertSourceDoors, sourceDoorReplacements } from '#content/documents/sourceDoors.ts';
export { brushSamples } from '#content/documents/terrainBrush.ts';
export { expandTerrain, landExtension, TERRAIN_SURFACES } from '#content/documents/terrainGrid.ts';
export { checkCompatibility } from '#content/packages/compatibility.ts';
export { compareVersions, inVersionRange } from '#content/packages/versions.ts';
export { exportNpcFiles, npcDefinition, npcPackage } from '#content/projects/npcs/exportNpcs.ts';
export { fitNpcAsset } from '#content/projects/npcs/fitNpcAsset.ts';
export { inspectNpcAsset } from '#content/projects/npcs/inspectNpcAsset.ts';
export { npcModelBytes } from '#content/projects/npcs/npcModel.ts';
export {
  NPC_ANIMATION_ACTIONS,
  NPC_BEHAVIORS,
  newNpc,
  newNpcProject,
} from '#content/projects/npcs/npcProject.ts';
export { readNpcProjectDraft, validateNpcProject } from '#content/projects/npcs/readNpcProject.ts';
export { exportObjectFiles } from '#content/projects/objects/exportObjects.ts';
export { newObjectProject } from '#content/projects/objects/objectProject.ts';
export {
  readObjectProjectDraft,
  validateObjectProject,
} from '#content/projects/objects/readObjectProject.ts';
export {
  packageJsonValue,
  packageMetadataStatus,
  validatePackageJson,
} from '#content/projects/packageDetails.ts';
export { exportVehicleFiles, vehiclePackage } from '#content/projects/vehicles/exportVehicles.ts';
export { inspectVehicleAsset } from '#content/projects/vehicles/inspectVehicleAsset.ts';
export { loadVehiclePreset, newVehicle, newVehicleProject } from '#content/projects/vehicles/newVehicle.ts';
export { VEHICLE_PRESETS } from '#content/projects/vehicles/vehiclePresets.ts';
export {
  readVehicleProjectDraft,
  validateVehicleProject,
  vehicleModelBytes,
} from '#content/projects/vehicles/vehicleProject.ts';
export { exportWeaponFiles, weaponPackage } from '#content/projects/weapons/exportWeapons.ts';
export { fitWeaponToHands, weaponHandFitStatus } from '#content/projects/weapons/handFit.ts';
export { newWeapon, newWeaponProject } from '#content/projects/weapons/newWeapon.ts';
export {
  readWeaponProjectDraft,
  validateWeaponProject,
} from '#content/projects/weapons/readWeaponProject.ts';
export { WEAPON_PROJECT_FORMAT } from '#content/projects/weapons/weaponProject.ts';
export { BSP_LIMIT } from '#content/source/maps/bspFile.ts';
export { importSourceBsp } from '#content/source/maps/importSourceBsp.ts';
export { convertSourceModel } from '#content/source/models/convertSourceModel.ts';
export { inspectSourceModel } from '#content/source/models/inspectSourceModel.ts';
export { readSourceGma } from '#content/source/sourceGma.ts';
export { parseSourceMaterial } from '#content/source/sourceMaterial.ts';
export { decodeSourceVtf } from '#content/source/textures/sourceVtf.ts';
export { atmosphereLighting, LIGHTING_DEFAULTS, lightingSettings } from '#content/stock/lighting.ts';
export { documentMapDefinition } from '#simulation/map/document/documentMapDefinition.ts';
