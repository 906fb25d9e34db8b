// Installs the bundled packages, leaving the user's own packages and edits alone.
import { createHash } from 'node:crypto';
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmdirSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { filesBelow } from './fileTimes.mjs';

const USER_ROOTS = ['gamemodes', 'maps', 'addons', 'assetpacks'];
/** Lists the files that the last build installed, with their digests. */
const RECORD = '.bundled.json';
/** Receives the files that no build is known to have installed, before bundled ones take their place. */
const REPLACED = 'replaced';

/** Copies `bundled/packages` into the application folder, and all other bundled files into `installed/`. */
export function syncBundledContent(root) {
  const installed = join(root, 'installed');
  for (const folder of USER_ROOTS) mkdirSync(join(installed, folder), { recursive: true });
  // Packages that asset generators make are bundled like the written ones.
  const sources = [join(root, 'bundled'), join(root, 'dist/assets/bundled')];
  sync(sources, [...USER_ROOTS, 'js', 'jsconfig.json'], installed);
  sync(sources, ['packages'], join(root, 'dist'));
  linkSdk(root);
}

/** Copies a file only if it is missing or its source has changed, and removes those whose source is gone. */
function sync(sources, paths, target) {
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
  for (const [file, sha256] of current) {
    const to = join(target, file);
    if (before.get(file) === sha256 && existsSync(to)) continue;
    if (!before.has(file) && existsSync(to) && digest(to) !== sha256) keep(target, file);
    mkdirSync(dirname(to), { recursive: true });
    copyFileSync(origins.get(file), to);
  }
  for (const file of before.keys()) if (!current.has(file)) remove(target, file);
  mkdirSync(target, { recursive: true });
  writeRecord(recordPath, current);
}

/** Moves a file aside that may be the user's own work. */
function keep(target, file) {
  let kept = join(target, REPLACED, file);
  for (let copy = 2; existsSync(kept); copy++) kept = join(target, `${REPLACED}-${copy}`, file);
  mkdirSync(dirname(kept), { recursive: true });
  renameSync(join(target, file), kept);
  console.warn(`A bundled file replaces ${join(target, file)}; the old one is now ${kept}`);
}

/** Returns the digest of each file. A record that can't be read counts as missing. */
function readRecord(path) {
  try {
    return new Map(JSON.parse(readFileSync(path, 'utf8')));
  } catch {
    return new Map();
  }
}

/** Writes atomically, so that neither a full disk nor a power cut leaves half a record. */
function writeRecord(path, digests) {
  const draft = `${path}.tmp`;
  writeFileSync(draft, JSON.stringify([...digests]), { flush: true });
  renameSync(draft, path);
}

const digest = (path) => createHash('sha256').update(readFileSync(path)).digest('hex');

/** Removes a file and any folders that this leaves empty. */
function remove(target, file) {
  rmSync(join(target, file), { force: true });
  for (let folder = dirname(file); folder.includes('/'); folder = dirname(folder)) {
    const path = join(target, folder);
    if (!existsSync(path) || readdirSync(path).length > 0) return;
    rmdirSync(path);
  }
}

/** Packages import `../../js/sdk/…`. A window is served that path; in Node it leads to these re-exports. */
function linkSdk(root) {
  for (const file of filesBelow(join(root, 'dist'), 'js/sdk')) {
    const types = file.replace(/\.js$/, '.d.ts');
    if (!existsSync(join(root, 'bundled', types))) throw new Error(`The SDK's types lack bundled/${types}`);
    writeFileSync(join(root, 'installed', file), `export * from '../../../dist/${file}';\n`);
  }
}
