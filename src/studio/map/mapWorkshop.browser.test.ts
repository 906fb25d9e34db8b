// One session in the Map Workshop, through the real shell and with real files.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { seriousViolations } from '#testing/browser/accessibility.ts';
import { clickAt, mapReady, pointAt } from '#testing/browser/mapControls.ts';
import { openStudioShell } from '#testing/browser/openStudioShell.ts';
import { answerQuestion, clickAction, waitForStatus } from '#testing/browser/studioControls.ts';
import { BLOCKS, DOOR, type Piece, UPPER_FLOOR_HEIGHT } from './testing/house.ts';

const documentOf = (page: Page) => page.evaluate(() => __studio.editor.snapshot());
const hillHeight = (page: Page) => page.evaluate(() => __studio.world?.map.heightAt(-8, 2) ?? 0);
const eye = (page: Page) => page.evaluate(() => __studio.world?.player?.pos.toArray());

/** Spawns the chosen asset on free ground, and types its measures into the properties. */
async function build(page: Page, { position, size }: Piece): Promise<void> {
  await clickAt(page, [6, 2, 4]);
  await waitForStatus(page, 'Object placed.');
  await page.locator('#position-x').click();
  await page.keyboard.press('Control+A');
  for (const [index, value] of [...position, ...size].entries()) {
    await page.keyboard.insertText(String(value));
    await page.keyboard.press(index < 5 ? 'Tab' : 'Enter');
  }
  await waitForStatus(page, 'Properties applied.');
}

async function enter(page: Page): Promise<void> {
  await clickAction(page, 'enter');
  await page.waitForFunction(() => document.pointerLockElement);
}

/** The browser's own Escape, which a simulated key doesn't reach. */
async function leave(page: Page): Promise<void> {
  await page.evaluate(() => document.exitPointerLock());
  await page.locator('.next-steps').waitFor();
}

async function walkUntil(page: Page, z: number): Promise<void> {
  await page.keyboard.down('KeyW');
  await page.waitForFunction((z) => (__studio.world?.player?.pos.z ?? 0) < z, z);
  await page.keyboard.up('KeyW');
}

