import { beforeEach, expect, it, vi } from 'vitest';
import type { AssemblyDefinition } from '#content/documents/assembly.ts';
import { OBJECT_PRESETS } from '#content/projects/objects/objectPresets.ts';
import { readObjectProjectDraft } from '#content/projects/objects/readObjectProject.ts';
import { cloneData } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import { editGlb } from '#scene/modelFiles/editGlb.ts';
import { box, glbOf } from '#scene/testing/glbFile.ts';
import { Box3 } from '#scene/three.ts';
import { packOf } from '#testing/objectPacks.ts';
import { editActions, withWorkflowReasons } from './actions.ts';
import { importModel } from './editing/model.ts';
import { selectObject } from './editing/objectList.ts';
import { createObjectFiles, type ObjectFiles } from './editing/projectFiles.ts';
import { assemblyOptions } from './editing/savedAssemblies.ts';
import { disabledReason } from './form/disabledFields.ts';
import type { ObjectForm } from './form/objectForm.ts';
import { ObjectWorkshop } from './objectWorkshop.ts';

let workshop: ObjectWorkshop;
let files: ObjectFiles;
const objectSave = vi.fn(async (_text: string): Promise<object | undefined> => ({ name: 'pack.zbobjects' }));
beforeEach(() => {
  vi.stubGlobal('zembrickStudio', { dirty() {}, objectSave });
  workshop = new ObjectWorkshop();
  workshop.page.actions = withWorkflowReasons(workshop, editActions(workshop));
  files = createObjectFiles(workshop, { leave() {} });
});

async function run(...names: string[]): Promise<string> {
  for (const name of names) await workshop.page.run(name);
  return workshop.page.status;
}
function add(preset: string): Promise<string> {
  Object.assign(workshop.choices, { preset });
  return run('add');
}
const near = (...values: number[]) => values.map((value) => expect.closeTo(value, 4));
const importBox = async (...shape: Parameters<typeof box>) =>
  importModel(workshop, new File([new Uint8Array(await glbOf({ geometry: box(...shape) }))], 'box.glb'));
const shownBox = () => new Box3().setFromObject(workshop.preview.model ?? workshop.preview.root, true);

it.each(Object.entries(OBJECT_PRESETS))('the form applies the %s preset as it is', async (id, { fields }) => {
  await add(id);
  const before = workshop.current;
  expect(await run('apply')).toContain('Object settings applied');
  expect(workshop.current).toMatchObject(before);
  expect(Object.keys(workshop.form)).toEqual(expect.arrayContaining([...fields]));
});

it('ignores edits while the test room runs', async () => {
  await add('breakable');
  const { project } = workshop;
  workshop.testing = true;
  for (const name of ['add', 'remove', 'undo', 'redo', 'remove-model']) workshop.page.action(name)?.run();
  expect(workshop.project).toBe(project);
});

it('keeps the form, the project and the selection when Apply fails', async () => {
  await add('breakable');
  const { project } = workshop;
  workshop.setFields({ 'object-id': 'lamp' });
  expect(() => selectObject(workshop, 0)).toThrow('unique lowercase ID');
  expect([workshop.project, workshop.selected, workshop.form['object-id']]).toEqual([project, 1, 'lamp']);
  workshop.setFields({ 'object-id': 'crate', 'object-health': '200' });
  selectObject(workshop, 0);
  expect(workshop.project.objects[1]?.definition.components?.health).toMatchObject({
    maximum: 200,
    initial: 200,
  });
});

/** Values for the fields that take neither a number nor any text. */
const CHOICES: Partial<ObjectForm> = {
  'object-id': 'renamed',
  'physics-mode': 'dynamic',
  'light-type': 'spot',
  'impact-level': '1000',
  'zero-outcome': 'remove',
  'timer-outcome': 'release',
  'object-door-hinge': 'right',
  'object-door-swing': 'fixed',
  'custom-rules': '[]',
};

/** Another value that the field takes. */
function otherValue(id: keyof ObjectForm, value: string | boolean): string | boolean {
  if (typeof value === 'boolean') return !value;
  if (value.startsWith('#')) return '#123456';
  return (
    CHOICES[id] ?? (value !== '' && Number.isFinite(Number(value)) ? String(Number(value) / 2 || 1) : 'New')
  );
}

