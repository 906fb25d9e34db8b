/*
 * Runs generateManifest on a small application folder in the system's temporary directory and
 * checks what it writes and which changes alter the digest. Every test starts from the folder
 * built in beforeEach, shared through `root`, calls the function, and calls it again after a
 * change or none to compare the results. The real file system is used, so modification times,
 * permissions and the effective user play a part.
 */
import { chmodSync, mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { generateManifest } from './contentManifest.ts';

let root: string;
const write = (path: string, data: string) => {
  mkdirSync(dirname(join(root, path)), { recursive: true });
  writeFileSync(join(root, path), data);
};
/**
 * Without `core`, JSON.stringify drops the key, which makes the package an optional addon;
 * `manifest('base', true)` counts as shipped.
 */
const manifest = (id: string, core?: boolean) =>
  JSON.stringify({ id, version: '1.0.0', entry: 'index.js', core });

beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'zembrick-manifest-'));
  write('package.json', '{ "version": "1.2.3" }');
  write('js/game.js', 'one\ntwo\n');
  // The name has no text extension, so the bytes are hashed as they are and the CRLF counts.
  write('assets/a.png', 'one\r\ntwo');
  write('packages/base/manifest.json', manifest('base', true));
  write('packages/base/index.js', '');
});
afterEach(() => rmSync(root, { recursive: true }));

test('writes the version, both catalogues and the digest, and only what changed', async () => {
  mkdirSync(join(root, 'gamemodes'));
  const content = await generateManifest(root);
  // The four are js/game.js, assets/a.png and the two files of packages/base.
  expect(content).toEqual({ sha256: expect.stringMatching(/^[0-9a-f]{64}$/), files: 4 });
  const written = ['js/ui/buildVersion.js', 'js/net/buildContent.js', 'content-catalog.json'];
  const texts = written.map((path) => readFileSync(join(root, path), 'utf8'));
  expect(texts[0]).toMatch(/^\/\/.*\nexport const APP_VERSION = "1.2.3";\n$/);
  expect(texts[1]).toContain(`Object.freeze({"sha256":"${content.sha256}","files":4})`);
  expect(JSON.parse(texts[2] ?? '')).toHaveLength(1);
  expect(readFileSync(join(root, 'gamemodes/catalog.json'), 'utf8')).toBe('[]\n');

  const times = written.map((path) => statSync(join(root, path)).mtimeMs);
  expect(await generateManifest(root)).toEqual(content);
  expect(written.map((path) => statSync(join(root, path)).mtimeMs)).toEqual(times);
});

test.skipIf(process.platform === 'win32')('a new package locks nobody out who may not write', async () => {
  const content = await generateManifest(root);
  write('addons/more/manifest.json', manifest('more'));
  // mkdtemp makes the folder private to its owner, so another user needs 0o755 to get in.
  chmodSync(root, 0o755);
  chmodSync(join(root, 'content-catalog.json'), 0o444);
  // Root ignores file permissions, so the read-only catalogue would prove nothing without
  // switching user.
  const isRoot = process.geteuid?.() === 0;
  if (isRoot) process.seteuid?.('nobody');
  try {
    expect(await generateManifest(root)).toEqual(content);
  } finally {
    if (isRoot) process.seteuid?.(0);
  }
});

test('the digest covers shipped files and ignores line endings and optional addons', async () => {
  const { sha256 } = await generateManifest(root);
  write('js/game.js', 'one\r\ntwo\r\n');
  write('packages/extra/manifest.json', manifest('extra'));
  write('packages/extra/index.js', '');
  write('addons/more/manifest.json', manifest('more'));
  // Unparsable, so the package counts as optional and stays out of the digest.
  write('packages/broken/manifest.json', '{');
  write('package.json', '{ "version": "2.0.0" }');
  expect((await generateManifest(root)).sha256).toBe(sha256);

  write('assets/a.png', 'one\ntwo');
  const other = await generateManifest(root);
  expect(other.sha256).not.toBe(sha256);
  write('packages/base/index.js', '1');
  expect((await generateManifest(root)).sha256).not.toBe(other.sha256);
});
