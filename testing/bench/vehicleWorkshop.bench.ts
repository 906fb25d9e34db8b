// Editing a vehicle pack whose models are at the size limit, and what tests leave behind.
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { SphereGeometry } from '#scene/three.ts';
import { sampleCar } from '#studio/vehicles/testing/sampleCar.ts';
import { build } from '../../tools/build.mjs';
import { openStudioShell } from '../browser/openStudioShell.ts';
import { chooseLargeFile, fillField, openSection, setPackageDetails } from '../browser/studioControls.ts';
import { reportLatency } from './inputLatency.ts';
import { report } from './measure.ts';
import { reportLeaks } from './reportLeaks.ts';

await build();
const studio = await openStudioShell({ workspace: 'vehicles' });
const { page } = studio;
// Applies to every wait on this page that sets no timeout of its own. The large models need far
// more than Playwright's usual 30 seconds.
page.setDefaultTimeout(300_000);
try {
  // The hook appears only once the page's code has run, and the loop below calls it.
  await page.waitForFunction(() => '__vehicleWorkshop' in globalThis);
  await reportLeaks(page, 'vehicle');

  // A sphere has (segments + 1)² vertices: 292,681 for 540 and 564,001 for 750. Both models are
  // loaded before the edits are timed.
  for (const segments of [540, 750]) {
    const model = await sampleCar({ body: new SphereGeometry(1, segments, segments) });
    const path = join(studio.folder, `car-${segments}.glb`);
    report('model size', model.length / 2 ** 20, 'MiB');
    writeFileSync(path, model);
    await page.evaluate(() => __vehicleWorkshop.addPreset('car'));
    await chooseLargeFile(page, 'vehicle-model-file', path);
    // The file's name alone doesn't end the wait: the test button must be enabled too before the
    // next preset is added.
    await page.locator('#vehicle-model-name', { hasText: `car-${segments}` }).waitFor();
    await page.locator('#vehicle-preview-tools [data-do="test"]:enabled').waitFor();
  }
  await setPackageDetails(page, 'heavy');
  await page.getByText('Ready to export').waitFor();
  await openSection(page, '1. Model');
  await reportLatency(page, 'a field edit', 'focusout', (run) =>
    fillField(page, 'vehicle-label', `Car ${run}`),
  );
  // Each run enters another value, 1.02 for run 1 and 1.03 for run 2, so that there is a change to
  // handle.
  await reportLatency(page, 'a change of scale', 'focusout', (run) =>
    fillField(page, 'vehicle-model-scale', 1.01 + run / 100),
  );
} finally {
  await studio.close();
}