it.each(Object.keys(OBJECT_PRESETS))(
  'a field of the %s preset that can be edited keeps its value',
  async (id) => {
    await add(id);
    const { project, selected, form } = workshop;
    const lost: string[] = [];
    for (const [name, value] of Object.entries(form)) {
      const field = name as keyof ObjectForm;
      const isHidden = field.startsWith('object-door-') && !form['has-door'];
      if (isHidden || disabledReason(field, workshop)) continue;
      const edited = otherValue(field, value);
      workshop.setFields({ [field]: edited });
      const isRefused = (await run('apply')) !== 'Object settings applied. Enter the test room to try them.';
      if (!isRefused && workshop.form[field] !== edited) lost.push(field);
      workshop.commit(project, selected);
    }
    expect(lost).toEqual([]);
  },
);

it('a letter that is typed and deleted again leaves nothing to save', async () => {
  const { form, store } = workshop;
  workshop.setFields({ 'object-label': `${form['object-label']}x` });
  expect([store.dirty, workshop.fieldsDirty]).toEqual([true, true]);
  workshop.setFields({ 'object-label': form['object-label'] });
  expect([store.dirty, workshop.fieldsDirty]).toEqual([false, false]);
});

it('leaves a lower starting health alone while Health is typed', async () => {
  await add('breakable');
  workshop.setFields({ 'initial-health': '10' });
  for (const typed of ['1', '10', '100']) workshop.setFields({ 'object-health': typed });
  await run('apply');
  expect(workshop.current.definition.components?.health).toMatchObject({ maximum: 100, initial: 10 });
});

it('brings a removed object back with its unapplied edits', async () => {
  await add('fixed-prop');
  workshop.setFields({ 'object-label': 'Shed' });
  await run('remove', 'undo');
  selectObject(workshop, 1);
  expect(workshop.form['object-label']).toBe('Shed');
});

it('imports a model only if it is whole, and with a placement that the project accepts', async () => {
  await importBox(0.0005, 0.0005, 0.0005);
  expect(workshop.current).toMatchObject({
    model: { scale: 1000 },
    definition: { size: near(0.5, 0.5, 0.5) },
  });
  const { project } = workshop;
  await expect(importBox(1, 1, 1, 20_000)).rejects.toThrow('Invalid object model offset');
  for (const part of ['accessors', 'scenes']) {
    const damaged = editGlb(await glbOf({ geometry: box(1, 1, 1) }), (file) => delete file[part]);
    const file = new File([new Uint8Array(damaged)], 'damaged.glb');
    await expect(importModel(workshop, file)).rejects.toThrow('The model file is damaged');
  }
  expect(workshop.project).toBe(project);
});

it('places a newer version of a model like the old one, in a box that is still fitted', async () => {
  await importBox(40, 60, 40, 9);
  workshop.setFields({ 'model-scale': '0.01', 'model-ry': '180' });
  await run('fit-collision');
  await importBox(40, 80, 40, 9);
  expect(workshop.current).toMatchObject({
    model: { scale: 0.01, rotation: near(0, Math.PI, 0) },
    definition: { size: near(0.4, 0.8, 0.4) },
  });
  expect(shownBox().getCenter(new V()).length()).toBeCloseTo(0);

  workshop.setFields({ 'size-x': '0.1' });
  await run('apply');
  await importBox(40, 90, 40, 9);
  expect(workshop.current.definition.size).toEqual(near(0.1, 0.8, 0.4));
  await importBox(0.4, 0.9, 0.4);
  expect(workshop.current).toMatchObject({ model: { scale: 1 }, definition: { size: near(0.4, 0.9, 0.4) } });

  workshop.setFields({ 'model-scale': '0.1' });
  await run('fit-collision');
  await importBox(0.4, 0.8, 0.4);
  expect(workshop.current).toMatchObject({
    model: { scale: 0.1 },
    definition: { size: near(0.04, 0.08, 0.04) },
  });
});

it('renames the model in saved assemblies, and keeps it while they use it', async () => {
  await add('switch-lamp');
  workshop.setFields({ 'object-id': 'street-lamp' });
  await run('apply');
  expect(workshop.project.assemblies?.[0]?.definition.parts[0]?.definition.model).toBe(
    'local.street-lamp.model',
  );
  for (const name of ['remove', 'remove-model'])
    expect(await run('apply', name)).toContain('Remove saved assemblies');
  await run('assembly-remove', 'remove');
  expect(workshop.project.objects.map(({ id }) => id)).toEqual(['lamp', 'wall-switch']);
});

