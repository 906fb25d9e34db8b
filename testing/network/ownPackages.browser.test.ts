import { expect, test } from 'vitest';
import { serializeDocument } from '#content/documents/documentText.ts';
import { blankMap } from '#studio/map/editing/blankMap.ts';
import { openGame } from '../browser/openGame.ts';
import { guideFiles } from '../moddingGuide.ts';
import { addonPackage } from '../testContent.ts';
import { ARENA } from './arenaMode.ts';
import { joinFromMenu } from './joinFromMenu.ts';
import { startServerProcess } from './serverProcess.ts';

test('a player joins a locked server that has none of their packages, and gets them back after it', async () => {
  const addon = addonPackage('beacon', 'export default { id: "beacon", version: "1.0.0", install() {} };');
  const map = { ...guideFiles('maps'), 'maps/house/house.zbm': serializeDocument(blankMap()) };
  const files = { ...ARENA.files, ...map, ...addon };
  const [server, { page }] = await Promise.all([
    startServerProcess(ARENA, { password: 'swordfish' }),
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
  await page.getByRole('button', { name: 'Start Game' }).click();
  await page.waitForFunction(() => globalThis.__qv?.world.playing);
  expect(await hasAddon()).toBe(true);
});
