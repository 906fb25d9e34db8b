// The base SDK module: pure helpers and read-only copies of the game's constants. Packages access the running game
// through the API that they receive at installation, or through their mode's services.
import { CHARACTER } from '#content/stock/character.ts';
import type { BehaviorContext, PackageApi } from '#game/packages/packageApi.ts';
import type { SystemDefinition as System } from '#game/packages/roundSystems.ts';
import type { Brain } from '#simulation/npc/brain/brain.ts';
import type { NpcBehavior as Behavior } from '#simulation/roles/behavior.ts';
import type { RoleSpec } from '#simulation/roles/role.ts';
import { frozenData } from './frozenData.ts';

export type { AuthoredBody } from '#content/definitions/bodyDefinition.ts';
export type { AuthoredInputProfile } from '#content/definitions/input/inputProfile.ts';
export type { AuthoredItem } from '#content/definitions/items/authoredItem.ts';
export type { AuthoredObject } from '#content/definitions/objects/objectDefinition.ts';
export type { AuthoredObjectModel } from '#content/definitions/objects/objectModels.ts';
export type { AuthoredHud } from '#content/definitions/ui/hudDocument.ts';
export type { UITree } from '#content/definitions/ui/uiTree.ts';
export type { AuthoredVehicle } from '#content/definitions/vehicles/authoredVehicle.ts';
export type { AuthoredWeaponModel } from '#content/definitions/weapons/weaponModel.ts';
export type { AuthoredAssembly } from '#content/documents/assembly.ts';
export type { AssetFile } from '#content/packages/assetTable.ts';
export type { Outfit } from '#content/stock/outfits.ts';
export type { PropDefinition } from '#content/stock/props.ts';
export { clamp, flatDistance, headingFromDir, smoothstep, wrapAngle, yawFromDir } from '#core/math.ts';
export { rand, randInt } from '#core/random.ts';
export { V } from '#core/vector.ts';
export type { BlockDefinition } from '#game/logic/language/blockDefinition.ts';
export type { StateDefinition } from '#game/packages/api/state.ts';
export type { CommandDefinition, PackageApi } from '#game/packages/packageApi.ts';
export type { PackageManifest } from '#game/packages/packageManifest.ts';
export type { CameraController } from '#simulation/controls/cameraController.ts';
export type { MovementController } from '#simulation/controls/movementController.ts';
export type { VehicleController } from '#simulation/controls/vehicleController.ts';
export type { MapDefinition } from '#simulation/map/mapDefinition.ts';
export { seededRandom, weighted } from './random.ts';

export type SystemDefinition = System<PackageApi>;
export type NpcBehavior = Behavior<Brain, BehaviorContext>;
export type RoleDefinition = RoleSpec<Brain, BehaviorContext>;

/** Character stats: health, stamina, heights, speeds. */
export const CHARACTER_STATS = frozenData(CHARACTER);
