// What all workspaces share: the chooser, the menu bar, the package details and the guard on unsaved work.
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { seriousViolations } from '#testing/browser/accessibility.ts';
import { openStudioShell, type StudioShell } from '#testing/browser/openStudioShell.ts';
import { expectPageErrors } from '#testing/browser/pageErrors.ts';
import { answerQuestion, clickAction } from '#testing/browser/studioControls.ts';

let studio: StudioShell;
let page: Page;
beforeAll(async () => {
  studio = await openStudioShell();
  ({ page } = studio);
});

const openMenus = () => page.locator('.menu-bar > details[open] > summary').allTextContents();
const title = (name: string) => page.locator('.menu-bar summary', { hasText: name });

test('the chooser leads to a workspace', async () => {
  await page.getByRole('heading', { name: 'What would you like to create?' }).waitFor();
  expect(await seriousViolations(page)).toEqual([]);
  const workshop = page.getByRole('link', { name: 'Vehicle Workshop' });
  // The hand that clicks moves a little.
  await workshop.hover({ position: { x: 20, y: 20 } });
  await page.mouse.down();
  await workshop.hover({ position: { x: 28, y: 20 } });
  await page.mouse.up();
  await page.waitForFunction(() => '__vehicleWorkshop' in globalThis);
});

test('menus open on hover, one at a time, and close like a desktop program’s', async () => {
  await title('File').hover();
  await title('Edit').hover();
  expect(await openMenus()).toEqual(['Edit']);
  await title('Edit').click();
  expect(await openMenus()).toEqual(['Edit']);
  await page.locator('.menu-bar [data-do="undo"]').click({ force: true });
  expect(await openMenus()).toEqual(['Edit']);
  await page.mouse.move(600, 400);
  await expect.poll(openMenus).toEqual([]);

  await title('View').press('Enter');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Escape');
  expect([await openMenus(), await page.textContent(':focus')]).toEqual([[], 'View']);
});

test('Ctrl+A outside a text field selects nothing', async () => {
  await page.getByRole('status').last().click();
  for (const control of ['body', 'input[type=checkbox]']) {
    await page.locator(control).first().press('Control+KeyA');
    expect(await page.evaluate(() => String(getSelection()))).toBe('');
  }
});

test('the package details dialog explains what is wrong, and keeps Ctrl+S to itself', async () => {
  await clickAction(page, 'package-json');
  const dialog = page.getByRole('dialog', { name: 'Edit package JSON' });
  for (const [text, message] of [
    ['{', /^JSON syntax: /],
    ['{"id":"a","label":"A","version":"1.0.0","descriptionFile":"a.md"}', /needs its Markdown contents/],
  ] as const) {
    await dialog.getByRole('textbox').fill(text);
    await dialog.getByRole('status').filter({ hasText: message }).waitFor();
    await page.keyboard.press('Control+KeyS');
    expect(await dialog.getByText('Save package details').isDisabled()).toBe(true);
  }
  expect(await seriousViolations(page)).toEqual([]);
  await dialog.getByRole('textbox').fill('{"id":"a","label":"Fleet","version":"1.0.0"}');
  await dialog.getByText('Package details are valid.').waitFor();
  await page.keyboard.press('Control+KeyS');
  await page.locator('#project-name', { hasText: 'Fleet •' }).waitFor();
  expect(studio.dialogs.shown).toEqual([]);
});

test('a long project name is cut off before its mark for unsaved changes', async () => {
  await clickAction(page, 'package-json');
  const label = 'W'.repeat(100);
  await page.getByRole('dialog').getByRole('textbox').fill(`{"id":"a","label":"${label}","version":"1.0.0"}`);
  await page.getByText('Package details are valid.').waitFor();
  await page.keyboard.press('Control+KeyS');
  const name = page.locator('#project-name', { hasText: `${label} •` });
  const [text, all] = await Promise.all(
    [name.locator('bdi'), name].map((element) =>
      element.evaluate(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth),
    ),
  );
  expect([text, all]).toEqual([true, false]);
  expect(await page.evaluate(() => document.documentElement.scrollWidth <= innerWidth)).toBe(true);
});

test('unsaved work is left only after a question', async () => {
  await clickAction(page, 'workspaces');
  await answerQuestion(page, false);
  await clickAction(page, 'workspaces');
  await answerQuestion(page, true);
  await page.getByRole('heading', { name: 'What would you like to create?' }).waitFor();
  expect(studio.dialogs.shown).toEqual([]);
});

const chooser = () => page.getByRole('heading', { name: 'What would you like to create?' });

test.each(['Weapon', 'NPC', 'Vehicle'])(
  'half-typed text in the %s Workshop is unsaved work until it is deleted again',
  async (name) => {
    await page.getByRole('link', { name: `${name} Workshop` }).click();
    const field = page.locator('.side-panel.right input[type=text]:enabled').first();
    const mark = page.locator('#project-name', { hasText: '•' });
    for (const key of ['End', 'x']) await field.press(key);
    await mark.waitFor();
    studio.dialogs.answer('Keep editing');
    await studio.closeWindow();
    await expect.poll(() => studio.dialogs.shown.splice(0)).toMatchObject([{ kind: 'question' }]);
    await field.press('Backspace');
    await mark.waitFor({ state: 'detached' });
    await clickAction(page, 'workspaces');
    await chooser().waitFor();
  },
);

test('half-typed project settings of the Logic Workshop are unsaved work until they are dismissed', async () => {
  await page.getByRole('link', { name: 'Logic Workshop' }).click();
  await clickAction(page, 'settings');
  await page.locator('#logic-name').press('x');
  await page.locator('#logic-id').focus();
  await page.locator('#project-name', { hasText: '•' }).waitFor();
  await page.keyboard.press('Escape');
  await clickAction(page, 'home');
  await chooser().waitFor();
});

test('half-typed package details of the Object Workshop are unsaved work', async () => {
  await page.getByRole('link', { name: 'Object Workshop' }).click();
  await clickAction(page, 'package-json');
  await page.getByRole('dialog').getByRole('textbox').press('x');
  await page.getByText('● My objects').waitFor();
  await page.keyboard.press('Escape');
  await clickAction(page, 'workspaces');
  await chooser().waitFor();
});

test('without WebGL a workshop says what to do', async () => {
  expectPageErrors(/WebGL/);
  await page.addInitScript(() => {
    HTMLCanvasElement.prototype.getContext = () => null;
  });
  await page.getByRole('link', { name: 'Vehicle Workshop' }).click();
  await page.getByRole('heading', { name: 'The Vehicle Workshop could not start' }).waitFor();
  expect(await page.getByRole('alert').textContent()).toContain('Close the program completely');
});
