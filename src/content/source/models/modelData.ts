// The header and skeleton of an MDL file.
import { assert } from '#core/checks.ts';
import { SourceReader } from '../sourceReader.ts';

/** Lengths are in inches. The bind pose is relative to the parent. */
export interface SourceBone {
  /** Unique, and safe as a glTF node name. */
  readonly name: string;
  readonly originalName: string;
  /** -1 for a root. Parents come before their children. */
  readonly parent: number;
  readonly position: readonly number[];
  readonly quaternion: readonly number[];
  /** The same rotation as Euler angles. Compressed animations store scaled offsets from this and `position`. */
  readonly rotation: readonly number[];
  readonly positionScale: readonly number[];
  readonly rotationScale: readonly number[];
  /** The inverse bind matrix, as three rows of four. */
  readonly inverse: readonly number[];
}

export interface SourceModelData {
  readonly reader: SourceReader;
  readonly version: number;
  readonly bones: readonly SourceBone[];
  /** Repeated in the model's VVD and VTX files. */
  readonly checksum: number;
}

/** "IDST". */
const MAGIC = 0x54534449;
const VERSIONS = [44, 48, 49];

/** For each table, where the header holds its count and its offset, the record size and the count's limit. */
const TABLES = {
  bones: { countAt: 156, offsetAt: 160, stride: 216, max: 256 },
  animations: { countAt: 180, offsetAt: 184, stride: 100, max: 4096 },
  textures: { countAt: 204, offsetAt: 208, stride: 64, max: 512 },
  textureFolders: { countAt: 212, offsetAt: 216, stride: 4, max: 256 },
  bodyParts: { countAt: 232, offsetAt: 236, stride: 16, max: 128 },
  includedModels: { countAt: 336, offsetAt: 340, stride: 8, max: 64 },
} as const;

/** The record offsets of one of the header's tables. */
export function headerTable(mdl: SourceReader, name: keyof typeof TABLES): number[] {
  const { countAt, offsetAt, stride, max } = TABLES[name];
  return mdl.table(mdl.i32(offsetAt), mdl.i32(countAt), stride, max);
}

/** The string whose offset, relative to the record, is stored in the record at `field`. */
export const recordString = (file: SourceReader, record: number, field = 0): string =>
  file.string(record + file.i32(record + field));

/** The record offsets of a table whose count, followed by its relative offset, is stored in a record at `field`. */
export const childTable = (file: SourceReader, record: number, field: number, stride: number, max: number) =>
  file.table(record + file.i32(record + field + 4), file.i32(record + field), stride, max);

export function modelData(bytes: Uint8Array, path: string): SourceModelData {
  const reader = new SourceReader(bytes, path);
  const version = reader.i32(4);
  assert(
    reader.u32(0) === MAGIC && VERSIONS.includes(version),
    'Only standard Source MDL versions 44, 48 and 49 are supported',
  );
  assert(reader.i32(76) === reader.length, `${path}: model length does not match its header`);

  const names = new Set<string>();
  const bones = headerTable(reader, 'bones').map((record, index): SourceBone => {
    const originalName = recordString(reader, record);
    let name = originalName.replace(/[^\w-]/g, '_') || `bone_${index}`;
    while (names.has(name)) name += `_${index}`;
    names.add(name);
    const parent = reader.i32(record + 4);
    assert(parent >= -1 && parent < index, `${path}: invalid bone hierarchy`);
    return {
      name,
      originalName,
      parent,
      position: reader.vector(record + 32),
      quaternion: reader.vector(record + 44, 4),
      rotation: reader.vector(record + 60),
      positionScale: reader.vector(record + 72),
      rotationScale: reader.vector(record + 84),
      inverse: reader.vector(record + 96, 12),
    };
  });
  return { reader, version, bones, checksum: reader.u32(8) };
}
