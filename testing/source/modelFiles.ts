// Builds the three files of a Source model, with its materials, as the contents of an addon archive.
import { type AnimationFixture, writeAnimations } from './animationData.ts';
import { ByteWriter } from './byteWriter.ts';
import { type MeshFixture, type VertexFixture, vtxFile, vvdFile } from './geometryFiles.ts';
import { vtfFile } from './vtfFile.ts';

export interface BoneFixture {
  readonly name: string;
  readonly parent: number;
  /** Relative to the parent. */
  readonly position?: readonly number[];
  /** The stored bind rotation: a quaternion of about [0, 0, 0, 1]. The other bones' positions ignore it. */
  readonly rotation?: readonly number[];
}

/** A red triangle that stands along Z, with a root and a tip bone. */
const DEFAULTS = {
  path: 'models/test_figure.mdl',
  version: 48,
  /** The VTX record layout; by default that of the version. */
  extendedStrips: undefined as boolean | undefined,
  bones: [
    { name: 'Rig.Root', parent: -1 },
    { name: 'Rig.Tip', parent: 0, position: [0, 0, 10] },
  ] as readonly BoneFixture[],
  vertices: [
    { position: [0, -5, 0] },
    { position: [0, 0, 70], influences: [[1, 1]] },
    { position: [0, 5, 0] },
  ] as readonly VertexFixture[],
  /** Runs of stored vertices: first and count. */
  fixups: [] as readonly (readonly [number, number])[],
  meshes: [{ groups: [[{ indices: [0, 1, 2] }]] }] as readonly MeshFixture[],
  /** The body part's variants; all but the first are empty. */
  variants: 1,
  folders: ['models\\'] as readonly string[],
  materials: ['Skin'] as readonly string[],
  skins: [] as readonly (readonly number[])[],
  includes: [] as readonly string[],
  animations: [] as readonly AnimationFixture[],
  /** Material and texture files, by path. */
  assets: {
    'materials/models/skin.vmt': 'VertexLitGeneric { $basetexture models/skin }',
    'materials/models/skin.vtf': vtfFile(),
  } as Readonly<Record<string, string | Uint8Array>>,
};

export type ModelFixture = Partial<typeof DEFAULTS>;
export const MODEL_PATH = DEFAULTS.path;
/** What one unit of a compressed animation value is worth, in inches and in radians. */
export const ANIMATION_SCALE = 1 / 128;
const CHECKSUM = 0x89abcdef;

export function modelFiles(fixture: ModelFixture = {}): Map<string, Uint8Array> {
  const model = { ...DEFAULTS, ...fixture };
  const { path, meshes, variants, extendedStrips = model.version === 49 } = model;
  const files = new Map<string, Uint8Array>([
    [path, mdlFile(model)],
    [path.replace('.mdl', '.vvd'), vvdFile(model.vertices, model.fixups, CHECKSUM)],
    [path.replace('.mdl', '.dx90.vtx'), vtxFile(meshes, variants, extendedStrips, CHECKSUM)],
  ]);
  for (const [name, data] of Object.entries(model.assets)) {
    files.set(name, typeof data === 'string' ? new TextEncoder().encode(data) : data);
  }
  return files;
}

function mdlFile(model: typeof DEFAULTS): Uint8Array {
  const mdl = new ByteWriter();
  mdl.i32(mdl.reserve(408), 0x54534449, model.version, CHECKSUM);

  function table<T>(
    header: number,
    items: readonly T[],
    stride: number,
    write: (item: T, at: number) => void,
  ) {
    const start = mdl.reserve(items.length * stride);
    mdl.i32(header, items.length, start);
    for (const [i, item] of items.entries()) write(item, start + i * stride);
  }

  const origins: number[][] = [];
  table(156, model.bones, 216, ({ name, parent, position = [0, 0, 0], rotation = [0, 0, 0, 1] }, at) => {
    const origin = position.map((value, axis) => value + (origins[parent]?.[axis] ?? 0));
    origins.push(origin);
    const [x = 0, y = 0, z = 0] = origin;
    mdl.i32(at, mdl.append(name) - at, parent).f32(at + 32, ...position, ...rotation);
    mdl.f32(at + 72, ...Array(6).fill(ANIMATION_SCALE), 1, 0, 0, -x, 0, 1, 0, -y, 0, 0, 1, -z);
  });
  table(204, model.materials, 64, (name, at) => mdl.i32(at, mdl.append(name) - at));
  table(212, model.folders, 4, (folder, at) => mdl.i32(at, mdl.append(folder)));
  table(336, model.includes, 8, (path, at) => mdl.i32(at + 4, mdl.append(path) - at));
  table(232, ['torso'], 16, (name, at) => {
    const first = mdl.reserve(model.variants * 148);
    mdl.i32(at, mdl.append(name) - at, model.variants, 0, first - at);
    mdl.i32(first + 72, model.meshes.length, mdl.length - first);
    for (const { material = 0, firstVertex = 0 } of model.meshes) {
      mdl.i32(mdl.reserve(116), material, 0, 0, firstVertex);
    }
  });
  const skins = mdl.reserve(model.skins.flat().length * 2);
  mdl.i16(skins, ...model.skins.flat()).i32(220, model.skins[0]?.length ?? 0, model.skins.length, skins);
  writeAnimations(mdl, model.animations);
  return mdl.i32(76, mdl.length).bytes();
}
