// Writes an exported addon: completely or not at all, only inside its own new folder.
import { lstat, mkdir, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { ExportBundle } from '#content/projects/addonFiles.ts';
import { assert } from '#core/checks.ts';
import { removeLeftovers, temporaryPath } from '../atomicWrite.ts';
import { retryWhileInUse } from '../retryWhileInUse.ts';

/** Backslashes and colons are path syntax on Windows. */
const isSegment = (name: string): boolean => !/^\.{0,2}$|[/\\:\0]/.test(name);

/** Throws unless every file has a place of its own inside the addon's folder. */
export function checkBundle({ id, files }: ExportBundle): void {
  assert(isSegment(id), `"${id}" can't be the name of an addon folder`);
  const paths = new Set<string>();
  for (const { path } of files) {
    assert(path.split('/').every(isSegment), `The file "${path}" would lie outside the addon folder`);
    assert(!paths.has(path), `The addon names the file "${path}" twice`);
    paths.add(path);
  }
  for (const path of paths) {
    for (let end = path.indexOf('/'); end >= 0; end = path.indexOf('/', end + 1)) {
      const folder = path.slice(0, end);
      assert(!paths.has(folder), `The file "${path}" needs a folder in place of the file "${folder}"`);
    }
  }
}

/** Writes a checked bundle to `destination`. Returns false, having changed nothing, if that name is taken. */
export async function writeAddonFolder(destination: string, { files }: ExportBundle): Promise<boolean> {
  if (await exists(destination)) return false;
  const staging = temporaryPath(destination);
  // One level down, where the package scan doesn't look for a manifest.
  const addon = join(staging, 'addon');
  await mkdir(staging);
  try {
    await mkdir(addon);
    for (const file of files) {
      const path = join(addon, file.path);
      await mkdir(dirname(path), { recursive: true });
      await writeFile(path, 'text' in file ? file.text : Buffer.from(file.base64, 'base64'), { flag: 'wx' });
    }
    // `rename` would replace an empty folder that appeared meanwhile.
    if (await exists(destination)) return false;
    await retryWhileInUse(() => rename(addon, destination));
    await removeLeftovers(destination);
    return true;
  } finally {
    await rm(staging, { recursive: true, force: true }).catch(() => {});
  }
}

/** True also for a dangling link. */
const exists = (path: string): Promise<boolean> =>
  lstat(path).then(
    () => true,
    () => false,
  );
