import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { seriousViolations } from '#testing/browser/accessibility.ts';
import { openSourcePage } from '#testing/browser/sourcePage.ts';

let page: Page;
let close: () => Promise<void>;
beforeAll(async () => {
  ({ page, close } = await openSourcePage());
});
afterAll(() => close());
beforeEach(async () => {
  await page.reload();
  await page.evaluate("import('/src/client/ui/testing/gallery.tsx').then(() => {})");
});

const state = async () => JSON.parse((await page.getAttribute('main', 'data-state'))!);
/** Types with a re-render after each letter. */
async function type(text: string): Promise<void> {
  for (const letter of text) {
    await page.keyboard.type(letter);
    await page.evaluate(() => new Promise(requestAnimationFrame));
  }
}
const focused = () => page.evaluate(() => document.activeElement?.textContent?.trim());

it('keeps half-typed text and its caret through re-renders, and commits it on Enter', async () => {
  await page.getByLabel('Name').press('Home');
  await type('Big ');
  expect((await state()).name).toBe('Crate');
  await page.keyboard.press('Enter');
  await expect.poll(state).toMatchObject({ name: 'Big Crate' });
});

it("commits what the browser's undo changes in a field that was left", async () => {
  await page.getByLabel('Name').press('End');
  await type('s');
  await page.getByLabel('Name').blur();
  await expect.poll(state).toMatchObject({ name: 'Crates' });
  await page.evaluate(() => document.execCommand('undo'));
  await expect.poll(state).toMatchObject({ name: 'Crate' });
});

it.each([
  ['12.5', 12.5],
  ['12,5', 12.5],
  ['9000', 500],
  ['-', 20],
])('turns "%s" in a number input into %d on blur', async (typed, mass) => {
  await page.getByLabel('Mass').selectText();
  await type(typed);
  await page.keyboard.press('Tab');
  await expect.poll(() => page.getByLabel('Mass').inputValue()).toBe(String(mass));
  expect(await state()).toMatchObject({ mass });
});

it('commits a step by an arrow key at once, within the range', async () => {
  await page.getByLabel('Mass').press('ArrowDown');
  await expect.poll(state).toMatchObject({ mass: 19 });
  await page.getByLabel('Mass').fill('499.5');
  await page.keyboard.press('ArrowUp');
  await expect.poll(state).toMatchObject({ mass: 500 });
});

it('operates selects, sliders and tabs by keyboard', async () => {
  await page.getByLabel('Shape').press('ArrowDown');
  await page.getByLabel('Bounce').press('ArrowRight');
  await page.getByRole('tab', { name: 'Fields' }).press('ArrowLeft');
  await expect.poll(state).toMatchObject({ shape: 'Ball', bounce: 0.3, tab: 'Package' });
  expect(await focused()).toBe('Package');
  expect(await page.getByRole('tabpanel').textContent()).toBe('Made by a package');
});

it('stays where it is when a label near its edge is clicked', async () => {
  const panel = page.locator('main');
  await panel.evaluate(({ style }) =>
    Object.assign(style, { height: '320px', overflow: 'auto', scrollPaddingBottom: '200px' }),
  );
  // Playwright's own `click` would scroll first.
  const { x, y } = (await page.getByText('Floats').boundingBox())!;
  await page.mouse.move(x + 1, y + 1);
  await page.mouse.down();
  // The hand moves a little, over a letter's middle.
  await page.mouse.move(x + 7, y + 1);
  await page.mouse.up();
  const box = page.getByLabel('Floats');
  expect(await box.isChecked()).toBe(false);
  expect(await box.evaluate((input) => input.matches(':focus:not(:focus-visible)'))).toBe(true);
  expect(await panel.evaluate(({ scrollTop }) => scrollTop)).toBe(0);
});

it('discards a draft on the first Escape, and closes the dialog and restores the focus on the second', async () => {
  await page.getByRole('button', { name: 'Save' }).click();
  await page.keyboard.type('x');
  await page.keyboard.press('Escape');
  await expect.poll(() => page.getByLabel('File').inputValue()).toBe('Crate');
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(await focused()).toBe('Save');
});

it('renders only the visible rows of a long list, also after the list shrinks', async () => {
  await page.getByRole('tab', { name: 'List' }).click();
  await page.getByLabel('Objects').press('End');
  await page.getByText('Object 100000').waitFor();
  const rows = page.getByRole('listitem');
  expect(await rows.count()).toBeLessThan(20);
  await page.getByText('Delete').click();
  await expect.poll(() => rows.allTextContents()).toEqual(['Object 1', 'Object 2']);
  await page.getByText('Delete').click();
  await page.getByText('Add an object.').waitFor();
});

it.each(['light', 'dark'] as const)(
  'has no serious accessibility violation in the %s theme',
  async (colorScheme) => {
    await page.emulateMedia({ colorScheme });
    await page.reload();
    await page.evaluate("import('/src/client/ui/testing/gallery.tsx').then(() => {})");
    await page.getByLabel('Name').fill('');
    for (const name of ['Fields', 'List']) {
      await page.getByRole('tab', { name }).click();
      expect(await seriousViolations(page, 'main')).toEqual([]);
      await page.screenshot({ path: `look/ui-${colorScheme}-${name.toLowerCase()}.png` });
    }
  },
);
