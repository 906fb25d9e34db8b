/*
 * Checks object packs from reading through to export, then the presets and the guided workflow.
 * Projects are made either by overriding fields of a new project or by adding real presets with
 * `packOf`. One table runs the same project through the draft reader and the strict validator,
 * which accept different things. The export tests look at file paths and parse the JSON back out
 * of the bundle, while the model and assembly tests loop over the preset table and so pick up new
 * presets by themselves.
 */
import { validateBytes } from 'gltf-validator';
import { expect, test } from 'vitest';
import { inspectSelfContainedGlb } from '#content/definitions/selfContainedGlb.ts';
import { freezeData } from '#core/plainData.ts';
import { packOf } from '#testing/objectPacks.ts';
import type { ExportBundle } from '../addonFiles.ts';
import { addObjectPreset } from './addObjectPreset.ts';
import { exportObjectFiles } from './exportObjects.ts';
import { objectModelBytes } from './objectModel.ts';
import { OBJECT_PRESETS } from './objectPresets.ts';
import { newObjectProject } from './objectProject.ts';
import { objectWorkflow } from './objectWorkflow.ts';
import { objectPresetModel } from './presetModels.ts';
import { readObjectProjectDraft, validateObjectProject } from './readObjectProject.ts';

/**
 * A label, a size and a color are enough for the strict validator, so a row that starts from this
 * box fails only through what it changes.
 */
const BOX = { label: 'Box', size: [1, 1, 1], color: 0 };
const model = objectPresetModel('crate');
/**
 * Replaces whole top-level fields and doesn't merge inside them. The result is frozen, so code
 * under test that writes to its input throws.
 */
const pack = (fields: object) => freezeData({ ...newObjectProject(), ...fields });
/**
 * Keys in `entry` win over the default id and definition, and `fields` sets the pack around the
 * object.
 */
const withEntry = (entry: object, fields = {}) =>
  pack({ objects: [{ id: 'box', definition: BOX, ...entry }], ...fields });
/**
 * The ids differ, so a pack that is too large fails for its count and not for a duplicate id.
 */
const boxes = (length: number) => Array.from({ length }, (_, n) => ({ id: `box-${n}`, definition: BOX }));
const paths = ({ files }: ExportBundle) => files.map(({ path }) => path);
/**
 * Looks for a text file with exactly this path. A missing file gives null instead of a parse
 * error, and the expectation that uses it then fails.
 */
const json = ({ files }: ExportBundle, name: string) =>
  JSON.parse(files.flatMap((file) => (file.path === name && 'text' in file ? file.text : []))[0] ?? 'null');

// Each row gives part of the expected message for each reader, and undefined means that the reader
// must accept the project. The long ids show the name limit: 64 + 1 + 62 = 127 characters pass,
// but a model adds the 6 of `.model`, which makes 133, over 128.
test.each<[unknown, draft: string | undefined, strict: string | undefined]>([
  [null, 'Unsupported object project version', 'Unsupported object project version'],
  [pack({ formatVersion: 4 }), 'Unsupported object project version', 'Unsupported object project version'],
  [pack({ objects: boxes(65) }), 'needs 1-64 items', 'Invalid object pack name'],
  [pack({ objects: [null] }), 'needs an object definition', 'unique lowercase ID'],
  [pack({ assemblies: null }), 'up to 64 assemblies', 'up to 64 assemblies'],
  [pack({ assemblies: [7] }), undefined, 'Assemblies need unique lowercase IDs'],
  [pack({ id: '../up' }), undefined, 'Invalid object pack name'],
  [pack({ version: '01.0.0' }), undefined, 'stable major.minor.patch'],
  [withEntry({ definition: { ...BOX, label: '' } }), undefined, 'Object needs a label'],
  [withEntry({ definition: { ...BOX, model: 'a.b' } }), 'must use an embedded', 'remove the manual'],
  [withEntry({ definition: { ...BOX, asset: 'a:b' } }), 'Creator model: a:b', 'Creator model: a:b'],
  [withEntry({ draftFields: { 'size-x': 1 } }), 'Invalid draft editor fields', undefined],
  [withEntry({ model: { data: '' } }), 'Choose a self-contained GLB', 'Choose a self-contained GLB'],
  [withEntry({ model: { data: 'AA-A' } }), 'Invalid GLB base64 data', 'Invalid GLB base64 data'],
  [withEntry({ model: { data: 'A' } }), 'Invalid GLB base64 data', 'Invalid GLB base64 data'],
  [withEntry({ model: { ...model, scale: 0 } }), undefined, 'Invalid object model scale'],
  [withEntry({ id: 'b'.repeat(62) }, { id: 'a'.repeat(64) }), undefined, undefined],
  [withEntry({ id: 'b'.repeat(62), model }, { id: 'a'.repeat(64) }), undefined, 'must fit 128 characters'],
  [
    { ...packOf('switch-lamp'), objects: boxes(1) },
    undefined,
    'missing from this project: local.lamp-2.model',
  ],
])('the draft reader and the validator judge project %#', (project, draft, strict) => {
  for (const [read, message] of [
    [readObjectProjectDraft, draft],
    [validateObjectProject, strict],
  ] as const) {
    // Without a message the reader is called directly, so an unexpected error fails the row and
    // shows its own text.
    if (message) expect(() => read(project)).toThrow(message);
    else read(project);
  }
});

