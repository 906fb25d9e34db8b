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
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '#testing/temporaryFolder.ts';

const TOOLS = resolve(import.meta.dirname, '../..');

/** Returns the folder of an unpacked version below `root`. */
function unpack(root: string, name: string): string {
  const folder = join(root, name);
  for (const path of ['build', 'setup', 'package/installed']) {
    cpSync(join(TOOLS, path), join(folder, 'tools', path), { recursive: true });
  }
  const files = {
    'js/sdk/version.js': `export const version = '${name}';`,
    'bundled/gamemodes/war/war.js': name,
    'shared/docs/guide.md': name,
    'server/server.json': '{}',
  };
  for (const [path, text] of Object.entries(files)) {
    mkdirSync(join(folder, path, '..'), { recursive: true });
    writeFileSync(join(folder, path), text);
  }
  copyFileSync(process.execPath, join(folder, 'node'), constants.COPYFILE_FICLONE);
  return folder;
}

async function run(version: string, script: string, ...options: string[]): Promise<void> {
  const values = [join(version, 'tools/package/installed', script), ...options];
  // Without a search path, no dialog opens.
  const child = spawn(join(version, 'node'), values, { env: { PATH: '' }, stdio: 'inherit' });
  expect((await once(child, 'exit'))[0]).toBe(0);
}

const onLinux = test.runIf(process.platform === 'linux');

onLinux('installers that run at once leave an installation that is complete', async () => {
  const root = join(temporaryFolder(), 'zembrick');
  const versions = ['1.0.0-aaaaaa', '1.0.0-bbbbbb', '1.0.1-cccccc'].map((name) => unpack(root, name));
  await Promise.all(versions.map((version) => run(version, 'install.mjs')));
  const current = readFileSync(join(root, 'current'), 'utf8');
  const texts = ['installed/gamemodes/war/war.js', 'docs/guide.md'].map((path) =>
    readFileSync(join(root, path), 'utf8'),
  );
  expect(texts).toEqual([current, current]);
  const sdk = readFileSync(join(root, 'installed/js/sdk/version.js'), 'utf8');
  expect(sdk).toContain(`/${current}/js/sdk/version.js`);
  expect(existsSync(join(root, current, 'js/sdk/version.js'))).toBe(true);
});

onLinux('removes interrupted updates, and when uninstalled all but the files of the user', async () => {
  const root = join(temporaryFolder(), 'zembrick');
  for (const name of ['update-killed', 'update-running'])
    mkdirSync(join(root, name, 'program'), { recursive: true });
  utimesSync(join(root, 'update-killed'), 0, 0);
  const version = unpack(root, '1.0.0-aaaaaa');
  await run(version, 'install.mjs');
  expect(readdirSync(root).filter((name) => name.startsWith('update-'))).toEqual(['update-running']);

  const mine = join(root, 'installed/maps/mine.js');
  writeFileSync(mine, 'mine');
  await run(version, 'start.mjs', '--uninstall');
  const left = readdirSync(root, { recursive: true });
  expect(left.sort()).toEqual(['installed', 'installed/maps', 'installed/maps/mine.js']);
});
