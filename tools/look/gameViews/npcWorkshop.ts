import type { Page } from 'playwright-core';
import { clickAction, openSection } from '#testing/browser/studioControls.ts';
import { gmaFile } from '#testing/source/gmaFile.ts';
import { modelFiles } from '#testing/source/modelFiles.ts';
import { studioViews } from '../studioView.ts';

/** Waits for the model, then leaves only the named sections open. */
async function show(page: Page, ...sections: string[]): Promise<void> {
  await page.getByText('Model checked').waitFor();
  if (sections.length > 0) await page.getByText('1. Model and appearance').click();
  for (const section of sections) await openSection(page, section);
}

export default studioViews(
  { workspace: 'npcs' },
  {
    'npc-workshop': ({ page }) => show(page),
    async 'npc-workshop-animations'({ page }) {
      await show(page, '2. Animations', 'Match skeleton bones');
      await page.locator('#npc-preview-action').selectOption('run');
    },
    async 'npc-workshop-settings'({ page }) {
      await show(page, '3. Body', '4. Equipment', '5. Behavior', '6. Custom logic');
      await clickAction(page, 'equip');
      await page.locator('#npc-show-body').check();
    },
    async 'npc-workshop-source-picker'({ page }) {
      await show(page);
      const files = ['guard', 'medic', 'pilot'].flatMap((name) => [
        ...modelFiles({ path: `models/player/${name}.mdl`, materials: [name], assets: {} }),
      ]);
      const buffer = Buffer.from(gmaFile(files, { title: 'Harbour crew' }));
      await page.locator('#npc-model-file').setInputFiles({ name: 'crew.gma', mimeType: '', buffer });
      await page.locator('#npc-source-picker').waitFor();
    },
    async 'npc-workshop-test-room'({ page }) {
      await show(page, '4. Equipment');
      await clickAction(page, 'equip');
      await clickAction(page, 'test');
      await page.locator('#npc-test-tools').waitFor();
    },
  },
);
