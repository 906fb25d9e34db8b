// What the reference lists, in order.
import { BodyRegistry } from '#content/definitions/bodyRegistry.ts';
import {
  type AuthoredRule,
  type BehaviorDescriptor,
  type BehaviorInput,
  OBJECT_BEHAVIOR_CATALOG,
} from '#content/definitions/objects/behaviorCatalog.ts';
import { objectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import { objectModelDefinition } from '#content/definitions/objects/objectModels.ts';
import { normalizeHudDocument } from '#content/definitions/ui/hudDocument.ts';
import { vehicleDefinition } from '#content/definitions/vehicles/vehicleDefinition.ts';
import type { VehicleKind } from '#content/definitions/vehicles/vehicleSchema.ts';
import { weaponModelDefinition } from '#content/definitions/weapons/weaponModel.ts';
import { DEATH_DEFAULTS } from '#content/stock/death.ts';
import { recordKeys } from '#core/plainData.ts';
import type { ClaimKind } from '#game/packages/claimKind.ts';
import type { WindowEvents } from '#game/world/eventNames.ts';
import { layoutOptions } from '#sdk/hud/layoutOptions.ts';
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
  /** How deep to list the fields of records inside; by default, all. */
  readonly depth?: number;
  /** Stands above the table, as Markdown. */
  readonly note?: string;
  /** Lists events: each field's name with the names of what a listener receives. */
  readonly events?: boolean;
  /** Lists the static fields of a class. */
  readonly statics?: boolean;
  /** In place of the type's fields. */
  readonly rows?: readonly FieldRow[];
}

