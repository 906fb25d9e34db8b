// What the workshops' benchmarks share.
import type { Page } from 'playwright-core';
import { type Workshop, workshopLeaks } from '../browser/workshopLeaks.ts';
import { report } from './measure.ts';

export async function reportLeaks(page: Page, workshop: Workshop): Promise<void> {
  const { growth } = await workshopLeaks(page, workshop, 50);
  for (const [name, count] of Object.entries(growth)) {
    report(`fifty tests: more ${name} than after the first`, count, '', 0);
  }
}

/** Chooses a file by path. `setInputFiles` would send its bytes through the debugging connection, which takes minutes. */
export async function chooseLargeFile(page: Page, inputId: string, path: string): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const { result } = await session.send('Runtime.evaluate', {
    expression: `document.getElementById('${inputId}')`,
  });
  await session.send('DOM.setFileInputFiles', { files: [path], objectId: result.objectId });
}
