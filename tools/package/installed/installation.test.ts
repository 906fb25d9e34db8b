// Runs the scripts of an installation on versions of a few small files.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  constants,
  copyFileSync,
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { basename, join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '#testing/temporaryFolder.ts';

/**
 * The `tools` folder of the checkout, two levels above this one.
 */
const TOOLS = resolve(import.meta.dirname, '../..');

/** Returns the folder of an unpacked version below `root`. */
function unpack(root: string, name: string): string {
  const folder = join(root, name);
  // The scripts keep their place below `tools`, because `folders.mjs` takes the folder three
  // levels above itself as the version's folder and its parent as the root.
  for (const path of ['build', 'setup', 'package/installed']) {
    cpSync(join(TOOLS, path), join(folder, 'tools', path), { recursive: true });
  }
  // Most texts contain the version's name, so reading an installed file tells which version it
  // came from. The server's `main` returns 0 only if the installed map and the SDK that it loads
  // both belong to its own version.
  const files = {
    'js/sdk/version.js': `export const version = '${name}';`,
    'bundled/gamemodes/war/war.js': name,
    'shared/docs/guide.md': name,
    'shared/package.json': '{ "type": "module" }',
    'bundled/maps/flat/index.js': `export * from '../../js/sdk/version.js'; export const map = '${name}';`,
    // Loads a package, as the server does.
    'js/server/main.js': `export async function main(application) {
      const { map, version } = await import(application + '/../installed/maps/flat/index.js');
      return map === '${name}' && version === map ? 0 : 1;
    }`,
    'server/server.json': '{}',
  };
  for (const [path, text] of Object.entries(files)) {
    mkdirSync(join(folder, path, '..'), { recursive: true });
    writeFileSync(join(folder, path), text);
  }
  // A real copy and not a link: `isRunning` looks for processes whose executable lies in the
  // version's folder, and a link would resolve to the Node outside it. The flag shares the disk
  // blocks where the file system can do so.
  copyFileSync(process.execPath, join(folder, 'node'), constants.COPYFILE_FICLONE);
  return folder;
}

/** Returns the exit code, or the signal that has ended the script. */
async function outcome(version: string, values: readonly string[]): Promise<number | string> {
  // Without a search path, no dialog opens.
  const child = spawn(join(version, 'node'), values, { env: { PATH: '' }, stdio: 'inherit' });
  const [code, signal] = await once(child, 'exit');
  // A process that was ended by a signal has a null code, so a killed script gives 'SIGKILL' here
  // and a failed one gives 1.
  return code ?? signal;
}

const scriptOf = (version: string, name: string) => join(version, 'tools/package/installed', name);

async function run(version: string, script: string, ...options: string[]): Promise<void> {
  expect(await outcome(version, [scriptOf(version, script), ...options])).toBe(0);
}

/** A module that does something instead of writing or removing the file or folder whose path ends with `path`. */
const insteadOf = (path: string, action: string): string =>
  `data:text/javascript,${encodeURIComponent(`
  import fs from 'node:fs';
  import { syncBuiltinESMExports } from 'node:module';
  for (const [name, index] of [['copyFileSync', 1], ['writeFileSync', 0], ['renameSync', 1], ['unlinkSync', 0], ['rmSync', 0]]) {
    const original = fs[name];
    fs[name] = (...values) => {
      if (String(values[index]).endsWith('${path}')) ${action};
      return original(...values);
    };
  }
  syncBuiltinESMExports();`)}`;
/**
 * This signal can't be caught, so no `catch` or `finally` of the installation gets to tidy up.
 */
const KILL = "process.kill(process.pid, 'SIGKILL')";
/** A file that can't be written is there all the same, but empty. */
const DISK_FULL = `if (!/unlink|rm/.test(name)) {
  if (name === 'writeFileSync') original(values[0], '', values[2]);
  throw Object.assign(new Error('no space left on device'), { code: 'ENOSPC' });
}`;
/** A virus scanner on Windows holds a new file when it is first to be removed. */
const HELD_FOR_A_MOMENT = `if (/unlink|rm/.test(name) && fs.existsSync(values[0]) && process.platform !== 'win32') {
  Object.defineProperty(process, 'platform', { value: 'win32' });
  throw Object.assign(new Error('resource busy or locked'), { code: 'EBUSY' });
}`;
/** Without Windows, nothing waits for it. */
const HELD_FOR_LONG = `if (/unlink|rm/.test(name) && fs.existsSync(values[0])) {
  throw Object.assign(new Error('resource busy or locked'), { code: 'EBUSY' });
}`;
/**
 * Has no condition on `name`, so writing and removing the path both fail.
 */
const NOT_PERMITTED = "throw Object.assign(new Error('operation not permitted'), { code: 'EPERM' })";

const onLinux = test.runIf(process.platform === 'linux');

onLinux('installers that run at once leave an installation that is complete', async () => {
  const root = join(temporaryFolder(), 'zembrick');
  const versions = ['1.0.0-aaaaaa', '1.0.0-bbbbbb', '1.0.1-cccccc'].map((name) => unpack(root, name));
  // Each installer runs the Node in its own folder, which keeps the others from removing that
  // folder as a leftover.
  await Promise.all(versions.map((version) => run(version, 'install.mjs')));
  const current = readFileSync(join(root, 'current'), 'utf8');
  const texts = ['installed/gamemodes/war/war.js', 'docs/guide.md'].map((path) =>
    readFileSync(join(root, path), 'utf8'),
  );
  // Any of the three may finish last, so the files are compared with the version that `current`
  // names. A mixture of two versions would fail.
  expect(texts).toEqual([current, current]);
  const sdk = readFileSync(join(root, 'installed/js/sdk/version.js'), 'utf8');
  // The installed SDK file refers to the one in the version's folder. That folder has to be the
  // current one, and still exist after all three have cleaned up.
  expect(sdk).toContain(`/${current}/js/sdk/version.js`);
  expect(existsSync(join(root, current, 'js/sdk/version.js'))).toBe(true);
});

onLinux('removes interrupted updates, and when uninstalled all but the files of the user', async () => {
  const root = join(temporaryFolder(), 'zembrick');
  for (const name of ['update-killed', 'update-running'])
    mkdirSync(join(root, name, 'program'), { recursive: true });
  // Dates the folder to 1970, far beyond the day that an update may take. The other folder is new
  // and counts as a download in progress.
  utimesSync(join(root, 'update-killed'), 0, 0);
  const version = unpack(root, '1.0.0-aaaaaa');
  await run(version, 'install.mjs');
  expect(readdirSync(root).filter((name) => name.startsWith('update-'))).toEqual(['update-running']);

  mkdirSync(join(root, 'downloaded'));
  writeFileSync(join(root, 'downloaded/1.0.1.sh'), '');
  const mine = join(root, 'installed/maps/mine.js');
  writeFileSync(mine, 'mine');
  await run(version, 'start.mjs', '--uninstall');
  const left = readdirSync(root, { recursive: true });
  // The recursive list has folders too, so this shows that the version, the markers and the
  // download are gone, and that of the folders only those leading to the user's file remain.
  expect(left.sort()).toEqual(['installed', 'installed/maps', 'installed/maps/mine.js']);
});

// The rows follow the order in which an installation changes its files. `makeCurrent` writes
// `previous`, `incomplete` and then `current`, so a kill before the third still leaves the old
// name there. From the first installed file on, `current` names the new version. In the last row,
// the kill comes as the old version's folder is being removed.
onLinux.each([
  ['/previous', 'old'],
  ['/incomplete', 'old'],
  ['/current', 'old'],
  ['/.drafts/docs/guide.md', 'new'],
  ['/zembrick/docs/guide.md', 'new'],
  ['/zembrick/.bundled.json', 'new'],
  ['/.drafts/gamemodes/war/war.js', 'new'],
  ['/installed/gamemodes/war/war.js', 'new'],
  ['/installed/.bundled.json', 'new'],
  ['/js/sdk/version.d.ts', 'new'],
  ['/app.zembrick.server.desktop', 'new'],
  ['/1.0.0-aaaaaa', 'new'],
])('after an update that was killed before it changed %s, the %s version starts', async (path, expected) => {
  const root = join(temporaryFolder(), 'zembrick');
  const [old, next] = [unpack(root, '1.0.0-aaaaaa'), unpack(root, '1.0.1-bbbbbb')];
  // Installing the old version removes other version folders that nobody runs, so the new one
  // waits outside the root until that is done.
  renameSync(next, `${root}-unpacked`);
  await run(old, 'install.mjs');
  renameSync(`${root}-unpacked`, next);
  const values = ['--import', insteadOf(path, KILL), scriptOf(next, 'install.mjs')];
  expect(await outcome(next, values)).toBe('SIGKILL');

  const current = join(root, readFileSync(join(root, 'current'), 'utf8'));
  expect(current).toBe(expected === 'old' ? old : next);
  // This start runs without the interfering module and has to finish or redo the installation. The
  // server's exit code of 0 confirms that its packages match, and the next lines check the
  // documentation and that the other version was removed.
  await run(current, 'start.mjs', '--server');
  expect(readFileSync(join(root, 'docs/guide.md'), 'utf8')).toBe(basename(current));
  expect([old, next].filter((folder) => existsSync(folder))).toEqual([current]);

  await run(current, 'start.mjs', '--uninstall');
  // Lists everything beside the root as well. The root itself is gone, and the menu's folder
  // remains but is empty.
  expect(readdirSync(join(root, '..'), { recursive: true })).toEqual(['applications']);
});

onLinux.each([
  '/installation.lock',
  '/previous',
  '/incomplete',
  '/current',
  '/.drafts/docs/guide.md',
  '/server/server.json',
  '/installed/.drafts/.bundled.json',
  '/installed/maps/flat/index.js',
  '/js/sdk/version.d.ts',
  '/app.zembrick.server.desktop',
])(
  'a full disk at %s leaves nothing of a first installation, and the old version after an update',
  async (path) => {
    const folder = temporaryFolder();
    const root = join(folder, 'zembrick');
    const install = (version: string) =>
      outcome(version, ['--import', insteadOf(path, DISK_FULL), scriptOf(version, 'install.mjs')]);
    const old = unpack(root, '1.0.0-aaaaaa');
    // `install.mjs` catches the error and sets the exit code, so the result is 1 and not a signal.
    expect(await install(old)).toBe(1);
    expect(readdirSync(root)).toEqual([basename(old)]);
    const menu = join(folder, 'applications');
    // The menu's folder exists only if the installation got that far before it failed. Either way
    // it may not keep an entry.
    expect(existsSync(menu) ? readdirSync(menu) : []).toEqual([]);

    await run(old, 'install.mjs');
    // Settings are written only if they are missing. Without this, the update would never reach
    // the failure at `/server/server.json`.
    rmSync(join(root, 'server'), { recursive: true });
    expect(await install(unpack(root, '1.0.1-bbbbbb'))).toBe(1);
    expect(readFileSync(join(root, 'current'), 'utf8')).toBe(basename(old));
    // The failed update may have replaced some shared files already, so the old version has to
    // repair them as it starts.
    await run(old, 'start.mjs', '--server');
  },
);

onLinux.each([
  ['/previous', 'a moment', HELD_FOR_A_MOMENT],
  ['/incomplete', 'a moment', HELD_FOR_A_MOMENT],
  ['/installation.lock', 'a moment', HELD_FOR_A_MOMENT],
  ['/.drafts', 'a moment', HELD_FOR_A_MOMENT],
  ['/previous', 'long', HELD_FOR_LONG],
  ['/incomplete', 'long', HELD_FOR_LONG],
  ['/installation.lock', 'long', HELD_FOR_LONG],
])(
  'a first installation and an update succeed though a virus scanner holds %s for %s',
  async (path, _, action) => {
    const root = join(temporaryFolder(), 'zembrick');
    for (const name of ['1.0.0-aaaaaa', '1.0.1-bbbbbb']) {
      const version = unpack(root, name);
      const values = ['--import', insteadOf(path, action), scriptOf(version, 'install.mjs')];
      expect(await outcome(version, values)).toBe(0);
      // A file held for a moment is removed by a later attempt. One held for long is still there,
      // and the installation has to succeed all the same.
      expect(existsSync(join(root, path))).toBe(action === HELD_FOR_LONG);
      // Nothing holds the file any more, so this start can remove the markers and the version
      // before.
      await run(version, 'start.mjs', '--server');
      const left = readdirSync(root).filter((entry) => /^(1\.|previous|incomplete)/.test(entry));
      expect(left).toEqual([name]);
      // A start that finds nothing to complete returns before it takes the lock, so a lock file
      // that was held for long may still be here.
      rmSync(join(root, path), { force: true });
    }
  },
);

onLinux('packages copied from an older installation are updated, and the added ones kept', async () => {
  const folder = temporaryFolder();
  const [old, current] = [
    unpack(join(folder, 'old'), '1.0.0-aaaaaa'),
    unpack(join(folder, 'new'), '1.0.1-bbbbbb'),
  ];
  for (const version of [old, current]) await run(version, 'install.mjs');
  writeFileSync(join(folder, 'old/installed/maps/mine.js'), 'mine');
  // Overwrites the new installation's packages with the old ones, including the SDK files that
  // refer to the old version's folder. The next start notices that and installs its own again.
  cpSync(join(folder, 'old/installed'), join(folder, 'new/installed'), { recursive: true });
  await run(current, 'start.mjs', '--server');
  const texts = ['gamemodes/war/war.js', 'maps/mine.js'].map((path) =>
    readFileSync(join(folder, 'new/installed', path), 'utf8'),
  );
  expect(texts).toEqual(['1.0.1-bbbbbb', 'mine']);
});

onLinux('an incomplete installation starts though its folder is write-protected', async () => {
  const version = unpack(join(temporaryFolder(), 'zembrick'), '1.0.0-aaaaaa');
  await run(version, 'install.mjs');
  writeFileSync(join(version, '../incomplete'), '');
  const lock = insteadOf('/installation.lock', NOT_PERMITTED);
  // The marker makes the start try to take the lock, which fails. `completeInstallation` only
  // reports this, and since the files are in fact complete, the server still runs and returns 0.
  expect(await outcome(version, ['--import', lock, scriptOf(version, 'start.mjs'), '--server'])).toBe(0);
});
