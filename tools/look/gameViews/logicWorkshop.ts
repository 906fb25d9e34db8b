// The Logic Workshop's tabs, palette, test panel and dialogs.
import type { Page } from 'playwright-core';
import { clickAction } from '#testing/browser/studioControls.ts';
import { studioViews } from '../studioView.ts';

async function example(page: Page, kind: string, tab: string): Promise<void> {
  await page.locator('.blocklySvg').waitFor();
  await clickAction(page, `example-${kind}`);
  await page.getByRole('tab', { name: tab }).click();
}

export default studioViews(
  { workspace: 'logic' },
  {
    async 'studio-logic-blocks'({ page }) {
      await example(page, 'scoring', 'Team Setup');
      await page.locator('#block-palette').click();
    },
    async 'studio-logic-test'({ page }) {
      await example(page, 'scoring', 'HUD layout');
      await clickAction(page, 'test');
      await page.getByText('NPC death').click();
    },
    async 'studio-logic-hud'({ page }) {
      await example(page, 'scoring', 'Match HUD');
      await page.locator('.zb-hud-text').first().click();
    },
    'studio-logic-settings': ({ page }) => clickAction(page, 'settings'),
    'studio-logic-name': ({ page }) => clickAction(page, 'add-script'),
  },
);
