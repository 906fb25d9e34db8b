import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { seriousViolations } from '#testing/browser/accessibility.ts';
import { openStudioShell } from '#testing/browser/openStudioShell.ts';
import { clickAction, fillField, waitForStatus } from '#testing/browser/studioControls.ts';

test('assets are found, placed and listed; the land grows; the lighting is changed', async () => {
  const { page, dialogs, folder, closeWindow } = await openStudioShell({
    workspace: 'map',
    size: [1280, 900],
  });
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const isAccessible = async (part: string) => expect(await seriousViolations(page, part)).toEqual([]);
  await waitForStatus(page, 'Ready');
  await clickAction(page, 'panels');

  const tiles = page.locator('#pack-assets button');
  await button('Markers').click();
  await page.getByLabel('Search assets').pressSequentially('bench');
  await page.getByText('No matching assets.').waitFor();
  await button('Street').click();
  expect(await tiles.allInnerTexts()).toEqual(['Bench']);
  await tiles.click();
  await button('Clear filters').click();
  await page.mouse.click(600, 500);
  await page.locator('#object-count', { hasText: '1' }).waitFor();
  await page.getByLabel('Pack').selectOption('fixtures');
  await button('Wooden door').click();
  await page.mouse.click(700, 500);
  const rows = page.locator('#objects li > button');
  await expect.poll(() => rows.allInnerTexts()).toEqual(['Bench', 'Wooden door']);
  await rows.first().click();
  await rows.last().click({ modifiers: ['Shift'] });
  expect(await page.locator('#objects .active').count()).toBe(2);
  await isAccessible('#library');

  await rows.first().click();
  const path = join(folder, 'park.zbm');
  dialogs.answer(path);
  await page.locator('#position-y').fill('7.5');
  await page.keyboard.press('Control+S');
  await waitForStatus(page, 'Map saved.');
  expect(JSON.parse(readFileSync(path, 'utf8')).data.objects[0].position[1]).toBe(7.5);

  // Typed text counts as unsaved before its field is left.
  await page.locator('#position-y').press('1');
  await page.evaluate(() => __studio.refresh());
  dialogs.answer('Keep editing');
  await closeWindow();
  await expect.poll(() => dialogs.shown.at(-1)).toMatchObject({ kind: 'question' });
  await page.keyboard.press('Escape');

  await page.evaluate(async () => {
    const block = { type: 'block', label: 'Block', size: [1, 1, 1], yaw: 0, color: 0 } as const;
    const commands = Array.from({ length: 30 }, (_, n) => {
      const object = { ...block, id: `b${n}`, position: [n, 9, 0] as const };
      return { action: 'spawn' as const, object };
    });
    await __studio.editor.execute({ action: 'batch', commands });
    __studio.select('b29');
  });
  const inView = (name: string) =>
    page.locator('#objects li', { hasText: name }).evaluate((row) => {
      const list = row.closest('.virtual-list')?.getBoundingClientRect();
      const { top, bottom } = row.getBoundingClientRect();
      return list !== undefined && top >= list.top && bottom <= list.bottom;
    });
  await expect.poll(() => inView('Block #30')).toBe(true);

  // The filter and the choice move into the tool menu with the panel.
  await clickAction(page, 'tool-menu');
  expect(await page.locator('#tool-menu #pack-assets [aria-pressed="true"]').innerText()).toBe('Wooden door');
  await isAccessible('#tool-menu');
  await page.evaluate(() => __studio.actions.terrain?.());
  await fillField(page, 'terrain-width', 70);
  await clickAction(page, 'terrain-size');
  await page.getByText('Current walkable footprint: 70.0 m wide × 64.0 m long').waitFor();
  await isAccessible('#terrain-settings');

  await page.evaluate(() => __studio.actions.lighting?.());
  await page.getByLabel('Exposure').fill('');
  await button('Apply lighting').click();
  await page.locator('#map-lighting').getByText('Lighting exposure must be 0.1–3').waitFor();
  await isAccessible('#map-lighting');
  await page.getByLabel('Exposure').fill('1.5');
  await page.getByLabel('Sky color').fill('#001020');
  await button('Apply lighting').click();
  await waitForStatus(page, 'Map lighting saved');
  expect(await page.evaluate(() => __studio.editor.document.data.atmosphere?.lighting)).toMatchObject({
    exposure: 1.5,
    background: 0x001020,
  });

  await page.evaluate(async () => {
    await __studio.actions.manipulate?.();
    __studio.select('b29');
    await __studio.moveSelectionTo({ x: 29, y: 8, z: 0 });
  });
  expect(await page.inputValue('#position-y')).toBe('8');

  // Typed text that is deleted again leaves nothing to ask about.
  await page.keyboard.press('Control+S');
  await waitForStatus(page, 'Map saved.');
  for (const key of ['End', '1', 'Backspace']) await page.locator('#position-y').press(key);
  await clickAction(page, 'workspaces');
  await page.getByRole('heading', { name: 'What would you like to create?' }).waitFor();
});
