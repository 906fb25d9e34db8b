// With a real keyboard and mouse: whatever frees the mouse, the user can look around again after it.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { disableDrawing } from '#testing/browser/gamePage.ts';
import { mapReady } from '#testing/browser/mapControls.ts';
import { type RealInput, realInput } from '#testing/browser/realInput.ts';
import { type StartedProgram, startProgram } from '#testing/browser/startProgram.ts';

describe.runIf(process.platform === 'linux')('in the started Studio', () => {
  let program: StartedProgram;
  let page: Page;
  let user: RealInput;

  async function expectToLookAround(): Promise<void> {
    await user.waitFor(() => document.pointerLockElement);
    const yaw = () => user.read(() => __studio.world?.player?.yaw);
    const before = await yaw();
    await user.moveMouse(25, 0);
    await expect.poll(yaw).not.toBe(before);
  }

  beforeAll(async () => {
    program = await startProgram({ studio: true, ownDisplay: true });
    ({ page } = program);
    await page.addInitScript(disableDrawing);
    user = await realInput(page, program);
    await user.click(page.getByRole('link', { name: /Map Workshop/ }));
    await mapReady(page);
    await user.click(page.locator('#viewport canvas'), 'right');
  });
  afterAll(() => program.close());

  test.each([
    ['tool menu', { opens: 'Tab', shown: '#tool-menu', keys: ['Escape', 'Tab'] }],
    ['inventory', { opens: 'g', shown: '#inventory', keys: ['Escape', 'g'] }],
  ])('the %s opens and closes', async (_, { opens, shown, keys }) => {
    for (const key of keys) {
      await expectToLookAround();
      await user.press(opens);
      await page.locator(shown).waitFor();
      await user.waitFor(() => !document.pointerLockElement);
      await user.press(key);
    }
    await expectToLookAround();
  });

  test('a click plays the playtest', async () => {
    await user.press('Escape');
    await page.getByRole('button', { name: 'Start playtest' }).click();
    const stop = page.getByRole('button', { name: 'Stop and restore map' });
    await stop.waitFor();
    await user.click(page.locator('#viewport canvas'));
    await user.waitFor(() => document.pointerLockElement);
    // Crouching, the player reloads a weapon, not the page.
    await user.read(() =>
      addEventListener('keydown', ({ key }) => Object.assign(document.body.dataset, { key }), true),
    );
    await user.press('ctrl+r');
    await user.waitFor(() => document.body.dataset.key === 'r');
    // Nor does stepping back open the dialog to save the map.
    await user.press('ctrl+s');
    await expectToLookAround();
    await user.press('Escape');
    await stop.click();
    await page.getByRole('button', { name: 'Start playtest' }).waitFor();
    await user.click(page.locator('#viewport canvas'), 'right');
  });

  test('Escape frees the mouse and drops what is being moved', async () => {
    const selected = () => user.read(() => __studio.selected);
    await expectToLookAround();
    await user.clickHere();
    await expect.poll(selected).toMatch(/^block-/);
    await user.press('2');
    await user.clickHere();
    await user.press('Escape');
    await page.getByRole('button', { name: 'Enter world' }).waitFor();
    expect(await selected()).toBeUndefined();
    await user.click(page.locator('#viewport canvas'), 'right');
    await expectToLookAround();
    // The Studio would ask about unsaved changes before it closes.
    await user.press('ctrl+z');
    await user.waitFor(() => !__studio.editor.dirty);
  });
});