test('the format version follows the content', () => {
  // The door raises version 1 to 3, and the model without doors brings a claimed 3 down to 2. The
  // last pack needs neither but says 2, and it keeps that.
  const projects = [
    withEntry({ definition: { ...BOX, components: { door: true } } }),
    withEntry({ model }, { formatVersion: 3 }),
    pack({ formatVersion: 2 }),
  ];
  expect(projects.map((project) => validateObjectProject(project).formatVersion)).toEqual([3, 2, 2]);
});

test('an export holds the files and interfaces that its content needs', () => {
  // The starting lamp has no model, behavior or assembly, so this is the smallest export: five
  // files and one interface.
  const plain = exportObjectFiles(newObjectProject());
  expect(paths(plain)).toEqual(['manifest.json', 'package.json', 'objects.json', 'index.js', 'README.md']);
  expect(json(plain, 'manifest.json').compatibility.apis).toEqual({ objectRuntime: 1 });

  const wired = exportObjectFiles(freezeData(packOf('switch-lamp')));
  // The five basic files are skipped. The new project already holds `lamp`, so the preset's lamp
  // became `lamp-2`; the first lamp has no model and gets no file.
  expect(paths(wired).slice(5)).toEqual([
    'models.json',
    'models/lamp-2.glb',
    'models/wall-switch.glb',
    'assemblies.json',
  ]);
  // Inside the project the part names `local.lamp-2.model`. The export puts the pack's id in place
  // of `local`.
  expect(json(wired, 'assemblies.json')['my-objects.lamp-with-switch'].parts[0].definition.model).toBe(
    'my-objects.lamp-2.model',
  );
  const { apis } = json(exportObjectFiles(packOf('timed-charge', 'door')), 'manifest.json').compatibility;
  // Comparing the key list fixes the order as well as the content. The door accounts for
  // `modelDoors`, and the linked charge for `assemblies`.
  expect(Object.keys(apis)).toEqual([
    'objectRuntime',
    'objectBehavior',
    'modelDoors',
    'objectModels',
    'assemblies',
  ]);

  expect(() => exportObjectFiles(pack({ packageConfigured: false }))).toThrow('Edit package JSON');
  // An empty set of draft fields blocks the export too: its presence counts, not its content.
  expect(() => exportObjectFiles(withEntry({ draftFields: {} }))).toThrow('unfinished object settings');
});

