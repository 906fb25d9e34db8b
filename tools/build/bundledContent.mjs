// Installs the bundled packages, leaving the user's own packages and edits alone.
import { createHash } from 'node:crypto';
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmdirSync,
  writeFileSync,
} from 'node:fs';
import { basename, dirname, join, relative, sep } from 'node:path';
import { filesBelow } from './fileTimes.mjs';
import { removeFile, removeFolder } from './removeFile.mjs';
import { renameFile } from './renameFile.mjs';
import { writeAtomically } from './writeAtomically.mjs';

const USER_ROOTS = ['gamemodes', 'maps', 'addons', 'assetpacks'];
/** Lists the files that the last build installed, with their digests. */
const RECORD = '.bundled.json';
const SDK = 'js/sdk';
/** Receives the copies of new files until all of them are written. */
const DRAFTS = '.drafts';
/** Receives the files that the user may have edited, before bundled ones take their place. */
const REPLACED = 'replaced';

/** Copies `bundled/packages` into the application folder, and all other bundled files into `installed/`. */
export function syncBundledContent(root) {
  const application = join(root, 'dist');
  const bundled = join(root, 'bundled');
  sync(sourcesOf(bundled, application), ['packages'], application);
  installBundledContent(bundled, application, join(root, 'installed'));
}

/** Copies the bundled files for which the user has a folder into it. */
export function installBundledContent(bundled, application, installed) {
  for (const folder of USER_ROOTS) mkdirSync(join(installed, folder), { recursive: true });
  const paths = [...USER_ROOTS, 'jsconfig.json', 'reference.md'];
  sync(sourcesOf(bundled, application), paths, installed);
  linkSdk(application, installed);
}

/** Removes what `installBundledContent` wrote, except for files that were edited since. */
export function removeBundledContent(installed) {
  removeSynced(installed);
  removeFolder(join(installed, 'js'));
}

/** Packages that asset generators make are bundled like the written ones. */
const sourcesOf = (bundled, application) => [bundled, join(application, 'assets/bundled')];

/**
 * Copies a file only if it is missing or its source has changed, and removes those whose source is gone. When the disk
 * is full, the target stays as it was.
 */
export function sync(sources, paths, target) {
  const recordPath = join(target, RECORD);
  const before = readRecord(recordPath);
  const origins = new Map(
    sources
      .flatMap((source) =>
        paths.flatMap((path) => filesBelow(source, path)).map((file) => [file, join(source, file)]),
      )
      .filter(([file]) => !file.endsWith('.test.ts')),
  );
  const current = new Map(Array.from(origins, ([file, origin]) => [file, digest(origin)]));
  const changed = [...current].filter(
    ([file, sha256]) => before.get(file)?.join() !== sha256 || !existsSync(join(target, file)),
  );

  const drafts = join(target, DRAFTS);
  removeFolder(drafts);
  mkdirSync(drafts, { recursive: true });
  try {
    for (const [file] of changed) {
      mkdirSync(dirname(join(drafts, file)), { recursive: true });
      copyFileSync(origins.get(file), join(drafts, file));
    }
    const record = recordOf(new Map(Array.from(current, ([file, sha256]) => [file, [sha256]])));
    writeFileSync(join(drafts, RECORD), record, { flush: true });
    // If this is interrupted, each of them may be the old or the new file.
    for (const [file, sha256] of changed) before.set(file, [...(before.get(file) ?? []), sha256]);
    if (changed.length > 0) writeAtomically(recordPath, recordOf(before));
    for (const [file] of changed) {
      const to = join(target, file);
      if (existsSync(to) && !before.get(file).includes(digest(to))) keep(target, file);
      mkdirSync(dirname(to), { recursive: true });
      moveFile(join(drafts, file), to);
    }
    for (const [file, digests] of before) if (!current.has(file)) removeUnedited(target, file, digests);
    renameFile(join(drafts, RECORD), recordPath);
  } finally {
    removeFolder(drafts);
  }
}

/** Removes what `sync` copied, except for files that were edited since. */
export function removeSynced(target) {
  const recordPath = join(target, RECORD);
  for (const [file, digests] of readRecord(recordPath)) removeUnedited(target, file, digests);
  removeFile(recordPath);
}

/** Moves a file aside that may be the user's own work. */
function keep(target, file) {
  let kept = join(target, REPLACED, file);
  for (let copy = 2; existsSync(kept); copy++) kept = join(target, `${REPLACED}-${copy}`, file);
  mkdirSync(dirname(kept), { recursive: true });
  moveFile(join(target, file), kept);
  console.warn(`A bundled file replaces ${join(target, file)}; the old one is now ${kept}`);
}

/** Also moves a file to another file system: a host may mount a folder of packages, or link to one on another disk. */
function moveFile(from, to) {
  try {
    renameFile(from, to);
  } catch (error) {
    if (error.code !== 'EXDEV') throw error;
    copyFileSync(from, to);
    removeFile(from);
  }
}

const recordOf = (files) => JSON.stringify(Array.from(files, ([file, digests]) => [file, ...digests]));

/** Returns the digests that each file may have. A record that can't be read counts as missing. */
function readRecord(path) {
  try {
    return new Map(JSON.parse(readFileSync(path, 'utf8')).map(([file, ...digests]) => [file, digests]));
  } catch {
    return new Map();
  }
}

const digest = (path) => createHash('sha256').update(readFileSync(path)).digest('hex');

/** Removes a file that is still as it was installed, and any folders that this leaves empty. */
function removeUnedited(target, file, digests) {
  const path = join(target, file);
  if (existsSync(path) && !digests.includes(digest(path))) return;
  removeFile(path);
  for (let folder = dirname(file); folder.includes('/'); folder = dirname(folder)) {
    const left = join(target, folder);
    if (!existsSync(left) || readdirSync(left).length > 0) return;
    rmdirSync(left);
  }
}

/**
 * Packages import `../../js/sdk/…`. A window is served that path; in Node and in editors it leads to these re-exports of
 * the modules and of their types.
 */
export function linkSdk(application, installed) {
  mkdirSync(join(installed, SDK), { recursive: true });
  // A server that is running may read them now.
  for (const [path, text] of staleLinks(application, installed)) writeAtomically(path, text);
}

export const isSdkLinked = (application, installed) => staleLinks(application, installed).length === 0;

/** Returns the paths and texts of the re-exports that are missing or lead to another application folder. */
function staleLinks(application, installed) {
  const folder = join(installed, SDK);
  const toApplication = relative(folder, application).replaceAll(sep, '/');
  return filesBelow(application, SDK)
    .flatMap((file) => {
      const name = basename(file);
      const link = (path, from) => [
        join(folder, path),
        `export * from '${toApplication}/${from}/${name}';\n`,
      ];
      return [link(name, 'js/sdk'), link(name.replace(/\.js$/, '.d.ts'), 'types/sdk')];
    })
    .filter(([path, text]) => !existsSync(path) || readFileSync(path, 'utf8') !== text);
}
