import { type Dirent, lstatSync, readdirSync, readFileSync, type Stats } from 'node:fs';
import { join } from 'node:path';

/** A file or symlink in a package folder, with its cached digest and text. */
export interface PackageFile {
  /** Path relative to the package folder, "/"-separated. */
  readonly name: string;
  readonly path: string;
  readonly isLink: boolean;
  /** Bytes. */
  readonly size: number;
  /** The later of mtime and ctime, in epoch milliseconds. */
  readonly changed: number;
  /** When the file was stat'ed, in epoch milliseconds. */
  readonly seen: number;
  sha256?: string;
  text?: string;
}

/** Keyed by name, in digest order. */
export type PackageFiles = ReadonlyMap<string, PackageFile>;

/**
 * File timestamps have a granularity of a few milliseconds, so a file read right after a change may change again with
 * the same timestamp. Only files older than this are cached.
 */
const MIN_CACHE_AGE_MS = 100;

/** Git, macOS and Windows write these, mostly hidden and differently on every computer. */
const IGNORED = /^(?:\.git|\.DS_Store|\._.*|Thumbs\.db|desktop\.ini)$/i;

/**
 * Lists a package folder depth-first, in code unit order. Cached entries in `known` are reused while their size and
 * timestamps match.
 */
export function listPackageFiles(folder: string, known?: PackageFiles): PackageFiles {
  const files = new Map<string, PackageFile>();
  const list = (path: string, prefix: string): void => {
    const entries = readdirSync(path, { withFileTypes: true });
    entries.sort((a, b) => (a.name < b.name ? -1 : 1));
    for (const entry of entries) {
      if (IGNORED.test(entry.name)) continue;
      const name = prefix + entry.name;
      const inside = join(path, entry.name);
      const type = typeOf(entry, path);
      if (type.isDirectory()) list(inside, `${name}/`);
      else if (type.isFile() || type.isSymbolicLink())
        files.set(name, statFile(name, inside, known?.get(name)));
    }
  };
  list(folder, '');
  return files;
}

/** The type of a folder's entry. On Windows, `readdir` lists what is in OneDrive as links; `lstat` finds the real ones. */
export const typeOf = (entry: Dirent, folder: string): Dirent | Stats =>
  entry.isSymbolicLink() ? lstatSync(join(folder, entry.name)) : entry;

function statFile(name: string, path: string, known: PackageFile | undefined): PackageFile {
  const stats = lstatSync(path);
  const isLink = stats.isSymbolicLink();
  const { size } = stats;
  const changed = Math.max(stats.mtimeMs, stats.ctimeMs);
  const unchanged =
    known?.isLink === isLink &&
    known.size === size &&
    known.changed === changed &&
    known.seen - changed > MIN_CACHE_AGE_MS;
  return unchanged ? known : { name, path, isLink, size, changed, seen: Date.now() };
}

/** The file's text, without a byte order mark. */
export function readText(file: PackageFile): string {
  file.text ??= new TextDecoder().decode(readFileSync(file.path));
  return file.text;
}
