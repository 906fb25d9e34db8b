// The workshop's state and actions, without a page.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeAll, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { BUILT_APPLICATION, loadStockCharacters } from '#client/models/characters/testing/stockCharacters.ts';
import { CHARACTER_MODELS, STOCK_CHARACTERS, STOCK_CLIPS } from '#content/characters/characterModels.ts';
import { newNpc } from '#content/projects/npcs/npcProject.ts';
import { describedModel, projectOf } from '#content/projects/npcs/testing/npcFixtures.ts';
import { readAssetsFrom } from '#scene/modelFiles/assetFiles.node.ts';
import { editGlb } from '#scene/modelFiles/editGlb.ts';
import { gmaFile } from '#testing/source/gmaFile.ts';
import { modelFiles } from '#testing/source/modelFiles.ts';
import { editActions } from './actions.ts';
import { selectNpc } from './editing/npcList.ts';
import { createNpcFiles, type NpcFiles } from './editing/projectFiles.ts';
import { editModel, refresh } from './editing/refresh.ts';
import { openModelFile, pickerActions, searchModels } from './editing/sourcePicker.ts';
import { NpcWorkshop } from './npcWorkshop.ts';

let workshop: NpcWorkshop;
let files: NpcFiles;

beforeAll(loadStockCharacters);
beforeEach(async () => {
  vi.stubGlobal('zembrickStudio', { dirty() {} });
  onTestFinished(() => void vi.unstubAllGlobals());
  onTestFinished(readAssetsFrom(BUILT_APPLICATION));
  workshop = new NpcWorkshop();
  workshop.project.packageConfigured = true;
  workshop.page.actions = { ...editActions(workshop), ...pickerActions(workshop) };
  files = createNpcFiles(workshop, { stop() {} });
  await refresh(workshop, { initial: true });
});

async function run(...names: string[]): Promise<void> {
  for (const name of names) await workshop.page.run(name);
}
const open = (project: unknown) => files.openProject(JSON.stringify(project));
const choose = (name: string, bytes: Uint8Array) =>
  workshop.page.safely(() => openModelFile(workshop, new File([new Uint8Array(bytes)], name)));

/** The stock character, with one node renamed. */
const renamed = (from: string, to: string): Uint8Array =>
  editGlb(readFileSync(join(BUILT_APPLICATION, STOCK_CHARACTERS.casual.url)), ({ nodes }) => {
    for (const node of nodes as { name: string }[]) if (node.name === from) node.name = to;
  });

it('starts with a fitted copy of the stock character, which is no edit', () => {
  expect(workshop.current).toMatchObject({
    model: { name: 'casual.glb' },
    animations: { walk: STOCK_CLIPS.walk },
  });
  expect([workshop.store.dirty, workshop.page.why('undo'), files.exportReason()]).toEqual([
    false,
    'Nothing to undo',
    undefined,
  ]);
});

it('adds NPCs under free ids, and keeps the last one', async () => {
  await open(projectOf(...['character', 'character-4'].map((id) => newNpc({ id }))));
  await run('add', 'add');
  expect(workshop.project.npcs.slice(2).map(({ id, label }) => [id, label])).toEqual([
    ['character-3', 'Character 3'],
    ['character-5', 'Character 5'],
  ]);
  await run('remove', 'remove', 'remove', 'remove');
  expect([workshop.current.id, workshop.page.status]).toEqual([
    'character',
    'Keep at least one character in the package.',
  ]);
});

it('equips an item once and keeps the last NPC, also when a script calls the actions', async () => {
  const { equip, remove } = workshop.page.actions;
  for (const action of [equip, equip, remove]) await action?.run();
  expect(workshop.current.equipment).toEqual(['glock']);
  expect(workshop.page.status).toBe('Keep at least one character in the package.');
});

it('fits the model again after a turn, and undoes twelve steps', async () => {
  const upright = workshop.current.fit;
  await run('tilt-back');
  expect(workshop.current.fit?.scale).toBeGreaterThan(3 * (upright?.scale ?? 0));
  await run('reset-rotation', ...Array(12).fill('turn'), ...Array(14).fill('undo'));
  expect(workshop.current).toMatchObject({
    yaw: 0,
    pitch: 0,
    fit: { scale: expect.closeTo(upright?.scale ?? 0, 9) },
  });
  expect(workshop.store.history.redoSteps).toBe(12);
});

it('takes any number as an angle', async () => {
  await editModel(workshop, (entry) => Object.assign(entry, { yaw: 1e308, pitch: 360 }));
  expect([files.exportReason(), workshop.current.fit?.scale]).toEqual([undefined, expect.any(Number)]);
  await run('undo');
  expect(files.exportReason()).toBeUndefined();
});

it('exports a bone whose name the loader changes, and undoes the import', async () => {
  const before = structuredClone(workshop.current);
  await choose('my.guard.GLB', renamed('UpperLegL', 'hind.L'));
  expect(workshop.current.model?.name).toBe('my.guard.glb');
  expect(files.exportReason()).toBe('Choose a distinct skeleton bone for UpperLegL.');
  expect(workshop.inspection?.boneNames).toContain('hind.L');
  await editModel(workshop, ({ bones }) => (bones.UpperLegL = 'hind.L'));
  expect([files.exportReason(), workshop.inspection?.compatibleEngine]).toEqual([undefined, false]);
  await run('undo', 'undo');
  expect(workshop.current).toEqual(before);
});

