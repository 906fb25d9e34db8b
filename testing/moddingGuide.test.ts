// The examples in docs/packages.md and docs/content.md. The headless tests run those in docs/modding.md.
import { spawnSync } from 'node:child_process';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { box, glbOf } from '#scene/testing/glbFile.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { installBundledContent } from '../tools/build/bundledContent.mjs';
import { stage } from '../tools/package/stage.ts';
import { documentedScripts, guideFiles } from './moddingGuide.ts';
import { temporaryFolder } from './temporaryFolder.ts';
import { addonPackage, modePackage } from './testContent.ts';
import { createTestWorld } from './testWorld.ts';

/** Uses what scripts define themselves, whose types an editor can't know. */
const SURVIVAL = `
import { GameMode } from '../../js/sdk/modes.js';

/** @param {import('../../js/sdk/modes.js').Participant} participant */
const isOut = (participant) => participant.data.lives <= 0;

class Waves {
  constructor({ api, settings, on }) {
    this.api = api;
    this.pause = settings.pause / 2;
    on('died', ({ character }) => api.events.emit('mode.survival.fallen', { at: character.pos }));
  }

  update(dt) {
    this.pause -= dt;
  }
}

export default class Survival extends GameMode {
  static commands = { 'survival.buy': { run: 'buy', args: ['id'] } };
  static factions = { raiders: { relations: { players: 'hostile' } } };

  /** @type {typeof GameMode.install} */
  static install(api) {
    api.console.define('survival.home', {
      args: [{ name: 'height', type: 'number' }],
      run: ({ participant, game }, { height }) => {
        participant.character.pos.y += height * 2;
        game.equipment.give(participant.character, 'glock');
        participant.character.position; // Mistake
      },
    });
    const car = api.vehicles.get('zembrick-vehicles.car');
    api.vehicles.define('mode.survival.car', { ...car, health: 600 });
    api.vehicles.define('mode.survival.van', { ...car, helth: 600 }); // Mistake
    api.systems.define('survival.waves', { System: Waves, settings: { pause: 20 } });
    api.state.define('mode.survival.crate', {
      fields: { items: { visibility: 'public', read: (crate) => crate.items.length } },
    });
    api.logic.blocks.define('mode.survival.double', {
      category: 'Values',
      message0: 'double %1',
      args0: [{ type: 'input_value', name: 'A', check: 'Number' }],
      output: 'Number',
      value: ({ get }) => get('A') * 2,
    });
    api.events.on('mode.survival.fallen', ({ at }) => at.x);
  }

  setup() {
    this.listen('died', ({ killer }) => {
      const hunter = this.game.match.participantOf(killer);
      if (hunter) hunter.data.money += 100;
      killer.pos.distanceTo(killer.place); // Mistake
    });
  }

  /** @type {GameMode['onDeathContinue']} */
  onDeathContinue(participant) {
    participant.data.lives--;
    if (isOut(participant) || this.time > this.settings.seconds + 1) return;
    this.game.players.respawn(participant);
    this.system('survival.waves').pause += 1;
    const sent = this.game.chat.send({ text: 'Back', restrictTo: ['participant:' + participant.id] });
    if (!sent.ok) console.log(sent.error);
    else console.log(sent.message.id);
  }
}
`;