export interface Section {
  readonly title: string;
  /** The call that takes the definition. */
  readonly use: string;
  /** Where the package lists the ids of such definitions. */
  readonly provides?: ClaimKind;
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
const PACKAGE_API = 'game/packages/packageApi.ts';
const SYSTEMS = 'game/packages/roundSystems.ts';
const BLOCKS = 'game/logic/language/blockDefinition.ts';
const CAMERA = 'simulation/controls/cameraController.ts';
const VEHICLE = 'simulation/controls/vehicleController.ts';

/** The conditions or actions of an object's rules, as rules spell them. */
const operationRows = (operations: readonly BehaviorDescriptor[]): FieldRow[] =>
  operations.map(({ id, label, help, inputs, capabilities }) => ({
    path: `{ ${[`type: '${id}'`, ...Object.keys(inputs)].join(', ')} }`,
    type: Object.entries(inputs)
      .map(([name, input]) => `\`${name}\`: ${inputText(input)}`)
      .join('; '),
    comment: [
      help === label ? `${label}.` : help,
      ...capabilities.filter((name) => name !== 'physics').map((name) => `Needs \`components.${name}\`.`),
    ].join(' '),
  }));

function inputText({ type, values, unit, optional, default: value }: BehaviorInput): string {
  const words =
    values?.map((each) => `\`"${each}"\``).join(' or ') ?? type.replace(/^(identifier|.*Id)$/, 'string');
  const measured = unit === undefined ? words : `${words} in ${unit}`;
  if (value !== undefined) return `${measured}, ${JSON.stringify(value)} by default`;
  return optional ? `${measured}, optional` : measured;
}

const OBJECT_EVENTS: Readonly<Record<AuthoredRule['event'], string>> = {
  'object.created': 'The object was placed.',
  'object.used': 'Somebody used it with the interact key. Needs `components.interaction`.',
  'object.activated': 'It was used, or got the signal "activate" from a linked object.',
  'object.deactivated':
    'The same with the signal "deactivate", or with the next use if `interaction` has `toggle`.',
  'object.damaged': 'It lost health. Needs `components.health`.',
  'object.zeroHealth': 'Its health has reached 0. An object without a rule for this event is removed.',
  'object.impact': 'Something pushed against it. Combine it with `impactAbove`: light contacts count, too.',
  'object.timerFinished': 'A timer that a rule started has run out. `timerName` tells which.',
};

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

const COMMANDS = `Anyone on a server may run a command, unless its \`permission\` says otherwise:

\`\`\`js
api.console.define('shop.money', {
  permission: 'admin',
  args: [{ name: 'amount', type: 'integer', min: 0 }],
  run: ({ participant }, { amount }) => {
    participant.data.money = amount;
  },
});
\`\`\``;

const SYSTEM_EXAMPLE = `The constructor gets the context. This system heals whoever kills somebody, in every mode:

\`\`\`js
api.systems.define('bounty.healing', {
  autoStart: true,
  System: class {
    constructor({ api, on }) {
      on('died', ({ killer }) => {
        if (killer) api.gameplay.vitals.heal(killer, 25);
      });
    }
  },
});
\`\`\``;

const STATE = `\`api.state.track(type, entity)\` sends an entity to the players whom the schema lets see it. The game draws nothing for
it: a HUD gets its data from the mode's \`status\`.`;

const SERVICES = `A mode finds them in \`this.game\`, a console command in the \`game\` of its context, and an addon in \`api.gameplay\`.
An argument in braces is an object with these fields, most of which may be left out.`;

const HUDS = `It is hidden until the \`start\` of a system or the \`setup\` of a mode shows it for the round:

\`\`\`js
api.ui.hud.present('shop.wallet', {
  read: (viewer) => ({ values: { money: { value: viewer?.data.money ?? 0 } } }), // Null hides it from this player.
});
\`\`\`

\`values\` has what changes, by the element's id: its \`value\` (the text, or how far a bar is filled), \`max\`, \`visible\`,
\`color\`, or a list's \`rows\`. With \`cursor: true\` beside them, the cursor is free, and \`press(viewer, id)\` gets the clicked
buttons.`;

const KEYS = `A mode gets keys of its own through a profile with \`ui: true\`:

\`\`\`js
static provides = { inputProfiles: ['flags.keys'] };
static controls = { ui: 'flags.keys' };
static commands = { 'flags.plant': { run: 'plant' } }; // Calls the mode's plant(participant).

static install(api) {
  const plant = { type: 'button', keys: ['KeyJ'], label: 'Plant a flag' };
  api.controls.inputs.define('flags.keys', { apiVersion: 1, ui: true, actions: { plant } });
}
\`\`\`

Its HUD hears of them:

\`\`\`js
onAction(id) {
  if (id !== 'plant') return false;
  this.view.command('flags.plant');
  return true;
}
\`\`\``;

const CAMERAS = 'Players can choose a camera in modes that list its id in their `static views`.';

const SLOWED = `This one halves the walking speed. \`game.controls.movement.assign(actor, 'frost.slow')\` gives it to somebody, and the id
"humanoid" ends it:

\`\`\`js
api.controls.movement.define('frost.slow', {
  apiVersion: 1,
  step(context) {
    const { state, position: from } = context.actor;
    if (state === 'air') return context.air();
    context.ground();
    const to = context.actor.position;
    context.move([(from[0] - to[0]) / 2, 0, (from[2] - to[2]) / 2]);
  },
  jump: (context) => context.standardJump(),
});
\`\`\``;

const TIMERS = `\`game.resources.create()\` returns one. Unlike those of \`setTimeout\`, its timers wait while the game is paused, and end with
the round:

\`\`\`js
const alarm = this.game.resources.create('alarm');
alarm.after('end', 10, () => this.game.chat.send({ text: 'The alarm is over' }));
\`\`\``;

const WIDGETS = `In a mode's HUD, \`panel\`, \`counter\`, \`bar\`, \`list\`, \`button\` and \`notice\` take the same options. Each returns a
widget with \`update(options)\`, \`show(visible)\` and \`destroy()\`.`;
const MARKERS =
  '`this.ui.marker(options)` returns a marker. Call its `update(options)` with all options every frame.';
const DIALOGS = '`this.ui.dialog(options)` returns a dialog with `open()`, `close()` and a `body` to fill.';
const SCREENS = `\`this.ui.screen(options)\` returns a screen with \`open(args)\` and \`close()\`. It also takes the screen's settings, such as \`label\`.`;

const HUD_EVENTS = recordKeys<keyof WindowEvents>({
  cash: true,
  chat: true,
  died: true,
  explosion: true,
  hitConfirm: true,
  screen: true,
  shot: true,
  vehicleShot: true,
});

const EVENTS = `A mode and a HUD call \`this.listen(name, handler)\` instead, and a system the \`on\` of its context: those end with the
round, while \`api.events.on\` would add one more listener each round. The handler receives one object with these fields.
Packages add events of their own with \`api.events.emit('<package id>.<name>', event)\`.

On a server, a HUD receives only ${HUD_EVENTS.map((name) => `\`${name}\``).join(', ')}. Put whatever else it shows into the mode's status,
and also what it counts: a window that was hidden has missed events.
The listeners of \`api.events.on\` hear the same events again in each player's window. There they end at what only the server
does, such as \`api.gameplay\` and \`api.npc.spawn\`, so what they show should come before.`;

