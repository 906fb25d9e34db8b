// Finds the material files that a map refers to. It only reads: nothing is extracted to disk.
import { readdir, readFile, realpath, stat } from 'node:fs/promises';
import { join, sep } from 'node:path';
import { assert } from '#core/checks.ts';
import { embeddedFiles } from './embeddedFiles.ts';
import { MAX_MATERIAL_BYTES, type MaterialFiles, safeName } from './materialFiles.ts';
import { VPK_DIRECTORY_SUFFIX, vpkDirectory } from './vpkDirectory.ts';

export type MaterialLookup = MaterialFiles['read'];

const MAX_VPKS_PER_FOLDER = 24;

/** Searches the map's own archive, then each folder in order: its loose files before its VPKs. */
export async function contentReader(
  bspBytes: Uint8Array,
  roots: readonly string[] = [],
): Promise<MaterialLookup> {
  const sources = [embeddedFiles(bspBytes)];
  for (const root of roots) {
    const folder = await realpath(root);
    assert((await stat(folder)).isDirectory(), 'Source content location must be a folder');
    sources.push(looseFiles(folder));
    const names = (await readdir(folder)).filter((name) => VPK_DIRECTORY_SUFFIX.test(name)).sort();
    for (const name of names.slice(0, MAX_VPKS_PER_FOLDER)) {
      sources.push(await vpkDirectory(join(folder, name)));
    }
  }
  return async (name) => {
    const path = safeName(name);
    for (const source of sources) {
      const bytes = await source.read(path);
      if (bytes) return bytes;
    }
    return undefined;
  };
}

/** `folder` is a real path, without links. */
const looseFiles = (folder: string): MaterialFiles => ({
  async read(path) {
    const file = await realpath(join(folder, path)).catch((error: NodeJS.ErrnoException) => {
      if (error.code !== 'ENOENT' && error.code !== 'ENOTDIR') throw error;
    });
    if (!file) return undefined;
    assert(
      file.toLowerCase().startsWith(join(folder, sep).toLowerCase()),
      'Source material escapes selected folder',
    );
    const stats = await stat(file);
    assert(stats.isFile() && stats.size <= MAX_MATERIAL_BYTES, 'Source material exceeds 32 MiB');
    return readFile(file);
  },
});
