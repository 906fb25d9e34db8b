/*
 * Builds small model fixtures in memory, runs them through inspection or conversion, and checks
 * the GLB and the report. Most conversions go through `convert`, which packs the fixture into a
 * GMA archive, reads it back, converts it and validates the result before a test looks at it.
 * Tests of missing, shared or damaged files work on the file map itself, because they have to
 * change or watch single entries. The last test feeds damaged bytes to the converter and accepts
 * either a refusal or valid glTF.
 */
import { inflateSync } from 'node:zlib';
import { NodeIO } from '@gltf-transform/core';
import { validateBytes } from 'gltf-validator';
import { expect, it, test, vi } from 'vitest';
import { inspectSelfContainedGlb } from '#content/definitions/selfContainedGlb.ts';
import { animatedAxis } from '#testing/source/animationData.ts';
import { fuzz } from '#testing/source/fuzz.ts';
import { gmaFile } from '#testing/source/gmaFile.ts';
import { MODEL_PATH, type ModelFixture, modelFiles } from '#testing/source/modelFiles.ts';
import { vtfFile } from '#testing/source/vtfFile.ts';
import { readSourceGma } from '../sourceGma.ts';
import { convertSourceModel } from './convertSourceModel.ts';
import { inspectSourceModel } from './inspectSourceModel.ts';

const VMT = 'materials/models/skin.vmt';
const IDLE = { name: '@idle', frames: 3, chains: [[animatedAxis(1, 'rotation', 2, [3, 0, 64, 128])]] };
/**
 * Replaces the fixture's material file at `VMT`, so a test only has to give the keys between the
 * braces.
 */
const material = (text: string): ModelFixture => ({ assets: { [VMT]: `VertexLitGeneric { ${text} }` } });

/**
 * Severity 0 is the validator's level for errors. Warnings, infos and hints do not fail a test.
 */
async function expectValid(buffer: ArrayBuffer): Promise<void> {
  const { issues } = await validateBytes(new Uint8Array(buffer));
  expect(issues.messages.filter(({ severity }) => severity === 0)).toEqual([]);
}

/**
 * Returns two views of one GLB: `root` is the parsed document, while `json` shows the description
 * as written, where a test can also see that a key is absent.
 */
async function convert(fixture: ModelFixture) {
  const { buffer, report } = await convertSourceModel(
    readSourceGma(gmaFile(modelFiles(fixture))).files,
    MODEL_PATH,
  );
  await expectValid(buffer);
  const root = (await new NodeIO().readBinary(new Uint8Array(buffer))).getRoot();
  return { report, root, json: inspectSelfContainedGlb(buffer) };
}

it('converts a model of an archive with its skeleton, clip and texture', async () => {
  const { report, root } = await convert({ animations: [IDLE] });
  expect(report).toMatchObject({
    label: 'test figure',
    bones: [{ name: 'Rig_Root' }, { name: 'Rig_Tip', originalName: 'Rig.Tip' }],
    materials: [{ name: 'Skin', path: VMT, texture: 'materials/models/skin.vtf' }],
    vertices: 3,
    triangles: 1,
    animations: ['idle'],
  });
  const [skin] = root.listSkins();
  // The tip is 10 inches from the root: 10 × 0.0254 = 0.254 metres. It lies on Y because the
  // figure has been stood upright.
  expect(skin?.listJoints()[1]?.getWorldTranslation()).toEqual([0, 0.254, 0].map((n) => expect.closeTo(n)));
  // Element 14 of a column-major matrix is its Z translation. It stays at -10, so inverse bind
  // matrices keep the source's inches and Z axis; scale and uprighting are applied outside them.
  expect(skin?.getInverseBindMatrices()?.getElement(1, [])[14]).toBe(-10);

  const turn = root.listAnimations()[0]?.listChannels()[1];
  expect([turn?.getTargetNode()?.getName(), turn?.getTargetPath()]).toEqual(['Rig_Tip', 'rotation']);
  // A turn by an angle a about Z has sin(a / 2) as its quaternion's z, so the third sample is a
  // turn of 1 radian.
  expect(turn?.getSampler()?.getOutput()?.getElement(2, [])[2]).toBeCloseTo(Math.sin(0.5));
  const png = root.listTextures()[0]?.getImage() as Uint8Array;
  // The pixel data starts after 41 bytes: 8 of signature, 25 of the IHDR chunk and 8 of the IDAT
  // header. The last 16 are the IDAT checksum and the IEND chunk. What inflates is one filter
  // byte, 0, and one opaque red pixel.
  expect([...inflateSync(png.subarray(41, -16))]).toEqual([0, 255, 0, 0, 255]);
});