test('the pack of a broken replacement model is required too', () => {
  // The asset is named only in a rule's action and not in the definition's own model, so the
  // export has to search the rules to find it.
  const rules = [
    { id: 'break', event: 'object.zeroHealth', actions: [{ type: 'replaceModel', asset: 'town:rubble' }] },
  ];
  const bundle = exportObjectFiles(withEntry({ definition: { ...BOX, behavior: { version: 1, rules } } }), {
    findAsset: () => ({ package: 'town' }),
    packages: [{ type: 'assets', id: 'town', version: '3.0.1' }],
  });
  expect(json(bundle, 'manifest.json').requires).toEqual(['assets:town@3']);
});

test('presets take free ids, up to 64 objects', () => {
  expect(addObjectPreset(freezeData(packOf('switch-lamp')), 'switch-lamp')).toMatchObject({
    selected: 3,
    objects: ['lamp-3', 'wall-switch-2'],
    assembly: 'lamp-with-switch-2',
  });
  // The preset brings two objects, and 63 + 2 is one more than the limit of 64.
  expect(() => addObjectPreset(pack({ objects: boxes(63) }), 'switch-lamp')).toThrow('up to 64 objects');
  // Plain objects inherit `toString`, so a lookup that doesn't test for own keys would find
  // something here.
  expect(() => addObjectPreset(newObjectProject(), 'toString')).toThrow('Unknown object preset: toString');
});

/**
 * Makes one row for each object with a model. Objects without `modelKind` give an empty list,
 * which `flatMap` drops.
 */
const modelled = Object.entries(OBJECT_PRESETS).flatMap(([preset, { objects }]) =>
  objects.flatMap(({ modelKind, definition }) =>
    modelKind ? [[preset, modelKind, definition.size] as const] : [],
  ),
);

test.each(modelled)('preset %s: the %s model is valid glTF and fills its box', async (_, kind, size) => {
  const bytes = objectModelBytes(objectPresetModel(kind));
  expect((await validateBytes(bytes)).issues.numErrors).toBe(0);
  const { accessors } = inspectSelfContainedGlb(bytes.buffer) as unknown as {
    accessors: { min?: number[]; max?: number[] }[];
  };
  for (const [axis, length] of size.entries()) {
    // Accessors without bounds, such as the normals, count as 0. This can't hide an error, because
    // a box centred on the origin contains 0 anyway.
    const ends = accessors.flatMap(({ min, max }) => [min?.[axis] ?? 0, max?.[axis] ?? 0]);
    // Positions are stored as 32-bit floats, so the ends are compared to three decimals. The lamp,
    // 1.45 high, has to run from −0.725 to 0.725.
    expect([Math.min(...ends), Math.max(...ends)]).toEqual(
      [-1, 1].map((s) => expect.closeTo((s * length) / 2, 3)),
    );
  }
});

test('the parts of each preset assembly stand on the ground', () => {
  const parts = Object.values(OBJECT_PRESETS).flatMap(({ assembly, objects }) =>
    (assembly?.parts ?? []).map(({ object, position }) => {
      const size = objects.find(({ id }) => id === object)?.definition.size;
      // The height of the part's underside. If the object's id isn't found, the size counts as 0
      // and the part's own height remains, which fails the test.
      return [object, position[1] - (size?.[1] ?? 0) / 2];
    }),
  );
  expect(parts).toEqual(['lamp', 'wall-switch', 'charge', 'detonator'].map((id) => [id, 0]));
});

// The first row is already tested, but unapplied fields still send the user back to configuring.
// The last row lacks `native`, so the export step is passed over and no step remains.
test.each([
  [{ fieldsDirty: true, tested: true }, 'configure', 'You have unapplied changes.'],
  [{}, 'test', 'Next: Enter test room to try "My lamp".'],
  [{ tested: true, saved: true, dirty: true }, 'save', 'Next: File > Save project'],
  [{ tested: true, saved: true, native: true }, 'export', 'Next: File > Export'],
  [{ tested: true, saved: true }, null, 'Saved. Open this .zbobjects file'],
])('the workflow at %o', (state, step, text) => {
  const { current, next } = objectWorkflow({ project: newObjectProject(), ...state });
  expect([current, next]).toEqual([step, expect.stringContaining(text)]);
});
