/*
 * Checks when the dependencies count as installed, and what an installation does to the folder.
 * The first tests write two package listings into a temporary folder and let `isInstalled` compare
 * them. The later ones run `ensureInstalled` with a small script in place of npm, so they download
 * nothing. Stubs and mocks change the whole process and are therefore undone after each test.
 */
import fs, { chmodSync, existsSync, readFileSync, utimesSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { delimiter, join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '#testing/temporaryFolder.ts';
import { ensureInstalled, isInstalled } from './installed.mjs';

const LOCK = 'package-lock.json';
const INSTALLED = 'node_modules/.package-lock.json';
const listing = (packages: object) => JSON.stringify({ packages });
const three = { version: '1.0.0' };
/**
 * May be absent where `os` or `cpu` rules it out, but not on 64-bit Windows.
 */
const binary = { version: '1.0.0', optional: true, os: ['win32'], cpu: ['x64'] };

afterEach(() => {
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

test.each([
  ['the same packages', { three }, true],
  ['another version', { three: { version: '0.9.0' } }, false],
  ['no package', {}, false],
])('with %s in node_modules, the dependencies are installed: %s', (_, found, expected) => {
  const root = temporaryFolder({ [INSTALLED]: listing(found), [LOCK]: listing({ '': {}, three }) });
  // Makes the installed listing far older than the lock file: a comparison of times would call it
  // outdated, while the contents still match.
  utimesSync(join(root, INSTALLED), 0, 0);
  expect(isInstalled(root)).toBe(expected);
});

test('packages whose listing was emptied by a power cut are installed again', () => {
  expect(isInstalled(temporaryFolder({ [INSTALLED]: '', [LOCK]: listing({ three }) }))).toBe(false);
});

test("a folder copied from another system lacks this system's binaries", () => {
  const root = temporaryFolder({ [INSTALLED]: listing({ three }), [LOCK]: listing({ three, binary }) });
  expect(isInstalled(root, 'linux', 'x64')).toBe(true);
  expect(isInstalled(root, 'win32', 'x64')).toBe(false);
});

test('a failed installation leaves the present packages as they are', async () => {
  const root = temporaryFolder({
    'package.json': '{}',
    [LOCK]: listing({ three }),
    'node_modules/three/index.js': '',
    'bin/npm': '#!/bin/sh\nrm -rf node_modules\nexit 1\n',
    'bin/npm.cmd': '@exit 1',
  });
  chmodSync(join(root, 'bin/npm'), 0o755);
  // The fake npm comes first and is found before the real one. The rest of PATH stays, since the
  // script itself needs `rm`.
  vi.stubEnv('PATH', `${join(root, 'bin')}${delimiter}${process.env.PATH}`);
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  // A mock that returned would let the installation go on and replace the packages. Throwing stops
  // it at the point where the process would have ended.
  vi.spyOn(process, 'exit').mockImplementation((code) => {
    throw new Error(`Exit ${code}`);
  });
  await expect(ensureInstalled(root)).rejects.toThrow('Exit 1');
  expect(existsSync(join(root, 'node_modules/three/index.js'))).toBe(true);
});

test.runIf(process.platform !== 'win32')('installs packages on a drive that holds no links', async () => {
  const root = temporaryFolder({
    'package.json': '{}',
    [LOCK]: listing({ three }),
    'bin/npm': '#!/bin/sh\nmkdir node_modules && echo "$@" >node_modules/options\n',
  });
  chmodSync(join(root, 'bin/npm'), 0o755);
  vi.stubEnv('PATH', `${join(root, 'bin')}${delimiter}${process.env.PATH}`);
  vi.spyOn(console, 'log').mockReturnValue();
  const options = async () => {
    await ensureInstalled(root);
    return readFileSync(join(root, 'node_modules/options'), 'utf8');
  };
  // The fake npm writes no `.package-lock.json`, so the folder still counts as not installed and
  // the second call below installs again.
  expect(await options()).not.toContain('--no-bin-links');
  const spy = vi.spyOn(fs, 'symlinkSync').mockImplementation(() => {
    throw new Error('operation not permitted');
  });
  // Carries the mock over to the named import of `symlinkSync` in the installer. Without the same
  // call after the restore, that import would go on throwing.
  syncBuiltinESMExports();
  try {
    expect(await options()).toContain('--no-bin-links');
  } finally {
    spy.mockRestore();
    syncBuiltinESMExports();
  }
});
