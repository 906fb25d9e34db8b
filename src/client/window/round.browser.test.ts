// A whole round in a window of the built program.
import { join, resolve } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type ServedPages, servePages } from '#testing/browser/servedPages.ts';
import type { GameWindow } from './gameWindow.ts';

let pages: ServedPages;
beforeAll(async () => {
  pages = await servePages();
});
afterAll(() => pages?.close());

test('the usual mode is played to its end, and then again', async () => {
  const page = await pages.browser.newPage({ viewport: { width: 480, height: 270 } });
  const complaints: string[] = [];
  page.on('pageerror', (failure) => complaints.push(failure.message));
  page.on('console', (message) => {
    if (message.type() === 'error' && !message.text().includes('404')) complaints.push(message.text());
  });
  await page.addInitScript(() => {
    localStorage.setItem('zembrick.preferences.v1', JSON.stringify({ graphicsPreset: 'low' }));
  });
  await page.goto(pages.address);
  const play = page.getByRole('button', { name: 'Play' });
  await play.waitFor();
  // As text: the test's own tools would rewrite the import.
  const shares = await page.evaluate(`import('/js/sdk/modes.js').then(({ GameMode, V }) => {
    const { modeId, mode, player } = __qv.world;
    return [modeId, mode instanceof GameMode, player.pos instanceof V];
  })`);
  expect(shares).toEqual(['war', true, true]);

  await play.click();
  await page.evaluate(() => {
    const { world } = (globalThis as unknown as { __qv: Pick<GameWindow, 'world'> }).__qv;
    world.lighting.configure({ fogNear: 10, fogFar: 30 });
    world.endMatch('over', { id: world.player?.team, label: 'Your side' });
  });
  await play.waitFor({ timeout: 50_000 });
  expect(await page.locator('#banner').textContent()).toBe('Your side has won');
  await page.screenshot({ path: join(resolve(import.meta.dirname, '../../../look'), 'round-end.png') });
  await play.click();
  const again = await page.evaluate(() => {
    const { world } = (globalThis as unknown as { __qv: Pick<GameWindow, 'world'> }).__qv;
    return [world.state, world.result, world.participants.length, world.player?.alive];
  });
  expect(again).toEqual(['play', null, 1, true]);
  expect(complaints).toEqual([]);
}, 120_000);
