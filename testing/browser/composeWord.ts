import type { Page } from 'playwright-core';

/** Begins a word in the focused field with an input method, as for Chinese. It takes the next keys. */
export async function composeWord(page: Page, text: string): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const end = text.length;
  await session.send('Input.imeSetComposition', { text, selectionStart: end, selectionEnd: end });
  await session.detach();
}
