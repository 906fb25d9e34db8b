// The material files in a VPK: a directory file that indexes its own data and numbered archives beside it.
import { open } from 'node:fs/promises';
import { SourceReader } from '#content/source/sourceReader.ts';
import { assert, isWithin } from '#core/checks.ts';
import { crc32 } from '#core/png.ts';
import { MIB } from '../sizeLimit.ts';
import { entryKey, MAX_MATERIAL_BYTES, type MaterialFiles } from './materialFiles.ts';

interface VpkEntry {
  readonly crc: number;
  readonly archive: number;
  readonly offset: number;
  readonly length: number;
  /** The file's first bytes, which are stored in the tree. */
  readonly preload: Uint8Array;
}

export const VPK_DIRECTORY_SUFFIX = /_dir\.vpk$/i;
const SIGNATURE = 0x55aa1234;
const MAX_TREE_BYTES = 16 * MIB;
const MAX_STRING_BYTES = 1024;
const MAX_ENTRIES = 300_000;
const ENTRY_BYTES = 18;
const ENTRY_TERMINATOR = 0xffff;
/** The archive index of data that follows the tree in the directory file. */
const IN_DIRECTORY = 0x7fff;

export async function vpkDirectory(file: string): Promise<MaterialFiles> {
  const header = await readRange(file, 0, 12);
  assert(header.readUInt32LE(0) === SIGNATURE, 'Invalid VPK signature');
  const [version, treeBytes] = [header.readUInt32LE(4), header.readUInt32LE(8)];
  assert((version === 1 || version === 2) && treeBytes <= MAX_TREE_BYTES, 'Unsupported VPK directory');
  const headerBytes = version === 1 ? 12 : 28;
  const entries = readTree(new SourceReader(await readRange(file, headerBytes, treeBytes), 'VPK'));

  async function readData({ archive, offset, length }: VpkEntry): Promise<Uint8Array> {
    // A file that is all preload may name an archive that doesn't exist.
    if (length === 0) return new Uint8Array();
    if (archive === IN_DIRECTORY) return readRange(file, headerBytes + treeBytes + offset, length);
    assert(VPK_DIRECTORY_SUFFIX.test(file), 'VPK chunk name unsupported');
    const numbered = file.replace(VPK_DIRECTORY_SUFFIX, `_${String(archive).padStart(3, '0')}.vpk`);
    return readRange(numbered, offset, length);
  }

  return {
    async read(path) {
      const entry = entries.get(path);
      if (!entry) return undefined;
      const bytes = Buffer.concat([entry.preload, await readData(entry)]);
      assert(crc32(bytes) === entry.crc, 'VPK material CRC mismatch');
      return bytes;
    },
  };
}

/** The tree is three nested lists of strings, each ended by an empty one: extensions, folders, file names. */
function readTree(tree: SourceReader): Map<string, VpkEntry> {
  const entries = new Map<string, VpkEntry>();
  let at = 0;
  let count = 0;

  function* strings(): Generator<string> {
    for (;;) {
      const length = tree.stringLength(at, MAX_STRING_BYTES);
      assert(length >= 0, 'Invalid VPK string');
      at += length + 1;
      if (length === 0) return;
      yield tree.text(at - length - 1, length);
    }
  }

  function nextEntry(): VpkEntry {
    const start = at;
    assert(++count <= MAX_ENTRIES && start + ENTRY_BYTES <= tree.length, 'Invalid VPK entry count');
    const preloadBytes = tree.u16(start + 4);
    at += ENTRY_BYTES + preloadBytes;
    assert(tree.u16(start + 16) === ENTRY_TERMINATOR && at <= tree.length, 'Invalid VPK entry');
    return {
      crc: tree.u32(start),
      archive: tree.u16(start + 6),
      offset: tree.u32(start + 8),
      length: tree.u32(start + 12),
      preload: tree.slice(start + ENTRY_BYTES, preloadBytes),
    };
  }

  for (const extension of strings()) {
    for (const folder of strings()) {
      for (const name of strings()) {
        const entry = nextEntry();
        const key = entryKey(`${folder}/${name}.${extension}`);
        if (key && entry.preload.length + entry.length <= MAX_MATERIAL_BYTES) entries.set(key, entry);
      }
    }
  }
  return entries;
}

/** Reads exactly `length` bytes of a file, which may itself be gigabytes long. */
async function readRange(path: string, offset: number, length: number): Promise<Buffer> {
  assert(
    Number.isSafeInteger(offset) && offset >= 0 && isWithin(length, 0, MAX_MATERIAL_BYTES),
    'Invalid content range',
  );
  const file = await open(path);
  try {
    assert(offset + length <= (await file.stat()).size, 'Truncated content archive');
    const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, offset);
    assert(bytesRead === length, 'Truncated content read');
    return buffer;
  } finally {
    await file.close();
  }
}
