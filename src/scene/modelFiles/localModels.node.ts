import { readFile, realpath, stat } from 'node:fs/promises';
import { join, sep } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { baseFolder } from '#content/packages/contentRoots.node.ts';
import { MAX_MODEL_BYTES, type ModelProblems, type ReadLocalModel } from './outsideModel.ts';

/**
 * Reads `file:` URLs, and relative ones as a window is served them. A package chooses the URL, so whatever resolves
 * to a place outside the given folders, by ".." or by a link, is refused.
 */
export function localModelReader(root: string, contentFolders: readonly string[]): ReadLocalModel {
  return (address, problems) => {
    // As in a window, "/addons/…" starts at the top of the served tree.
    const base = pathToFileURL(join(baseFolder(address, root, contentFolders[0]), sep));
    const url = new URL(address.replace(/^\/+/, ''), base);
    return url.protocol === 'file:' ? readModel(url, [root, ...contentFolders], problems) : undefined;
  };
}

async function readModel(
  url: URL,
  folders: readonly string[],
  problems: ModelProblems,
): Promise<ArrayBuffer> {
  const resolved = (path: string) => realpath(path).catch(() => undefined);
  const path = url.host ? undefined : await resolved(fileURLToPath(url));
  const allowed = await Promise.all(folders.map(resolved));
  // One message for both, so that it doesn't reveal which files exist elsewhere.
  if (!path || !allowed.some((folder) => folder && path.startsWith(join(folder, sep)))) {
    throw new Error(problems.unavailable);
  }
  const file = await stat(path);
  if (!file.isFile()) throw new Error(problems.unavailable);
  if (file.size > MAX_MODEL_BYTES) throw new Error(problems.fileTooLarge ?? problems.tooLarge);
  return new Uint8Array(await readFile(path)).buffer;
}
