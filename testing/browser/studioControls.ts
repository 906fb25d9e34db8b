// What a person does on every Studio page, for browser tests and `npm run look`.
import type { Locator, Page } from 'playwright-core';

const buttonsOf = (action: string): string => `:is([data-do="${action}"], [data-action="${action}"])`;

/** Clicks an action's visible button, or else its menu entry. Waits for a button that has no menu entry. */
export async function clickAction(page: Page, action: string): Promise<void> {
  await page.locator(buttonsOf(action)).first().waitFor({ state: 'attached' });
  const visible = page.locator(`${buttonsOf(action)}:visible`).first();
  const menu = page.locator(`.menu-bar > details:has(${buttonsOf(action)}) > summary`);
  if ((await visible.count()) === 0 && (await menu.count()) > 0) await menu.click();
  await visible.click();
}

/** Types into a field and commits it with Tab. */
export async function fillField(page: Page, id: string, value: string | number): Promise<void> {
  await page.locator(`#${id}`).fill(String(value));
  await page.keyboard.press('Tab');
}

/** Opens a collapsible section by the start of its title. */
export async function openSection(page: Page, title: string): Promise<void> {
  const closed = page.locator('details.section:not([open]) > summary', { hasText: title });
  if ((await closed.count()) > 0) await closed.first().click();
}

export const statusLine = (page: Page): Locator => page.locator('.studio-footer > [role="status"]');

/** Waits until the status line contains a text; on a timeout, the error says what it shows instead. */
export async function waitForStatus(page: Page, text: string | RegExp): Promise<void> {
  try {
    await statusLine(page).filter({ hasText: text }).waitFor();
  } catch (cause) {
    throw new Error(`The status is "${await statusLine(page).textContent()}", not "${text}"`, { cause });
  }
}

/** Answers the page's confirmation dialog. */
export const answerQuestion = (page: Page, agree: boolean): Promise<void> =>
  page.locator(`#studio-question button${agree ? '.main' : ':not(.main)'}`).click();

/** Sets the package details through their dialog. */
export async function setPackageDetails(page: Page, id: string, label = id): Promise<void> {
  await clickAction(page, 'package-json');
  await page
    .getByRole('textbox', { name: 'Package details' })
    .fill(JSON.stringify({ id, label, version: '1.0.0' }));
  await page.getByRole('button', { name: 'Save package details' }).click();
  await page.locator('dialog.package-json').waitFor({ state: 'detached' });
}

/** Chooses a large file by its path: `setInputFiles` sends the bytes through the debugging connection, which takes minutes. */
export async function chooseLargeFile(page: Page, inputId: string, path: string): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const expression = `document.getElementById(${JSON.stringify(inputId)})`;
  const { result } = await session.send('Runtime.evaluate', { expression });
  await session.send('DOM.setFileInputFiles', { files: [path], objectId: result.objectId });
  await session.detach();
}
