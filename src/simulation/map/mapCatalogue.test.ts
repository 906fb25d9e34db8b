import { expect, test, vi } from 'vitest';
import { PACKAGE_ISSUES, readInstalledPackages } from '#content/packages/installedPackages.ts';
import { buildMap, loadMaps, MAPS } from './mapCatalogue.ts';
import type { MapDefinition } from './mapDefinition.ts';

const manifest = (id: string, fields: object = {}) => ({
  id,
  type: 'map',
  version: '1.0.0',
  entry: 'index.js',
  directory: 'maps',
  folder: id,
  requires: [],
  ...fields,
});
/** Installs maps: id → manifest fields and what the entry exports. */
async function install(maps: Record<string, [fields: object, definition: unknown]>): Promise<void> {
  await readInstalledPackages({
    catalog: async () => Object.entries(maps).map(([id, [fields]]) => manifest(id, fields)),
    module: async (address) => ({ default: maps[address.split('/')[1] ?? '']?.[1] }),
  });
  await loadMaps();
}

test('the catalogue shows a map as its manifest says, in load order', async () => {
  await install({
    town: [{}, { id: 'town', label: 'Old Town', about: 'x'.repeat(250), builder: 'city', seed: 7 }],
    coast: [
      { order: 1, label: 'The Coast' },
      { id: 'coast', label: 'ignored', build: 'later' },
    ],
  });
  expect(PACKAGE_ISSUES).toEqual([]);
  expect(Object.keys(MAPS)).toEqual(['coast', 'town']);
  expect(MAPS.coast).toMatchObject({ label: 'The Coast', packageManifest: { folder: 'coast' } });
  expect(MAPS.town).toMatchObject({ label: 'Old Town', about: 'x'.repeat(200), seed: 7 });
});

test.each([
  [undefined, 'its entry has no map as its default export'],
  [{ id: 'b', label: 'B', builder: 'city' }, 'it exports the id "b"'],
  [{ id: 'a', builder: 'city' }, 'it exports no "label"'],
  [{ id: 'a', label: 'A' }, 'it exports no "build" function and no "builder" out of: city'],
  [
    { id: 'a', label: 'A', builder: 'toString' },
    'it exports no "build" function and no "builder" out of: city',
  ],
  [
    { id: 'a', label: 'A', builder: 'city', bases: [{ districts: ['hill'] }, { label: 'Reds' }] },
    '"bases[1].districts" must list the names of districts',
  ],
])('a map package that exports %j is out, with every map that needs it', async (definition, reason) => {
  const fine = (id: string) => ({ id, label: id, builder: 'city' });
  await install({
    a: [{}, definition],
    early: [{ order: 1, requires: ['map:a'] }, fine('early')],
    other: [{}, fine('other')],
  });
  expect(Object.keys(MAPS)).toEqual(['other']);
  expect(PACKAGE_ISSUES).toEqual([
    `map:a (maps/a) unavailable: Invalid map package: a (${reason})`,
    'map:early (maps/early) unavailable: dependency map:a could not load',
  ]);
});

test("a map's own builder goes before the shared one", async () => {
  const build = vi.fn(async () => ({
    heightAt: () => 0,
    bounds: { minX: 0, maxX: 8, minZ: 0, maxZ: 8 },
    layout: { blocks: [] },
    anchors: {},
    interest: [],
    spawnPoints: [{ x: 4, y: 0, z: 4 }],
  }));
  const def: MapDefinition = { id: 'own', label: 'Own', blocks: {}, builder: 'city', build };
  const onProgress = () => {};
  const map = await buildMap(def, undefined, onProgress, { extra: 1 });
  expect(map.def).toBe(def);
  expect(map.places('anywhere')).toEqual([]);
  expect(build).toHaveBeenCalledWith(undefined, def, expect.anything(), onProgress, { extra: 1 });
});

test('a definition needs a builder that can be called', async () => {
  const def = { id: 'x', label: 'X', blocks: {} };
  await expect(buildMap(def)).rejects.toThrow('No builder for map x');
  await expect(buildMap({ ...def, builder: 'constructor' })).rejects.toThrow('No builder for map x');
  await expect(buildMap({ ...def, build: 'later' as never })).rejects.toThrow('No builder for map x');
});
