import type { Page } from 'playwright-core';

/** Joins a server by its address, from the game's main menu. */
export async function joinFromMenu(page: Page, address: string, name: string, password = ''): Promise<void> {
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  await button('Find Servers').click();
  await button('Connect by address').click();
  await page.getByLabel('Server address').fill(address);
  await page.getByLabel('Your name').fill(name);
  await page.getByLabel('Password').fill(password);
  await button('Join').click();
}
