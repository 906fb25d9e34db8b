/*
 * Packs texts into a directory file and numbered archives. The first `preload` bytes of an entry
 * stay in the tree, and the rest is appended to the archive that the entry names. Without a
 * number, that is the data behind the tree in the directory file.
 */
import { posix } from 'node:path';
import { crc32 } from '#core/png.ts';

export interface VpkEntry {
  readonly path: string;
  readonly text: string;
  /** Default: the directory file itself. */
  readonly archive?: number;
  /** How many bytes are stored in the tree. */
  readonly preload?: number;
}

/** Builds `pak01_dir.vpk` and its numbered archives, by file name. */
export function vpkFiles(entries: readonly VpkEntry[], version = 2) {
  const archives = new Map<number, Buffer>();
  const nodes = entries.flatMap(({ path, text, archive = 0x7fff, preload = 0 }) => {
    const bytes = Buffer.from(text);
    const stored = archives.get(archive) ?? Buffer.alloc(0);
    if (preload < bytes.length) archives.set(archive, Buffer.concat([stored, bytes.subarray(preload)]));
    const entry = Buffer.alloc(18);
    entry.writeUInt32LE(crc32(bytes));
    entry.writeUInt16LE(preload, 4);
    entry.writeUInt16LE(archive, 6);
    // `stored` is the archive before this entry was added, so its length is where the entry's
    // bytes begin.
    entry.writeUInt32LE(stored.length, 8);
    entry.writeUInt32LE(bytes.length - preload, 12);
    entry.writeUInt16LE(0xffff, 16);
    const { dir, name, ext } = posix.parse(path);
    // An empty string would end a list in the tree, so a missing extension or folder is written as
    // a space.
    const names = Buffer.from(`${ext.slice(1) || ' '}\0${dir || ' '}\0${name}\0`);
    // Each entry opens its own extension and folder, and the two zero bytes close both again.
    return [names, entry, bytes.subarray(0, preload), Buffer.alloc(2)];
  });
  const tree = Buffer.concat([...nodes, Buffer.alloc(1)]);
  const header = Buffer.alloc(version === 1 ? 12 : 28);
  header.writeUInt32LE(0x55aa1234);
  header.writeUInt32LE(version, 4);
  header.writeUInt32LE(tree.length, 8);
  const directory = Buffer.concat([header, tree, archives.get(0x7fff) ?? Buffer.alloc(0)]);
  // This data is already in the directory file and must not come out as a numbered archive too.
  archives.delete(0x7fff);
  const numbered = [...archives].map(([n, data]) => [`pak01_${`${n}`.padStart(3, '0')}.vpk`, data] as const);
  return { ...Object.fromEntries(numbered), 'pak01_dir.vpk': directory };
}
