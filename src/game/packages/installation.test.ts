import { beforeEach, describe, expect, it, test } from 'vitest';
import { PACKAGE_ROWS } from '#content/stock/packageRows.ts';
import { chatForWorld } from '#game/world/chat/chatForWorld.ts';
import { GameMode } from '../modes/gameMode.ts';
import { SmallWorld } from '../world/testing/smallWorld.ts';
import type { ClaimKind } from './claimKind.ts';
import type { PackageApi } from './packageApi.ts';
import { PackageManager } from './packageManager.ts';

class Idle extends GameMode {}

let world: SmallWorld;
let packages: PackageManager;

beforeEach(() => {
  world = new SmallWorld();
  packages = new PackageManager(world);
  world.packages = packages;
  world.modes = { idle: Idle };
  world.reset();
});

const BOX = { label: 'Box', size: [1, 1, 1], color: 0, physics: { mode: 'dynamic', mass: 1 } } as const;
const HUD = { children: [{ id: 'hello', kind: 'text' }] } as const;
const TREE = { type: 'text' } as const;

/** Registers one of each kind of content, and adds entities to the world. */
function fill(api: PackageApi, heard: unknown[] = []): void {
  const { content, controls, npc, ui, events, chat } = api;
  content.items.add('all.coin', { kind: 'misc', name: 'Coin', size: [1, 1] });
  content.props.add('all.ball', { radius: 0.2, mass: 1, color: 0 });
  content.outfits.add('all.suit', ['shirt']);
  content.weaponModels.add('all.gun', { apiVersion: 1, url: 'gun.glb' });
  api.objectModels.define('all.chair', { apiVersion: 1, url: 'chair.glb' });
  api.objects.define('all.box', { ...BOX, model: 'all.chair' });
  api.assemblies.define('all.pile', {
    format: 'zembrick.assembly',
    formatVersion: 1,
    label: 'Pile',
    parts: [{ id: 'one', definition: BOX, position: [0, 0, 0], rotation: [0, 0, 0] }],
  });
  api.console.define('all.hello', { run: () => 'Hello' });
  api.state.define('all.score', { fields: { points: { read: () => 1, visibility: 'public' } } });
  api.state.track('all.score', {});
  ui.hud.define('all.hud', HUD);
  ui.hud.present('all.hud', { read: () => ({}) });
  ui.hud.overlay({ read: () => ({ notice: 'Hello' }) });
  ui.define('all.panel', TREE);
  controls.inputs.derive('all.keys', 'shooter');
  controls.movement.derive('all.walk', 'humanoid');
  controls.cameras.derive('all.eye', 'third');
  controls.vehicles.define('all.drive', { apiVersion: 1, step: () => {} });
  api.bodies.define('all.giant', { height: 3, eyeHeight: 2.8 });
  npc.behaviors.define({ id: 'all.wait', run: () => true });
  npc.roles.define('all.guard', { body: 'all.giant', behaviors: ['all.wait'], loadout: ['all.coin'] });
  npc.roles.patch('all.guard', { label: 'Guard' });
  api.systems.define('all.clock', { System: class {} });
  chat.channels.define('team', { label: 'Team' });
  chat.messages.define('hint', { command: 'hint' });
  events.on('simulationStep', (event) => heard.push(event));
  events.on('all.news', (event) => heard.push(event));
}

const PROVIDES: Partial<Record<ClaimKind, string[]>> = {
  items: ['all.coin'],
  props: ['all.ball'],
  outfits: ['all.suit'],
  weaponModels: ['all.gun'],
  objectModels: ['all.chair'],
  objects: ['all.box'],
  assemblies: ['all.pile'],
  consoleCommands: ['all.hello'],
  state: ['all.score'],
  huds: ['all.hud'],
  ui: ['all.panel'],
  inputProfiles: ['all.keys'],
  movementControllers: ['all.walk'],
  cameraControllers: ['all.eye'],
  vehicleControllers: ['all.drive'],
  bodies: ['all.giant'],
  behaviors: ['all.wait'],
  roles: ['all.guard'],
  systems: ['all.clock'],
};

/** A snapshot of all registries. */
const listed = () => ({
  rows: Object.values(PACKAGE_ROWS).map((rows) => [rows.list(), [...rows.owners]]),
  packages: [...packages.packages.keys()],
  apis: [...packages.apis.keys()],
  claims: [...packages.claims],
  systems: [...packages.systemDefs.keys()],
  behaviors: [...packages.behaviors.keys()],
  roundCleanup: packages.roundCleanup.length,
  roles: packages.roles.list(),
  bodies: packages.bodies.list(),
  trees: [...packages.ui.trees.keys()],
  huds: [packages.huds.definitions, packages.huds.presenters, packages.huds.overlays].map((map) => [
    ...map.keys(),
  ]),
  controls: (['inputs', 'movement', 'cameras', 'vehicles'] as const).map((kind) =>
    packages.controls.list(kind),
  ),
  commands: [...packages.console.commands.keys()],
  chat: [chatForWorld(world).registry.describe(), [...chatForWorld(world).registry.commands.keys()]],
  state: [[...world.replication.types.keys()], [...world.replication.records.keys()]],
  objects: world.objectDefinitions.list(),
  models: world.objectModels.list(),
  assemblies: world.assemblyDefinitions.list(),
  characters: [
    world.characters.map(({ name }) => name),
    world.controllers.length,
    world.objects.all().length,
  ],
});

