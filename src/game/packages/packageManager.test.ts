import { beforeEach, describe, expect, it, test } from 'vitest';
import type { CatalogRecord } from '#content/packages/catalogRecord.ts';
import { isPackageAvailable } from '#content/packages/installedPackages.ts';
import { deepMerge } from '#core/deepMerge.ts';
import { availableModes } from '../modes/availableModes.ts';
import { GameMode } from '../modes/gameMode.ts';
import { SmallWorld } from '../world/testing/smallWorld.ts';
import type { PackageApi } from './packageApi.ts';
import { PackageManager } from './packageManager.ts';
import { validateManifest } from './packageManifest.ts';
import type { SystemContext } from './roundSystems.ts';

class Idle extends GameMode {}

let world: SmallWorld;
let packages: PackageManager;

beforeEach(() => {
  world = new SmallWorld();
  packages = new PackageManager(world);
  world.packages = packages;
  world.modes = { idle: Idle };
});

const addon = (id: string, more: object = {}) => ({ id, version: '1.2.0', ...more });
const installed = () => [...packages.apis.keys()];

test.each([
  [undefined, ['not a manifest object']],
  [
    { id: 'Law', version: '1.0', requires: 'npc', install: true, provides: [] },
    [
      'id must be lowercase letters, digits, dashes and dots',
      'version must look like 1.0.0',
      'requires must be a list',
      'install must be a function',
      'provides must be an object',
    ],
  ],
  [
    addon('law', { requires: ['npc@1', 'npc@one'] }),
    ['requires entries must be package IDs with an optional @major'],
  ],
  [addon('law-2.courts', { version: '1.2.0-beta', requires: ['npc', 'some.pack@12'] }), []],
])('finds everything that is wrong with the manifest %j', (manifest, problems) => {
  expect(validateManifest(manifest)).toEqual(problems);
});

describe('packages', () => {
  const order: string[] = [];
  const noted = (id: string, more: object = {}) => addon(id, { install: () => void order.push(id), ...more });

  beforeEach(() => {
    order.length = 0;
  });

  it('are installed after those that they require', () => {
    packages.installAll([
      noted('c', { requires: ['b', 'a@1'] }),
      noted('b', { requires: ['a'] }),
      noted('a'),
    ]);
    expect([order, packages.order, packages.issues]).toEqual([['a', 'b', 'c'], ['a', 'b', 'c'], []]);
    packages.installAll([noted('d', { requires: ['c'] })]);
    expect(order).toEqual(['a', 'b', 'c', 'd']);
  });

  const failing = (id: string) =>
    addon(id, {
      install() {
        throw new Error('Broken');
      },
    });

  it.each([
    ['twice', [noted('a'), noted('a'), noted('b')], ['b'], ['Package a: Package a is registered twice']],
    [
      'without what it requires',
      [noted('a', { requires: ['npc'] }), noted('b')],
      ['b'],
      ["Package a requires npc, which isn't installed", 'Package a: A required package failed to install'],
    ],
    [
      'with another version of it',
      [noted('a', { requires: ['npc@2'] }), noted('npc')],
      ['npc'],
      ['Package a needs npc version 2.x, found 1.2.0', 'Package a: A required package failed to install'],
    ],
    [
      'in a circle',
      [noted('a', { requires: ['b'] }), noted('b', { requires: ['a'] })],
      [],
      [
        'Packages require each other in a loop: b -> a',
        'Package b: A required package failed to install',
        'Package a: A required package failed to install',
      ],
    ],
    [
      'after one that failed',
      [failing('a'), noted('b', { requires: ['a'] }), noted('c', { requires: ['b'] }), noted('d')],
      ['d'],
      [
        'Package a: Package a failed to install: Broken',
        'Package b: A required package failed to install',
        'Package c: A required package failed to install',
      ],
    ],
    [
      'in the name of a mode',
      [noted('mode.war'), noted('a')],
      ['a'],
      ['Package mode.war: Package mode.war: ids that begin with "mode." belong to modes'],
    ],
    [
      'that is none',
      [null, noted('a')],
      ['a'],
      ['Package (unknown): Package (no id): not a manifest object'],
    ],
  ])('are not installed when one comes %s', (_case, manifests, expected, issues) => {
    packages.installAll(manifests as object[]);
    expect([installed(), packages.issues]).toEqual([expected, issues]);
    packages.installAll([]);
    expect([installed(), packages.issues]).toEqual([expected, issues]);
  });

  it('own the ids that their manifest provides', () => {
    const body = (id: string) => (api: PackageApi) => void api.bodies.define(id, {});
    packages.installAll([
      addon('a', { provides: { bodies: ['giant'] }, install: body('giant') }),
      addon('b', { provides: { bodies: ['giant'] }, install: body('giant') }),
      addon('c', { provides: { bodies: 'dwarf' }, install: body('dwarf') }),
      addon('d', { install: body('constructor') }),
    ]);
    expect(packages.issues).toEqual([
      'Package b: Package b failed to install: Packages a and b both provide bodie "giant"',
      `Package c: Package c failed to install: Package c registers bodie "dwarf" but doesn't list it in provides.bodies`,
      `Package d: Package d failed to install: Package d registers bodie "constructor" but doesn't list it in provides.bodies`,
    ]);
    expect(packages.bodies.list()).toEqual(['human', 'giant']);
  });

  it('fail with a role that names nothing installed', () => {
    packages.installAll([
      addon('a', {
        provides: { roles: ['a.cook'] },
        install: (api: PackageApi) => api.npc.roles.define('a.cook', { loadout: ['ladle'] }),
      }),
    ]);
    expect(packages.issues[0]).toContain('unknown item ladle');
    expect(packages.roles.list()).toEqual([]);
  });
});

