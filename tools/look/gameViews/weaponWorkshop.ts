// The Weapon Workshop: its steps, views, dialogs and test room.
import type { Page } from 'playwright-core';
import { clickAction, openSection, waitForStatus } from '#testing/browser/studioControls.ts';
import { sampleGun } from '#testing/sampleGun.ts';
import { studioViews } from '../studioView.ts';

/**
 * Opens the sections in the order given, each one finished before the next is clicked.
 */
async function openSteps(page: Page, ...titles: string[]): Promise<void> {
  for (const title of titles) await openSection(page, title);
}

/**
 * `nth` counts from 0, so this is the second button in the list; a change in the list's order
 * changes which weapon the views show.
 */
const selectRifle = (page: Page) => page.locator('#weapon-list > button').nth(1).click();

export default studioViews(
  { workspace: 'weapons' },
  {
    'weapon-workshop': ({ page }) => page.waitForFunction(() => '__weaponWorkshop' in globalThis),
    async 'weapon-workshop-model'({ page }) {
      await selectRifle(page);
      // Playwright takes the file's content directly as a Node buffer, so no model has to be
      // written to disk.
      const buffer = Buffer.from(await sampleGun());
      await page.setInputFiles('#model-file', { name: 'carbine.glb', mimeType: 'model/gltf-binary', buffer });
      // The import goes on after the file is handed over. Opening the steps earlier would show
      // them for the previous model.
      await waitForStatus(page, 'Imported');
      await openSteps(page, '1. Size', '2. Fit', 'Advanced model rotation');
      await clickAction(page, 'mark-front');
    },
    async 'weapon-workshop-points'({ page }) {
      await selectRifle(page);
      await openSteps(page, '3. Hands', 'Advanced point coordinates');
      await clickAction(page, 'add-socket');
    },
    async 'weapon-workshop-aim'({ page }) {
      await selectRifle(page);
      await openSteps(page, '4. Hold', 'Advanced held positions');
      // The sight is added before the aiming preview starts, so that the preview has it.
      await clickAction(page, 'add-sight');
      await clickAction(page, 'preview-ads');
    },
    // No weapon is picked here or in the ammunition view, so both show the one that the workshop
    // selects at the start.
    async 'weapon-workshop-firing'({ page }) {
      await openSteps(page, '5. Ammunition', '6. Custom logic');
      await clickAction(page, 'preview-hip');
    },
    async 'weapon-workshop-ammo'({ page }) {
      await openSteps(page, '5. Ammunition');
      await clickAction(page, 'new-ammo');
    },
    'weapon-workshop-details': ({ page }) => clickAction(page, 'package-json'),
    async 'weapon-workshop-test'({ page }) {
      await selectRifle(page);
      await clickAction(page, 'test');
      await waitForStatus(page, 'Test room ready');
      // Lets the room's own clock pass 0.4 s, so the picture is not of its first frame. While
      // there is no runtime the time counts as 0 and the wait goes on.
      await page.waitForFunction(() => (__weaponWorkshop.runtime?.world.time ?? 0) > 0.4);
    },
  },
);
