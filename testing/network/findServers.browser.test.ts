// From the main menu, through the desktop shell's discovery, to the real server process and back.
import { expect, test } from 'vitest';
import { ServerDiscovery } from '#desktop/discovery/serverDiscovery.ts';
import { seriousViolations } from '../browser/accessibility.ts';
import { openGame } from '../browser/openGame.ts';
import { ARENA } from './arenaMode.ts';
import { startServerProcess } from './serverProcess.ts';

test('a player finds a locked server, joins it by keyboard, and returns to the page', async () => {
  const server = await startServerProcess(ARENA, { name: '<b>Attic</b>', password: 'open sesame' });
  const { page } = await openGame({ ...ARENA, realTime: true, size: [900, 600] });
  const discovery = new ServerDiscovery();
  await page.exposeFunction('discoverServers', () => discovery.scan());
  await page.evaluate(`globalThis.zembrickDesktop = {
    discoverServers, getInfo: () => new Promise(() => {}), onUpdate: () => () => {},
  }`);
  const focused = (selector: string) => page.locator(`${selector}:focus`).waitFor();
  const tile = '[data-mode="arena"]';
  const row = page.locator(`[data-address="${server.address}"]`);

  await page.getByRole('button', { name: 'Find Servers' }).click();
  // The second click lands on a row, and must not join it.
  await page.locator(tile).dblclick();
  await row.waitFor();
  expect(await page.locator('.join-form').isHidden()).toBe(true);
  await page.keyboard.press('Escape');
  await focused(tile);
  await page.keyboard.press('Enter');
  await row.press('Space');
  expect(await page.locator('.server-detail h3').textContent()).toBe('<b>Attic</b>');
  await row.press('Enter');
  await focused('[name="password"]');
  expect(await seriousViolations(page, '#menu')).toEqual([]);

  await page.keyboard.type('wrongg');
  await page.keyboard.press('Backspace');
  await page.keyboard.press('Enter');
  await page
    .getByRole('alert')
    .filter({ hasText: /password/i })
    .waitFor();
  expect(await row.isVisible()).toBe(true);
  await page.getByLabel('Your name').fill('Ann');
  await page.getByLabel('Password (if it has one)').fill('open sesame');
  await row.dblclick();
  await page.locator('#menu').waitFor({ state: 'hidden' });
  expect(await page.evaluate(() => __qv.world.remote && __qv.world.player?.name)).toBe('Ann');

  await server.stop();
  await page
    .getByRole('alert')
    .filter({ hasText: /^Disconnected: / })
    .waitFor();
  expect(await page.locator('.launcher-player').textContent()).toBe('Ann');
  await page.getByRole('button', { name: server.address }).click();
  await focused('[name="address"]');
  expect(await page.getByLabel('Password (if it has one)').inputValue()).toBe('');
  expect(await page.evaluate(() => JSON.stringify([localStorage, sessionStorage]))).not.toContain('sesame');
});
