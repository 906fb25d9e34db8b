/*
 * Writes an archive front to back into one growing buffer: a header, the text fields, a record for
 * each file, then the contents in the same order as the records.
 */
import { ByteWriter } from './byteWriter.ts';

export interface GmaOptions {
  readonly version?: number;
  readonly title?: string;
  readonly requiredContent?: readonly string[];
  /** The number of bytes after the last file. */
  readonly trailing?: number;
}

/** Builds a GMA addon archive from paths and contents. */
export function gmaFile(
  files: Iterable<readonly [string, Uint8Array]>,
  { version = 3, title = 'Test addon', requiredContent = [], trailing = 4 }: GmaOptions = {},
): Uint8Array<ArrayBuffer> {
  // The input may be an iterator that can be read just once, and the loops below need it twice.
  const entries = [...files];
  const archive = new ByteWriter();
  archive.i32(archive.reserve(21), 0x44414d47).u8(4, version);
  // Above version 1, the empty string ends the list of required content.
  for (const text of [...(version > 1 ? [...requiredContent, ''] : []), title, 'About it', 'Author']) {
    archive.append(text);
  }
  archive.reserve(4);
  for (const [path, bytes] of entries) {
    archive.i32(archive.reserve(4), 7).append(path);
    archive.i32(archive.reserve(12), bytes.length);
  }
  archive.reserve(4);
  for (const [, bytes] of entries) archive.append(bytes);
  archive.reserve(trailing);
  return archive.bytes();
}