describe('an installation that fails', () => {
  test('leaves every registry as it was', () => {
    const before = listed();
    const heard: unknown[] = [];
    let during = before;
    packages.register({
      id: 'all',
      version: '1.0.0',
      provides: PROVIDES,
      install(api: PackageApi) {
        fill(api, heard);
        during = listed();
        throw new Error('Out of ideas');
      },
    });
    const registered = { ...before, packages: ['all'] };
    expect(() => packages.install('all')).toThrow('Package all failed to install: Out of ideas');
    expect(listed()).toEqual(registered);
    for (const [name, list] of Object.entries(during)) {
      if (!['packages', 'characters'].includes(name)) expect(list, name).not.toEqual(before[name as 'rows']);
    }
    world.simulate(0.01);
    world.events.emit('all.news' as 'simulationStep', { dt: 0 });
    expect([heard, world.problems]).toEqual([[], []]);
  });

  test('removes the characters and entities that it added', () => {
    const before = listed();
    packages.register({
      id: 'crowd',
      version: '1.0.0',
      provides: { bodies: ['crowd.giant'] },
      install(api: PackageApi) {
        api.bodies.define('crowd.giant', { height: 3, eyeHeight: 2.8 });
        world.character(2, 2, 0, { name: 'Extra' }).setBody('crowd.giant');
        world.objects.create({ ...BOX, physics: { mode: 'none', mass: 1 } }, { position: [3, 2, 3] });
        throw new Error('Enough');
      },
    });
    expect(() => packages.install('crowd')).toThrow('Enough');
    expect(listed()).toEqual({ ...before, packages: ['crowd'] });
    // Characters added later are still replicated.
    const next = world.character(1, 1);
    world.simulate(0.01);
    expect(world.replication.snapshot().entities.map(({ id }) => id)).toContain(world.replication.id(next));
    expect(world.problems).toEqual([]);
  });

  test('rolls back completely, whatever throws meanwhile', () => {
    const before = listed();
    packages.register({
      id: 'stubborn',
      version: '1.0.0',
      provides: { bodies: ['stubborn.giant'] },
      install(api: PackageApi) {
        api.bodies.define('stubborn.giant', {});
        packages.undoable(() => {
          throw new Error('I stay');
        });
        packages.untilRoundEnds(() => {
          throw new Error('So do I');
        });
        throw new Error('The reason');
      },
    });
    expect(() => packages.install('stubborn')).toThrow('Package stubborn failed to install: The reason');
    expect(listed()).toEqual({ ...before, packages: ['stubborn'] });
    expect(world.problems).toEqual([
      'The rollback of an installation failed: Clean-up failed: So do I; I stay',
    ]);
  });
});

it('requires packages to register synchronously', async () => {
  let resume = (): void => {};
  const later: unknown[] = [];
  packages.installAll([
    {
      id: 'slow',
      version: '1.0.0',
      provides: { items: ['slow.coin', 'slow.note'] },
      async install(api: PackageApi) {
        api.content.items.add('slow.coin', { kind: 'misc', name: 'Coin' });
        await new Promise<void>((resolve) => {
          resume = resolve;
        });
        for (const attempt of [
          () => api.content.items.add('slow.note', { kind: 'misc', name: 'Note' }),
          () => api.events.on('simulationStep', () => {}),
        ]) {
          try {
            later.push(attempt());
          } catch (failure) {
            later.push((failure as Error).message);
          }
        }
        throw new Error('Nobody waits for this');
      },
    },
  ]);
  expect(packages.issues).toEqual([
    'Package slow: Package slow failed to install: Package registration must be synchronous',
  ]);
  expect(PACKAGE_ROWS.items.has('slow.coin')).toBe(false);
  resume();
  await new Promise((resolve) => setTimeout(resolve, 0));
  expect(later).toEqual(['Package slow is unavailable', 'Package slow is unavailable']);
});

it('installs one package at a time', () => {
  const inner = { id: 'inner', version: '1.0.0' };
  packages.register(inner);
  packages.register({ id: 'outer', version: '1.0.0', install: () => packages.install('inner') });
  expect(() => packages.install('outer')).toThrow('Nested package installation is not supported');
  expect([...packages.apis.keys()]).toEqual([]);
});

it('installs the same package into several worlds independently', () => {
  const all = { id: 'all', version: '1.0.0', provides: PROVIDES, install: (api: PackageApi) => fill(api) };
  packages.installAll([all]);
  expect(packages.issues).toEqual([]);
  const rows = listed().rows;
  const second = new SmallWorld();
  const manager = new PackageManager(second);
  second.modes = { idle: Idle };
  second.reset();
  manager.installAll([
    {
      ...all,
      install(api: PackageApi) {
        fill(api);
        throw new Error('Not here');
      },
    },
  ]);
  // It failed in this world; the first world keeps its content.
  expect(manager.issues).toEqual(['Package all: Package all failed to install: Not here']);
  expect(listed().rows).toEqual(rows);
  for (const [kind, table] of Object.entries(PACKAGE_ROWS)) {
    for (const id of PROVIDES[kind as 'items'] ?? []) expect(table.has(id), id).toBe(true);
  }
});
