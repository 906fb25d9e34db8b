import { beforeEach, describe, expect, it, test } from 'vitest';
import type { AuthoredGun } from '#content/definitions/items/authoredItem.ts';
import { PACKAGE_ROWS } from '#content/stock/packageRows.ts';
import { V } from '#core/vector.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { GameMode } from '../modes/gameMode.ts';
import { SmallWorld } from '../world/testing/smallWorld.ts';
import type { PackageApi } from './packageApi.ts';
import { PackageManager } from './packageManager.ts';

class Idle extends GameMode {}

const PROVIDES = {
  items: ['glock', 'law.badge', 'law.pistol', 'law.thing', 'law.cape', 'law.popgun', 'law.fog'],
  props: ['law.cone'],
  outfits: ['law.robe'],
  weaponModels: ['baton', 'law.baton'],
  objects: ['law.bench'],
  objectModels: ['law.wood'],
  state: ['wanted', 'law.wanted'],
  huds: ['law.hud', 'law.other'],
  ui: ['law.panel'],
  consoleCommands: ['arrest', 'law.arrest'],
  cameraControllers: ['law.drone'],
};

let world: SmallWorld;
let packages: PackageManager;
let law: PackageApi;

beforeEach(() => {
  world = new SmallWorld(kitMap((kit) => kit.solid(6, 0, 1, 8, 0, 0, 3)));
  packages = new PackageManager(world);
  world.packages = packages;
  world.modes = { idle: Idle };
  const manifest = { id: 'law', version: '1.3.0', provides: PROVIDES };
  packages.installAll([manifest, { ...manifest, id: 'order', provides: {} }]);
  expect(packages.issues).toEqual([]);
  law = packages.apis.get('law') as PackageApi;
});

const BENCH = { label: 'Bench', size: [1, 1, 1], color: 0, physics: { mode: 'fixed', mass: 1 } } as const;
const SCORE = { fields: { points: { read: () => 1, visibility: 'public' } } } as const;
const HUD = { children: [{ id: 'hello', kind: 'text' }] } as const;

test('the API is immutable', () => {
  const open: string[] = [];
  const walk = (part: object, path: string): void => {
    if (!Object.isFrozen(part)) open.push(path);
    for (const [name, { value }] of Object.entries(Object.getOwnPropertyDescriptors(part))) {
      if (typeof value === 'object' && value !== null && !path.includes('world.')) {
        walk(value, `${path}${name}.`);
      }
    }
  };
  walk(law, '');
  expect([open, law.id, law.version]).toEqual([[], 'law', '1.3.0']);
});

test.each<[string, (api: PackageApi) => unknown, string]>([
  [
    'a taken item',
    ({ content }) => content.items.add('glock', { kind: 'misc', name: 'Glock' }),
    'items "glock" already exists',
  ],
  [
    'no item',
    ({ content }) => content.items.add('law.badge', null as never),
    'items "law.badge" needs a definition',
  ],
  [
    'an item with a broken insert slot',
    ({ content }) =>
      content.items.add('law.badge', { kind: 'clothing', inserts: [{ id: 'front' }] } as never),
    'items "law.badge" needs inserts with an id and what they accept',
  ],
  [
    'a record for an outfit',
    ({ content }) => content.outfits.add('law.robe', {} as never),
    'outfits "law.robe" needs a definition',
  ],
  [
    'a gun that cannot fire',
    ({ content }) => content.items.add('law.pistol', { kind: 'gun', weapon: { apiVersion: 1 } } as never),
    'Unknown weapon handling preset',
  ],
  [
    'a model without its name',
    ({ content }) => content.weaponModels.add('baton', { apiVersion: 1, url: 'a.glb' }),
    'Weapon model IDs must begin with the package ID and a dot',
  ],
  [
    'an object before its model',
    ({ objects }) => objects.define('law.bench', { ...BENCH, model: 'law.wood' }),
    'Register the object model before its object: law.wood',
  ],
  [
    'a command of the engine',
    ({ console }) => console.define('arrest', { run: () => 1 }),
    'Console command needs a unique namespaced ID: arrest',
  ],
  [
    'a type without its name',
    ({ state }) => state.define('wanted', SCORE),
    'Package law state types must begin with law.',
  ],
  [
    'a thing of a foreign type',
    ({ state }) => state.track('character', {}),
    'Package law does not own state type character',
  ],
  [
    'the HUD of others',
    ({ ui }) => ui.hud.present('shop', { read: () => ({}) }),
    'Package does not own HUD shop',
  ],
  [
    'an overlay for nobody',
    ({ ui }) => ui.hud.overlay({ read: () => ({}) }),
    'A HUD overlay needs an active session.',
  ],
  [
    'the news of others',
    ({ events }) => events.emit('arrest'),
    'Package law can only emit its own events ("law.arrest")',
  ],
  [
    'no listener',
    ({ events }) => events.on('law.arrest', 3 as never),
    'A listener of "law.arrest" must be a function',
  ],
  ['factions too early', ({ factions }) => factions, 'Factions are available once the game starts.'],
  ['services too early', ({ gameplay }) => gameplay, 'Gameplay services are available once the game starts.'],
  ['scripts too early', ({ resources }) => resources, 'Script resources are available once the game starts.'],
])('refuses %s', (_case, ask, problem) => {
  expect(() => ask(law)).toThrow(new Error(problem));
});

