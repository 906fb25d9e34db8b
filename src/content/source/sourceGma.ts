// Reader for GMA addon archives, versions 1 to 3. Nothing is extracted and nothing inside is run.
import { assert, isWithin } from '#core/checks.ts';
import { sourcePath } from './sourcePath.ts';
import { asBytes, MIB, SourceReader } from './sourceReader.ts';

/** File contents by `sourcePath`. */
export type SourceFiles = ReadonlyMap<string, Uint8Array>;

export interface GmaArchive {
  readonly title: string;
  readonly description: string;
  readonly author: string;
  readonly requiredContent: readonly string[];
  /** Views into the archive's bytes, in entry order. */
  readonly files: SourceFiles;
  readonly models: readonly string[];
}

export const MAX_GMA_BYTES = 256 * MIB;
/**
 * Applies to the size each entry declares, before any content is located.
 */
const MAX_FILE_BYTES = 128 * MIB;
const MAX_FILES = 20_000;
const MAX_REQUIRED_CONTENT = 64;
const MAX_TEXT_BYTES = 65_536;
const MAX_PATH_BYTES = 1024;
/** "GMAD". */
const SIGNATURE = 0x44414d47;
/**
 * Each directory entry ends with a checksum, and one more may close the archive. They are stepped
 * over, not compared.
 */
const CRC_BYTES = 4;

/**
 * Reads strictly forwards through one shared cursor: header, texts, directory, then contents.
 * Reordering any two reads shifts everything after them.
 */
export function readSourceGma(input: Uint8Array | ArrayBuffer): GmaArchive {
  const bytes = asBytes(input);
  assert(bytes && isWithin(bytes.length, 30, MAX_GMA_BYTES), 'Choose a GMA archive up to 256 MiB');
  const file = new SourceReader(bytes, 'GMA', {
    maxBytes: MAX_GMA_BYTES,
    truncated: 'GMA archive is truncated',
  });
  let cursor = 0;

  /** Steps past `length` bytes and returns their offset. */
  function take(length: number): number {
    const offset = file.range(cursor, length);
    cursor += length;
    return offset;
  }

  function text(maxBytes = MAX_TEXT_BYTES): string {
    // The limit excludes the NUL: "abc" gives length 3, and 4 bytes are taken so that the cursor
    // lands after the terminator.
    const length = file.stringLength(cursor, maxBytes);
    assert(length >= 0, 'Invalid GMA text field');
    return file.text(take(length + 1), length);
  }

  assert(file.u32(take(4)) === SIGNATURE, 'Choose a valid GMA addon archive');
  const version = file.u8(take(1));
  assert(isWithin(version, 1, 3), `Unsupported GMA version ${version}`);
  take(16); // The author's account and a timestamp.

  const requiredContent: string[] = [];
  // An empty string ends the list. Version 1 has no list, so the loop starts on '' and consumes
  // nothing.
  for (let entry = version >= 2 ? text() : ''; entry !== ''; entry = text()) {
    assert(requiredContent.length < MAX_REQUIRED_CONTENT, 'GMA has too many required-content entries');
    requiredContent.push(entry);
  }
  const [title, description, author] = [text(), text(), text()];
  take(4); // The addon's version.

  // Insertion order matters, because the directory stores sizes but no offsets.
  const sizes = new Map<string, number>();
  while (file.u32(take(4)) !== 0) {
    assert(sizes.size < MAX_FILES, 'GMA has too many files');
    // Normalising before the duplicate check makes `a/B.vtf` and `a/b.vtf` collide.
    const path = sourcePath(text(MAX_PATH_BYTES));
    assert(!sizes.has(path), `GMA contains duplicate file ${path}`);
    // The size is signed, so eight 0xff bytes read as -1 and fail the range check.
    const size = file.i64(take(8));
    assert(isWithin(size, 0, MAX_FILE_BYTES), `Invalid GMA file size: ${path}`);
    take(CRC_BYTES);
    sizes.set(path, size);
  }

  // Contents lie back to back after the directory's zero word. With sizes 3, 0 and 1 they start 0,
  // 3 and 3 bytes from there, as each `take` moves the cursor on.
  const files = new Map([...sizes].map(([path, size]) => [path, file.slice(take(size), size)]));
  assert([0, CRC_BYTES].includes(file.length - cursor), 'Unexpected GMA trailing data');
  // Paths are in lower case by now, so `Guard.MDL` matches too.
  const models = [...files.keys()].filter((path) => path.endsWith('.mdl'));
  return { title, description, author, requiredContent, files, models };
}
