import { expect, test } from 'vitest';
import { loadModes } from '#game/modes/modeCatalogue.ts';
import { addonPackage, modePackage } from '#testing/testContent.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import { filterSpawnEntries, type SpawnFilter, spawnPacks } from './spawnFilters.ts';
import { SpawnRegistry, spawnRegistry } from './spawnRegistry.ts';

const ids = (entries: readonly { id: string }[]) => entries.map(({ id }) => id);

test('the stock content is listed without legacy items, aliases and items that cannot be carried', () => {
  const registry = new SpawnRegistry();
  expect(ids(registry.list()).slice(0, 2)).toEqual(['object:engine.button', 'object:engine.lamp']);
  for (const id of ['rock', 'spawnTool', 'ak']) expect(registry.get(`item:${id}`)).toBeUndefined();
  expect(registry.get('item:rifle')).toMatchObject({ category: 'Weapons', source: 'base', radius: 0.3 });
  expect(registry.get('prop:trashBag')).toMatchObject({ label: 'trash Bag', radius: 0.3, height: 0.6 });
  expect(registry.get('prop:crate')?.radius).toBeCloseTo(0.636, 3);
  expect(ids(registry.list('NPCs', 'GUN'))).toEqual(['npc:vendor']);
  expect(registry.list('', 'base')).toEqual(registry.list());
});

test('an entry gets defaults, and is never replaced', () => {
  const registry = new SpawnRegistry();
  const entry = { id: 'prop:x', label: 'X', kind: 'prop', content: 'x', category: '' } as const;
  registry.register(entry);
  expect(registry.get('prop:x')).toMatchObject({ category: 'Other', radius: 0.5, height: 1 });
  expect(() => registry.register(entry)).toThrow('Duplicate spawn id: prop:x');
  expect(() => registry.register({ ...entry, label: '' })).toThrow('Spawn entry needs id and label');
});

const addon = (id: string, lastStep = '') =>
  addonPackage(
    id,
    `const block = { label: 'Block', size: [6, 2, 8], color: 0xff0000 };
    export default {
      id: '${id}', version: '1.0.0', label: 'The ${id}',
      provides: {
        props: ['${id}Keg'], items: ['${id}Map'], roles: ['${id}.riot-guard', '${id}Medic'],
        objects: ['${id}.block'], assemblies: ['${id}.wall'], vehicles: ['${id}.punt'],
      },
      install(api) {
        api.content.props.add('${id}Keg', { shape: 'ball', radius: 1, mass: 1, color: 0 });
        api.content.items.add('${id}Map', { kind: 'paper', size: [1, 1], spawnMenu: { category: 'Maps', preview: 'map.png' } });
        for (const role of this.provides.roles) api.npc.roles.define(role, { extends: 'civilian' });
        api.objects.define('${id}.block', block);
        api.assemblies.define('${id}.wall', {
          format: 'zembrick.assembly', formatVersion: 1, label: 'Wall', connections: [], joints: [],
          parts: [{ id: 'a', definition: block, position: [-2, 0, 8], rotation: [0, 0, 0], state: {} }],
        });
        const url = new URL('../zembrick-vehicles/models/rowboat.glb', import.meta.url).href;
        api.vehicles.define('${id}.punt', { kind: 'boat', name: 'Punt', model: { apiVersion: 1, url } });
        ${lastStep}
      },
    };`,
  );
const mode = (id: string, shirt: string) =>
  modePackage(
    id,
    `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode {
      static roles = { cook: { extends: 'civilian', outfit: ['${shirt}'] }, chef: { extends: 'cook' } };
    }`,
  );

test('packages and modes add their content once, and a failed package leaves none', async () => {
  const files = {
    ...addon('good'),
    ...addon('bad', 'throw new Error("late")'),
    ...mode('m1', 'apron'),
    ...mode('m2', 'hoodie'),
  };
  const first = await createTestWorld({ files });
  expect(first.problems.splice(0).join()).toContain('late');
  const from = (pack: string) => filterSpawnEntries(spawnRegistry.list(), { pack });
  expect(from('bad')).toEqual([]);
  expect(from('good')).toMatchObject([
    { id: 'prop:goodKeg', label: 'good Keg', category: 'Props', height: 2, sourceLabel: 'The good' },
    { id: 'item:goodMap', label: 'goodMap', category: 'Maps', preview: 'map.png' },
    {
      id: 'npc:good.riot-guard',
      label: 'Good Riot Guard',
      previewLook: spawnRegistry.get('npc:civilian')?.previewLook,
    },
    { id: 'npc:goodMedic' },
    { id: 'object:good.block', radius: 5, height: 2 },
    { id: 'assembly:good.wall', radius: 13, height: 2 },
    { id: 'boat:good.punt', kind: 'boat', previewModel: { url: expect.stringContaining('rowboat') } },
  ]);
  expect(spawnRegistry.get('npc:soldier')?.source).toBe('base');
  expect(spawnRegistry.get('npc:bear')).toMatchObject({
    sourceLabel: 'Animals',
    previewBody: { id: 'bear' },
  });
  expect([...from('mode.m1'), ...from('mode.m2')]).toMatchObject([
    { id: 'npc:cook', modeRole: { mode: 'm1', role: 'cook' } },
    { id: 'npc:chef', previewLook: { outfit: ['apron'] } },
    { id: 'npc:m2.cook', modeRole: { mode: 'm2', role: 'cook' } },
    { id: 'npc:m2.chef', previewLook: { outfit: ['hoodie'] } },
  ]);

  const before = ids(spawnRegistry.list());
  await loadModes();
  (await createTestWorld({ files })).problems.splice(0);
  expect(ids(spawnRegistry.list())).toEqual(before);
});

const ENTRIES = [
  { id: 'z', label: 'Zebra', source: 'zeta.pack', sourceLabel: 'Old name', category: 'NPCs' },
  { id: 'b', label: 'Box' },
  { id: 'a', label: 'Axe', source: 'alpha.pack', category: 'Items' },
  { id: 'y', label: 'Yak', source: 'zeta.pack', sourceLabel: 'Zoo', category: 'NPCs' },
];

test.each<[SpawnFilter, string]>([
  [{ query: '  ' }, 'zbay'],
  [{ query: ' ZOO ' }, 'y'],
  [{ query: 'npcs' }, 'zy'],
  [{ categories: ['Other', 'Items'] }, 'ba'],
  [{ pack: 'base' }, 'b'],
  [{ pack: 'zeta.pack', categories: ['Items'] }, ''],
])('the filter %j passes "%s"', (filter, passed) => {
  expect(ids(filterSpawnEntries(ENTRIES, filter)).join('')).toBe(passed);
});

test('packs are listed with the base content first', () => {
  expect(spawnPacks(ENTRIES)).toEqual([
    ['base', 'Base Content'],
    ['alpha.pack', 'alpha.pack'],
    ['zeta.pack', 'Zoo'],
  ]);
});
