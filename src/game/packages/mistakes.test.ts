// What a modder reads after a typical mistake. All rows are installed side by side and played one after another, as in
// the headless host.
import { expect, onTestFinished, test, vi } from 'vitest';
import { INSTALLED_ADDONS } from '#content/packages/installedAddons.ts';
import { isPackageAvailable, PACKAGE_ISSUES } from '#content/packages/installedPackages.ts';
import type { Guard } from '#core/guard.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { MAPS } from '#simulation/map/mapCatalogue.ts';
import type { PackageFiles } from '#testing/testContent.ts';
import { addonPackage, modePackage } from '#testing/testContent.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import { createWorld } from '../createWorld.ts';
import { installedContent } from '../installedContent.ts';
import { MODES } from '../modes/modeCatalogue.ts';
import { EVENT_NAMES } from '../world/eventNames.ts';
import type { World } from '../world/world.ts';
import { packageIssues } from './packageIssues.ts';
import type { PackageManager } from './packageManager.ts';

interface Mistake {
  /** The row's packages. Their folders' names must be unique in the table: messages are assigned to rows by them. */
  readonly files: PackageFiles;
  /** Everything that is printed about the row, in order. */
  readonly says: readonly string[];
  /** What brings the mistake to light, if installing the packages and playing their modes and maps doesn't. */
  readonly play?: (world: World) => readonly string[];
}

/** A mode whose class has the given members. */
const mode = (id: string, members: string, manifest?: object): PackageFiles =>
  modePackage(
    id,
    `import { GameMode } from '../../js/sdk/modes.js';
export default class extends GameMode {
${members}
}`,
    manifest,
  );

/** An addon whose `install` function has the given body; `provides` is the source of an object. */
const addon = (id: string, install: string, provides = '{}'): PackageFiles =>
  addonPackage(
    id,
    `export default { id: '${id}', version: '1.0.0', provides: ${provides}, install(api) {
${install}
} };`,
  );

/** A playable map, with the given members in its definition. */
const map = (id: string, members: string, manifest?: object): PackageFiles => ({
  [`maps/${id}/manifest.json`]: JSON.stringify({ id, version: '1.0.0', entry: 'index.js', ...manifest }),
  [`maps/${id}/index.js`]: `import flat from '../flat/flat.js';
export default { ...flat, id: '${id}', ${members} };`,
});
/** An addon with one item, a copy of a stock item with changed fields. */
const item = (id: string, stock: string, changes: string): PackageFiles =>
  addon(
    id,
    `api.content.items.add('${id}.thing', { ...api.content.items.get('${stock}'), ${changes} });`,
    `{ items: ['${id}.thing'] }`,
  );

/** An addon with one object that has the given fields. */
const object = (id: string, fields: string): PackageFiles =>
  addon(id, `api.objects.define('${id}.thing', { ${fields} });`, `{ objects: ['${id}.thing'] }`);

/** An asset pack with the given assets. */
const assets = (id: string, fields: string): PackageFiles => ({
  [`assetpacks/${id}/manifest.json`]: JSON.stringify({ id, version: '1.0.0', entry: 'index.js' }),
  [`assetpacks/${id}/index.js`]: `export default { assets: { ${fields} } };`,
});

/** What is printed for an addon that failed in the second line of its script. */
const unavailable = (id: string, reason: string): string =>
  `addon:${id} (addons/${id}) unavailable: Package ${id} failed to install: ${reason} (at addons/${id}/index.js:2)`;

function failureOf(choose: () => unknown): readonly string[] {
  try {
    choose();
    return [];
  } catch (failure) {
    return [reasonOf(failure)];
  }
}

