// The Object Workshop: its form, dialogs and test room.
import type { Page } from 'playwright-core';
import { clickAction, openSection, waitForStatus } from '#testing/browser/studioControls.ts';
import { studioViews } from '../studioView.ts';

async function addPreset(page: Page, preset: string): Promise<void> {
  await page.selectOption('#object-preset', preset);
  await clickAction(page, 'add');
  await page.waitForFunction((isBox) => isBox || __objectWorkshop.modelReady, preset === 'door');
}

const scrollTo = (page: Page, id: string) =>
  page.locator(`#${id}`).evaluate((element) => element.scrollIntoView());

export default studioViews(
  { workspace: 'objects' },
  {
    'object-workshop-preset': ({ page }) => addPreset(page, 'canister'),
    async 'object-workshop-door'({ page }) {
      await addPreset(page, 'door');
      await page.check('#object-door-locked');
      for (const id of ['has-door', 'object-workflow']) await scrollTo(page, id);
    },
    async 'object-workshop-rules'({ page }) {
      await addPreset(page, 'timed-charge');
      for (const title of ['Advanced physics', 'Custom behavior']) await openSection(page, title);
      for (const id of ['timer-outcome', 'saved-assembly']) await scrollTo(page, id);
    },
    'object-workshop-details': ({ page }) => clickAction(page, 'package-json'),
    async 'object-workshop-discard'({ page }) {
      await addPreset(page, 'breakable');
      await clickAction(page, 'new');
    },
    async 'object-workshop-test'({ page }) {
      await addPreset(page, 'switch-lamp');
      await clickAction(page, 'test');
      await waitForStatus(page, 'Test room active');
      await clickAction(page, 'toggle');
      await page.locator('#object-live-state').waitFor();
    },
  },
);
