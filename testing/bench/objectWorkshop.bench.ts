// Editing an object pack at the size limit, and what tests leave behind. Nothing is rasterised: the times are the
// page's own work, from the input event to the end of the frame that shows it.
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
  setPackageDetails,
  waitForStatus,
} from '../browser/studioControls.ts';
import { reportLatency } from './inputLatency.ts';
import { report } from './measure.ts';
import { reportLeaks } from './reportLeaks.ts';

await build();
const studio = await openStudioShell({ workspace: 'objects' });
const { page } = studio;
page.setDefaultTimeout(300_000);

async function addDenseObject(spheres: number): Promise<void> {
  const model = await glbOf(
    ...Array.from({ length: spheres }, () => ({ geometry: new SphereGeometry(0.3, 251, 251) })),
  );
  writeFileSync(join(studio.folder, 'dense.glb'), model);
  await clickAction(page, 'add');
  await waitForStatus(page, 'Added');
  const start = performance.now();
  await chooseLargeFile(page, 'object-model-file', join(studio.folder, 'dense.glb'));
  await waitForStatus(page, 'Model imported');
  report(`import of ${(model.length / 2 ** 20).toFixed(1)} MiB`, performance.now() - start, 'ms');
}

try {
  await page.selectOption('#object-preset', 'canister');
  await clickAction(page, 'add');
  await reportLeaks(page, 'object');

  // Configured, so that the export check validates the whole pack after every change.
  await setPackageDetails(page, 'dense');
  await addDenseObject(7);
  await addDenseObject(15);
  await reportLatency(page, 'a typed value', 'input', (run) =>
    fillField(page, 'object-label', `Rock ${run}`),
  );
  await reportLatency(page, 'Apply with a new model scale', 'click', async (run) => {
    await fillField(page, 'model-scale', 1 + (run + 1) / 100);
    await clickAction(page, 'apply');
  });
  await reportLatency(page, 'undo', 'click', () => page.locator('[data-do="undo"]').dispatchEvent('click'));
} finally {
  await studio.close();
}
