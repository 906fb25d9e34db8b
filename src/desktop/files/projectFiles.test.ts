import { mkdirSync, readdirSync, readFileSync, truncateSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { AddonFile, ExportBundle } from '#content/projects/addonFiles.ts';
import { logicExample } from '#content/projects/logic/logicExample.ts';
import { newLogicProject } from '#content/projects/logic/logicProject.ts';
import { newNpc, newNpcProject } from '#content/projects/npcs/npcProject.ts';
import { newObjectProject } from '#content/projects/objects/objectProject.ts';
import { newWeaponProject } from '#content/projects/weapons/newWeapon.ts';
import { ITEMS } from '#content/stock/items.ts';
import { ScriptedDialogs } from '#testing/scriptedDialogs.ts';
import { temporaryFolder } from '#testing/temporaryFolder.ts';
import type { DesktopWindow } from '../platform/platform.ts';
import { createProjectFiles } from './projectFiles.ts';
import { WORKSHOPS, type WorkshopDescription } from './workshops.ts';

const LOGIC = WORKSHOPS.find(({ kind }) => kind === 'logic') as WorkshopDescription;
/** A workshop whose project is its own export bundle. */
const BUNDLES: WorkshopDescription = {
  ...LOGIC,
  module: async () => ({ readDraft: () => ({}), exportFiles: (value) => value as ExportBundle }),
};
const bundle = (id: string, ...files: AddonFile[]): string => JSON.stringify({ id, files });

const ROOTS = { addons: '/installed/addons', gamemodes: '/installed/gamemodes' };

function setUp(workshop = LOGIC, roots = ROOTS) {
  const dialogs = new ScriptedDialogs();
  const application = temporaryFolder({
    'assets/assetFiles.json': '{ "city:bench": {} }',
    'assetpacks/town/manifest.json': '{ "id": "town", "version": "2.1.0", "entry": "index.js" }',
    'assetpacks/town/index.js': 'throw new Error("The shell runs no package code");',
    'packages/guns/manifest.json': '{ "id": "guns", "version": "3.0.1", "entry": "index.js" }',
    'packages/guns/index.js': 'throw new Error("The shell runs no package code");',
  });
  const files = createProjectFiles(workshop, dialogs, {} as DesktopWindow, { application, roots });
  return { folder: temporaryFolder(), dialogs, files };
}

test.each(WORKSHOPS)('the $kind workshop refuses a foreign project before any dialog', async (workshop) => {
  const { files, dialogs } = setUp(workshop);
  await expect(files.save('{"id":"a"}')).rejects.toThrow(/project/i);
  await expect(files.export('{"id":"a"}')).rejects.toThrow(/project/i);
  expect(dialogs.shown).toEqual([]);
});

test('an unfinished project saves as its draft and reopens, but does not export', async () => {
  const { files, dialogs, folder } = setUp();
  const project = { ...newLogicProject(), id: 'Not an id' };
  const path = join(folder, 'a.zblogic');
  dialogs.answer(path, path, undefined);
  expect(await files.save(JSON.stringify({ ...project, extra: 1 }))).toEqual({ name: 'a.zblogic' });
  expect(await files.open()).toEqual({ name: 'a.zblogic', text: JSON.stringify(project, null, 2) });
  expect(await files.save(JSON.stringify(newLogicProject()))).toBeUndefined();
  await expect(files.export(JSON.stringify(project))).rejects.toThrow('Use a lowercase package ID');
  expect(dialogs.shown.map(({ suggested }) => suggested)).toEqual([
    'logic-project.zblogic',
    undefined,
    'my-logic.zblogic',
  ]);
});

test('a project is offered the file that it was last saved in, and another project its own name', async () => {
  const { files, dialogs, folder } = setUp();
  const path = join(folder, 'second try.zblogic');
  dialogs.answer(path, undefined, undefined, undefined);
  const save = (id: string, fileName?: string) =>
    files.save(JSON.stringify({ ...newLogicProject(), id }), fileName);
  const saved = await save('quiz');
  for (const id of ['quiz', 'race']) await save(id, saved?.name);
  await save('quiz');
  expect(dialogs.shown.map(({ suggested }) => suggested)).toEqual([
    'quiz.zblogic',
    path,
    'race.zblogic',
    'quiz.zblogic',
  ]);
});

test('whatever is saved is within the limit for opening', async () => {
  const { files, dialogs, folder } = setUp();
  const scripts = [{ id: 'a', name: 'A', workspace: { numbers: Array(500_000).fill(0) } }];
  const path = join(folder, 'a.zblogic');
  dialogs.answer(path, path, path);
  await files.save(JSON.stringify({ ...newLogicProject(), scripts }));
  expect(await files.open()).toBeDefined();
  truncateSync(path, 4 * 2 ** 20 + 1);
  await expect(files.open()).rejects.toThrow('Logic project exceeds 4 MiB');
});

test('an export writes text and bytes into a new folder, one at a time', async () => {
  const { files, dialogs, folder } = setUp(BUNDLES);
  const text = bundle('pack', { path: 'a.md', text: 'é' }, { path: 'models/b.glb', base64: 'AP8=' });
  dialogs.answer(folder);
  const exporting = files.export(text);
  await expect(files.open()).rejects.toThrow('Wait for the current Logic file operation');
  expect(await exporting).toEqual({ path: join(folder, 'pack'), files: 2 });
  expect(readdirSync(folder)).toEqual(['pack']);
  expect(readFileSync(join(folder, 'pack/a.md'), 'utf8')).toBe('é');
  expect([...readFileSync(join(folder, 'pack/models/b.glb'))]).toEqual([0, 255]);
});

test.each(['addon', 'mode'] as const)(
  'an exported %s is first offered the folder that installs it',
  async (kind) => {
    const { files, dialogs } = setUp();
    dialogs.answer(undefined);
    await files.export(JSON.stringify({ ...logicExample('scoring'), kind }));
    expect(dialogs.shown).toMatchObject([
      { start: `/installed/${kind === 'mode' ? 'gamemodes' : 'addons'}` },
    ]);
  },
);

test('rules installed as an addon and as a game mode are pointed out, as they would run twice', async () => {
  const roots = { addons: temporaryFolder(), gamemodes: temporaryFolder() };
  const { files, dialogs, folder } = setUp(LOGIC, roots);
  const exportAs = (kind: 'addon' | 'mode') =>
    files.export(JSON.stringify({ ...logicExample('scoring'), kind }));
  dialogs.answer(roots.addons, folder, roots.gamemodes, 'OK');
  await exportAs('addon');
  await exportAs('mode');
  expect(dialogs.shown).toHaveLength(2);
  await exportAs('mode');
  expect(dialogs.shown.at(-1)?.message).toBe('"team-scoring-example" is also installed as an addon.');
});

test('weapons may share their name with a game mode', async () => {
  const gamemodes = temporaryFolder({ 'arena/manifest.json': '{}', 'arena/logic.json': '{}' });
  const roots = { addons: temporaryFolder(), gamemodes };
  const { files, dialogs } = setUp(BUNDLES, roots);
  dialogs.answer(roots.addons);
  await files.export(bundle('arena', { path: 'manifest.json', text: '{}' }));
  expect(dialogs.shown).toHaveLength(1);
});

test('an export replaces nothing, not even an empty folder, and a failed one leaves nothing', async () => {
  const { files, dialogs, folder } = setUp(BUNDLES);
  const file = { path: 'manifest.json', text: '{}' };
  mkdirSync(join(folder, 'taken'));
  dialogs.answer(folder, folder);
  await expect(files.export(bundle('taken', file))).rejects.toThrow(
    'An addon folder named "taken" already exists there and is never overwritten. Choose another parent folder, remove the old copy yourself, or change the Package ID.',
  );
  const tooLong = { path: 'x'.repeat(300), text: '' };
  await expect(files.export(bundle('pack', file, tooLong))).rejects.toThrow(tooLong.path);
  expect(readdirSync(folder, { recursive: true })).toEqual(['taken']);
});

test.each([
  ['..', 'a'],
  ['a/b', 'a'],
  ['', 'a'],
  ['pack', '../a'],
  ['pack', '/etc/a'],
  ['pack', 'a/../../b'],
  ['pack', '..\\a'],
  ['pack', 'C:a'],
  ['pack', 'manifest.json'],
  ['pack', 'manifest.json/a.md'],
])('the folder "%s" with the file "%s" is refused before the dialog', async (id, path) => {
  const { files, dialogs } = setUp(BUNDLES);
  const text = bundle(id, { path: 'manifest.json', text: '' }, { path, text: '' });
  await expect(files.export(text)).rejects.toThrow();
  expect(dialogs.shown).toEqual([]);
});

test('an object pack requires the asset packs of its installed models, and none for stock models', async () => {
  const { files, dialogs, folder } = setUp(WORKSHOPS.find(({ kind }) => kind === 'object'));
  const packOf = (...assets: string[]): string => {
    const definition = { label: 'Prop', size: [1, 1, 1], color: 0 };
    const objects = assets.map((asset, index) => ({
      id: `prop-${index}`,
      definition: { ...definition, asset },
    }));
    return JSON.stringify({ ...newObjectProject(), objects });
  };
  await expect(files.export(packOf('gone:chair'))).rejects.toThrow('Missing asset pack: gone');
  dialogs.answer(folder);
  await files.export(packOf('town:chair', 'city:bench', 'town:table'));
  const manifest = JSON.parse(readFileSync(join(folder, 'my-objects/manifest.json'), 'utf8'));
  expect(manifest.requires).toEqual(['assets:town@2']);
});

test('an NPC pack requires the addons that its items come from', async () => {
  const { files, dialogs, folder } = setUp(WORKSHOPS.find(({ kind }) => kind === 'npc'));
  const npcs = [newNpc(), { ...newNpc({ id: 'guard' }), equipment: ['glock', 'colt', 'colt'] }];
  const packOf = (itemOwners: object): string =>
    JSON.stringify({ ...newNpcProject(), packageConfigured: true, npcs, itemOwners });
  await expect(files.export(packOf({}))).rejects.toThrow('Equipment must refer to installed items');
  await expect(files.export(packOf({ colt: 'gone' }))).rejects.toThrow('Missing addon: gone');
  dialogs.answer(folder);
  await files.export(packOf({ colt: 'guns' }));
  const manifest = JSON.parse(readFileSync(join(folder, 'my-npcs/manifest.json'), 'utf8'));
  expect(manifest.requires).toEqual(['addon:guns@3']);
});

test('a weapon pack requires the addons that its ammunition comes from', async () => {
  const { files, dialogs, folder } = setUp(WORKSHOPS.find(({ kind }) => kind === 'weapon'));
  const project = newWeaponProject(ITEMS);
  for (const { definition } of project.weapons) definition.ammo = 'guns.slug';
  const packOf = (itemOwners: object): string => JSON.stringify({ ...project, itemOwners });
  await expect(files.export(packOf({}))).rejects.toThrow('"guns.slug" is not installed');
  dialogs.answer(folder);
  await files.export(packOf({ 'guns.slug': 'guns' }));
  const manifest = JSON.parse(readFileSync(join(folder, 'my-weapons/manifest.json'), 'utf8'));
  expect(manifest.requires).toEqual(['addon:guns@3']);
});

test('a logic project with blocks of an addon is saved and opened, and its export requires the addon', async () => {
  const { files, dialogs, folder } = setUp();
  const blocks = [{ type: 'dice.rolled', id: 'a', next: { block: { type: 'zb_wait', id: 'b' } } }];
  const scripts = [{ id: 'main', name: 'Main', workspace: { blocks: { blocks } } }];
  const text = JSON.stringify({ ...newLogicProject(), scripts });
  const path = join(folder, 'a.zblogic');
  dialogs.answer(path, path, folder);
  await files.save(text);
  expect(JSON.parse((await files.open())?.text ?? '')).toEqual(JSON.parse(text));
  await files.export(text);
  const manifest = readFileSync(join(folder, 'my-logic/manifest.json'), 'utf8');
  expect(JSON.parse(manifest)).toMatchObject({ requires: ['addon:dice'] });
  await expect(files.save(text.replace('dice.rolled', 'unknown'))).rejects.toThrow('invalid');
});