it('judges the up axis by the idle pose', async () => {
  // The bind pose measures 70 along Y and 0 along Z, so without a clip it counts as upright
  // already.
  const vertices = [
    [0, 0, 0],
    [1, 0, 0],
    [0, 70, 0],
  ].map((position) => ({ position }));
  // Turning the root about X moves the 70 from Y to Z. The clip is listed second and has "idle"
  // inside its name, so it must be found by name and not by position.
  const standUp = { name: 'sad_idle', chains: [[animatedAxis(0, 'rotation', 0, [1, 201])]] };
  const rotation = async (animations: ModelFixture['animations'] = []) =>
    (await convert({ vertices, animations })).root.listNodes()[0]?.getRotation();
  expect(await rotation()).toEqual([0, 0, 0, 1]);
  expect(await rotation([{ name: 'walk' }, standUp])).toEqual([-0.5, -0.5, -0.5, 0.5]);
});

it('writes valid glTF without clips and textures, and from sloppy normals and rotations', async () => {
  await convert(material('$basetexture _rt_camera'));
  // The normals have lengths 0, 2 and 0.5, while glTF demands unit normals.
  await convert({
    vertices: [0, 2, 0.5].map((x) => ({ position: [x, x * x, 0], normal: [x, 0, 0] })),
    animations: [{ name: 'idle', chains: [[{ bone: 0, flags: 2, data: [0, 0, 0] }]] }],
  });
  // The next 32-bit float above 1. glTF limits rotation components to the range from -1 to 1, so
  // copying this one unchanged would fail validation.
  const rotation = [0, 0, 0, 1 + 2 ** -23];
  // Both bones are called "bone"; `modelData` renames the second to "bone_1".
  await convert({ bones: [-1, 0].map((parent) => ({ name: 'bone', parent, rotation })) });
});

// Alpha testing wins over translucency. A reference of 2 is clamped to 1, and a missing one or a
// block in place of a number gives the default of 0.5.
test.each<[string, object]>([
  ['$alphatest 1 $translucent 1', { alphaMode: 'MASK', alphaCutoff: 0.5 }],
  ['$alphatest 1 $alphatestreference 2', { alphaMode: 'MASK', alphaCutoff: 1 }],
  ['$alphatest 1 $alphatestreference { }', { alphaMode: 'MASK', alphaCutoff: 0.5 }],
  ['$translucent 1 $nocull 1', { alphaMode: 'BLEND', doubleSided: true }],
])('converts the material %s', async (text, expected) => {
  const pbrMetallicRoughness = { metallicFactor: 0, roughnessFactor: 0.85 };
  expect((await convert(material(text))).json.materials).toEqual([
    { name: 'Skin', pbrMetallicRoughness, ...expected },
  ]);
});

// The first skin row is [1, 0], so a mesh with material column 0 gets material 1, "armor". Both
// materials spell the same texture path differently and must end up with one image.
it('uses the default skin, shares images, and reports what it leaves out', async () => {
  const { report, root } = await convert({
    materials: ['skin', 'armor'],
    skins: [
      [1, 0],
      [0, 1],
    ],
    variants: 3,
    animations: [{ name: 'flinch', flags: 4 }],
    assets: {
      [VMT]: 'a { $basetexture "models\\\\/wide" }',
      'materials/models/armor.vmt': 'a { $basetexture materials/models/wide.vtf $phong 0 }',
      'materials/models/wide.vtf': vtfFile({
        width: 1024,
        format: 5,
        mips: [new Uint8Array(512), new Uint8Array(1024)],
      }),
    },
  });
  expect(root.listMeshes()[0]?.listPrimitives()[0]?.getMaterial()?.getName()).toBe('armor');
  expect(root.listTextures()).toHaveLength(1);
  // The order is fixed: inspection first, then materials, animations and body variants. `$phong 0`
  // is reported too, since the key's presence counts and not its value.
  expect(report.warnings).toEqual([
    'This model has 2 skins. The importer currently uses the default skin.',
    expect.stringMatching(/^Source collision/),
    'materials/models/wide.vtf: texture reduced from 1024×1 to 512×1.',
    'armor: Source-specific lighting/normal shaders use a standard material fallback.',
    expect.stringMatching(/^1 source animations were omitted/),
    'torso: default body variant imported; 2 alternate variants are not included.',
  ]);
});

