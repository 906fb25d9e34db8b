// The Vehicle Workshop's sections, dialogs and test areas.
import type { Page } from 'playwright-core';
import type { StudioShell } from '#testing/browser/openStudioShell.ts';
import { clickAction, openSection, waitForStatus } from '#testing/browser/studioControls.ts';
import { studioViews } from '../studioView.ts';

/**
 * Adds a preset and waits until it is the active entry and can be tested, so the steps after it
 * act on this vehicle and not on an earlier state.
 */
async function addPreset(page: Page, label: string): Promise<void> {
  // The global shows that the workshop's script has run; the preset buttons are used only after
  // that.
  await page.waitForFunction(() => '__vehicleWorkshop' in globalThis);
  await page.locator('#vehicle-presets').getByText(label, { exact: true }).click();
  await page.locator('#vehicle-list .active', { hasText: label }).waitFor();
  // Several buttons may match, and Playwright refuses to wait on an ambiguous locator, hence
  // `last`.
  await page.locator('[data-do="test"]:enabled').last().waitFor();
}

/**
 * Returns the steps for one view. The titles are opened strictly one after another, so the picture
 * shows what the last one leaves on screen.
 */
const sections =
  (preset: string, ...titles: string[]) =>
  async ({ page }: StudioShell) => {
    await addPreset(page, preset);
    for (const title of titles) await openSection(page, title);
  };

/**
 * The click only starts the test area; the status text tells when it is there to be pictured.
 */
const testArea =
  (preset: string) =>
  async ({ page }: StudioShell) => {
    await addPreset(page, preset);
    await clickAction(page, 'test');
    await waitForStatus(page, 'test area');
  };

export default studioViews(
  { workspace: 'vehicles' },
  {
    'studio-vehicles-model': sections('Pickup truck', '1. Model', '2. Moving'),
    'studio-vehicles-movement': sections('Motorboat', '3. Movement', 'Collision shape', '4. Seats'),
    'studio-vehicles-equipment': sections(
      'Tank',
      '5. Equipment',
      'Weapon firing',
      '6. Controls',
      'Advanced conf',
    ),
    'studio-vehicles-land': testArea('Helicopter'),
    'studio-vehicles-water': testArea('Motorboat'),
    'studio-package-details': ({ page }) => clickAction(page, 'package-json'),
    async 'studio-question'({ page }) {
      // The package holds a vehicle before `new` is clicked, so the click does not meet an empty
      // package.
      await addPreset(page, 'Tank');
      await clickAction(page, 'new');
    },
    'studio-menu': ({ page }) => page.locator('.menu-bar summary').first().click(),
  },
);