const RULES = `An object that burns for five seconds when it is shot to pieces, and then explodes:

\`\`\`js
components: { health: { maximum: 40 }, timer: { duration: 5 }, explosion: { damage: 120, radius: 6 } },
behavior: {
  version: 1,
  rules: [
    { id: 'burn', event: 'object.zeroHealth', actions: [{ type: 'startTimer' }] },
    { id: 'burst', event: 'object.timerFinished', actions: [{ type: 'explode' }, { type: 'remove' }] },
  ],
},
\`\`\``;

export const SECTIONS: readonly Section[] = [
  {
    title: 'Manifests',
    use: 'manifest.json',
    tables: [
      {
        title: 'Manifests',
        file: 'content/packages/catalogRecord.ts',
        name: 'PackageDescription',
      },
    ],
  },
  {
    title: 'Items',
    use: 'api.content.items.add(id, item)',
    provides: 'items',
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
    provides: 'weaponModels',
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
    provides: 'props',
    type: 'PropDefinition',
    tables: [{ title: 'Props', file: 'content/stock/props.ts', name: 'PropDefinition' }],
  },
  {
    title: 'Outfits',
    use: 'api.content.outfits.add(id, [entry, …])',
    provides: 'outfits',
    type: 'Outfit',
    tables: [{ title: 'Outfits', file: 'content/stock/outfits.ts', name: 'OutfitEntry' }],
  },
  {
    title: 'Objects',
    use: 'api.objects.define(id, object)',
    provides: 'objects',
    type: 'AuthoredObject',
    tables: [
      {
        title: 'Objects',
        file: OBJECTS,
        name: 'AuthoredObject',
        defaults: objectDefinition({ label: 'Object', size: [1, 1, 1], color: 0 }),
      },
      { title: 'Rules of an object', file: CATALOG, name: 'AuthoredRule', note: RULES },
      {
        title: 'Events of an object',
        file: CATALOG,
        name: 'RuleEvent',
        received: true,
        rows: Object.entries(OBJECT_EVENTS).map(([path, comment]) => ({ path, comment })),
      },
      {
        title: 'Conditions',
        file: CATALOG,
        name: 'AuthoredCondition',
        received: true,
        rows: operationRows(OBJECT_BEHAVIOR_CATALOG.conditions),
      },
      {
        title: 'Actions',
        file: CATALOG,
        name: 'AuthoredAction',
        received: true,
        rows: operationRows(OBJECT_BEHAVIOR_CATALOG.actions),
      },
    ],
  },
  {
    title: 'Object models',
    use: 'api.objectModels.define(id, model)',
    provides: 'objectModels',
    type: 'AuthoredObjectModel',
    tables: [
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
    provides: 'assemblies',
    type: 'AuthoredAssembly',
    tables: [{ title: 'Assemblies', file: 'content/documents/assembly.ts', name: 'AuthoredAssembly' }],
  },
  {
    title: 'Vehicles',
    use: 'api.vehicles.define(id, vehicle)',
    provides: 'vehicles',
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
    provides: 'bodies',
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
    provides: 'roles',
    type: 'RoleDefinition',
    tables: [
      { title: 'Roles', file: ROLES, name: 'RoleSpec', defaults: { profile: BASE_PROFILE } },
      { title: 'Looks', file: ROLES, name: 'RoleLook' },
    ],
  },
  {
    title: 'NPC behaviours',
    use: 'api.npc.behaviors.define(behavior)',
    provides: 'behaviors',
    type: 'NpcBehavior',
    tables: [{ title: 'NPC behaviours', file: 'simulation/roles/behavior.ts', name: 'GivenBehavior' }],
  },
  {
    title: 'HUDs',
    use: 'api.ui.hud.define(id, hud)',
    provides: 'huds',
    type: 'AuthoredHud',
    tables: [
      { title: 'HUDs', file: HUD, name: 'AuthoredHud', note: HUDS },
      {
        title: 'HUD elements',
        file: HUD,
        name: 'AuthoredHudElement',
        defaults: hudElement,
      },
    ],
  },
  {
    title: 'HUD widgets',
    use: 'this.ui.counter(options)',
    tables: [
      {
        title: 'HUD widgets',
        file: 'sdk/hud/kit/widget.ts',
        name: 'WidgetOptions',
        defaults: layoutOptions(),
        note: WIDGETS,
      },
      { title: 'Markers', file: 'sdk/hud/kit/marker.ts', name: 'MarkerOptions', note: MARKERS },
      { title: 'Dialogs', file: 'sdk/hud/kit/dialog.ts', name: 'DialogOptions', note: DIALOGS },
      { title: 'Screens', file: 'sdk/hud/kit/screen.ts', name: 'ScreenOptions', depth: 1, note: SCREENS },
      {
        title: 'Hooks and members of a HUD',
        file: 'sdk/hud/modeHud.ts',
        name: 'ModeHud',
        received: true,
        depth: 1,
        omit: ['core', 'disposed', 'unsubscribe', 'changes', 'onKey'],
      },
      { title: 'View of a HUD', file: 'sdk/hud/modeView.ts', name: 'ModeView', received: true, depth: 1 },
    ],
  },
  {
    title: 'Panels',
    use: 'api.ui.define(id, tree)',
    provides: 'ui',
    type: 'UITree',
    tables: [{ title: 'Panels', file: 'content/definitions/ui/uiTree.ts', name: 'UINode' }],
  },
  {
    title: 'Input profiles',
    use: 'api.controls.inputs.define(id, profile)',
    provides: 'inputProfiles',
    type: 'AuthoredInputProfile',
    tables: [
      {
        title: 'Input profiles',
        file: 'content/definitions/input/inputProfile.ts',
        name: 'AuthoredInputProfile',
        note: KEYS,
      },
      { title: 'Touch controls', file: 'content/definitions/input/inputBindings.ts', name: 'TouchSpec' },
    ],
  },
  {
    title: 'Movement controllers',
    use: 'api.controls.movement.define(id, controller)',
    provides: 'movementControllers',
    type: 'MovementController',
    tables: [
      { title: 'Movement controllers', file: MOVEMENT, name: 'MovementController', note: SLOWED },
      { title: 'Movement context', file: MOVEMENT, name: 'MovementContext', received: true },
    ],
  },
  {
    title: 'Camera controllers',
    use: 'api.controls.cameras.define(id, controller)',
    provides: 'cameraControllers',
    type: 'CameraController',
    tables: [
      { title: 'Camera controllers', file: CAMERA, name: 'CameraController', note: CAMERAS },
      { title: 'Camera context', file: CAMERA, name: 'CameraContext', received: true },
      { title: 'Camera pose', file: CAMERA, name: 'CameraPose' },
    ],
  },
  {
    title: 'Vehicle controllers',
    use: 'api.controls.vehicles.define(id, controller)',
    provides: 'vehicleControllers',
    type: 'VehicleController',
    tables: [
      { title: 'Vehicle controllers', file: VEHICLE, name: 'VehicleController' },
      { title: 'Vehicle context', file: VEHICLE, name: 'VehicleContext', received: true },
      { title: 'Vehicle report', file: VEHICLE, name: 'VehicleReport' },
    ],
  },
  {
    title: 'Console commands',
    use: 'api.console.define(id, command)',
    provides: 'consoleCommands',
    type: 'CommandDefinition',
    tables: [
      {
        title: 'Console commands',
        file: 'session/console/consoleDefinition.ts',
        name: 'ConsoleDefinition',
        note: COMMANDS,
      },
      { title: 'Command context', file: PACKAGE_API, name: 'CommandContext', received: true, depth: 1 },
    ],
  },
  {
    title: 'Systems',
    use: 'api.systems.define(id, system)',
    provides: 'systems',
    type: 'SystemDefinition',
    tables: [
      { title: 'Systems', file: SYSTEMS, name: 'SystemDefinition', note: SYSTEM_EXAMPLE },
      { title: 'Methods of a system', file: SYSTEMS, name: 'PackageSystem' },
      { title: 'System context', file: SYSTEMS, name: 'SystemContext', received: true },
    ],
  },
  {
    title: 'Replicated state',
    use: 'api.state.define(type, schema)',
    provides: 'state',
    type: 'StateDefinition',
    tables: [
      {
        title: 'Replicated state',
        file: 'session/replication/stateType.ts',
        name: 'StateSchema',
        note: STATE,
      },
    ],
  },
  {
    title: 'Logic blocks',
    use: 'api.logic.blocks.define(type, block)',
    provides: 'logicBlocks',
    type: 'BlockDefinition',
    tables: [
      { title: 'Logic blocks', file: BLOCKS, name: 'BlockDefinition' },
      { title: 'Fields and slots of a block', file: 'game/logic/language/slots.ts', name: 'BlockArg' },
      { title: 'Block context', file: BLOCKS, name: 'BlockIo', received: true, depth: 1 },
      {
        title: 'Services of a block',
        file: 'game/logic/language/services.ts',
        name: 'RuntimeServices',
        received: true,
      },
    ],
  },
  {
    title: 'Events',
    use: 'api.events.on(name, handler)',
    tables: [
      {
        title: 'Events',
        file: 'game/world/worldEvents.ts',
        name: 'WorldEvents',
        events: true,
        received: true,
        note: EVENTS,
      },
    ],
  },
  {
    title: 'Maps',
    use: 'export default map',
    type: 'MapDefinition',
    tables: [
      { title: 'Maps', file: 'simulation/map/mapDefinition.ts', name: 'MapDefinition' },
      { title: 'What build returns', file: 'simulation/map/mapOutline.ts', name: 'MapOutline', depth: 1 },
      { title: 'Data of a saved map', file: 'content/documents/mapDocument.ts', name: 'MapData' },
    ],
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
    use: 'export default class extends GameMode',
    tables: [
      {
        title: 'Hooks and members of a mode',
        file: 'game/modes/gameMode.ts',
        name: 'GameMode',
        received: true,
        depth: 1,
        omit: ['_runtime', 'unsubscribe'],
      },
      {
        title: 'Hooks without a default',
        file: 'game/world/worldEvents.ts',
        name: 'WorldMode',
        beside: 'GameMode',
        received: true,
        depth: 1,
      },
      {
        title: 'Hooks for the tool gun',
        file: 'game/sandbox/tools/sandboxHooks.ts',
        name: 'SandboxHooks',
        received: true,
        depth: 1,
      },
      {
        title: 'Services of a mode',
        file: 'game/services/modeServices.ts',
        name: 'ModeServices',
        received: true,
        depth: 2,
        note: SERVICES,
      },
      {
        title: 'Resource groups',
        file: 'game/scripts/resourceGroup.ts',
        name: 'ScriptGroup',
        received: true,
        depth: 1,
        note: TIMERS,
      },
      {
        title: 'Policy of an NPC',
        file: 'simulation/npc/brain/policyController.ts',
        name: 'NpcPolicy',
        received: true,
        note: 'The factory that `npc.control` takes gets the agent of the NPC, and returns this.',
      },
      {
        title: 'Agent of an NPC',
        file: 'game/services/npcs/npcAgent.ts',
        name: 'NpcAgent',
        received: true,
        depth: 1,
        note: '`npc.agent(actor)` returns it, and the behaviours that `npc.attach` adds get it.',
      },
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
