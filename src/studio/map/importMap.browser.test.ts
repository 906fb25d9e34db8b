// From the Map Workshop's Import command, through the real shell and its worker, to a map with its report.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { mapReady } from '#testing/browser/mapControls.ts';
import { openStudioShell } from '#testing/browser/openStudioShell.ts';
import { clickAction, waitForStatus } from '#testing/browser/studioControls.ts';
import { courtyardMap } from '#testing/source/courtyardMap.ts';
import { vtfFile } from '#testing/source/vtfFile.ts';

test('a BSP is imported with its textures, doors and report, and saved', async () => {
  const { page, dialogs, folder } = await openStudioShell({ workspace: 'map' });
  const [bsp, saved] = [join(folder, 'court (old).bsp'), join(folder, 'court.zbm')];
  const tiles = join(folder, 'materials/tile');
  mkdirSync(tiles, { recursive: true });
  writeFileSync(join(tiles, 'tilefloor001a.vmt'), 'LightmappedGeneric { $basetexture "tile\\red" }');
  writeFileSync(join(tiles, 'red.vtf'), vtfFile({ width: 1, height: 1, mips: [[255, 0, 0, 255]] }));
  await mapReady(page);
  await waitForStatus(page, 'Ready.');

  writeFileSync(bsp, courtyardMap().fill(21, 4, 5));
  dialogs.answer(bsp);
  await clickAction(page, 'import-bsp');
  await waitForStatus(page, 'Unsupported Source BSP version 21; supported: 19 and 20');

  writeFileSync(bsp, courtyardMap());
  dialogs.answer(folder, bsp, saved);
  await clickAction(page, 'source-content');
  await waitForStatus(page, '(1 total this session)');
  await clickAction(page, 'import-bsp');
  await waitForStatus(page, 'BSP imported with textures and engine doors.');
  const report = JSON.parse(await page.locator('#import-report pre').innerText());
  expect(report).toMatchObject({
    skippedDisplacements: 1,
    // One from the map's pakfile, one from the content folder.
    textureImport: { original: 2, missing: [], errors: [] },
    doorConversion: { count: 1, genericReplacements: 1, fit: { needsFit: [] } },
  });
  expect(await page.evaluate(() => __studio.world?.doors.list.length)).toBe(2);

  await clickAction(page, 'close-import-report');
  await clickAction(page, 'save');
  await waitForStatus(page, 'Map saved.');
  expect(JSON.parse(readFileSync(saved, 'utf8'))).toMatchObject({
    id: 'court--old-',
    label: 'court (old)',
    data: { importReport: report },
  });
});
