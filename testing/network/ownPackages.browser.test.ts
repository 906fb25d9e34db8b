import { expect, test } from 'vitest';
import { serializeDocument } from '#content/documents/documentText.ts';
import { blankMap } from '#studio/map/editing/blankMap.ts';
import { openGame } from '../browser/openGame.ts';
import { guideFiles } from '../moddingGuide.ts';
import { addonPackage } from '../testContent.ts';
import { ARENA } from './arenaMode.ts';
import { joinFromMenu } from './joinFromMenu.ts';
import { startServerProcess } from './serverProcess.ts';

test('a player and a locked server have other addons and maps, which the player gets back after it', async () => {
  const addon = addonPackage('beacon', 'export default { id: "beacon", version: "1.0.0", install() {} };');
  const map = { ...guideFiles('maps'), 'maps/house/house.zbm': serializeDocument(blankMap()) };
  const files = { ...ARENA.files, ...map, ...addon };
  const serverFiles = {
    ...ARENA.files,
    'maps/attic/manifest.json': '{ "id": "attic", "version": "1.0.0", "entry": "index.js" }',
    'maps/attic/index.js': 'import flat from "../flat/flat.js"; export default { ...flat, id: "attic" };',
  };
  const [server, { page }] = await Promise.all([
    startServerProcess({ ...ARENA, files: serverFiles }, { password: 'swordfish' }),
    openGame({ ...ARENA, map: 'house', files, realTime: true, size: [900, 600] }),
  ]);
  const hasAddon = () => page.evaluate(() => __qv.world.packages.packages.has('beacon'));
  const join = async () => {
    expect(await hasAddon()).toBe(true);
    await joinFromMenu(page, server.address, 'Ann', 'swordfish');
    await page.waitForFunction(() => globalThis.__qv?.world.remote && __qv.world.player?.name === 'Ann');
    expect(await hasAddon()).toBe(false);
  };
  await join();
  await page.evaluate(() => __qv.backToMenu());
  await page.waitForFunction(() => globalThis.__qv?.world.packages.packages.has('beacon'));
  await page.getByText('FIND SERVERS', { exact: true }).waitFor();

  await join();
  expect(await server.stop()).toBe(0);
  await page.getByText('Disconnected: The server is shutting down').waitFor();
  await page.getByRole('button', { name: 'Play', exact: true }).click();
  for (const name of [/^Arena/, /^My house/]) await page.getByRole('button', { name }).click();
  await page.getByRole('button', { name: 'Start Game' }).click();
  await page.waitForFunction(() => globalThis.__qv?.world.playing);
  expect(await hasAddon()).toBe(true);
});