const hillRules = (): string =>
  documentedScripts('modding.md').find((script) => /class Hill .*\{$/m.test(script)) ?? '';

/** The members of a mode that the guide shows by themselves, in a class. */
const documentedMembers = (): string => {
  const members = documentedScripts('modding.md').filter((script) => script.startsWith('/** @type {typeof'));
  return `import { GameMode } from '../../js/sdk/modes.js';
export default class extends GameMode {
${members.join('\n')}
}`;
};

/** Has the editor check the addons that don't name their type, too. */
const typed = (files: Readonly<Record<string, string>>): Record<string, string> =>
  Object.fromEntries(
    Object.entries(files).map(([path, text]) => [
      path,
      text.replace(
        /(?<!\*\/\n)^export default \{/m,
        "/** @type {import('../../js/sdk/index.js').PackageManifest} */\n$&",
      ),
    ]),
  );

test('an editor finds no error in the examples, and nothing but the mistakes in other scripts', () => {
  const files = {
    ...guideFiles('maps'),
    ...typed(guideFiles('addons')),
    ...guideFiles('assetpacks'),
    ...typed(guideFiles('addons', 'content.md')),
    ...guideFiles('gamemodes', 'content.md'),
    'gamemodes/hill/hill.js': hillRules(),
    'gamemodes/members/members.js': documentedMembers(),
    'gamemodes/survival/survival.js': SURVIVAL,
  };
  const folder = temporaryFolder(
    Object.fromEntries(Object.entries(files).map(([path, text]) => [`installed/${path}`, text])),
  );
  const application = join(folder, 'application');
  stage(application, '1.0.0', {});
  installBundledContent(join(application, 'bundled'), application, join(folder, 'installed'));
  const compiler = resolve(import.meta.dirname, '../node_modules/typescript/bin/tsc');
  const { stdout } = spawnSync(process.execPath, [compiler, '-p', 'installed/jsconfig.json'], {
    cwd: folder,
    encoding: 'utf8',
  });
  const mistakes = SURVIVAL.split('\n').flatMap((line, index) =>
    line.includes('// Mistake') ? [index + 1] : [],
  );
  const found = stdout.split('\n').filter((line) => /^\S/.test(line));
  expect(found.map((line) => line.replace(/,.*/, ''))).toEqual(
    mistakes.map((line) => `installed/gamemodes/survival/survival.js(${line}`),
  );
});

test("a player of the guide's mode comes back with the same gear", async () => {
  const { world, player, step } = await createTestWorld({
    files: modePackage('hill', hillRules()),
    mode: 'hill',
  });
  const gearOf = ({ inv }: Character) => inv.all().map(({ id, count }) => `${count} ${id}`);
  const gear = gearOf(player);
  expect(gear).toEqual(expect.arrayContaining(['1 glock', expect.stringMatching(/^\d+ ammo9$/)]));
  player.die();
  step(2);
  for (const participant of world.participants) {
    world.corpses.continue(participant, world.corpses.inspect(participant)?.id ?? '');
  }
  expect(world.player).not.toBe(player);
  expect(world.player && gearOf(world.player)).toEqual(gear);
});

test('who continues in the documented mode for watchers flies, and has no part in the fight', async () => {
  const members = documentedScripts('content.md').filter((script) =>
    /^(onDeathContinue|areEnemies)/.test(script),
  );
  const rules = `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode { ${members.join('')} }`;
  const { world, player, step } = await createTestWorld({
    files: modePackage('watch', rules),
    mode: 'watch',
  });
  player.die();
  step(2);
  for (const participant of world.participants) {
    world.corpses.continue(participant, world.corpses.inspect(participant)?.id ?? '');
  }
  const watcher = world.player as Character;
  watcher.input.controlActions = { jump: true };
  step(1);
  const [npc, other] = ['red', 'blue'].map((team) => world.addCharacter({ team, shirt: 0 })) as [
    Character,
    Character,
  ];
  watcher.damage(1000);
  other.damage(10, undefined, watcher);
  other.damage(5);
  expect(watcher.pos.y).toBeGreaterThan(5);
  expect([watcher.alive, other.health]).toEqual([true, 95]);
  const isEnemy = [watcher, other].map((one) => {
    world.factions.grudge(npc, one);
    return world.mode?.areEnemies?.(npc, one);
  });
  expect(isEnemy).toEqual([false, true]);
});

const MAX_SECONDS = 300;

test('the documented addons install, and the guard of the documented patrol finds and fights the player', async () => {
  const { world, player, step } = await createTestWorld({
    files: { ...guideFiles('addons', 'content.md'), ...guideFiles('gamemodes', 'content.md') },
    mapData: { objects: [-40, 40].map((x) => ({ type: 'spawn', position: [x, 0, 0] })) },
    mode: 'patrol',
  });
  expect(world.vehicleDefinitions.get('rally.truck')).toMatchObject({ name: 'Rally truck', maxSpeed: 45 });
  const [guard] = world.characters.filter(({ isPlayer }) => !isPlayer);
  const distance = (): number => guard?.pos.distanceTo(player.pos) ?? Number.NaN;
  expect(distance()).toBeGreaterThan(70);
  for (let second = 0; second < MAX_SECONDS && distance() > 5; second++) step(1);
  expect(distance()).toBeLessThan(5);
  expect(player.alive).toBe(false);
});

test('two teams with vehicles meet in the middle of the map that a script builds, and civilians stroll there', async () => {
  const { world, step } = await createTestWorld({
    files: guideFiles('maps/yard'),
    map: 'yard',
    mode: 'war',
    settings: { soldiers: 6, civilians: 6 },
  });
  expect(new Set(world.vehicles.map(({ team }) => team))).toEqual(new Set(['reds', 'blues', 'neutral']));
  const [middle = new V()] = world.map.objectiveSites.map(({ pos }) => pos);
  const starts = new Map<Character, V>();
  const arrived = new Set<string>();
  for (let second = 0; second < MAX_SECONDS && arrived.size < 5; second++) {
    for (const character of world.characters) {
      const { pos, team, name, vehicle } = character;
      const start = starts.get(character) ?? pos.clone();
      starts.set(character, start);
      if (name !== 'a civilian' && pos.distanceTo(middle) < 15) arrived.add(vehicle ? `${team}' crew` : team);
      if (name === 'a civilian' && pos.distanceTo(start) > 15) arrived.add('civilians');
    }
    step(1);
  }
  expect(arrived).toEqual(new Set(['reds', 'blues', "reds' crew", "blues' crew", 'civilians']));
});

test('a model of the asset pack stands in a map and shows an object of an addon', async () => {
  const addon = `export default {
    id: 'picnic',
    version: '1.0.0',
    provides: { objects: ['picnic.bench'] },
    install(api) {
      api.objects.define('picnic.bench', {
        label: 'Bench', size: [1.6, 0.9, 0.6], color: 0xffffff, asset: 'garden:bench', physics: { mode: 'fixed', mass: 20 },
      });
    },
  };`;
  const { world } = await createTestWorld({
    files: {
      ...guideFiles('assetpacks'),
      'assetpacks/garden/bench.glb': await glbOf({ geometry: box(1.6, 0.9, 0.6) }),
      ...addonPackage('picnic', addon, { requires: ['assets:garden@1'] }),
    },
    mapData: {
      objects: [{ type: 'prop', asset: 'garden:bench', position: [5, 0.45, 5], size: [1.6, 0.9, 0.6] }],
    },
  });
  expect([5.1, 4.75].map((z) => world.groundHeight(5, z))).toEqual([0.45, 0.9]);
  const bench = world.objectDefinitions.get('picnic.bench');
  expect(world.objects.create(bench, { position: [0, 0.45, -5] })).toBeDefined();
});
