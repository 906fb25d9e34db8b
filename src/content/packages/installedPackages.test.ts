import { beforeEach, expect, test, vi } from 'vitest';
import { ASSET_FILES, assetFile } from './assetTable.ts';
import { BUILTIN_PACKAGES, INSTALLED_ADDONS } from './installedAddons.ts';
import {
  INSTALLED_PACKAGES,
  isPackageAvailable,
  PACKAGE_ISSUES,
  packageAsset,
  packageAvailability,
  packageModules,
  readInstalledPackages,
  reportPackageFailure,
} from './installedPackages.ts';
import { loadInstalledPackages } from './loadInstalledPackages.ts';
import type { PackageSource } from './packageSource.ts';
import { PACK_CHARACTERS } from './packCharacters.ts';

const record = (key: string, fields: object = {}) => {
  const [type, id = ''] = key.split(':');
  const directory = { mode: 'gamemodes', map: 'maps', addon: 'addons', assets: 'assetpacks' }[type ?? ''];
  return { id, type, version: '1.0.0', entry: 'index.js', requires: [], directory, folder: id, ...fields };
};

/** An in-memory package source: entry scripts and JSON files by URL. Anything missing fails to load. */
function source(
  catalog: unknown,
  modules: Record<string, unknown> = {},
  files: Record<string, unknown> = {},
) {
  return {
    catalog: vi.fn(async () => catalog),
    module: vi.fn(async (address: string) => {
      if (!Object.hasOwn(modules, address)) throw new Error(`${address} is broken`);
      return { default: modules[address] };
    }),
    json: async (address: string) => files[address],
  } satisfies PackageSource;
}
const entry = (id: string, fields: object = {}) => ({
  [`addons/${id}/index.js`]: { id, version: '1.0.0', ...fields },
});
const installed = () => INSTALLED_PACKAGES.map(({ id }) => id);
const silent = () => {};

beforeEach(() => readInstalledPackages(source([])));

test('addons carry their definition, their metadata, and their record', async () => {
  const install = () => {};
  const npc = record('addon:npc', { label: 'People', core: true, order: 0 });
  await loadInstalledPackages(
    source([record('addon:fish'), npc], {
      ...entry('npc', { label: 'ignored', about: 'Walk and talk', install }),
      ...entry('fish'),
    }),
  );
  expect(PACKAGE_ISSUES).toEqual([]);
  expect(INSTALLED_ADDONS).toMatchObject([
    { id: 'npc', label: 'People', summary: 'Walk and talk', about: 'Walk and talk', core: true, install },
    { id: 'fish', label: 'fish', core: false },
  ]);
  expect(INSTALLED_ADDONS[0]?.packageManifest).toBe(npc);
  expect(BUILTIN_PACKAGES).toBe(INSTALLED_ADDONS);
});

test('a package that fails disables its dependents, also those loaded before it', async () => {
  const catalog = [
    record('addon:early', { order: 1, requires: ['addon:broken@1'] }),
    record('addon:broken'),
    record('mode:war', { requires: ['addon:early'] }),
    record('addon:fine'),
  ];
  await loadInstalledPackages(source(catalog, { ...entry('early'), ...entry('fine') }));
  expect(PACKAGE_ISSUES).toEqual([
    'addon:broken (addons/broken) unavailable: addons/broken/index.js is broken',
    'addon:early (addons/early) unavailable: dependency addon:broken could not load',
    'mode:war (gamemodes/war) unavailable: dependency addon:early could not load',
  ]);
  expect(installed()).toEqual(['fine']);
  expect(INSTALLED_ADDONS.map(({ id }) => id)).toEqual(['fine']);
  expect(await packageModules('mode')).toEqual([]);
});

test.each([
  [
    'another id',
    entry('a', { id: 'b' }),
    `Addon entry disagrees with manifest: a (its id is "a" in the manifest, but "b" in index.js)`,
  ],
  [
    'no definition',
    { 'addons/a/index.js': undefined },
    'Addon entry disagrees with manifest: a (index.js has no "export default { … }")',
  ],
  ['a label that is no text', entry('a', { label: 7 }), 'label must be text'],
])('an addon whose entry has %s is out', async (_name, modules, reason) => {
  await loadInstalledPackages(source([record('addon:a')], modules));
  expect(PACKAGE_ISSUES).toEqual([`addon:a (addons/a) unavailable: ${reason}`]);
});