test('a house and a hill are built, saved, reopened and playtested', async () => {
  const { page, dialogs, folder, closeWindow } = await openStudioShell();
  await page.getByRole('link', { name: /Map Workshop/ }).click();
  await mapReady(page);
  await waitForStatus(page, 'Ready. Create a map or open an .zbm file.');
  await page.getByText('8.0 / 7.0 / 14.0').waitFor();
  expect(await page.textContent('#viewport-label')).toBe('AUTHORING · NOCLIP · SPAWN');

  await clickAction(page, 'panels');
  for (const block of BLOCKS) await build(page, block);
  await page.getByRole('button', { name: 'Hinged door' }).click();
  await build(page, DOOR);
  // After Enter, a digit chooses a tool.
  await page.keyboard.press('2');
  await page.getByText('AUTHORING · NOCLIP · MANIPULATE').waitFor();
  await page.keyboard.press('1');
  expect((await documentOf(page)).data.objects).toMatchObject([...BLOCKS, { ...DOOR, type: 'door' }]);
  expect(await seriousViolations(page)).toEqual([]);
  await page.getByRole('button', { name: 'Spawn marker' }).click();
  await clickAt(page, [0, 2, 3]);
  await page.locator('#selection', { hasText: /· spawn$/ }).waitFor();
  await page.getByLabel('Search assets').fill('crate');
  await page.keyboard.press('Enter');
  await page.locator('#asset-search:focus').waitFor();
  await page.locator('#pack-assets button').first().click();
  await clickAt(page, [6, 2, 4]);
  await page.locator('#selection', { hasText: /· prop$/ }).waitFor();
  await clickAction(page, 'panels');

  await page.keyboard.press('Digit3');
  await pointAt(page, [-8, 2, 2]);
  await page.mouse.down();
  await page.mouse.up();
  await waitForStatus(page, 'Terrain stroke applied.');
  const height = await hillHeight(page);
  expect(height).toBeGreaterThan(2.2);
  await page.keyboard.press('Control+Z');
  await expect.poll(() => hillHeight(page)).toBe(2);
  await page.keyboard.press('Control+Y');
  await expect.poll(() => hillHeight(page)).toBe(height);

  // Tab and Escape lead through the tool menu and the inventory back into the world.
  await page.keyboard.press('Tab');
  await page.getByRole('dialog', { name: 'Creator Tool · Terrain' }).waitFor();
  expect(await seriousViolations(page)).toEqual([]);
  await page.keyboard.press('Escape');
  await page.waitForFunction(() => document.pointerLockElement && !document.querySelector('dialog[open]'));
  await page.keyboard.press('KeyG');
  await page.locator('#inventory').getByRole('button', { name: /Close/ }).click({ trial: true });
  await page.keyboard.press('Escape');
  await page.waitForFunction(() => document.pointerLockElement);
  await leave(page);

  // Nothing unsaved is lost without a question.
  const built = await documentOf(page);
  expect(await page.title()).toBe('* Untitled.zbm — Zembrick Orrindel');
  for (const action of ['new', 'open', 'workspaces']) {
    await clickAction(page, action);
    await answerQuestion(page, false);
  }
  await page.keyboard.press('F5');
  dialogs.answer(undefined);
  await closeWindow();
  await expect.poll(() => dialogs.shown.map(({ kind }) => kind)).toEqual(['question']);

  const path = join(folder, 'house.zbm');
  dialogs.answer(path, path);
  await page.keyboard.press('Control+S');
  await waitForStatus(page, 'Map saved.');
  expect([JSON.parse(readFileSync(path, 'utf8')), await page.title()]).toEqual([
    built,
    'house.zbm — Zembrick Orrindel',
  ]);
  await clickAction(page, 'new');
  await waitForStatus(page, 'New map.');
  await page.keyboard.press('Control+O');
  await waitForStatus(page, 'Map opened.');
  const viewpoint = await eye(page);

  await page.locator('summary', { hasText: 'Test' }).click();
  await page.getByLabel('Playtest game mode').selectOption('sandbox');
  await clickAction(page, 'play');
  await page.getByText('Health 100 · Free Mode').waitFor();
  await enter(page);
  expect(await eye(page)).toEqual([0, 2, expect.closeTo(3, 0)]);
  // Free Mode begins with a view of open ground, and not of the door.
  await page.evaluate(() => void Object.assign(__studio.world?.player ?? {}, { yaw: 0 }));
  await walkUntil(page, -0.5);
  await page.keyboard.press('KeyF');
  await page.waitForFunction(() => __studio.world?.doors.list[0]?.fraction === 1);
  await page.keyboard.press('KeyX');
  await page.waitForFunction(() => __studio.world?.status().creatorMode === 'manipulate');
  for (const state of ['visible', 'hidden'] as const) {
    await page.keyboard.press('Tab');
    await page.getByRole('dialog', { name: 'Gravity tool' }).waitFor({ state });
  }
  await page.waitForFunction(() => document.pointerLockElement);
  await walkUntil(page, -10);
  await expect.poll(async () => (await eye(page))?.[1]).toBeCloseTo(UPPER_FLOOR_HEIGHT);

  // The mode waits for a dead player to continue.
  await page.evaluate(() => void __studio.world?.player?.damage(1000));
  await page.getByText('Click or tap to continue').waitFor();
  await page.mouse.down();
  await page.mouse.up();
  await page.waitForFunction(() => __studio.world?.player?.alive && document.pointerLockElement);
  await leave(page);
  await clickAction(page, 'stop');
  await waitForStatus(page, 'Authoring restored');
  expect([await documentOf(page), await eye(page)]).toEqual([built, viewpoint]);
  expect(await page.evaluate(() => [__studio.editor.dirty, __studio.world?.doors.list[0]?.fraction])).toEqual(
    [false, 0],
  );
});
