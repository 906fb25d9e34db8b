import { lstatSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/** A file or link inside a package folder, with what was found out about it. */
export interface PackageFile {
  /** Path from the package folder, with "/" between its parts. */
  readonly name: string;
  readonly path: string;
  readonly isLink: boolean;
  /** Bytes. */
  readonly size: number;
  /** The later one of its two times of change, in milliseconds since 1970. */
  readonly changed: number;
  /** When the file was looked at. */
  readonly seen: number;
  sha256?: string;
  text?: string;
}

/** By name, in the order in which the folder's digest takes them. */
export type PackageFiles = ReadonlyMap<string, PackageFile>;

/**
 * Disks tell times in ticks of a few milliseconds: a file that was read right after a change may have changed
 * once more without a new time. Only files at rest are remembered.
 */
const SETTLED_AFTER = 100;

/**
 * Lists a package folder depth-first, names in code unit order. What was found out about a file earlier (in
 * `known`) stays as long as its size and its times of change do.
 */
export function listPackageFiles(folder: string, known?: PackageFiles): PackageFiles {
  const files = new Map<string, PackageFile>();
  const list = (path: string, prefix: string): void => {
    const entries = readdirSync(path, { withFileTypes: true });
    entries.sort((a, b) => (a.name < b.name ? -1 : 1));
    for (const entry of entries) {
      const name = prefix + entry.name;
      const inside = join(path, entry.name);
      if (entry.isDirectory()) list(inside, `${name}/`);
      else if (entry.isFile() || entry.isSymbolicLink())
        files.set(name, look(name, inside, known?.get(name)));
    }
  };
  list(folder, '');
  return files;
}

function look(name: string, path: string, known: PackageFile | undefined): PackageFile {
  const stats = lstatSync(path);
  const isLink = stats.isSymbolicLink();
  const { size } = stats;
  const changed = Math.max(stats.mtimeMs, stats.ctimeMs);
  const unchanged =
    known?.isLink === isLink &&
    known.size === size &&
    known.changed === changed &&
    known.seen - changed > SETTLED_AFTER;
  return unchanged ? known : { name, path, isLink, size, changed, seen: Date.now() };
}

/** The file's text, without the mark that some editors put before it. */
export function readText(file: PackageFile): string {
  file.text ??= new TextDecoder().decode(readFileSync(file.path));
  return file.text;
}
