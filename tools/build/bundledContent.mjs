// Syncs the bundled content into the application folder, leaving user-installed content alone.
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  rmdirSync,
  rmSync,
  statSync,
  utimesSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { filesBelow, sameFile } from './fileTimes.mjs';

export const CONTENT_FOLDERS = ['packages', 'gamemodes', 'maps', 'addons', 'assetpacks'];

/** Copies changed files and removes those of the previous build (`before`) that are gone. Returns the bundled files. */
export function syncBundledContent(root, target, before) {
  const files = CONTENT_FOLDERS.flatMap((folder) => filesBelow(join(root, 'bundled'), folder)).filter(
    (file) => !file.endsWith('.test.ts') && !file.endsWith('/.gitkeep'),
  );
  for (const folder of CONTENT_FOLDERS) mkdirSync(join(target, folder), { recursive: true });
  for (const file of files) {
    const [from, to] = [join(root, 'bundled', file), join(target, file)];
    if (sameFile(from, to)) continue;
    mkdirSync(dirname(to), { recursive: true });
    copyFileSync(from, to);
    const { atime, mtime } = statSync(from);
    utimesSync(to, atime, mtime);
  }
  const current = new Set(files);
  for (const file of before) if (!current.has(file)) remove(target, file);
  return files;
}

/** Removes a file and any folders that this leaves empty. */
function remove(target, file) {
  rmSync(join(target, file), { force: true });
  for (let folder = dirname(file); folder.includes('/'); folder = dirname(folder)) {
    const path = join(target, folder);
    if (!existsSync(path) || readdirSync(path).length > 0) return;
    rmdirSync(path);
  }
}
