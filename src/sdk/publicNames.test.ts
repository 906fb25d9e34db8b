// Installed packages import these names: removing one breaks them, and adding one is a lasting promise.
import { expect, test } from 'vitest';
import * as controls from './controls.ts';
import * as creator from './creator.ts';
import * as index from './index.ts';
import * as logic from './logic.ts';
import * as modes from './modes.ts';
import * as vehicles from './vehicles.ts';

const MODULES = new Map(Object.entries({ controls, creator, index, logic, modes, vehicles }));

const PUBLIC_NAMES = {
  index: `V clamp rand randInt wrapAngle headingFromDir yawFromDir smoothstep seededRandom
    CHARACTER_STATS weighted flatDistance`,
  modes: `NPC_CONTROLLER_VERSION CONTROLS_API_VERSION INPUT_BINDINGS MODE_API_VERSION CHAT_API_VERSION
    SCREEN_API_VERSION INVENTORY_API_VERSION objectBehavior objectAction OBJECT_BEHAVIOR_CATALOG
    DEATH_DEFAULTS GameMode ModeHud esc hex keyLabel keyIndex setText setHidden setStyle setHtml
    createChangeTracker sameData V CHARACTER_STATS rand yawFromDir seededRandom NPC_DEFAULTS
    OUTFIT_DEFAULTS COLORS HUD_ANCHORS HUD_PARTS vehicleDefinition`,
  controls: `CONTROLS_API_VERSION INPUT_BINDINGS`,
  vehicles: `vehicleDefinition inspectVehicleModel VEHICLE_KINDS_SUPPORTED`,
  creator: `FORMAT_VERSION newMap envelope validateEnvelope parseDocument serializeDocument
    contentReadiness groupOf topGroupOf groupObjects childUnder rotationCommand duplicateSelection
    scaleSelectionCommand EditorDocument CreatorTool CREATOR_MODES ITEM_TOOL_MODES
    CREATOR_ITEM_KIND checkCompatibility compareVersions inVersionRange brushSamples expandTerrain
    landExtension LandDrawStroke TERRAIN_SURFACES placementSnap surfacePlacement
    validateMeshGeometry doorFromObject doorFromDefinition convertSourceDoors
    sourceDoorReplacements importSourceBsp BSP_LIMIT decodeSourceVtf parseSourceMaterial
    readSourceGma inspectSourceModel convertSourceModel WEAPON_PROJECT_FORMAT newWeaponProject
    newWeapon validateWeaponProject readWeaponProjectDraft weaponPackage exportWeaponFiles
    fitWeaponToHands weaponHandFitStatus WEAPON_PRESETS weaponDefinition ammoDefinition
    newObjectProject readObjectProjectDraft validateObjectProject exportObjectFiles
    objectDefinition objectBehavior objectAction OBJECT_BEHAVIOR_CATALOG packageJsonValue
    validatePackageJson packageMetadataStatus LIGHTING_DEFAULTS lightingSettings
    atmosphereLighting validateAssembly assemblyBounds objectModelDefinition HUMANOID_JOINTS
    suggestHumanoidBones newNpc newNpcProject readNpcProjectDraft validateNpcProject npcModelBytes
    npcDefinition npcPackage exportNpcFiles fitNpcAsset inspectNpcAsset NPC_ANIMATION_ACTIONS
    NPC_BEHAVIORS newVehicleProject newVehicle loadVehiclePreset readVehicleProjectDraft
    validateVehicleProject vehiclePackage exportVehicleFiles inspectVehicleAsset vehicleModelBytes
    VEHICLE_PRESETS vehicleDefinition documentMapDefinition`,
  logic: `createLogicAddon createLogicMode LOGIC_SCRIPT_API_VERSION startLogic`,
};

test.each(Object.entries(PUBLIC_NAMES))('sdk/%s exports exactly its public names', (name, names) => {
  expect(Object.keys(MODULES.get(name) ?? {}).sort()).toEqual(names.split(/\s+/).sort());
});
