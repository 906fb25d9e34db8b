/*
 * Reads fixture models through `modelData` and `sourceGeometry`, and checks the bones, vertices
 * and triangles that result. `read` is the common path: it builds the three files, applies an
 * optional patch to each and merges both results into one object. The first tests cover valid
 * input, and the last table damages one fixture or header field at a time and expects a specific
 * error.
 */
import { expect, it, test } from 'vitest';
import { type ByteWriter, patched } from '#testing/source/byteWriter.ts';
import { MODEL_PATH, type ModelFixture, modelFiles } from '#testing/source/modelFiles.ts';
import { modelData } from './modelData.ts';
import { sourceGeometry } from './sourceGeometry.ts';

type Edits = Partial<Record<'mdl' | 'vvd' | 'vtx', (file: ByteWriter) => unknown>>;

/**
 * Relies on `modelFiles` giving the MDL, VVD and VTX in that order.
 */
function read(fixture: ModelFixture, edits: Edits = {}) {
  const files = [...modelFiles(fixture).values()];
  const file = (index: number, edit: Edits['mdl']) => patched(files[index] as Uint8Array, edit ?? (() => {}));
  const model = modelData(file(0, edits.mdl), MODEL_PATH);
  return { ...model, ...sourceGeometry(model, file(1, edits.vvd), file(2, edits.vtx)) };
}

/**
 * Each vertex has its own index as x, so positions show their order directly.
 */
const row = (count: number) => Array.from({ length: count }, (_, x) => ({ position: [x, 0, 0] }));
const oneStrip = (indices: number[], flags = 1): ModelFixture => ({
  meshes: [{ groups: [[{ indices, flags }]] }],
});

// "a.b" becomes "a_b", which is taken, and so is "a_b_2", hence the second suffix. An empty name
// falls back to the bone's index.
it('gives bones safe and unique names', () => {
  const bones = ['a b', 'a_b_2', 'a.b', ''].map((name) => ({ name, parent: -1 }));
  expect(read({ bones }).bones.map((bone) => bone.name)).toEqual(['a_b', 'a_b_2', 'a_b_2_2', 'bone_3']);
});

// The last layout is version 49 with classic records, which only the fallback can read.
test.each<ModelFixture>([{ version: 44 }, { version: 49 }, { version: 49, extendedStrips: false }])(
  'reads lists and strips of several groups, counter-clockwise: %j',
  (layout) => {
    // The list keeps its degenerate triangle 0, 0, 1, but the strip drops 2, 3, 3. The strip's
    // second triangle is read as 2, 1, 3 to keep its winding, then reversed to 2, 3, 1.
    // `firstVertex` adds 1, which gives 3, 4, 2.
    const groups = [
      [{ indices: [0, 1, 2, 0, 0, 1] }, { indices: [0, 1, 2, 3, 3], flags: 2 }],
      [{ indices: [3, 2, 1] }],
    ];
    const meshes = [{ groups: [] }, { material: 4, firstVertex: 1, groups }];
    expect(read({ ...layout, vertices: row(5), meshes }).primitives).toEqual([
      { material: 4, indices: Uint32Array.of(1, 3, 2, 1, 2, 1, 1, 3, 2, 3, 4, 2, 4, 2, 3) },
    ]);
  },
);

// The runs take stored vertex 2 first, then 0 and 1.
it('orders vertices by the fixup table', () => {
  const { positions } = read({
    vertices: row(3),
    fixups: [
      [2, 1],
      [0, 2],
    ],
  });
  expect([...positions]).toEqual([2, 0, 0, 0, 0, 0, 1, 0, 0]);
});

// With no influences, bone 0 takes the full weight; if the weights sum to zero, the first listed
// bone does. Otherwise they are divided by their sum: 0.5 / 0.75 = 2/3.
test.each<[[number, number][], number[], number[]]>([
  [[], [0, 0], [1, 0]],
  [[[1, 0]], [1, 0], [1, 0]],
  [[[1, 1.001]], [1, 0], [1, 0]],
  [
    [
      [1, 0.5],
      [0, 0.25],
    ],
    [1, 0],
    [2 / 3, 1 / 3],
  ],
  [
    [
      [1, 0.5],
      [1, 0.5],
    ],
    [1, 0],
    [1, 0],
  ],
])('normalises the influences %j', (influences, bones, shares) => {
  const { joints, weights } = read({ vertices: [{ position: [0, 0, 0], influences }, ...row(2)] });
  expect(joints.slice(0, 4)).toEqual(Uint16Array.of(...bones, 0, 0));
  expect(weights.slice(0, 4)).toEqual(Float32Array.of(...shares, 0, 0));
});

// Patched offsets are fields that the reader checks: in the VTX, 28 is the body part count, 36 the
// first part's variant count and 44 that variant's count of detail levels. A count of 300,000
// passes the vertex limit, but its records run past the end of the file.
test.each<[string, ModelFixture, Edits?]>([
  ['Only standard Source MDL versions 44, 48 and 49 are supported', { version: 47 }],
  ['model length does not match its header', {}, { mdl: (file) => file.reserve(1) }],
  ['invalid bone hierarchy', { bones: [{ name: 'loop', parent: 0 }] }],
  ['invalid model string', { bones: [{ name: 'x'.repeat(1025), parent: -1 }] }],
  ['excessive table count', {}, { mdl: (file) => file.i32(156, 257) }],
  ['VVD geometry version/checksum does not match the model', {}, { vvd: (file) => file.i32(8, 1) }],
  ['VTX geometry version/checksum does not match the model', {}, { vtx: (file) => file.i32(16, 1) }],
  ['Model must have 1–300,000 vertices', { vertices: [] }],
  ['VVD: invalid or truncated file offset', {}, { vvd: (file) => file.i32(16, 300_000) }],
  ['VVD: non-finite model value', { vertices: [{ position: [Number.NaN, 0, 0] }] }],
  ['Invalid VVD fixup range', { fixups: [[1, 3]] }],
  ['VVD LOD0 fixups do not cover the model', { fixups: [[0, 2]] }],
  ['Invalid VVD bone weight', { vertices: [{ position: [0, 0, 0], influences: [[2, 1]] }] }],
  ['Invalid VVD bone weight', { vertices: [{ position: [0, 0, 0], influences: [[0, 1.002]] }] }],
  ['VTX body parts do not match the model', {}, { vtx: (file) => file.i32(28, 2) }],
  ['VTX body variants do not match the model', {}, { vtx: (file) => file.i32(36, 0) }],
  ['Missing VTX LOD0', {}, { vtx: (file) => file.i32(44, 0) }],
  ['Incomplete VTX triangle', oneStrip([0, 1])],
  ['Unsupported VTX strip topology', oneStrip([0, 1, 2], 0)],
  ['VTX vertex outside VVD geometry', { ...oneStrip([0, 1, 3]), version: 49 }],
  ['Model default body selection has no visible geometry', oneStrip([0, 1, 1], 2)],
])('refuses a model: %s', (message, fixture, edits) => {
  expect(() => read(fixture, edits)).toThrow(message);
});