describe('modes', () => {
  const record = (id: string, requires: string[] = []) =>
    ({
      id,
      type: 'mode',
      version: '2.0.0',
      requires,
      directory: 'gamemodes',
      folder: id,
    }) as unknown as CatalogRecord;

  it('are packages of their own', () => {
    class War extends Idle {
      static override readonly provides = { consoleCommands: ['mode.war.end'], state: ['mode.war.score'] };
      static override install(api: PackageApi): void {
        api.console.define('mode.war.end', { run: 'finish' });
        api.state.define('mode.war.score', { fields: { points: { read: () => 1, visibility: 'public' } } });
      }
    }
    class Hasty extends Idle {
      static override install(api: PackageApi): void {
        api.bodies.define('giant', {});
      }
    }
    const modes = { War, Hasty, Idle };
    packages.installModes(modes);
    packages.installModes(modes);
    expect([installed(), [...packages.failed]]).toEqual([['mode.war', 'mode.idle'], ['mode.hasty']]);
    expect(packages.issues).toEqual([
      `Mode Hasty failed to register: Package mode.hasty registers bodie "giant" but doesn't list it in provides.bodies`,
    ]);
    world.modes = availableModes(modes, packages);
    world.reset({ mode: 'War' });
    const { api } = world.mode as GameMode;
    expect(api).toBe(packages.apis.get('mode.war'));
    expect(packages.console.available({ modeId: 'War' }).map(([id]) => id)).toContain('mode.war.end');
    expect(Object.keys(world.modes)).toEqual(['War', 'Idle']);
  });

  it('fail alone if their roles are invalid, and may extend those of their rounds', () => {
    class Kitchen extends Idle {
      static override readonly provides = { roles: ['cook'] };
      static override install(api: PackageApi): void {
        api.npc.roles.define('cook', { loadout: ['ladle'] });
      }
    }
    class Diner extends Idle {
      static override readonly provides = { roles: ['waiter'] };
      static override readonly roles = { staff: {} };
      static override install(api: PackageApi): void {
        api.npc.roles.define('waiter', { extends: 'staff' });
      }
    }
    const modes = { kitchen: Kitchen, diner: Diner, idle: Idle };
    packages.installModes(modes);
    expect(Object.keys(availableModes(modes, packages))).toEqual(['diner', 'idle']);
  });

  it('need their addons', () => {
    class Wild extends Idle {
      static override readonly packageManifest = record('wild', ['addon:animals@1', 'map:city']);
    }
    packages.installModes({ wild: Wild });
    expect(packages.issues).toEqual(['Mode wild unavailable: addon:animals@1 is not installed']);
    expect(isPackageAvailable(Wild.packageManifest)).toBe(false);
  });

  it('differ in more than capitals', () => {
    expect(() => packages.installModes({ war: Idle, War: Idle })).toThrow(
      'Mode namespace collision: war and War',
    );
  });

  it('go without the invalid patches of their roles, and only without those', () => {
    class War extends Idle {
      static override readonly roles = { sniper: { extends: 'scout' }, scout: { loadout: ['slingshot'] } };
    }
    packages = new PackageManager(world, { war: War });
    const patching = (id: string, role: string, changes: object) =>
      addon(id, { install: ({ npc }: PackageApi) => npc.roles.patchMode('war', role, changes) });
    packages.installAll([
      patching('unarmed', 'scout', { loadout: [] }),
      patching('kitchen', 'scout', { loadout: ['ladle'] }),
      patching('shoes', 'scout', { speed: 3 }),
      patching('shield', 'sniper', { armor: 5 }),
    ]);
    packages.roles.useModeRoles('war', War.roles);
    expect(packages.roles.resolve('sniper')).toMatchObject({ speed: 3, armor: 5, loadout: [] });
  });

  it('get an API even when they were not installed', () => {
    world.reset();
    const api = packages.modeApi();
    expect([api.id, api.version, packages.modeApi('IDLE') === api]).toEqual(['mode.idle', '1.0.0', true]);
  });
});

