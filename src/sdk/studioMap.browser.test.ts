// The map package of the modding guide, with a map that the editor saved, in a real window and on a real server.
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { serializeDocument } from '#content/documents/documentText.ts';
import { newMap } from '#content/documents/newDocument.ts';
import { openGame } from '#testing/browser/openGame.ts';
import { startServerProcess } from '#testing/network/serverProcess.ts';
import type { PackageFiles } from '#testing/testContent.ts';

/** A meadow with a stock shipping container across the way north, its near side at z = -3.8. */
function mapPackage(): PackageFiles {
  const guide = readFileSync(resolve(import.meta.dirname, '../../docs/modding.md'), 'utf8');
  const documented = [...guide.matchAll(/^`(meadow\/[\w.]+)`\n\n```\w+\n(.*?)^```$/gms)];
  const saved = newMap({ id: 'map-1700000000000', size: 32 });
  saved.compatibility = { apis: { world: 1, creatorProps: 1 } };
  saved.data.objects.push({
    ...{ id: 'container', type: 'prop', asset: 'industrial:shipping-container-a', color: 0xffffff },
    ...{ position: [0, 1.295, -5], size: [2.45, 2.59, 6.06], yaw: Math.PI / 2 },
  });
  return {
    ...Object.fromEntries(documented.map(([, path, text]) => [`maps/${path}`, text])),
    'maps/meadow/map.json': serializeDocument(saved),
  };
}

const until = (page: Page, condition: () => unknown) =>
  page.waitForFunction(condition, undefined, { polling: 50, timeout: 60_000 });

async function walkToContainer(page: Page): Promise<void> {
  await page.mouse.click(400, 250);
  await until(page, () => __qv.input.locked && performance.now() > __qv.input.settledAt);
  await page.keyboard.down('KeyW');
  await until(page, () => (__qv.world.player?.pos.z ?? 0) < -3);
  const reached = await page.evaluate(() => __qv.world.time);
  await page.waitForFunction((time) => __qv.world.time > time + 0.7, reached, { polling: 50 });
  await page.keyboard.up('KeyW');
  expect(await page.evaluate(() => __qv.world.player?.pos.z)).toBeGreaterThan(-3.8);
}

test('a saved map is played from the menu and on a server', { timeout: 240_000 }, async () => {
  const files = mapPackage();
  const [server, { page }] = await Promise.all([
    startServerProcess({ files, map: 'meadow' }),
    openGame({ files, realTime: true, size: [800, 500] }),
  ]);
  await page.getByRole('button', { name: 'Play', exact: true }).click();
  await page.getByRole('button', { name: /^Meadow/ }).click();
  await page.getByRole('button', { name: /Start Game|Load map/i }).click();
  await until(page, () => globalThis.__qv?.world.map.def.id === 'meadow' && __qv.world.state === 'play');
  await walkToContainer(page);

  await page.evaluate((address) => __qv.joinServer({ address, name: 'Ann' }), server.address);
  await until(page, () => __qv.world.remote?.prediction.active && (__qv.world.player?.pos.z ?? -5) > -1);
  await walkToContainer(page);
  expect(server.output()).not.toMatch(/Problem|Warning/);
});