it('changes the saved parts that are copies of an object with it, and no others', async () => {
  await add('timed-charge');
  const duration = () =>
    workshop.project.assemblies?.map(
      ({ definition }) => definition.parts[0]?.definition.components?.timer?.duration,
    );
  workshop.setFields({ 'timer-duration': '10' });
  await run('apply');
  expect(duration()).toEqual([10]);
  const [saved] = workshop.project.assemblies ?? [];
  workshop.setFields({ 'timer-duration': '20' });
  await run('apply');
  const assemblies = [...(workshop.project.assemblies ?? []), { ...saved!, id: 'short' }];
  workshop.store.replace({ ...workshop.project, assemblies });
  workshop.setFields({ 'timer-duration': '30' });
  await importBox(1, 1, 1);
  await run('apply');
  expect(duration()).toEqual([30, 10]);
  expect(workshop.project.assemblies?.[0]?.definition.parts[0]?.definition.size).toEqual(near(1, 1, 1));
});

it('changes the saved copies of an object without a model, unless they may be of another one', async () => {
  await add('fixed-prop');
  const { definition } = workshop.current;
  const parts = [{ id: 'wall', definition, position: [0, 0, 0], rotation: [0, 0, 0] }];
  const saved = { format: 'zembrick.assembly', formatVersion: 1, label: 'Hut', parts };
  const assemblies = [{ id: 'hut', definition: saved as unknown as AssemblyDefinition }];
  workshop.store.replace({ ...workshop.project, assemblies });
  const part = () => workshop.project.assemblies?.[0]?.definition.parts[0]?.definition;
  workshop.setFields({ 'size-x': '4' });
  await run('apply');
  expect(part()?.size[0]).toBe(4);
  await importBox(3, 2, 1);
  expect(part()).toMatchObject({ model: 'local.wall.model', size: near(3, 2, 1) });
  await run('undo', 'undo');
  await add('fixed-prop');
  workshop.setFields({ 'size-x': '5' });
  await run('apply');
  expect(part()?.size[0]).toBe(2);
});

it('starts the saved copies of an object as its new settings say, and keeps what was changed in the room', async () => {
  await add('breakable');
  const { id, definition } = workshop.current;
  const part = (state: object) => ({
    id: `part-${Object.keys(state).length}`,
    definition: { ...definition, model: `local.${id}.model` },
    position: [0, 0, 0],
    rotation: [0, 0, 0],
    state: { on: false, frozen: false, health: 60, ...state },
  });
  const parts = [part({}), part({ frozen: true, released: false })];
  const saved = { format: 'zembrick.assembly', formatVersion: 1, label: 'Crates', parts };
  const assemblies = [{ id: 'crates', definition: saved as unknown as AssemblyDefinition }];
  workshop.store.replace({ ...workshop.project, assemblies });
  const states = () => workshop.project.assemblies?.[0]?.definition.parts.map(({ state }) => state);
  workshop.setFields({ 'object-health': '30' });
  await run('apply');
  expect(states()).toMatchObject([
    { frozen: false, health: 30 },
    { frozen: true, health: 30 },
  ]);
  workshop.setFields({ 'physics-mode': 'fixed' });
  await run('apply');
  expect(states()).toMatchObject([{ frozen: true }, { frozen: true }]);
});

it('keeps unapplied settings through a model change, undo and redo', async () => {
  await add('fixed-prop');
  workshop.setFields({ 'object-label': 'Shed', 'size-x': '9' });
  await importBox(3, 2, 1);
  expect(workshop.current.draftFields).toMatchObject({ 'object-label': 'Shed', 'size-x': '3' });
  workshop.setFields({ 'object-mass': '5' });
  await run('undo');
  expect(workshop.current.model).toBeUndefined();
  expect(workshop.form).toMatchObject({ 'object-label': 'Shed', 'object-mass': '5', 'size-x': '2' });
  await run('undo');
  expect([workshop.form['object-label'], workshop.fieldsDirty]).toEqual(['My lamp', false]);
  await run('redo');
  selectObject(workshop, 1);
  expect([workshop.form['object-label'], workshop.fieldsDirty]).toEqual(['Shed', true]);
});

it('redoes an applied value over the one that was typed before it', async () => {
  const mass = (value: string) => workshop.setFields({ 'object-mass': value });
  mass('10');
  await run('apply');
  mass('20');
  await run('undo', 'redo');
  expect(workshop.form['object-mass']).toBe('20');
  mass('30');
  await run('apply', 'undo');
  workshop.setFields({ 'object-label': 'Shed' });
  await run('redo');
  expect(workshop.form).toMatchObject({ 'object-mass': '30', 'object-label': 'Shed' });
  await files.save();
  expect(JSON.parse(objectSave.mock.lastCall?.[0] ?? '').objects[0].definition.physics.mass).toBe(30);
});

