// What a modder reads after a typical mistake. All rows are installed side by side and played one after another, as in
// the headless host.
import { expect, onTestFinished, test } from 'vitest';
import { INSTALLED_ADDONS } from '#content/packages/installedAddons.ts';
import { isPackageAvailable } from '#content/packages/installedPackages.ts';
import type { Guard } from '#core/guard.ts';
import { MAPS } from '#simulation/map/mapCatalogue.ts';
import type { PackageFiles } from '#testing/testContent.ts';
import { addonPackage, modePackage } from '#testing/testContent.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import { createWorld } from '../createWorld.ts';
import { MODES } from '../modes/modeCatalogue.ts';
import type { World } from '../world/world.ts';
import { packageIssues } from './packageIssues.ts';

interface Mistake {
  /** The row's packages. Their folders' names must be unique in the table: messages are assigned to rows by them. */
  readonly files: PackageFiles;
  /** Everything that is printed about the row, in order. */
  readonly says: readonly string[];
  /** What brings the mistake to light, if installing the packages and playing their modes and maps doesn't. */
  readonly play?: (world: World) => void;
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

/** What is printed for an addon that failed in the second line of its script. */
const unavailable = (id: string, reason: string): string =>
  `addon:${id} (addons/${id}) unavailable: Package ${id} failed to install: ${reason} (at addons/${id}/index.js:2)`;

const MISTAKES: Readonly<Record<string, Mistake>> = {
  'a script that exports nothing': {
    files: modePackage('no-export', `class Rules {}`),
    says: ['mode:no-export (gamemodes/no-export) unavailable: Mode no-export must extend GameMode'],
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
      'mode:lost (gamemodes/lost) unavailable: Mode lost must extend GameMode',
      'addon:lost-addon (addons/lost-addon) unavailable: dependency mode:lost could not load',
      'map:lost-map (maps/lost-map) unavailable: dependency mode:lost could not load',
      'mode:lost-heir (gamemodes/lost-heir) unavailable: dependency mode:lost could not load',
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
  'a slot that does not exist': {
    files: item('no-slot', 'rifle', `equip: 'primry'`),
    says: [
      unavailable('no-slot', 'items "no-slot.thing" has an unknown equip "primry"; did you mean "primary"?'),
    ],
  },
  'a misspelt optional field': {
    files: item('pocketed', 'knife', `equip: undefined, equp: 'melee'`),
    says: ['items "pocketed.thing" has an unknown field "equp"; did you mean "equip"?'],
  },
  'a weapon model without its version': {
    files: addon(
      'no-version',
      `api.content.weaponModels.add('no-version.model', { url: 'a.glb' });`,
      `{ weaponModels: ['no-version.model'] }`,
    ),
    says: [unavailable('no-version', 'Invalid weapon model definition: apiVersion must be 1')],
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
    says: ['The world could not be created: Map no-return: "build" must return the map'],
  },
  'a map without a height': {
    files: map('no-height', 'build: () => ({ heigthAt: () => 2 })'),
    says: [
      'The world could not be created: Map no-height: the "heightAt" that "build" returns must be a function (x, z) that returns the height of the ground',
    ],
  },
};

const STEP_SECONDS = 1 / 30;

test('every mistake is reported once, in words that lead to it', async () => {
  const rows = Object.entries(MISTAKES);
  const files = Object.assign({}, ...rows.map(([, row]) => row.files)) as PackageFiles;
  const { world, problems } = await createTestWorld({ files });
  problems.length = 0;
  const printed = new Map<string, string[]>(rows.map(([mistake]) => [mistake, []]));
  const unassigned: string[] = [];
  for (const issue of packageIssues(world.packages)) {
    const [mistake = ''] = rows.find(([, row]) => foldersOf(row).some((name) => mentions(issue, name))) ?? [];
    (printed.get(mistake) ?? unassigned).push(issue);
  }

  for (const [mistake, row] of rows) {
    for (const mode of foldersOf(row, 'gamemodes')) if (world.modes[mode]) playMode(world, mode);
    for (const map of foldersOf(row, 'maps')) if (MAPS[map]) await openMap(world.guard, map);
    row.play?.(world);
    printed.get(mistake)?.push(...problems.splice(0));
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
    guard.log('The world could not be created', failure);
  }
}
