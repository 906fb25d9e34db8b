import type { Page } from 'playwright-core';
import { type Workshop, workshopLeaks } from '../browser/workshopLeaks.ts';
import { report } from './measure.ts';

const VISITS = 6;

export async function reportLeaks(page: Page, workshop: Workshop): Promise<void> {
  const { growth } = await workshopLeaks(page, workshop, VISITS);
  for (const [name, count] of Object.entries(growth)) {
    report(`${VISITS} tests: more ${name} than after the first`, count, '', 0);
  }
}
