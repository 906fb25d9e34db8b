// Editing a weapon with a model at the size limit, and what tests leave behind. Nothing is rasterised: the times
// are the page's own work, from the input event to the end of the frame that shows it.
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { glbOf } from '#scene/testing/glbFile.ts';
import { SphereGeometry } from '#scene/three.ts';
import { build } from '../../tools/build.mjs';
import { openStudioShell } from '../browser/openStudioShell.ts';
import {
  chooseLargeFile,
  clickAction,
  fillField,
  openSection,
  waitForStatus,
} from '../browser/studioControls.ts';
import { sampleGun } from '../sampleGun.ts';
import { reportLatency } from './inputLatency.ts';
import { report } from './measure.ts';
import { reportLeaks } from './reportLeaks.ts';

await build();
const studio = await openStudioShell({ workspace: 'weapons' });
const { page } = studio;
page.setDefaultTimeout(60_000);

/**
 * Returns once the status names the file. Each import therefore needs a name of its own, or the
 * message of an earlier one could end the wait too soon.
 */
async function importGlb(name: string, bytes: Uint8Array): Promise<void> {
  writeFileSync(join(studio.folder, name), bytes);
  await chooseLargeFile(page, 'model-file', join(studio.folder, name));
  await waitForStatus(page, `Imported ${name}`);
}

try {
  await page.waitForFunction(() => '__weaponWorkshop' in globalThis);
  await openSection(page, '1. Size');
  await clickAction(page, 'add-rifle');
  await importGlb('carbine.glb', await sampleGun());
  // Measured with the light sample gun, before the dense model is in the page.
  await reportLeaks(page, 'weapon');

  // Each sphere has 252² = 63,504 vertices, few enough for 16-bit indices. Together they have
  // 952,560.
  const model = await glbOf(
    ...Array.from({ length: 15 }, () => ({ geometry: new SphereGeometry(0.3, 251, 251) })),
  );
  report('model size', model.length / 2 ** 20, 'MiB');
  // The time includes writing the file to the disk and lasts until the status reports the import.
  const start = performance.now();
  await importGlb('dense.glb', model);
  report('import', performance.now() - start, 'ms');
  // Configured, so that every edit runs the strict validation.
  await page.evaluate(() => Object.assign(__weaponWorkshop.project, { packageConfigured: true }));

  await reportLatency(page, 'a field edit', 'focusout', (run) =>
    fillField(page, 'weapon-name', `Gun ${run}`),
  );
  // Adds 1 to the run so that run 0 already differs from a scale of 1: it enters 1.01.
  await reportLatency(page, 'a change of scale', 'focusout', (run) =>
    fillField(page, 'model-scale', 1 + (run + 1) / 100),
  );
  await reportLatency(page, 'a click that places a point', 'pointerup', async (run) => {
    // Each click lands 14 pixels below the last, so a hit has to change the point's height. An
    // unchanged height means that the click was wasted, and its time would be worthless.
    const height = await page.inputValue('#point-y');
    await page.mouse.click(595, 345 + 14 * run);
    if ((await page.inputValue('#point-y')) === height) throw new Error('The click missed the model');
  });
  await clickAction(page, 'preview-hip');
  await page.mouse.move(400, 200);
  // The button stays down through all runs, so each move continues a single drag, 10 pixels
  // further to the right: x is 420 in run 1 and 430 in run 2.
  await page.mouse.down();
  await reportLatency(page, 'a drag of the held gun', 'pointermove', (run) =>
    page.mouse.move(410 + 10 * run, 200),
  );
  await page.mouse.up();
} finally {
  await studio.close();
}
