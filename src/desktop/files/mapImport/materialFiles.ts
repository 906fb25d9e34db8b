// What all sources of material files share: the path rule and the size limit.
import { collapseSeparators } from '#content/source/sourcePath.ts';
import { assert } from '#core/checks.ts';
import { MIB } from '../sizeLimit.ts';

export const MAX_MATERIAL_BYTES = 32 * MIB;
const MAX_PATH_LENGTH = 1024;
/** How much of a refused path is shown. */
const SHOWN_LENGTH = 200;

/** A read-only source of VMT and VTF files. */
export interface MaterialFiles {
  /** Resolves to undefined if there is no such file. */
  read(path: string): Promise<Uint8Array | undefined>;
}

/** Returns a path in lower case with forward slashes. Throws unless it is a VMT or VTF file inside `materials/`. */
export function safeName(value: unknown): string {
  const path = String(value).replaceAll('\\', '/').toLowerCase();
  assert(
    path.length <= MAX_PATH_LENGTH &&
      /^materials\/[\w ./-]+\.(?:vmt|vtf)$/.test(path) &&
      !/\/\.{0,2}\//.test(path),
    `Unsafe Source material path: ${path.slice(0, SHOWN_LENGTH)}`,
  );
  return path;
}

/** The path of a material or texture that a map or another material names, with or without folder and extension. */
export function materialPath(name: string, extension: 'vmt' | 'vtf'): string {
  const stem = collapseSeparators(`/${name}`).replace(/^\/(?:materials\/)?|\.(?:vmt|vtf)$/gi, '');
  return safeName(`materials/${stem}.${extension}`);
}

/** The key of an archive's entry, or undefined if it isn't a material file. Throws if its name is unsafe. */
export function entryKey(name: string): string | undefined {
  const path = collapseSeparators(name);
  return /^materials\/.*\.(?:vmt|vtf)$/is.test(path) ? safeName(path) : undefined;
}