const MISTAKES: Readonly<Record<string, Mistake>> = {
  'a script that never finishes loading': {
    files: modePackage('endless', 'setImmediate(globalThis.passTime); await new Promise(() => {});'),
    says: [
      'mode:endless (gamemodes/endless) unavailable: index.js is still loading after 30 seconds. Look for an "await" outside of functions',
    ],
  },
  'an event that does not exist': {
    files: mode('wrong-event', `setup() { this.listen('dead', () => {}); }`),
    says: [
      `The round could not start: There is no event "dead". The events are: ${EVENT_NAMES.join(', ')} (at gamemodes/wrong-event/index.js:3)`,
    ],
  },
  'a listener that does not exist': {
    files: mode('no-listener', `setup() { this.listen('died', this.onDied); }`),
    says: [
      `The round could not start: A listener of "died" must be a function (at gamemodes/no-listener/index.js:3)`,
    ],
  },
  'a constructor that passes nothing on': {
    files: mode('blocked', 'constructor() { super(); }'),
    says: [
      `The round could not start: A constructor must pass on all that it is given: constructor(...given) { super(...given); } (at gamemodes/blocked/index.js:3)`,
    ],
  },
  'a constructor that passes on the world alone': {
    files: mode('half-blocked', 'constructor(world) { super(world); }'),
    says: [
      `The host's settings are lost: A constructor must pass on all that it is given: constructor(...given) { super(...given); } (at gamemodes/half-blocked/index.js:3)`,
    ],
  },
  'a script without a default export, of a mode': {
    files: modePackage('unexported-mode', 'export class Hill {}'),
    says: [
      `mode:unexported-mode (gamemodes/unexported-mode) unavailable: Mode unexported-mode must extend GameMode (index.js has no "export default class")`,
    ],
  },
  'a script without a default export, of an addon': {
    files: addonPackage('unexported-addon', 'export const addon = {}'),
    says: [
      `addon:unexported-addon (addons/unexported-addon) unavailable: Addon entry disagrees with manifest: unexported-addon (index.js has no "export default { … }")`,
    ],
  },
  'a script without a default export, of a map': {
    files: { ...map('unexported-map', ''), 'maps/unexported-map/index.js': 'export const id = 5;' },
    says: [
      `map:unexported-map (maps/unexported-map) unavailable: Invalid map package: unexported-map (its entry has no map as its default export)`,
    ],
  },
  'another version in the script': {
    files: addonPackage('outdated', `export default { id: 'outdated', version: '1.1.0' };`),
    says: [
      `addon:outdated (addons/outdated) unavailable: Addon entry disagrees with manifest: outdated (its version is "1.0.0" in the manifest, but "1.1.0" in index.js)`,
    ],
  },
  'another id in the script': {
    files: addonPackage('renamed', `export default { id: 'named', version: '1.0.0' };`),
    says: [
      `addon:renamed (addons/renamed) unavailable: Addon entry disagrees with manifest: renamed (its id is "renamed" in the manifest, but "named" in index.js)`,
    ],
  },
  'a missing manifest': {
    files: { 'addons/unlisted/index.js': 'export default {};' },
    says: [`addons/unlisted: There is no file "manifest.json"`],
  },
  'a comma too many in a manifest': {
    files: {
      ...addon('comma', ''),
      'addons/comma/manifest.json': `{\n  "id": "comma",\n  "version": "1.0.0",\n}`,
    },
    says: [`addons/comma: Invalid JSON (manifest.json:4): No comma may stand before a closing bracket`],
  },
  'a manifest for another folder': {
    files: addonPackage('misplaced', '', { type: 'mode' }),
    says: [
      `addons/misplaced: Invalid package manifest: addons/misplaced/manifest.json ("type" must be "addon" in this folder)`,
    ],
  },
  'a missing script': {
    files: {
      'addons/scriptless/manifest.json': '{ "id": "scriptless", "version": "1.0.0", "entry": "index.js" }',
    },
    says: [
      `addons/scriptless: Missing or unsafe package entry: addons/scriptless/manifest.json ("entry" names "index.js", which isn't there)`,
    ],
  },
  'a missing import': {
    files: addonPackage('importer', `import './rules.js';`),
    says: [
      `addon:importer (addons/importer) unavailable: Cannot find module './rules.js' imported from addons/importer/index.js (at addons/importer/index.js:1)`,
    ],
  },
  'a requirement that is not installed': {
    files: addonPackage('needy', '', { requires: ['addon:becon'] }),
    says: [`addon:needy unavailable: requires addon:becon`],
  },
  'a requirement without its type': {
    files: addonPackage('typeless', '', { requires: ['beacon'] }),
    says: [
      `addon:typeless unavailable: Invalid dependency (write "beacon" with its type, such as "addon:beacon")`,
    ],
  },
  'a console command that throws': {
    files: addon(
      'commander',
      `api.console.define('commander.go', { label: 'Go', run() { throw new Error('no way'); } });`,
      `{ consoleCommands: ['commander.go'] }`,
    ),
    play: ({ packages, player }) => {
      const { console } = packages as PackageManager;
      return console.execute('commander.go', { permission: 'developer', player } as never).lines;
    },
    says: [`no way (at addons/commander/index.js:2)`],
  },
  'a misspelt hook and static, and a forgotten super.update': {
    files: mode(
      'misspelt',
      `  static hud = class {};
  onDeth() {}
  update(dt) {
    this.updates(dt);
  }
  updates() {}
  countSheep() {}
  install() {}`,
    ),
    says: [
      `mode:misspelt (gamemodes/misspelt): The game never uses "onDeth". Did you mean "onDeath"? (at gamemodes/misspelt/index.js:4)`,
      `mode:misspelt (gamemodes/misspelt): The game never uses "install". Did you mean "static install"? (at gamemodes/misspelt/index.js:10)`,
      `mode:misspelt (gamemodes/misspelt): The game never uses "static hud". Did you mean "static Hud"? (at gamemodes/misspelt/index.js:3)`,
      `mode:misspelt (gamemodes/misspelt): update must call super.update(dt). Without it, this.time stays at 0 (at gamemodes/misspelt/index.js:5)`,
    ],
  },
  'fields that must be static': {
    files: mode(
      'unstatic',
      `  // Don't read this { as code
  multiplayer = true
  hud = class { label = 'Mine'; };
  sessionFields = [
    { id: 'night', label: 'Night', type: 'boolean', path: 'night' },
  ]
  spawnMenu = undefined;
  roles = ['cook'];
  setup() {
    let label;
    label = this.roles[0];
  }`,
    ),
    says: [
      `mode:unstatic (gamemodes/unstatic): The game never uses "multiplayer". Did you mean "static multiplayer"? (at gamemodes/unstatic/index.js:4)`,
      `mode:unstatic (gamemodes/unstatic): The game never uses "hud". Did you mean "static Hud"? (at gamemodes/unstatic/index.js:5)`,
      `mode:unstatic (gamemodes/unstatic): The game never uses "sessionFields". Did you mean "static sessionFields"? (at gamemodes/unstatic/index.js:6)`,
    ],
  },
  'a misspelt hook of a HUD': {
    files: modePackage(
      'blank-hud',
      `import { GameMode, ModeHud } from '../../js/sdk/modes.js';
class Panel extends ModeHud {
  updtae() { this.redraw(); }
  redraw() {}
}
export default class extends GameMode { static Hud = Panel; }`,
    ),
    says: [
      'mode:blank-hud (gamemodes/blank-hud): The game never uses "updtae". Did you mean "update"? (at gamemodes/blank-hud/index.js:3)',
    ],
  },
  'a misspelt member of an addon': {
    files: addonPackage(
      'uninstalled',
      `export default { id: 'uninstalled', version: '1.0.0',

  instal(api) {} };`,
    ),
    says: [
      'addon:uninstalled (addons/uninstalled): The game never uses "instal". Did you mean "install"? (at addons/uninstalled/index.js:3)',
    ],
  },
  'a requirement that only the script of an addon names': {
    files: addonPackage(
      'demanding',
      `export default { id: 'demanding', version: '1.0.0', requires: ['becon'] };`,
    ),
    says: [
      "addon:demanding (addons/demanding) unavailable: Package demanding requires becon, which isn't installed",
    ],
  },
  'a chat message that is only a text': {
    files: mode('wordless', `setup() { this.game.chat.send('Hello'); }`),
    says: [
      `The round could not start: A message needs a text: chat.send({ text: 'Hello' }) (at gamemodes/wordless/index.js:3)`,
    ],
  },
  'an NPC with an unknown role': {
    files: mode('casting', `setup() { this.game.npc.spawn({ role: 'soldir' }); }`),
    says: ['The round could not start: No role "soldir" (at gamemodes/casting/index.js:3)'],
  },
  'a mistyped service': {
    files: mode('no-service', 'setup() { this.game.chta.send({}); }'),
    says: [
      "The round could not start: Cannot read properties of undefined (reading 'send') (at gamemodes/no-service/index.js:3)",
    ],
  },
  'a name that the addon does not declare': {
    files: addon('undeclared', `api.bodies.define('giant', {});`),
    says: [
      `addon:undeclared (addons/undeclared) unavailable: Package undeclared failed to install: Package undeclared registers bodie "giant" but doesn't list it in provides.bodies (at addons/undeclared/index.js:2)`,
    ],
  },
  'a mode that other packages require and that does not load': {
    files: {
      ...modePackage('lost', 'export default 5'),
      ...mode('lost-heir', '', { requires: ['mode:lost'] }),
      ...addonPackage(
        'lost-addon',
        `export default { id: 'lost-addon', version: '1.0.0', install() { throw new Error('It runs'); } };`,
        { requires: ['mode:lost'] },
      ),
      ...map('lost-map', '', { requires: ['mode:lost'] }),
    },
    says: [
      'mode:lost (gamemodes/lost) unavailable: Mode lost must extend GameMode (import that class from "../../js/sdk/modes.js")',
      'addon:lost-addon (addons/lost-addon) unavailable: dependency mode:lost could not load',
      'map:lost-map (maps/lost-map) unavailable: dependency mode:lost could not load',
      'mode:lost-heir (gamemodes/lost-heir) unavailable: dependency mode:lost could not load',
    ],
  },
  'a mode that is chosen although its script failed': {
    files: modePackage('chosen-mode', 'export default 5'),
    play: ({ modes }) => failureOf(() => installedContent('mode', 'chosen-mode', modes)),
    says: [
      'mode:chosen-mode (gamemodes/chosen-mode) unavailable: Mode chosen-mode must extend GameMode (import that class from "../../js/sdk/modes.js")',
      'The mode "chosen-mode" could not be loaded: Mode chosen-mode must extend GameMode (import that class from "../../js/sdk/modes.js")',
    ],
  },
  'a map that is chosen although it has no manifest': {
    files: { 'maps/chosen-map/index.js': 'export default {};' },
    play: () => failureOf(() => installedContent('map', 'chosen-map', MAPS)),
    says: [
      'maps/chosen-map: There is no file "manifest.json"',
      'The map "chosen-map" could not be loaded: There is no file "manifest.json"',
    ],
  },
  'a mode that an addon requires and that has an unknown role': {
    files: {
      ...mode('roleless', `static roles = { cook: { loadout: ['ladle'] } };`),
      ...addonPackage(
        'roleless-addon',
        `export default { id: 'roleless-addon', version: '1.0.0', install() { throw new Error('It runs'); } };`,
        { requires: ['mode:roleless'] },
      ),
    },
    says: [
      'mode:roleless (gamemodes/roleless) unavailable: Invalid NPC roles:\nRole cook (package mode.roleless): equipment: unknown item ladle',
      'addon:roleless-addon (addons/roleless-addon) unavailable: dependency mode:roleless could not load',
    ],
  },
  'a misspelt field that a gun needs': {
    files: item('slow-gun', 'rifle', 'fireInterval: undefined, fireIntervall: 0.2'),
    says: [
      unavailable(
        'slow-gun',
        'items "slow-gun.thing" has an unknown field "fireIntervall"; did you mean "fireInterval"?',
      ),
    ],
  },
  'a missing field of a melee weapon': {
    files: item('blunt', 'knife', 'swing: undefined'),
    says: [unavailable('blunt', 'items "blunt.thing" needs a number as swing')],
  },
  'a text for a number': {
    files: item('texts', 'rifle', `recoil: '0.1'`),
    says: [unavailable('texts', 'items "texts.thing" needs a number as recoil')],
  },
  'a misspelt field of a projectile': {
    files: item('lame', 'rpg', 'projectile: { sped: 30 }'),
    says: [
      unavailable('lame', 'items "lame.thing" has an unknown field "projectile.sped"; did you mean "speed"?'),
    ],
  },
  'unknown ammunition': {
    files: item('no-rounds', 'rifle', `ammo: 'amo556'`),
    says: [
      unavailable(
        'no-rounds',
        'items "no-rounds.thing" has an unknown ammo "amo556"; did you mean "ammo556"?',
      ),
    ],
  },
  'ammunition that resembles none': {
    files: item('no-bolt', 'rifle', `ammo: 'bolt'`),
    says: [
      unavailable(
        'no-bolt',
        'items "no-bolt.thing" has an unknown ammo "bolt"; use one of ammo9, ammo38, ammo357, ammo556, ammo762, ammo12g, ammo50, rocket',
      ),
    ],
  },
  'a slot that does not exist': {
    files: item('no-slot', 'rifle', `equip: 'primry'`),
    says: [
      unavailable('no-slot', 'items "no-slot.thing" has an unknown equip "primry"; did you mean "primary"?'),
    ],
  },
  'a misspelt optional field': {
    files: item('pocketed', 'knife', `equip: undefined, equp: 'melee'`),
    says: [
      'items "pocketed.thing" has an unknown field "equp"; did you mean "equip"? (at addons/pocketed/index.js:2)',
    ],
  },
  'an unknown kind of item': {
    files: item('kindless', 'rifle', `kind: 'gunn'`),
    says: [
      'items "kindless.thing" has an unknown kind "gunn"; did you mean "gun"? (at addons/kindless/index.js:2)',
    ],
  },
  'a weapon model without its version': {
    files: addon(
      'no-version',
      `api.content.weaponModels.add('no-version.model', { url: 'a.glb' });`,
      `{ weaponModels: ['no-version.model'] }`,
    ),
    says: [unavailable('no-version', 'Invalid weapon model definition: apiVersion must be 1')],
  },
  'weapon models with and without their files': {
    files: {
      ...addon(
        'gunless',
        `api.content.weaponModels.add('gunless.there', { apiVersion: 1, url: 'addons/gunless/there%20it%20is.glb?1' });
api.content.weaponModels.add('gunless.here', { apiVersion: 1, url: new URL('there it is.glb', import.meta.url).href });
api.content.weaponModels.add('gunless.away', { apiVersion: 1, url: 'addons/gunless/away.glb' });`,
        `{ weaponModels: ['gunless.there', 'gunless.here', 'gunless.away'] }`,
      ),
      'addons/gunless/there it is.glb': '',
    },
    says: [
      'weaponModels "gunless.away": There is no file "addons/gunless/away.glb" (at addons/gunless/index.js:4)',
    ],
  },
  'a missing model of an asset pack': {
    files: {
      ...assets('cellar', `bottle: { type: 'model', url: 'models/botle.glb' }`),
      'assetpacks/cellar/models/bottle.glb': '',
    },
    says: [
      'assets:cellar (assetpacks/cellar): Asset cellar:bottle: There is no file "assetpacks/cellar/models/botle.glb" (at assetpacks/cellar/index.js:1)',
    ],
  },
  'a vehicle whose model is missing': {
    files: addon(
      'no-model',
      `api.vehicles.define('no-model.raft', {
        kind: 'boat',
        model: { apiVersion: 1, url: 'addons/no-model/raft.glb' },
      });`,
      `{ vehicles: ['no-model.raft'] }`,
    ),
    says: [
      'Vehicle no-model.raft unavailable: Vehicle model could not load: no-model.raft (addons/no-model/raft.glb)',
    ],
  },
  'a vehicle based on one of an addon that is not required': {
    files: addon('base-car', `api.vehicles.get('zembrick-vehicles.car');`),
    says: [
      'addon:base-car (addons/base-car) unavailable: Package base-car failed to install: Unknown vehicle: zembrick-vehicles.car. It belongs to the addon zembrick-vehicles: list that in requires (at addons/base-car/index.js:2)',
    ],
  },
  'a map whose base names no districts': {
    files: map('no-districts', `bases: [{ id: 'reds', label: 'Reds' }], build() {}`),
    says: [
      'map:no-districts (maps/no-districts) unavailable: Invalid map package: no-districts ("bases[0].districts" must list the names of districts)',
    ],
  },
  'a map builder that returns nothing': {
    files: map('no-return', 'build() {}'),
    says: ['The round could not start: Map no-return: "build" must return the map'],
  },
  'a map without a height': {
    files: map('no-height', 'build: () => ({ heigthAt: () => 2 })'),
    says: [
      'The round could not start: Map no-height: the "heightAt" that "build" returns must be a function (x, z) that returns the height of the ground',
    ],
  },
  'a misspelt name of a body, a role and a vehicle': {
    files: addon(
      'wordy',
      `api.bodies.define('wordy.bear', { walkspeed: 5 });
api.npc.roles.define('wordy.bear', { boddy: 'wordy.bear' });
api.vehicles.define('wordy.raft', { kind: 'boat', maxspeed: 5, model: { apiVersion: 1, url: 'raft.glb' } });`,
      `{ bodies: ['wordy.bear'], roles: ['wordy.bear'], vehicles: ['wordy.raft'] }`,
    ),
    says: [
      'bodies "wordy.bear" has an unknown field "walkspeed"; did you mean "walkSpeed"? (at addons/wordy/index.js:2)',
      'roles "wordy.bear" has an unknown field "boddy"; did you mean "body"? (at addons/wordy/index.js:3)',
      'vehicles "wordy.raft" has an unknown field "maxspeed"; did you mean "maxSpeed"? (at addons/wordy/index.js:4)',
      'Vehicle wordy.raft unavailable: Vehicle model could not load: wordy.raft (raft.glb)',
    ],
  },
  'an item that is added twice': {
    files: addon(
      'twice',
      `for (const name of ['Key', 'Door key']) api.content.items.add('twice.key', { kind: 'misc', name });`,
      `{ items: ['twice.key'] }`,
    ),
    says: ['items "twice.key" is added twice. Only the first one counts (at addons/twice/index.js:2)'],
  },
  'a misspelt view and sound of a gun': {
    files: item('silent', 'rifle', `view: 'rifel', sound: 'gunsht'`),
    says: [
      'items "silent.thing" has an unknown view "rifel"; did you mean "rifle"? (at addons/silent/index.js:2)',
      'items "silent.thing" has an unknown sound "gunsht"; did you mean "gunshot"? (at addons/silent/index.js:2)',
    ],
  },
  'an unknown behaviour of a role': {
    files: addon(
      'aimless',
      `api.npc.roles.define('aimless.guard', { behaviors: ['patroll'] });`,
      `{ roles: ['aimless.guard'] }`,
    ),
    says: [
      'addon:aimless (addons/aimless) unavailable: Package aimless failed to install: Invalid NPC roles:\nRole aimless.guard (package aimless): No NPC behavior "patroll"',
    ],
  },
  'an object that is not data': {
    files: object('textless', `label: undefined, size: [1, 1, 1], color: 0`),
    says: [unavailable('textless', 'Expected finite, acyclic JSON data (label is undefined)')],
  },
  'an unknown way of moving': {
    files: object('statical', `label: 'Box', size: [1, 1, 1], color: 0, physics: { mode: 'static' }`),
    says: [unavailable('statical', 'Invalid object physics (mode must be fixed, dynamic, none)')],
  },
  'a lamp without a state': {
    files: object(
      'unlit',
      `label: 'Lamp', size: [1, 1, 1], color: 0, components: { light: { type: 'point', intensity: 1, range: 5, color: 0 } }`,
    ),
    says: [unavailable('unlit', 'Invalid or unsupported object component: light (it needs "on")')],
  },
  'a misspelt mass and model of an object': {
    files: {
      ...object(
        'light-box',
        `label: 'Box', size: [1, 1, 1], color: 0, physics: { mode: 'dynamic', mas: 5 }, asset: 'shed:bnch'`,
      ),
      ...assets('shed', `bench: { type: 'model', url: 'bench.glb' }`),
      'assetpacks/shed/bench.glb': '',
    },
    says: [
      'objects "light-box.thing" has an unknown field "physics.mas"; did you mean "mass"? (at addons/light-box/index.js:2)',
      'objects "light-box.thing" has an unknown asset "shed:bnch"; did you mean "shed:bench"? (at addons/light-box/index.js:2)',
    ],
  },
  'models that nobody can place': {
    files: assets(
      'attic',
      `chair: { type: 'model', url: 'chair.glb', creator: { label: 'Chair', size: [1, 1, 1], offset: [0, 0, 0] } },
  table: { type: 'model', url: 'table.glb', creater: {} }`,
    ),
    says: [
      'assets:attic (assetpacks/attic): Asset attic:chair: "creator.footprint" must be a list of { x0, x1, z0, z1, ranges: [[low, high]] } (at assetpacks/attic/index.js:1)',
      'assets:attic (assetpacks/attic): Asset attic:table: "creater" is unknown; did you mean "creator"? (at assetpacks/attic/index.js:2)',
    ],
  },
  'a package in a folder of its folder': {
    files: { 'addons/unpacked/unpacked-main/manifest.json': '{}' },
    says: ['addons/unpacked: There is no file "manifest.json". Move the files out of "unpacked-main"'],
  },
  'misspelt places of a map': {
    files: map(
      'astray',
      `bases: [{ id: 'reds', districts: ['wolrd'] }],
  objectives: [{ id: 'middle', position: [0, 0] }],
  pickups: [{ at: 'wrld', item: 'rifle' }]`,
    ),
    says: [
      'map:astray (maps/astray): bases[0].districts names an unknown place "wolrd". Did you mean "world"? (at maps/astray/index.js:2)',
      'map:astray (maps/astray): objectives[0] needs a pos of { x, z } (at maps/astray/index.js:3)',
      'map:astray (maps/astray): pickups[0].at names an unknown place "wrld". Did you mean "world"? (at maps/astray/index.js:4)',
    ],
  },
  'an unknown kind of HUD element': {
    files: addon(
      'labelled',
      `api.ui.hud.define('labelled.hud', { children: [{ id: 'score', kind: 'label' }] });`,
      `{ huds: ['labelled.hud'] }`,
    ),
    says: [
      unavailable(
        'labelled',
        'A HUD element has an invalid or duplicate ID. (kind must be panel, text, image, bar, button, list)',
      ),
    ],
  },
  'a key that does not exist': {
    files: addon(
      'keyless',
      `api.controls.inputs.define('keyless.keys', { apiVersion: 1, actions: { jump: { type: 'button', keys: ['Spacebar'] } } });`,
      `{ inputProfiles: ['keyless.keys'] }`,
    ),
    says: [unavailable('keyless', 'Invalid control bindings (there is no key "Spacebar" to bind)')],
  },
  'an unknown result of a round': {
    files: mode('triumph', `setup() { this.game.match.finish('won'); }`),
    says: [
      'The round could not start: Invalid round result (use win, lose, draw, over) (at gamemodes/triumph/index.js:3)',
    ],
  },
};

