// The material files in a BSP's pakfile lump, which is a ZIP archive. It is read in place.
import { inflateRawSync } from 'node:zlib';
import { BSP_HEADER_BYTES, lumpEntry } from '#content/source/maps/bspFile.ts';
import { SourceReader } from '#content/source/sourceReader.ts';
import { assert } from '#core/checks.ts';
import { crc32 } from '#core/png.ts';
import { entryKey, MAX_MATERIAL_BYTES, type MaterialFiles, safeName } from './materialFiles.ts';

/**
 * Taken from the central directory. The sizes and checksum in the local header are not consulted.
 */
interface ZipEntry {
  readonly method: number;
  readonly crc: number;
  readonly compressedSize: number;
  readonly size: number;
  readonly localHeader: number;
}

const PAKFILE_LUMP = 40;
const END_RECORD = { signature: 0x06054b50, bytes: 22 };
const DIRECTORY_ENTRY = { signature: 0x02014b50, bytes: 46 };
const LOCAL_HEADER = { signature: 0x04034b50, bytes: 30 };
const MAX_COMMENT_BYTES = 65_535;
const MAX_ENTRIES = 10_000;
const STORED = 0;
const DEFLATED = 8;
const ENCRYPTED_FLAG = 1;

/**
 * Opening reads and checks the whole directory, so a bad one rejects the map at once. File data is
 * only located, inflated and verified on `read`.
 */
export function embeddedFiles(bspBytes: Uint8Array): MaterialFiles {
  const invalid = 'Invalid BSP embedded archive';
  const bsp = new SourceReader(bspBytes, 'BSP', { truncated: invalid });
  const [offset, length] = [bsp.i32(lumpEntry(PAKFILE_LUMP)), bsp.i32(lumpEntry(PAKFILE_LUMP) + 4)];
  // A map without a pakfile is valid and simply finds nothing.
  if (length === 0) return { read: async () => undefined };
  assert(offset >= BSP_HEADER_BYTES && length >= END_RECORD.bytes, invalid);
  const zip = new SourceReader(bsp.slice(offset, length), 'ZIP');

  const end = findEndRecord(zip);
  const [count, start] = [zip.u16(end + 10), zip.u32(end + 16)];
  const directoryEnd = start + zip.u32(end + 12);
  assert(count <= MAX_ENTRIES && directoryEnd <= end, 'Embedded ZIP exceeds limits');
  const entries = readDirectory(zip, start, directoryEnd, count);
  return {
    async read(path) {
      const entry = entries.get(safeName(path));
      // File data must end before the directory starts, so `start` serves as the upper bound.
      return entry && readEntry(zip, entry, start);
    },
  };
}

function findEndRecord(zip: SourceReader): number {
  // Not negative, since the caller has checked that the lump holds at least an end record.
  const last = zip.length - END_RECORD.bytes;
  // The record is followed by a comment of variable length, so its place is unknown. A 22-byte
  // archive leaves only position 0 to try.
  for (let at = last; at >= Math.max(0, last - MAX_COMMENT_BYTES); at--) {
    if (zip.u32(at) === END_RECORD.signature) return at;
  }
  throw new Error('Invalid embedded ZIP directory');
}

function readDirectory(zip: SourceReader, start: number, end: number, count: number): Map<string, ZipEntry> {
  const entries = new Map<string, ZipEntry>();
  // Holds the lower-case names as spelled, while `entries` is keyed by the collapsed form. That
  // tells a true duplicate from another spelling of the same path.
  const names = new Set<string>();
  for (let n = 0, next = start; n < count; n++) {
    const at = next;
    const nameAt = at + DIRECTORY_ENTRY.bytes;
    assert(nameAt <= end && zip.u32(at) === DIRECTORY_ENTRY.signature, 'Invalid ZIP entry');
    // The fixed part is followed by name, extra field and comment, whose three lengths give the
    // next entry.
    next = nameAt + zip.u16(at + 28) + zip.u16(at + 30) + zip.u16(at + 32);
    assert(next <= end, 'Truncated ZIP entry');
    const name = zip
      .text(nameAt, zip.u16(at + 28))
      .replaceAll('\\', '/')
      .toLowerCase();
    const key = entryKey(name);
    // Skipped before the checks below, so an encrypted or oversized file that is no material does
    // not make the map unreadable.
    if (key === undefined) continue;
    const entry = {
      method: zip.u16(at + 10),
      crc: zip.u32(at + 16),
      compressedSize: zip.u32(at + 20),
      size: zip.u32(at + 24),
      localHeader: zip.u32(at + 42),
    };
    // Only the declared sizes are known at this point; `readEntry` compares them with the real
    // data.
    assert(
      !names.has(name) &&
        (zip.u16(at + 8) & ENCRYPTED_FLAG) === 0 &&
        (entry.method === STORED || entry.method === DEFLATED) &&
        Math.max(entry.compressedSize, entry.size) <= MAX_MATERIAL_BYTES,
      'Unsupported/oversized embedded material',
    );
    names.add(name);
    // Packing tools add a file once more for each spelling with doubled separators. The plain one wins.
    if (name === key || !entries.has(key)) entries.set(key, entry);
  }
  return entries;
}

function readEntry(zip: SourceReader, entry: ZipEntry, dataEnd: number): Uint8Array {
  const { localHeader, compressedSize } = entry;
  const nameAt = localHeader + LOCAL_HEADER.bytes;
  assert(nameAt <= zip.length && zip.u32(localHeader) === LOCAL_HEADER.signature, 'Invalid ZIP local header');
  // The name and extra lengths are read again here because the local extra field may differ in
  // length from the one in the directory.
  const start = nameAt + zip.u16(localHeader + 26) + zip.u16(localHeader + 28);
  assert(start + compressedSize <= dataEnd, 'ZIP material outside file data');
  const data = zip.slice(start, compressedSize);
  // The output limit holds whatever size the entry declares, so a small entry can't fill the
  // memory.
  const bytes =
    entry.method === STORED ? data : inflateRawSync(data, { maxOutputLength: MAX_MATERIAL_BYTES });
  assert(bytes.length === entry.size && crc32(bytes) === entry.crc, 'ZIP material CRC/size mismatch');
  return bytes;
}
