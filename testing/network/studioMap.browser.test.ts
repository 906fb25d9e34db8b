// The modding guide's map package, played alone from the menu and on a server.
import { expect, test } from 'vitest';
import { serializeDocument } from '#content/documents/documentText.ts';
import { blankMap } from '#studio/map/editing/blankMap.ts';
import { openGame } from '../browser/openGame.ts';
import { guideFiles } from '../moddingGuide.ts';
import { startServerProcess } from './serverProcess.ts';

function guidePackage(): Record<string, string> {
  const files = Object.entries(guideFiles('maps')).map(([path, text]) => [
    path,
    text.replace('house.zbm', 'house #1.zbm'),
  ]);
  const map = blankMap();
  // The installed version is a newer one.
  map.dependencies.push({ key: 'addon:npc', version: '1.0.0' });
  map.data.objects.push({
    id: 'floor',
    type: 'block',
    position: [9, 3, 9],
    size: [4, 2, 4],
    yaw: 0,
    color: 0,
  });
  map.compatibility = { apis: { ...map.compatibility?.apis, creatorProps: 1 } };
  map.data.objects.push({
    id: 'container',
    type: 'prop',
    asset: 'industrial:shipping-container-a',
    color: 0xffffff,
    position: [0, 3.295, -5],
    size: [2.45, 2.59, 6.06],
    yaw: Math.PI / 2,
  });
  return { ...Object.fromEntries(files), 'maps/house/house #1.zbm': serializeDocument(map) };
}

test('a saved map is played from the menu and on a server', async () => {
  const files = guidePackage();
  const [server, { page }] = await Promise.all([
    startServerProcess({ files, map: 'house', mode: 'sandbox' }),
    openGame({ files, realTime: true, size: [900, 600] }),
  ]);
  const playing = (isRemote: boolean) =>
    page.waitForFunction((isRemote) => {
      const world = globalThis.__qv?.world;
      return world?.map.def.id === 'house' && world.playing && world.player && !!world.remote === isRemote;
    }, isRemote);
  const floorHeight = () => page.evaluate(() => __qv.world.groundHeight(9, 9));

  for (const name of [/^Play$/, /^Free Mode/, /^My house/, /^Start Game$/])
    await page.getByRole('button', { name }).click();
  await playing(false);
  expect(await floorHeight()).toBe(4);
  expect(await page.evaluate(() => __qv.world.groundHeight(0, -5))).toBeCloseTo(4.59, 0);

  await page.evaluate((address) => __qv.joinServer({ address, name: 'Ann' }), server.address);
  await playing(true);
  expect(await page.evaluate(() => __qv.world.player?.pos.y)).toBeCloseTo(2);
});
