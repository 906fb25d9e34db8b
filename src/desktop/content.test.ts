import { mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { CatalogEntry } from '#content/packages/catalogRecord.ts';
import { contentPath, LEGACY_ORIGIN, ORIGIN, serve, trusted } from './content.ts';
import { TEXTURE_DECODER } from './contentPolicy.ts';
import type { FetchFile } from './platform/platform.ts';

let folder: string;
let root: string;
let roots: { addons: string };

beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'zembrick-content-'));
  root = join(folder, 'program');
  roots = { addons: join(folder, 'resources/addons') };
  const files = {
    'secret.txt': 'secret',
    'program/package.json': 'settings',
    'program/index.html': 'game',
    'program/studio.html': 'studio',
    'program/content-catalog.json': 'stale',
    'program/js/main.js': 'main',
    [`program${TEXTURE_DECODER}`]: 'decoder',
    'program/js/desktop/main.js': 'shell',
    'program/assets/Picture.PNG': 'picture',
    'program/assets/model.xyz': 'model',
    'program/assets/100%.json': 'percent',
    'program/packages/npc/entry.js': 'npc',
    'program/addons/old/entry.js': 'never',
    'resources/addons/fish/entry.js': 'fish',
    'resources/addons/etc/passwd': 'a package file',
    'resources/addonsecret/entry.js': 'neighbour',
  };
  for (const [name, text] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, name)), { recursive: true });
    writeFileSync(join(folder, name), text);
  }
  // Windows lets only administrators create links.
  if (process.platform === 'win32') return;
  symlinkSync(join(folder, 'secret.txt'), join(folder, 'resources/addons/fish/link.txt'));
  symlinkSync(folder, join(folder, 'resources/addons/out'));
  symlinkSync(join(folder, 'resources/addonsecret'), join(folder, 'resources/addons/neighbour'));
  symlinkSync('/etc', join(root, 'assets/etc'));
});
afterAll(() => rmSync(folder, { recursive: true, force: true }));

const fetchFile: FetchFile = async (path, method) => {
  if (!statSync(path).isFile()) throw new Error('No file');
  return new Response(method === 'HEAD' ? null : readFileSync(path));
};
const ask = (url: string, method = 'GET') => serve(root, { url, method }, fetchFile, roots);

test.each([
  [`${ORIGIN}`, 'game', 'text/html'],
  [`${ORIGIN}/?map=city#top`, 'game', 'text/html'],
  [`${LEGACY_ORIGIN}/studio.html?workspace=map`, 'studio', 'text/html'],
  [`${ORIGIN}/js/main.js`, 'main', 'text/javascript'],
  [`${ORIGIN}/assets/Picture.PNG`, 'picture', 'image/png'],
  [`${ORIGIN}/assets/model.xyz`, 'model', 'application/octet-stream'],
  [`${ORIGIN}/assets/100%25.json`, 'percent', 'application/json'],
  [`${ORIGIN}/packages/npc/entry.js`, 'npc', 'text/javascript'],
  [`${ORIGIN}/addons/fish/entry.js`, 'fish', 'text/javascript'],
  [`${ORIGIN}/addons//fish//entry.js`, 'fish', 'text/javascript'],
  [`${ORIGIN}/addons//etc/passwd`, 'a package file', 'application/octet-stream'],
])('%s is served', async (url, text, type) => {
  const response = await ask(url);
  expect([response.status, await response.text()]).toEqual([200, text]);
  expect(response.headers.get('Content-Type')).toBe(type);
  expect(response.headers.get('Cache-Control')).toBe('no-store');
  expect(response.headers.get('X-Content-Type-Options')).toBe('nosniff');
  expect(response.headers.get('Content-Security-Policy')).toMatch(/^default-src 'self'; script-src 'self'/);
});

