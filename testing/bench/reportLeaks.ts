import type { Page } from 'playwright-core';
import { type Workshop, workshopLeaks } from '../browser/workshopLeaks.ts';
import { report } from './measure.ts';

export async function reportLeaks(page: Page, workshop: Workshop): Promise<void> {
  const { growth } = await workshopLeaks(page, workshop, 50);
  for (const [name, count] of Object.entries(growth)) {
    report(`fifty tests: more ${name} than after the first`, count, '', 0);
  }
}