test('a package owns its table rows, which are copied in and out', () => {
  const badge = { kind: 'misc' as const, name: 'Badge', size: [1, 1] as const };
  const { items } = law.content;
  expect([items.add('law.badge', badge), items.add('law.badge', badge)]).toEqual(['law.badge', 'law.badge']);
  badge.name = 'Changed';
  const copy = items.get('law.badge') as unknown as typeof badge;
  expect([copy.name, items.has('law.badge'), items.has('constructor')]).toEqual(['Badge', true, false]);
  copy.name = 'Changed';
  expect(PACKAGE_ROWS.items.get('law.badge')).toMatchObject({ name: 'Badge' });
  expect(world.itemDef('law.badge')?.name).toBe('Badge');
});

test('takes a gun for the rounds of a later package or none, and a tool that only scripts know', () => {
  const { items } = law.content;
  const glock = items.get('glock') as AuthoredGun;
  const taser = { ...glock, ammo: 'zap.battery' };
  const scanner = { kind: 'tool', name: 'Scanner', equip: 'tool', size: [1, 1] } as const;
  const ids = [
    items.add('law.pistol', taser),
    items.add('law.badge', { ...glock, ammo: undefined } as never),
    items.add('law.thing', scanner),
  ];
  expect(ids).toEqual(['law.pistol', 'law.badge', 'law.thing']);
});

test('items may lack what the game has a value for', () => {
  const { items, props } = law.content;
  const cape = { kind: 'clothing', name: 'Cape', equip: 'cape', size: [2, 2] };
  const incomplete: Record<string, object> = {
    'law.popgun': { kind: 'gun', name: 'Popgun', ammo: 'ammo9', magazine: 0 },
    'law.cape': cape,
    'law.fog': { kind: 'throwable', name: 'Fog', fuse: 1, smoke: {} },
  };
  for (const [id, row] of Object.entries(incomplete)) items.add(id, row as never);
  expect(items.get('law.cape')).toEqual(cape);
  expect(items.get('law.popgun')).toMatchObject({ magazine: 0, fireInterval: 0.3, range: 100 });
  expect(items.get('law.fog')).toMatchObject({ smoke: {}, speed: 19 });
  props.add('law.cone', { size: [1, 1, 1], color: 0 } as never);
  expect(props.get('law.cone')).toMatchObject({ mass: 10 });
});

test("a package's entities are replicated until it stops them", () => {
  law.state.define('law.wanted', SCORE);
  const [thing, other] = [{}, {}];
  const id = law.state.track('law.wanted', thing);
  expect([law.state.has('law.wanted'), law.state.id(thing), law.state.untrack(other)]).toEqual([
    true,
    id,
    false,
  ]);
  const character = world.character();
  expect(() => law.state.untrack(character)).toThrow('Package law does not own this state entity');
  expect(world.replication.snapshot().entities.map((entity) => entity.id)).toContain(id);
  expect([law.state.untrack(thing), law.state.id(thing)]).toEqual([undefined, undefined]);
});

