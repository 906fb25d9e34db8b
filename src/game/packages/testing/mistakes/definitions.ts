// Mistakes in everything else that addons and asset packs define.
import { addonPackage } from '#testing/testContent.ts';
import type { PackageManager } from '../../packageManager.ts';
import { addon, assets, type Mistakes, object, unavailable } from './mistake.ts';

export const DEFINITION_MISTAKES: Mistakes = {
  'console commands that throw and that return a character': {
    files: addon(
      'commander',
      `api.console.define('commander.go', { label: 'Go', run() { throw new Error('no way'); } });
api.console.define('commander.who', { label: 'Who', run: ({ player }) => player });`,
      `{ consoleCommands: ['commander.go', 'commander.who'] }`,
    ),
    play: ({ packages, player }) => {
      const { console } = packages as PackageManager;
      const context = { permission: 'developer', player } as never;
      return ['commander.go', 'commander.who'].flatMap((line) => console.execute(line, context).lines);
    },
    says: [`no way (at addons/commander/index.js:2)`, 'Only plain data can be sent, not a Character'],
  },
  'a wrong type of a console argument': {
    files: addon(
      'argued',
      `api.console.define('argued.go', { args: [{ name: 'speed', type: 'float' }], run() {} });`,
      `{ consoleCommands: ['argued.go'] }`,
    ),
    says: [
      unavailable(
        'argued',
        'Invalid console argument: argued.go (args[0]: type must be string, number, integer, boolean, enum)',
      ),
    ],
  },
  'an asset pack without assets': {
    files: {
      ...assets('bare', ''),
      'assetpacks/bare/index.js': `export default {
  asset: { chair: { type: 'model', url: 'chair.glb' } } };`,
    },
    says: [
      'assets:bare (assetpacks/bare): index.js exports no "assets": export default { assets: { … } } (at assetpacks/bare/index.js:2)',
    ],
  },
  'a model outside of its asset pack': {
    files: assets('outside', `chair: { type: 'model', url: '../chair.glb' }`),
    says: [
      'assets:outside (assetpacks/outside) unavailable: Invalid asset path in assets:outside ("../chair.glb" is no path inside the package)',
    ],
  },
  'a name that the addon does not declare': {
    files: addon('undeclared', `api.bodies.define('giant', {});`),
    says: [
      `addon:undeclared (addons/undeclared) unavailable: Package undeclared failed to install: Package undeclared registers bodie "giant" but doesn't list it in provides.bodies (at addons/undeclared/index.js:2)`,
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
  "an object's model that is missing": {
    files: addon(
      'unboxed',
      `api.objectModels.define('unboxed.box', { apiVersion: 1, url: 'addons/unboxed/box.glb' });`,
      `{ objectModels: ['unboxed.box'] }`,
    ),
    says: [
      'objectModels "unboxed.box": There is no file "addons/unboxed/box.glb" (at addons/unboxed/index.js:2)',
    ],
  },
  'a wheel that shows no part of the model': {
    files: addon(
      'wheelless',
      `const rig = { parts: { frontLeft: { nodes: ['Wheel'] }, frontRight: { nodes: ['Wheel.001'] } } };
const wheels = ['front-left', 'frontRight'].map((visualPart) => ({ visualPart, radius: 0.3, position: [0, 0, 0] }));
const model = { apiVersion: 1, url: 'cart.glb' };
api.vehicles.define('wheelless.cart', { kind: 'car', model, rig, physics: { wheels } });`,
      `{ vehicles: ['wheelless.cart'] }`,
    ),
    says: [
      'addon:wheelless (addons/wheelless) unavailable: Package wheelless failed to install: Assign a moving model part to each wheel (visualPart is one of frontLeft, frontRight) (at addons/wheelless/index.js:5)',
    ],
  },
  'a vehicle based on one of an addon that is not required': {
    files: addon('base-car', `api.vehicles.get('zembrick-vehicles.car');`),
    says: [
      'addon:base-car (addons/base-car) unavailable: Package base-car failed to install: Unknown vehicle: zembrick-vehicles.car. It belongs to the addon zembrick-vehicles: list that in requires (at addons/base-car/index.js:2)',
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
      "Vehicle wordy.raft unavailable: Vehicle model could not load: wordy.raft (beside the script, it is new URL('raft.glb', import.meta.url).href)",
    ],
  },
  'misspelt fields of a behaviour, a system, a command, a HUD and the manifest': {
    files: addonPackage(
      'slips',
      `export default {
  id: 'slips', version: '1.0.0',
  provides: { behaviors: ['slips.nap'], systems: ['slips.clock'], consoleCommands: ['slips.go'], huds: ['slips.hud'] },
  install(api) {
    api.npc.behaviors.define({ id: 'slips.nap', run() {}, scroe: () => 3 });
    api.systems.define('slips.clock', { System: class {}, autostart: true });
    api.console.define('slips.go', { run() {}, permision: 'admin' });
    api.ui.hud.define('slips.hud', { children: [{ id: 'box', kind: 'panel', children: [{ id: 'time', kind: 'text', lable: 'Time' }] }] });
  },
};`,
      { lable: 'Slips' },
    ),
    says: [
      'addon:slips (addons/slips): manifest.json has an unknown field "lable"; did you mean "label"?',
      'The behavior "slips.nap" has an unknown field "scroe"; did you mean "score"? (at addons/slips/index.js:5)',
      'The system "slips.clock" has an unknown field "autostart"; did you mean "autoStart"? (at addons/slips/index.js:6)',
      'The command "slips.go" has an unknown field "permision"; did you mean "permission"? (at addons/slips/index.js:7)',
      'The HUD element "time" has an unknown field "lable"; did you mean "label"? (at addons/slips/index.js:8)',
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
  'an object without a colour': {
    files: object('colourless', `label: 'Box', size: [1, 1, 1]`),
    says: [unavailable('colourless', 'Invalid object color (color must be a number such as 0xd8452f)')],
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
};