test('a failure is noted once and stays', async () => {
  const map = record('map:city');
  await readInstalledPackages(source([map, record('map:town')]));
  const [city, town] = [...INSTALLED_PACKAGES];
  expect(city && isPackageAvailable(city)).toBe(true);
  if (city) for (const reason of ['first', new Error('second')]) reportPackageFailure(city, reason);
  expect(packageAvailability()).toEqual({
    packages: [town],
    issues: ['map:city (maps/city) unavailable: first'],
  });
  expect([isPackageAvailable(city), isPackageAvailable(town), isPackageAvailable()]).toEqual([
    false,
    true,
    true,
  ]);
});

test('an entry script runs once, and only where package code may run', async () => {
  const packages = source([record('map:b'), record('map:a')], { 'maps/a/index.js': 1, 'maps/b/index.js': 2 });
  await readInstalledPackages(packages);
  const loaded = await packageModules('map');
  expect(loaded.map(({ module }) => module.default)).toEqual([1, 2]);
  expect(await packageModules('map')).toEqual(loaded);
  expect(packages.module).toHaveBeenCalledTimes(2);

  await readInstalledPackages({ catalog: packages.catalog });
  await expect(packageModules('map')).rejects.toThrow('This process runs no package code');
  expect(installed()).toEqual(['a', 'b']);
});

test('without a catalogue there is one issue and nothing installed', async () => {
  const warn = vi.fn();
  const catalog = () => Promise.reject(new Error('Content catalog unavailable.'));
  await loadInstalledPackages({ ...source([]), catalog }, warn);
  expect(PACKAGE_ISSUES).toEqual(['Content discovery failed: Content catalog unavailable.']);
  expect(warn.mock.calls).toEqual([[PACKAGE_ISSUES[0]]]);
  expect(INSTALLED_PACKAGES).toEqual([]);
});

test('assets and characters come with their addresses, unless their package failed', async () => {
  const cone = { type: 'model', url: 'assets/models/roads/cone.glb' };
  const pack = { assets: { chair: { type: 'model', url: 'models/red chair.glb' } } };
  const person = { url: 'ann.glb', scale: 1 };
  const people = (id: string) => record(`addon:${id}`, { characterModels: 'characters.json' });
  await loadInstalledPackages(
    source(
      [
        record('assets:home'),
        record('assets:roads'),
        record('assets:bad'),
        people('ann'),
        people('lost'),
        people('tailor'),
      ],
      {
        'assetpacks/home/index.js': pack,
        'assetpacks/roads/index.js': { assets: { cone } },
        'assetpacks/bad/index.js': { assets: { a: { type: 'model', url: '../../secret.glb' } } },
        ...entry('ann'),
      },
      {
        'assets/assetFiles.json': { 'roads:cone': cone },
        'addons/ann/characters.json': { ann: person },
        'addons/lost/characters.json': { lost: person },
        'addons/tailor/characters.json': { suit: person },
      },
    ),
    silent,
  );
  expect(ASSET_FILES).toEqual({
    'roads:cone': cone,
    'home:chair': { type: 'model', url: 'assetpacks/home/models/red%20chair.glb', package: 'home' },
  });
  expect(assetFile('toString')).toBeUndefined();
  expect(PACK_CHARACTERS).toEqual({ ann: { id: 'ann', url: 'addons/ann/ann.glb', scale: 1 } });
  expect(PACKAGE_ISSUES).toEqual([
    'assets:bad (assetpacks/bad) unavailable: Invalid asset path in assets:bad ("../../secret.glb" is no path inside the package)',
    'assets:roads (assetpacks/roads) unavailable: Asset pack cannot replace base content: roads:cone',
    'addon:tailor (addons/tailor) unavailable: Asset pack cannot replace built-in character: suit',
    'addon:lost (addons/lost) unavailable: addons/lost/index.js is broken',
  ]);
});

test('a package reaches its own files only', async () => {
  await readInstalledPackages(source([record('addon:a', { folder: 'my addon' })]));
  const [addon] = INSTALLED_PACKAGES;
  if (!addon) throw new Error('The addon is missing');
  expect(packageAsset(addon, 'models/ä b.glb')).toBe('addons/my%20addon/models/%C3%A4%20b.glb');
  for (const file of ['', '../b', 'a//b', '/a', 'a/%2e%2e/b', 'c:/a', 'a\\b', 'a?b', 'a#b', 7]) {
    expect(() => packageAsset(addon, file)).toThrow('Invalid asset path in addon:a');
  }
});
