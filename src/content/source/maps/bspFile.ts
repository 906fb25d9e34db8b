// The container of a compiled Source map: a header with a directory of 64 lumps, most of them arrays of records.
import { assert } from '#core/checks.ts';
import { asBytes, MIB, SourceReader } from '../sourceReader.ts';

/** The largest accepted file, in bytes. */
export const BSP_LIMIT = 128 * MIB;
export const BSP_HEADER_BYTES = 1036;
export const MAX_FACES = 100_000;
/** The largest magnitude of a coordinate, in map units. */
export const MAX_COORDINATE = 10_000_000;

const LUMP_COUNT = 64;
const MAX_ENTITY_BYTES = 4 * MIB;

/** The offset of a lump's directory entry: its offset, length, version and compression flag, as int32 each. */
export const lumpEntry = (index: number): number => 8 + index * 16;

interface Lump {
  readonly count: number;
  /** Returns a record's offset in the file, after checking its index. */
  at(index: number): number;
}

export type BspFile = ReturnType<typeof readBspFile>;

/** Checks the header and locates the lumps that the import reads. Nothing is copied. */
export function readBspFile(input: unknown) {
  const bytes = asBytes(input);
  assert(
    bytes && bytes.length >= BSP_HEADER_BYTES && bytes.length <= BSP_LIMIT,
    'BSP must be between 1036 bytes and 128 MiB',
  );
  const file = new SourceReader(bytes, 'BSP', { maxBytes: BSP_LIMIT });
  assert(file.text(0, 4) === 'VBSP', 'Not a Source VBSP file');
  const version = file.i32(4);
  assert(version === 19 || version === 20, `Unsupported Source BSP version ${version}; supported: 19 and 20`);
  for (let index = 0; index < LUMP_COUNT; index++) {
    const [offset, length] = [file.i32(lumpEntry(index)), file.i32(lumpEntry(index) + 4)];
    assert(
      length >= 0 && offset >= (length > 0 ? BSP_HEADER_BYTES : 0) && offset + length <= file.length,
      `BSP lump ${index} is outside the file`,
    );
  }
  const lumps = {
    vertexes: lump(file, 3, 12),
    edges: lump(file, 12, 4),
    surfedges: lump(file, 13, 4),
    faces: lump(file, 7, 56),
    models: lump(file, 14, 48),
    texinfo: lump(file, 6, 72),
    texdata: lump(file, 2, 32),
    stringData: lumpBytes(file, 43),
    stringTable: lump(file, 44, 4),
  };
  assert(
    lumps.models.count > 0 && lumps.vertexes.count > 0 && lumps.faces.count <= MAX_FACES,
    'BSP has no usable geometry or too many faces',
  );
  const entityBytes = lumpBytes(file, 0);
  assert(entityBytes.length <= MAX_ENTITY_BYTES, 'BSP entity data exceeds 4 MiB');
  return { file, version, ...lumps, entityText: decodeText(entityBytes) };
}

/** As a stream, because Node.js decodes a whole buffer as Latin-1, which lacks the characters from 0x80 to 0x9F. */
export const decodeText = (bytes: Uint8Array): string =>
  new TextDecoder('windows-1252').decode(bytes, { stream: true });

export function readCoordinate(file: SourceReader, offset: number): number {
  const value = file.rawF32(offset);
  assert(Math.abs(value) <= MAX_COORDINATE, 'Invalid BSP coordinate');
  return value;
}

function lumpBytes(file: SourceReader, index: number): Uint8Array {
  const entry = lumpEntry(index);
  assert(file.i32(entry + 12) === 0, `Compressed BSP lump ${index} is not supported`);
  return file.slice(file.i32(entry), file.i32(entry + 4));
}

function lump(file: SourceReader, index: number, recordBytes: number): Lump {
  const start = file.i32(lumpEntry(index));
  const count = lumpBytes(file, index).length / recordBytes;
  assert(Number.isInteger(count), `Invalid BSP lump ${index} record size`);
  return {
    count,
    at(record) {
      assert(record >= 0 && record < count, 'Invalid BSP geometry reference');
      return start + record * recordBytes;
    },
  };
}