describe('the systems of a round', () => {
  let log: string[];
  const contexts = new Map<string, SystemContext>();

  const system = (name: string, more: object = {}) => ({
    System: class {
      constructor(context: SystemContext) {
        log.push(`make ${name}`);
        contexts.set(name, context);
      }
      start(): void {
        log.push(`start ${name}`);
      }
      update(dt: number): void {
        log.push(`${name} ${dt}`);
        if (name === 'danger') throw new Error('Boo');
      }
      stop(): void {
        log.push(`stop ${name}`);
        if (name === 'danger') throw new Error('No end');
      }
    },
    ...more,
  });

  beforeEach(() => {
    log = [];
    const settings = { hearShot: 55, panic: [10, 18], deep: { a: 1, b: 1 } };
    packages.installAll([
      addon('npc', {
        provides: { systems: ['danger', 'news', 'spare', 'odd'] },
        install({ systems }: PackageApi) {
          systems.define('danger', system('danger', { settings, autoStart: true }));
          systems.define('news', system('news', { requires: ['danger'] }));
          systems.define('spare', system('spare'));
        },
      }),
    ]);
    expect(packages.issues).toEqual([]);
  });

  it('start after those they require, and end in reverse, whatever fails', () => {
    class Town extends Idle {
      static override readonly requires = ['news'];
      static override readonly systemSettings = { danger: { panic: [5, 8], deep: { b: 2 } } };
    }
    world.modes = { town: Town };
    world.reset({ systems: ['spare', 'danger'], systemSettings: { danger: { hearShot: 70 } } });
    const begun = ['make danger', 'make news', 'make spare', 'start danger', 'start news', 'start spare'];
    expect(log.splice(0)).toEqual(begun);
    const { settings, api, on } = contexts.get('danger') ?? {};
    expect(settings).toEqual({ hearShot: 70, panic: [5, 8], deep: { a: 1, b: 2 } });
    expect(api).toBe(packages.apis.get('npc'));
    expect([world.system('news') !== undefined, packages.has('odd')]).toEqual([true, false]);
    on?.('simulationStep', () => log.push('heard'));

    world.state = 'play';
    world.simulate(0.05);
    expect(log.splice(0)).toEqual(['danger 0.05', 'news 0.05', 'spare 0.05', 'heard']);
    world.reset();
    expect(log.splice(0)).toEqual([
      'stop spare',
      'stop news',
      'stop danger',
      ...begun.filter((line) => !line.includes('spare')),
    ]);
    expect(world.problems).toEqual(['The system danger failed: Boo', 'The end of the round failed: No end']);
    world.state = 'menu';
    world.simulate(0.05);
    expect(log).toEqual([]);
  });

  it('must all be present, or the round does not start', () => {
    class Lost extends Idle {
      static override readonly label = 'Lost';
      static override readonly requires = ['compass'];
    }
    world.modes = { lost: Lost };
    expect(() => world.reset()).toThrow('Lost needs system "compass", which no installed package provides');
    expect([log, world.mode]).toEqual([[], undefined]);
  });

  it('have a class', () => {
    const { systems } = packages.apis.get('npc') as PackageApi;
    for (const definition of [undefined, {}, { System: () => ({}) }]) {
      expect(() => systems.define('odd', definition as never)).toThrow('System odd needs a System class');
    }
  });
});

it('deep-merges settings, without prototype pollution', () => {
  const given = JSON.parse('{"a":{"x":1},"__proto__":{"bad":true}}');
  const merged = deepMerge({ a: { y: 2 }, list: [1, 2] }, undefined, given, { list: [3] });
  expect(merged).toMatchObject({ a: { x: 1, y: 2 }, list: [3] });
  expect([Object.getPrototypeOf(merged) === Object.prototype, merged.bad]).toEqual([true, undefined]);
});
