// What the reference lists, in order.
import { BodyRegistry } from '#content/definitions/bodyRegistry.ts';
import {
  type BehaviorDescriptor,
  OBJECT_BEHAVIOR_CATALOG,
} from '#content/definitions/objects/behaviorCatalog.ts';
import { objectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import { objectModelDefinition } from '#content/definitions/objects/objectModels.ts';
import { normalizeHudDocument } from '#content/definitions/ui/hudDocument.ts';
import { vehicleDefinition } from '#content/definitions/vehicles/vehicleDefinition.ts';
import type { VehicleKind } from '#content/definitions/vehicles/vehicleSchema.ts';
import { weaponModelDefinition } from '#content/definitions/weapons/weaponModel.ts';
import { DEATH_DEFAULTS } from '#content/stock/death.ts';
import { COMMUNICATION_DEFAULTS } from '#session/chat/communicationSettings.ts';
import { BASE_PROFILE } from '#simulation/roles/profile.ts';
import type { FieldRow } from './fieldRows.ts';

export interface Table {
  readonly title: string;
  /** The type's name. Fields of this type link to the table. */
  readonly name: string;
  /** The file below `src/` that exports the type. */
  readonly file: string;
  /** The name of another table's type, whose fields this one leaves out. */
  readonly beside?: string;
  /** More fields to leave out. */
  readonly omit?: readonly string[];
  /** A definition with all defaults applied. */
  readonly defaults?: unknown;
  /** Handed to a package's functions, so that nothing in it is required. */
  readonly received?: boolean;
  /** Lists the static fields of a class. */
  readonly statics?: boolean;
  /** In place of the type's fields. */
  readonly rows?: readonly FieldRow[];
}

export interface Section {
  readonly title: string;
  /** The call that takes the definition. */
  readonly use: string;
  /** The name of the definition's type in `js/sdk/index.js`. */
  readonly type?: string;
  readonly tables: readonly Table[];
}

const ITEMS = 'content/stock/items/itemDefinition.ts';
const WEAPONS = 'content/definitions/weapons/weaponDefinition.ts';
const OBJECTS = 'content/definitions/objects/objectDefinition.ts';
const VEHICLES = 'content/definitions/vehicles/authoredVehicle.ts';
const CATALOG = 'content/definitions/objects/behaviorCatalog.ts';
const HUD = 'content/definitions/ui/hudDocument.ts';
const ROLES = 'simulation/roles/role.ts';
const MOVEMENT = 'simulation/controls/movementController.ts';
const CAMERA = 'simulation/controls/cameraController.ts';
const VEHICLE = 'simulation/controls/vehicleController.ts';

/** The conditions or actions of an object's rules, each with its inputs. */
const operationRows = (operations: readonly BehaviorDescriptor[]): FieldRow[] =>
  operations.flatMap(({ id, label, help, inputs }) => [
    { path: id, comment: help === label ? `${label}.` : help },
    ...Object.entries(inputs).map(([name, { type, values, optional, default: value, unit = '' }]) => ({
      path: `${id}.${name}`,
      type:
        values?.map((each) => `\`"${each}"\``).join(', ') ?? type.replace(/^(identifier|.*Id)$/, 'string'),
      value: value === undefined ? (optional ? '' : 'required') : JSON.stringify(value),
      comment: unit,
    })),
  ]);

const item = (title: string, name: string, file = ITEMS): Table => ({
  title,
  file,
  name,
  beside: 'ItemBase',
});

const WHEEL = { position: [0, 0, 0], radius: 1, visualPart: 'wheel' };
const WHEELS = { rig: { parts: { wheel: { nodes: ['Wheel'] } } }, physics: { wheels: [WHEEL, WHEEL] } };
const vehicle = (title: string, name: string, kind: VehicleKind): Table => ({
  title,
  file: VEHICLES,
  name,
  beside: 'VehicleFields',
  defaults: vehicleDefinition({ kind, ...(kind === 'car' && WHEELS) }),
});

/** Without what depends on the kind. */
const hudElement = {
  ...normalizeHudDocument({ children: [{ id: 'text', kind: 'text' }] }).children[0],
  ...{ label: undefined, width: undefined, height: undefined, color: undefined },
};

export const SECTIONS: readonly Section[] = [
  {
    title: 'Items',
    use: 'api.content.items.add(id, item)',
    type: 'AuthoredItem',
    tables: [
      { title: 'Every item', file: ITEMS, name: 'ItemBase' },
      item('Guns', 'AuthoredGun', 'content/definitions/items/authoredItem.ts'),
      { title: 'Handling of a gun', file: WEAPONS, name: 'AuthoredWeapon' },
      { title: 'Points on a gun', file: WEAPONS, name: 'AuthoredGunPoint' },
      item('Ammunition', 'AmmoDefinition'),
      { title: 'Projectiles', file: ITEMS, name: 'Projectile' },
      item('Melee weapons', 'MeleeDefinition'),
      item('Throwables', 'ThrowableDefinition'),
      item('Tools', 'ToolDefinition'),
      item('Attachments', 'AttachmentDefinition'),
      item('Clothing', 'ClothingDefinition'),
      item('Armour plates', 'PlateDefinition'),
      { title: 'Protection', file: ITEMS, name: 'Protection' },
      item('Other items', 'OtherItem', 'content/definitions/items/authoredItem.ts'),
    ],
  },
  {
    title: 'Weapon models',
    use: 'api.content.weaponModels.add(id, model)',
    type: 'AuthoredWeaponModel',
    tables: [
      {
        title: 'Weapon models',
        file: 'content/definitions/weapons/weaponModel.ts',
        name: 'AuthoredWeaponModel',
        defaults: weaponModelDefinition({ apiVersion: 1, url: 'model.glb' }),
      },
    ],
  },
  {
    title: 'Props',
    use: 'api.content.props.add(id, prop)',
    type: 'PropDefinition',
    tables: [{ title: 'Props', file: 'content/stock/props.ts', name: 'PropDefinition' }],
  },
  {
    title: 'Outfits',
    use: 'api.content.outfits.add(id, [entry, …])',
    type: 'Outfit',
    tables: [{ title: 'Outfits', file: 'content/stock/outfits.ts', name: 'OutfitEntry' }],
  },
  {
    title: 'Objects',
    use: 'api.objects.define(id, object)',
    type: 'AuthoredObject',
    tables: [
      {
        title: 'Objects',
        file: OBJECTS,
        name: 'AuthoredObject',
        defaults: objectDefinition({ label: 'Object', size: [1, 1, 1], color: 0 }),
      },
      { title: 'Rules of an object', file: CATALOG, name: 'AuthoredRule' },
      {
        title: 'Conditions',
        file: CATALOG,
        name: 'AuthoredCondition',
        rows: operationRows(OBJECT_BEHAVIOR_CATALOG.conditions),
      },
      {
        title: 'Actions',
        file: CATALOG,
        name: 'AuthoredAction',
        rows: operationRows(OBJECT_BEHAVIOR_CATALOG.actions),
      },
      {
        title: 'Object models',
        file: 'content/definitions/objects/objectModels.ts',
        name: 'AuthoredObjectModel',
        defaults: objectModelDefinition({ apiVersion: 1, url: 'model.glb' }),
      },
    ],
  },
  {
    title: 'Assemblies',
    use: 'api.assemblies.define(id, assembly)',
    type: 'AuthoredAssembly',
    tables: [{ title: 'Assemblies', file: 'content/documents/assembly.ts', name: 'AuthoredAssembly' }],
  },
  {
    title: 'Vehicles',
    use: 'api.vehicles.define(id, vehicle)',
    type: 'AuthoredVehicle',
    tables: [
      { title: 'Every vehicle', file: VEHICLES, name: 'VehicleFields' },
      vehicle('Cars', 'AuthoredCar', 'car'),
      vehicle('Tanks', 'AuthoredTank', 'tank'),
      vehicle('Helicopters', 'AuthoredHeli', 'heli'),
      vehicle('Planes', 'AuthoredJet', 'plane'),
      vehicle('Boats', 'AuthoredBoat', 'boat'),
      { title: 'Seats', file: VEHICLES, name: 'AuthoredSeat' },
      { title: 'Wheels', file: VEHICLES, name: 'AuthoredWheel' },
      { title: 'Mounted guns', file: VEHICLES, name: 'AuthoredVehicleGun' },
      { title: 'Mounted cannons', file: VEHICLES, name: 'AuthoredShellWeapon' },
    ],
  },
  {
    title: 'Bodies',
    use: 'api.bodies.define(id, body)',
    type: 'AuthoredBody',
    tables: [
      {
        title: 'Bodies',
        file: 'content/definitions/bodyDefinition.ts',
        name: 'AuthoredBody',
        defaults: new BodyRegistry().define('other', {}),
      },
    ],
  },
  {
    title: 'Roles',
    use: 'api.npc.roles.define(id, role)',
    type: 'RoleDefinition',
    tables: [
      { title: 'Roles', file: ROLES, name: 'RoleSpec', defaults: { profile: BASE_PROFILE } },
      { title: 'Looks', file: ROLES, name: 'RoleLook' },
    ],
  },
  {
    title: 'NPC behaviours',
    use: 'api.npc.behaviors.define(behavior)',
    type: 'NpcBehavior',
    tables: [{ title: 'NPC behaviours', file: 'simulation/roles/behavior.ts', name: 'GivenBehavior' }],
  },
  {
    title: 'HUDs',
    use: 'api.ui.hud.define(id, hud)',
    type: 'AuthoredHud',
    tables: [
      { title: 'HUDs', file: HUD, name: 'AuthoredHud' },
      {
        title: 'HUD elements',
        file: HUD,
        name: 'AuthoredHudElement',
        defaults: hudElement,
      },
    ],
  },
  {
    title: 'Panels',
    use: 'api.ui.define(id, tree)',
    type: 'UITree',
    tables: [{ title: 'Panels', file: 'content/definitions/ui/uiTree.ts', name: 'UINode' }],
  },
  {
    title: 'Input profiles',
    use: 'api.controls.inputs.define(id, profile)',
    type: 'AuthoredInputProfile',
    tables: [
      {
        title: 'Input profiles',
        file: 'content/definitions/input/inputProfile.ts',
        name: 'AuthoredInputProfile',
      },
      { title: 'Touch controls', file: 'content/definitions/input/inputBindings.ts', name: 'TouchSpec' },
    ],
  },
  {
    title: 'Movement controllers',
    use: 'api.controls.movement.define(id, controller)',
    type: 'MovementController',
    tables: [
      { title: 'Movement controllers', file: MOVEMENT, name: 'MovementController' },
      { title: 'Movement context', file: MOVEMENT, name: 'MovementContext', received: true },
    ],
  },
  {
    title: 'Camera controllers',
    use: 'api.controls.cameras.define(id, controller)',
    type: 'CameraController',
    tables: [
      { title: 'Camera controllers', file: CAMERA, name: 'CameraController' },
      { title: 'Camera context', file: CAMERA, name: 'CameraContext', received: true },
      { title: 'Camera pose', file: CAMERA, name: 'CameraPose' },
    ],
  },
  {
    title: 'Vehicle controllers',
    use: 'api.controls.vehicles.define(id, controller)',
    type: 'VehicleController',
    tables: [
      { title: 'Vehicle controllers', file: VEHICLE, name: 'VehicleController' },
      { title: 'Vehicle context', file: VEHICLE, name: 'VehicleContext', received: true },
      { title: 'Vehicle report', file: VEHICLE, name: 'VehicleReport' },
    ],
  },
  {
    title: 'Maps',
    use: 'export default map',
    type: 'MapDefinition',
    tables: [{ title: 'Maps', file: 'simulation/map/mapDefinition.ts', name: 'MapDefinition' }],
  },
  {
    title: 'Asset packs',
    use: 'export default { assets: { <name>: asset } }',
    type: 'AssetFile',
    tables: [
      { title: 'Asset packs', file: 'content/packages/assetTable.ts', name: 'AssetFile', omit: ['package'] },
    ],
  },
  {
    title: 'Modes',
    use: 'static … = …',
    tables: [
      {
        title: 'Static fields of a mode',
        file: 'game/modes/gameMode.ts',
        name: 'GameMode',
        statics: true,
        defaults: { death: DEATH_DEFAULTS, communication: COMMUNICATION_DEFAULTS },
        omit: ['prototype', 'missingOn', 'packageManifest', 'packageMetadata', 'id'],
      },
      {
        title: 'Session fields',
        file: 'content/definitions/session/sessionField.ts',
        name: 'SessionField',
      },
    ],
  },
];
