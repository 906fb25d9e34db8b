import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { INSTALLED_ADDONS } from './installedAddons.ts';
import { INSTALLED_PACKAGES, packageModules, readInstalledPackages } from './installedPackages.ts';
import { loadInstalledPackages } from './loadInstalledPackages.ts';
import { catalogOnDisk, packagesOnDisk } from './packageSource.node.ts';
import { servedPackages } from './packageSource.ts';
import { PACK_CHARACTERS } from './packCharacters.ts';

const root = mkdtempSync(join(tmpdir(), 'sources-'));
afterAll(() => {
  rmSync(root, { recursive: true, force: true });
  vi.unstubAllGlobals();
});

test('a process without a window runs the packages on its disk', async () => {
  const folder = join(root, 'installed/100% mine');
  mkdirSync(folder, { recursive: true });
  const manifest = { id: 'mine', version: '1.0.0', entry: 'index.mjs', characterModels: 'people.json' };
  writeFileSync(join(folder, 'manifest.json'), JSON.stringify(manifest));
  writeFileSync(join(folder, 'people.json'), '{ "ann": { "url": "ann.glb" } }');
  writeFileSync(
    join(folder, 'index.mjs'),
    'export default { id: "mine", version: "1.0.0", install: () => 7 };',
  );
  const options = { paths: { addons: join(root, 'installed') } };

  await loadInstalledPackages(packagesOnDisk(root, options));
  expect(INSTALLED_ADDONS).toMatchObject([{ id: 'mine', install: expect.any(Function) }]);
  expect(PACK_CHARACTERS.ann?.url).toBe('addons/100%25%20mine/ann.glb');

  await readInstalledPackages(catalogOnDisk(root, options));
  expect(INSTALLED_PACKAGES).toMatchObject([{ id: 'mine' }]);
  await expect(packageModules('addon')).rejects.toThrow('This process runs no package code');
});

test('a window asks for the catalogue as it is now', async () => {
  const answers = [
    new Response('[]'),
    new Response('failed', { status: 500 }),
    new Response('', { status: 404 }),
  ];
  const fetch = vi.fn(async () => answers.shift());
  vi.stubGlobal('fetch', fetch);
  const source = servedPackages('http://game.test/index.html?mode=war');
  expect(await source.catalog()).toEqual([]);
  expect(fetch).toHaveBeenCalledWith(new URL('http://game.test/content-catalog.json'), { cache: 'no-store' });
  await expect(source.catalog()).rejects.toThrow('Content catalog unavailable.');
  expect(await source.json?.('assets/none.json')).toBeUndefined();
});