test.each([
  // Other origins.
  'zembrick://other/index.html',
  'zembrick://game:80/index.html',
  'zembrick://user@game/index.html',
  'zembrick://:word@game/index.html',
  'https://game/index.html',
  'file:///etc/passwd',
  'index.html',
  '',
  // Not on the allowlist.
  `${ORIGIN}/package.json`,
  `${ORIGIN}//index.html`,
  `${ORIGIN}/js`,
  `${ORIGIN}/desktop/main.js`,
  `${ORIGIN}//etc/passwd`,
  // Path traversal.
  `${ORIGIN}/js/../package.json`,
  `${ORIGIN}/js/%2e%2e/package.json`,
  `${ORIGIN}/js/..%2fpackage.json`,
  `${ORIGIN}/js/%2e%2e%2fpackage.json`,
  `${ORIGIN}/js/%252e%252e/package.json`,
  `${ORIGIN}/js/.%2fmain.js`,
  `${ORIGIN}/js/..\\package.json`,
  `${ORIGIN}/js/..%5cpackage.json`,
  `${ORIGIN}/js/main.js%00.png`,
  `${ORIGIN}/js/%zz`,
  `${ORIGIN}/js/%ff`,
  `${ORIGIN}/addons//${'%2f'}etc/hostname`,
  `${ORIGIN}/addons/..%2f..%2fsecret.txt`,
  // Symlinks that escape their content root.
  `${ORIGIN}/addons/fish/link.txt`,
  `${ORIGIN}/addons/out/secret.txt`,
  `${ORIGIN}/addons/neighbour/entry.js`,
  `${ORIGIN}/assets/etc/hostname`,
  // No such file.
  `${ORIGIN}/addons/`,
  `${ORIGIN}/addons/fish`,
  `${ORIGIN}/addons/old/entry.js`,
  `${ORIGIN}/js/missing.js`,
])('%j is not found', async (url) => {
  const response = await ask(url);
  expect([response.status, await response.text()]).toEqual([404, 'Not found']);
  expect(response.headers.get('Content-Security-Policy')).toBeNull();
});

test.each(['POST', 'PUT', 'OPTIONS', 'get'])('%s is rejected', async (method) => {
  expect((await ask(`${ORIGIN}/index.html`, method)).status).toBe(404);
  expect((await ask(`${ORIGIN}/content-catalog.json`, method)).status).toBe(404);
});

test('only the texture decoder is allowed unsafe-eval', async () => {
  const policy = async (path: string) =>
    (await ask(`${ORIGIN}${path}`)).headers.get('Content-Security-Policy');
  expect(await policy(TEXTURE_DECODER)).toContain(` 'unsafe-eval'`);
  expect(await policy(`/js/main.js`)).not.toContain(` 'unsafe-eval'`);
  // A look-alike URL gets the strict policy.
  expect(await policy(TEXTURE_DECODER.replace('/js/', '/js//'))).not.toContain(` 'unsafe-eval'`);
});

test('both catalogues are rescanned on every request', async () => {
  const list = async (path: string) => {
    const response = await ask(`${ORIGIN}${path}`);
    expect(response.headers.get('Content-Type')).toBe('application/json');
    expect(response.headers.get('Content-Security-Policy')).toBeNull();
    return response.json();
  };
  const packages = async () =>
    (await list('/content-catalog.json')).map(({ folder }: CatalogEntry) => folder);
  expect(await packages()).not.toContain('added');
  mkdirSync(join(roots.addons, 'added'));
  writeFileSync(join(roots.addons, 'added/manifest.json'), '{');
  expect(await packages()).toContain('added');

  expect(await list('/gamemodes/catalog.json')).toEqual([]);
  mkdirSync(join(root, 'gamemodes/war'), { recursive: true });
  writeFileSync(join(root, 'gamemodes/war/mode.json'), '{');
  expect(await list('/gamemodes/catalog.json')).toMatchObject([{ folder: 'war', unavailable: true }]);

  const asked = await ask(`${ORIGIN}/content-catalog.json`, 'HEAD');
  expect([asked.status, asked.headers.get('Content-Type'), await asked.text()]).toEqual([
    200,
    'application/json',
    '',
  ]);
});

test('a catalogue that can not be scanned returns an error response', async () => {
  const broken = { addons: join(root, 'index.html'), gamemodes: join(root, 'index.html') };
  const scan = (path: string) => serve(root, { url: `${ORIGIN}${path}`, method: 'GET' }, fetchFile, broken);
  const catalog = await scan('/content-catalog.json');
  expect([catalog.status, await catalog.text()]).toEqual([500, expect.stringContaining('ENOTDIR')]);
  const modes = await scan('/gamemodes/catalog.json');
  expect([modes.status, await modes.text()]).toEqual([500, 'Could not discover game modes']);
});

test('pages are trusted by scheme, host and the absence of a login', () => {
  expect([ORIGIN, `${LEGACY_ORIGIN}/index.html`].every(trusted)).toBe(true);
  expect(['zembrick://gamer', 'zembrick:game', 'http://game', 'game'].some(trusted)).toBe(false);
  expect(contentPath('/program', `${ORIGIN}/js//a.js?b`)).toBe(resolve('/program/js/a.js'));
  expect(contentPath('/program', `${ORIGIN}/package.json`)).toBeUndefined();
});