it('keeps the chosen clips when a new version of the model is imported', async () => {
  const version = (walk: string): Uint8Array =>
    editGlb(renamed('', ''), ({ animations }) => {
      for (const clip of animations as { name: string }[])
        if (clip.name === STOCK_CLIPS.walk) clip.name = walk;
    });
  await choose('guard.glb', version('Walk 1'));
  workshop.change(({ animations }) => Object.assign(animations, { run: STOCK_CLIPS.idle, death: '' }));
  expect(workshop.current.animations).toMatchObject({ walk: 'Walk 1' });
  await choose('guard.glb', version('Walk 2'));
  expect(workshop.current.animations).toMatchObject({ walk: 'Walk 2', run: STOCK_CLIPS.idle, death: '' });
  expect(workshop.page.status).toBe('Model imported and fitted to player height.');
  await choose('other.glb', version('Walk 2'));
  expect(workshop.current.animations).toMatchObject({ run: STOCK_CLIPS.run, death: STOCK_CLIPS.death });
});

it('keeps "None" but drops the names of missing clips', async () => {
  await open(projectOf({ ...workshop.current, fit: null, animations: { death: '', sit: 'gone' } }));
  expect(workshop.current.animations).toMatchObject({ death: '', idle: STOCK_CLIPS.idle });
  expect(workshop.current.animations).not.toHaveProperty('sit');
});

it('leads back from the engine’s animations to the model’s own', async () => {
  await choose(
    'walker.glb',
    editGlb(renamed('', ''), ({ animations }) => {
      for (const clip of animations as { name: string }[]) clip.name = `My ${clip.name}`;
    }),
  );
  const { animations } = structuredClone(workshop.current);
  await run('engine-animations');
  expect(workshop.current).toMatchObject({ animationSource: 'engine', animations: STOCK_CLIPS });
  await run('own-animations');
  expect(workshop.current).toMatchObject({ animationSource: 'included', animations });
});

it('lends the stock clips to a compatible skeleton, until that is undone', async () => {
  await choose(
    'still.glb',
    editGlb(renamed('', ''), (description) => delete description.animations),
  );
  await run('engine-animations');
  expect([workshop.inspection?.clips.length, files.exportReason()]).toEqual([11, undefined]);
  await run('undo');
  expect(workshop.inspection?.clips).toEqual([]);
});

it('keeps the mapping and rotation of an installed package’s humanoid', async () => {
  const bones = { Neck: 'Head', Head: 'Neck' };
  CHARACTER_MODELS['a.b'] = { ...STOCK_CHARACTERS.suit, id: 'a.b', rig: 'humanoid-v1', bones, yaw: Math.PI };
  onTestFinished(() => void delete CHARACTER_MODELS['a.b']);
  workshop.choices.modelId = 'a.b';
  await run('add');
  expect(workshop.current).toMatchObject({ model: { name: 'a-b.glb' }, bones, yaw: 180 });
});

it('shows only the last of several quick selections', async () => {
  const { current } = workshop;
  await choose('other.glb', renamed('Head', 'Skull'));
  await open(projectOf(current, { ...workshop.current, id: 'b' }, newNpc({ id: 'c', modelId: 'gone' })));
  await Promise.all([1, 2, 0, 1].map((index) => selectNpc(workshop, index)));
  expect(workshop.inspection?.boneNames).toContain('Skull');
  expect([workshop.preview.root.children[0]?.children.length, workshop.page.failed]).toEqual([1, false]);
  await selectNpc(workshop, 2);
  expect(files.exportReason()).toBe('The selected installed character is unavailable.');
});

it('leaves the project as it is when a file is refused', async () => {
  const before = structuredClone(workshop.project);
  const broken = Buffer.from(describedModel().data, 'base64');
  const library = describedModel([], { asset: { version: '2.0' }, animations: undefined });
  const large = new Uint8Array(40 * 1024 * 1024 + 1);
  for (const [name, bytes, status] of [
    ['a.glb', large, 'File exceeds the import limit'],
    ['a.gma', large, 'Choose a valid GMA addon archive'],
    ['a.glb', new Uint8Array(64), 'Choose a valid glTF 2 GLB'],
    ['a.glb', broken, 'Unsupported asset'],
    ['a.glb', Buffer.from(library.data, 'base64'), 'The model file is damaged'],
  ] as const) {
    await choose(name, bytes);
    expect(workshop.page.status).toContain(status);
  }
  await expect(open({ format: 'other' })).rejects.toThrow('Choose a Zembrick NPC project');
  expect([workshop.project, workshop.store.dirty]).toEqual([before, false]);
});

it('keeps the picker open, with the reason, while a Source model can’t be imported', async () => {
  const files = [
    ...modelFiles({ path: 'models/bare.mdl', materials: ['hat'], assets: {} }),
    ...modelFiles({ path: 'models/boneless.mdl', bones: [] }),
  ];
  await choose('crew.GMA', gmaFile(files));
  const { picker, page } = workshop;
  if (!picker) throw new Error(page.status);
  expect(picker.report).toMatch(/^Missing material: materials\/models\/hat.vmt\n/);
  expect(page.why('convert-source')).toBeDefined();
  searchModels(picker, 'nothing');
  expect(page.why('convert-source')).toBeDefined();
  searchModels(picker, 'BONE');
  await run('convert-source');
  expect([workshop.picker?.report, page.status]).toEqual(
    Array(2).fill('Choose a skinned character model with a skeleton'),
  );
});