it('rescales and centres an imported model, turns it into a door leaf, and fits its box', async () => {
  await importBox(5, 50, 25, 100);
  expect(workshop.current.model?.scale).toBeCloseTo(0.024);
  workshop.setFields({ 'has-door': true });
  await run('apply');
  expect(workshop.current.definition.size).toEqual(near(0.6, 1.2, 0.12));
  expect(shownBox().max.toArray()).toEqual(near(0.3, 0.6, 0.06));
  const { model } = workshop.preview;
  workshop.setFields({ 'model-scale': '0.048' });
  await run('fit-collision');
  expect(workshop.current.definition.size).toEqual(near(1.2, 2.4, 0.24));
  expect(shownBox().getCenter(new V()).toArray()).toEqual(near(0, 0, 0));
  expect(workshop.preview.model).toBe(model);

  await importBox(0.1, 2, 1);
  expect(shownBox().max.toArray()).toEqual(near(0.5, 1, 0.05));
  workshop.setFields({ 'model-scale': '17' });
  expect(await run('fit-collision')).toContain('Reduce the model scale');
});

it('drops a model that finishes loading after another object was selected', async () => {
  workshop.store.load(packOf('canister'));
  workshop.select(1);
  const overtaken = workshop.preview.show(workshop.current);
  workshop.select(0);
  await overtaken;
  expect(workshop.preview.model).toBeUndefined();
});

it('saves unfinished settings, and counts an edit during the save as unsaved', async () => {
  workshop.setFields({ 'custom-rules': '[oops' });
  const saving = files.save();
  workshop.setFields({ 'object-label': 'Later' });
  await saving;
  expect(workshop.page.status).toContain('Unfinished draft saved');
  expect([workshop.store.dirty, workshop.form['object-label']]).toEqual([true, 'Later']);
  await files.openFile(new File([objectSave.mock.lastCall?.[0] ?? ''], 'pack.zbobjects'));
  expect(workshop.form).toMatchObject({ 'custom-rules': '[oops', 'object-label': 'My lamp' });
  files.setDetails({ id: 'props', label: 'Props', version: '1.0.0' });
  expect(files.exportReason()).toContain('unfinished object settings');
});

it('saves with what an open dialog holds, and keeps the form and redo when that is the same', async () => {
  const { id, label, version } = workshop.project;
  files.setDetails({ id, label, version });
  await add('breakable');
  await run('undo');
  workshop.setFields({ 'object-label': 'Typed' });
  files.setDetails({ id, label, version });
  expect([workshop.store.history.redoSteps, workshop.form['object-label']]).toEqual([1, 'Typed']);

  let typed = 'Props';
  workshop.page.drafts.add({
    label: 'the package details',
    isEdited: () => typed !== '',
    apply() {
      files.setDetails({ id, version, label: typed });
      typed = '';
    },
  });
  await files.save();
  expect(JSON.parse(objectSave.mock.lastCall?.[0] ?? '')).toMatchObject({ label: 'Props' });
});

it('refuses or shows a draft with junk in any one place', async () => {
  const project = cloneData(packOf('timed-charge'));
  const visit = (parent: Record<string, unknown>, key: string): void => {
    const value = parent[key];
    for (const junk of [null, { a: 1 }]) {
      parent[key] = junk;
      try {
        workshop.store.load(readObjectProjectDraft(project, workshop.readOptions));
      } catch {
        continue;
      }
      workshop.select(1);
      expect([workshop.workflow.next, files.exportReason(), assemblyOptions(workshop)]).toHaveLength(3);
    }
    parent[key] = value;
    if (typeof value !== 'object' || value === null) return;
    for (const member of Object.keys(value)) visit(value as Record<string, unknown>, member);
  };
  for (const key of Object.keys(project)) visit(project as never, key);
  await Promise.resolve();
  expect(workshop.page.failed).toBe(false);
});

it('opens and saves a pack whose installed model is gone, and lets another look be chosen', async () => {
  const project = cloneData(packOf('breakable'));
  const [, crate] = project.objects;
  delete crate?.model;
  Object.assign(crate?.definition ?? {}, { asset: 'removed:crate' });
  await files.openFile(new File([JSON.stringify(project)], 'props.zbobjects'));
  await files.save();
  expect(objectSave.mock.lastCall?.[0]).toContain('removed:crate');
  workshop.setFields({ 'object-label': 'Shed' });
  expect(await run('apply')).toContain('Object settings applied');
  expect(files.exportReason()).toContain('removed:crate');
  selectObject(workshop, 1);
  await run('remove-model');
  expect(files.exportReason()).toBeUndefined();
});