const STEP_SECONDS = 1 / 30;

test('every mistake is reported once, in words that lead to it', async () => {
  const rows = Object.entries(MISTAKES);
  const files = Object.assign({}, ...rows.map(([, row]) => row.files)) as PackageFiles;
  // Called by the script that never finishes loading.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  vi.stubGlobal('passTime', () => vi.runAllTimers() && vi.useRealTimers());
  onTestFinished(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });
  const { world, problems } = await createTestWorld({ files });
  problems.length = 0;
  const printed = new Map<string, string[]>(rows.map(([mistake]) => [mistake, []]));
  const unassigned: string[] = [];
  for (const listed of packageIssues(world.packages)) {
    const issue = listed.replace(/\S*\/zembrick-content-\w+\//, '');
    const [mistake = ''] = rows.find(([, row]) => foldersOf(row).some((name) => mentions(issue, name))) ?? [];
    (printed.get(mistake) ?? unassigned).push(issue);
  }

  for (const [mistake, row] of rows) {
    const known = PACKAGE_ISSUES.length;
    for (const mode of foldersOf(row, 'gamemodes')) if (world.modes[mode]) playMode(world, mode);
    for (const map of foldersOf(row, 'maps')) if (MAPS[map]) await openMap(world.guard, map);
    const found = [...PACKAGE_ISSUES.slice(known), ...(row.play?.(world) ?? []), ...problems.splice(0)];
    printed.get(mistake)?.push(...found);
  }
  expect({ ...Object.fromEntries(printed), unassigned }).toEqual({
    ...Object.fromEntries(rows.map(([mistake, { says }]) => [mistake, says])),
    unassigned: [],
  });
  const offered = [...INSTALLED_ADDONS, ...Object.values(MODES), ...Object.values(MAPS)];
  expect(offered.filter((content) => !isPackageAvailable(content?.packageManifest))).toEqual([]);
});

/** The names of the row's package folders, in one package root or in all. */
const foldersOf = ({ files }: Mistake, root?: string): string[] => {
  const paths = Object.keys(files).map((path) => path.split('/'));
  return [...new Set(paths.flatMap(([top, name = '']) => (top === (root ?? top) ? [name] : [])))];
};

const mentions = (text: string, name: string): boolean =>
  new RegExp(`(?<![\\w-])${name}(?![\\w-])`).test(text);

/** Starts a round as the headless host does, and lets it run for a moment. */
function playMode(world: World, mode: string): void {
  const { guard } = world;
  try {
    world.reset({ mode });
    world.state = 'play';
  } catch (failure) {
    guard.log('The round could not start', failure);
    return;
  }
  for (let step = 0; step < 3; step++) {
    guard.run('The step of the world', () => world.simulate(STEP_SECONDS), undefined);
  }
}

/** Creates a world on the map, and reports why that fails. */
async function openMap(guard: Guard, map: string): Promise<void> {
  try {
    const world = await createWorld(map, { guard });
    onTestFinished(() => world.dispose());
  } catch (failure) {
    guard.log('The round could not start', failure);
  }
}
