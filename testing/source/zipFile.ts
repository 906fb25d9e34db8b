/*
 * Writes each file as a local header, name, extra field and data, and collects a directory entry
 * for it along the way. The directory and the end record follow the last file. `offset` counts the
 * bytes written so far, which is how an entry points back to its local header.
 */
import { deflateRawSync } from 'node:zlib';
import { crc32 } from '#core/png.ts';

export interface ZipOptions {
  /** 0 stores, as map compilers do; 8 deflates. */
  readonly method?: number;
  readonly comment?: string;
}

/** Builds a ZIP archive. Local headers carry an extra field that the central directory doesn't, as in real files. */
export function zipFile(
  files: Readonly<Record<string, string | Uint8Array>>,
  { method = 0, comment = '' }: ZipOptions = {},
): Buffer {
  const body: Buffer[] = [];
  const directory: Buffer[] = [];
  let offset = 0;
  for (const [path, contents] of Object.entries(files)) {
    const [name, bytes] = [Buffer.from(path), Buffer.from(contents)];
    const data = method === 8 ? deflateRawSync(bytes) : bytes;
    const local = Buffer.alloc(30);
    local.writeUInt32LE(0x04034b50);
    local.writeUInt16LE(20, 4);
    local.writeUInt16LE(method, 8);
    local.writeUInt32LE(crc32(bytes), 14);
    local.writeUInt32LE(data.length, 18);
    local.writeUInt32LE(bytes.length, 22);
    local.writeUInt16LE(name.length, 26);
    const entry = Buffer.alloc(46);
    entry.writeUInt32LE(0x02014b50);
    // Bytes 4 to 29 of the local header have the same layout as bytes 6 to 31 of the entry. The
    // copy must come before the extra field's length is set below, so that the entry's own length
    // stays 0.
    local.copy(entry, 6, 4);
    entry.writeUInt32LE(offset, 42);
    const extra = Buffer.from([0xfe, 0xca, 0, 0]);
    local.writeUInt16LE(extra.length, 28);
    body.push(local, name, extra, data);
    directory.push(entry, name);
    offset += local.length + name.length + extra.length + data.length;
  }
  const entries = Buffer.concat(directory);
  const end = Buffer.alloc(22);
  end.writeUInt32LE(0x06054b50);
  // Each file added two buffers, entry and name, so half the length is the number of files.
  for (const at of [8, 10]) end.writeUInt16LE(directory.length / 2, at);
  end.writeUInt32LE(entries.length, 12);
  end.writeUInt32LE(offset, 16);
  end.writeUInt16LE(comment.length, 20);
  return Buffer.concat([...body, entries, end, Buffer.from(comment)]);
}
