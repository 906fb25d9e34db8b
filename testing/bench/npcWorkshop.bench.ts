// How soon an edit shows with models at the project's size limit, and what tests leave behind.
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { convertSourceModel } from '#content/source/models/convertSourceModel.ts';
import { editGlb } from '#scene/modelFiles/editGlb.ts';
import { build } from '../../tools/build.mjs';
import { openStudioShell } from '../browser/openStudioShell.ts';
import { chooseLargeFile } from '../browser/studioControls.ts';
import { humanoidModelFiles } from '../source/humanoidModel.ts';
import { report, summary } from './measure.ts';
import { reportLeaks } from './reportLeaks.ts';

/** Two of these fill a project's 80 Mi characters of base64. */
const MODEL_BYTES = 29.9 * 1024 * 1024;

/** A character at the vertex limit. */
const { buffer } = await convertSourceModel(humanoidModelFiles('models/a.mdl', 299_900), 'models/a.mdl');

function largeModel(filler: string): Uint8Array {
  const extras = filler.repeat(MODEL_BYTES - buffer.byteLength);
  return editGlb(new Uint8Array(buffer), (description) => Object.assign(description, { extras }));
}

/** Runs in the page. Times an action until its result is laid out. */
async function timeAction([name, runs]: readonly [string, number]): Promise<number[]> {
  const times: number[] = [];
  for (let run = 0; run < runs; run++) {
    // An item is equipped only once.
    __npcWorkshop.current.equipment.length = 0;
    await new Promise(requestAnimationFrame);
    const start = performance.now();
    await __npcWorkshop.actions[name]?.();
    document.body.getBoundingClientRect();
    times.push(performance.now() - start);
  }
  return times;
}

await build();
const { page, folder, close } = await openStudioShell({ workspace: 'npcs' });
try {
  page.setDefaultTimeout(300_000);
  await page.waitForFunction(() => '__npcWorkshop' in globalThis);
  await reportLeaks(page, 'npc');

  await page.evaluate('__npcWorkshop.project.packageConfigured = true');
  for (const name of ['a', 'b']) {
    if (name === 'b') await page.evaluate("__npcWorkshop.page.run('add')");
    writeFileSync(join(folder, `${name}.glb`), largeModel(name));
    await chooseLargeFile(page, 'npc-model-file', join(folder, `${name}.glb`));
    await page.locator('#npc-model-name', { hasText: `${name}.glb` }).waitFor();
    await page.locator('#npc-import-report', { hasText: 'many vertices' }).waitFor();
  }
  const median = async (action: string) =>
    summary(await page.evaluate(timeAction, [action, 9] as const)).median;
  report('an edit, with 80 MiB of models', await median('equip'), 'ms', 50);
  report('an edit that fits 300,000 vertices again', await median('turn'), 'ms', 50);
} finally {
  await close();
}