// In the first row only the last folder leads to the existing file. In the second no folder does,
// and the path in the usable folder "other" is reported instead.
test.each([
  [['', '\\', '..\\', 'other\\', '\\Models\\\\'], VMT],
  [['c:\\art', 'other'], 'materials/other/skin.vmt'],
  [['\\'], 'materials/skin.vmt'],
])('looks for a material in the folders %j', (folders, path) => {
  expect(inspectSourceModel(modelFiles({ folders }), MODEL_PATH).materials[0]?.path).toBe(path);
});

it('parses a material file once, however many textures name it', () => {
  // All three names resolve to the path in `VMT`, yet each keeps its own entry in the result.
  const files = modelFiles({ materials: ['Skin', 'SKIN', 'skin.vmt'] });
  const read = vi.spyOn(files, 'get');
  const { materials } = inspectSourceModel(files, MODEL_PATH);
  expect(materials.map(({ name }) => name)).toEqual(['Skin', 'SKIN', 'skin.vmt']);
  expect(read.mock.calls.filter(([path]) => path === VMT)).toHaveLength(1);
});

it('lists missing files, and refuses to convert without them', async () => {
  const files = modelFiles({
    ...material('$basetexture gone'),
    materials: ['skin', 'hat'],
    includes: ['a.mdl'],
  });
  files.delete('models/test_figure.vvd');
  // The order is geometry, then each material with its texture, then animation models. The
  // triangle file and skin.vmt exist, so they are not listed.
  expect(inspectSourceModel(files, 'Models\\Test_Figure.mdl').missing).toEqual([
    { path: 'models/test_figure.vvd', kind: 'geometry' },
    { path: 'materials/gone.vtf', kind: 'texture' },
    { path: 'materials/models/hat.vmt', kind: 'material' },
    { path: 'models/a.mdl', kind: 'animation' },
  ]);
  await expect(convertSourceModel(files, MODEL_PATH)).rejects.toThrow(
    /^Missing Source dependencies: models\/test_figure.vvd, materials\/gone.vtf, /,
  );
});

it('follows included models eight levels deep', () => {
  const chain = (length: number) => {
    // The last model includes the first, which closes a circle. With 9 models, 0 leads to 1
    // through 8 and the walk ends on coming back to 0; with 10, model 9 is one level too deep.
    const link = (n: number) =>
      modelFiles({ path: `models/${n}.mdl`, includes: [`${(n + 1) % length}.mdl`] });
    return inspectSourceModel(new Map(Array.from({ length }, (_, n) => [...link(n)]).flat()), 'models/0.mdl');
  };
  expect(chain(9).animationLibraries).toHaveLength(8);
  expect(() => chain(10)).toThrow('Too many shared animation libraries');
});

// Some refusals come from inspection and others only from conversion: a model without bones, for
// example, passes inspection.
test.each<[string, ModelFixture]>([
  [`Model file is missing: ${MODEL_PATH}`, { path: 'models/other.mdl' }],
  ['Choose a skinned character model with a skeleton', { bones: [] }],
  [`Cannot import material ${VMT}: Malformed VMT`, material('key')],
  [
    `Cannot import material ${VMT}: Source asset path contains an unsafe segment`,
    material('$basetexture ../x'),
  ],
  ['Source asset path contains an unsafe segment', { materials: ['../../x'] }],
  ['The model has a material without a name', { folders: [''], materials: [''] }],
  ['Model references an invalid material', { skins: [[1]] }],
])('refuses a model: %s', async (message, fixture) => {
  await expect(convert(fixture)).rejects.toThrow(message);
});

test.each(['.mdl', '.vvd', '.dx90.vtx'])(
  'refuses a damaged %s file, or writes valid glTF',
  async (extension) => {
    // Version 49, a fixup and a compressed clip give the damage more kinds of data to hit.
    const files = modelFiles({ ...material(''), version: 49, fixups: [[0, 3]], animations: [IDLE] });
    const path = MODEL_PATH.replace('.mdl', extension);
    const written: ArrayBuffer[] = [];
    const refused = await fuzz(files.get(path) as Uint8Array, 2000, async (copy) => {
      // The damaged copy goes into a new map, so the shared fixture stays intact for the next
      // round.
      written.push((await convertSourceModel(new Map(files).set(path, copy), MODEL_PATH)).buffer);
    });
    // Guards against a test that proves nothing: if few copies were refused, the damage would
    // hardly reach the checks.
    expect(refused).toBeGreaterThan(500);
    for (const buffer of written.slice(0, 60)) await expectValid(buffer);
  },
);