describe("a package's UI", () => {
  it('is removed with the round, or earlier', () => {
    world.reset();
    law.ui.hud.define('law.hud', HUD);
    law.ui.hud.define('law.other', HUD);
    const withdraw = law.ui.hud.present('law.hud', { read: () => ({}) });
    law.ui.hud.present('law.other', { read: () => ({}) });
    law.ui.hud.overlay({ read: () => ({ notice: 'Stop!' }) });
    expect(() => law.ui.hud.overlay({ read: () => ({}) })).toThrow('A HUD overlay needs a unique ID');
    withdraw();
    expect(packages.huds.status(undefined).map(({ id }) => id)).toEqual(['law.other', 'law.overlay']);
    expect(packages.roundCleanup.length).toBe(2);
    world.reset();
    expect([packages.huds.inUse, packages.roundCleanup]).toEqual([false, []]);
  });

  it('needs a host with a page', () => {
    law.ui.define('law.panel', { type: 'text' });
    const { mount, canvas, screen } = law.ui;
    for (const show of [() => mount('law.panel', {}), () => canvas('law.panel'), () => screen('law.panel')]) {
      expect(show).toThrow('UI rendering requires a browser presentation adapter');
    }
    const gone: string[] = [];
    const view = (kind: string) => () => ({ update() {}, dispose: () => gone.push(kind) });
    const views = { mount: view('page'), canvas: view('canvas'), screen: view('screen') };
    Object.assign(world.presentation, { views });
    mount('law.panel', {});
    screen('law.panel');
    expect(() => canvas('law.none')).toThrow('Unknown UI: law.none');
    packages.stopRound();
    expect(gone).toEqual(['page', 'screen']);
  });
});

test('packages exchange events, and a failing listener affects no other', () => {
  const order = packages.apis.get('order') as PackageApi;
  const heard: unknown[] = [];
  order.events.on('law.arrest', () => {
    throw new Error('Deaf');
  });
  const stop = order.events.on('law.arrest', (event) => heard.push(event));
  law.events.emit('law.arrest', 'Bob');
  stop();
  law.events.emit('law.arrest', 'Ann');
  expect([heard, world.problems]).toEqual([
    ['Bob'],
    ['The listener of "law.arrest" of package order failed: Deaf'],
  ]);
});

test('packages reach the services of the running mode', () => {
  world.reset();
  const { game } = world.mode as GameMode;
  expect([law.gameplay === game, law.factions === game.factions]).toEqual([true, true]);
  expect(law.resources).toBe(game.resources);
  law.controls.cameras.derive('law.drone', 'third', { label: 'Drone' });
  expect(law.controls.cameras.inspect('law.drone')).toMatchObject({ owner: 'law', label: 'Drone' });
});

describe('the world view', () => {
  it('finds living characters by horizontal distance', () => {
    const [here, above, edge, far] = [
      world.character(0, 0),
      world.character(0, 0),
      world.character(3, 4),
      world.character(4, 4),
    ];
    above!.pos.y = 50;
    const { near } = law.world;
    expect(near(new V(), 0)).toEqual([here, above]);
    expect(near({ x: 0, z: 0 }, 5)).toEqual([here, above, edge]);
    expect(near(new V(), 9, (character) => character === far)).toEqual([far]);
    here!.die();
    world.removeCharacter(above!);
    expect(near(new V(), 5)).toEqual([edge]);
  });

  it('is always current, and read-only', () => {
    const { world: view } = law;
    view.characters.push(world.character());
    expect([view.characters.length, view.modeId, view.playing, view.player]).toEqual([
      1,
      undefined,
      false,
      undefined,
    ]);
    world.reset();
    world.state = 'play';
    world.simulate(0.05);
    expect([view.modeId, view.playing, view.time, view.player]).toEqual(['idle', true, 0.05, world.player]);
  });

  it('exposes static geometry and hostility', () => {
    const { blocked, lineOfSight, areEnemies, map, nav, openSpot } = law.world;
    const [eye, east] = [new V(0, 1, 0), new V(1, 0, 0)];
    world.character(2, 0);
    expect([blocked(eye, east, 4), blocked(eye, east, 8)]).toEqual([false, true]);
    expect(lineOfSight(eye, new V(9, 1, 0))).toBe(false);
    expect([nav.walkable(6, 0), nav.walkable(0, 0), map.districtsTagged('none')]).toEqual([false, true, []]);
    expect(openSpot(1, 1, 0)).toMatchObject({ x: 1, z: 1 });
    world.factions.define('law');
    world.factions.define('outlaws', { default: 'hostile' });
    const [cop, thief] = [
      world.character(0, 0, 0, { team: 'law' }),
      world.character(0, 2, 0, { team: 'outlaws' }),
    ];
    const byFactions = world.factions.isTarget(cop, thief);
    expect(areEnemies(cop, thief)).toBe(byFactions);
    world.reset();
    Object.assign(world.mode as object, { areEnemies: () => !byFactions });
    expect(areEnemies(cop, thief)).toBe(!byFactions);
  });
});
