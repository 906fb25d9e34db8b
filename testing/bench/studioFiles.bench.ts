// Opens, saves and exports files near their size limits, from a real page through the bridge to the disk.
import { statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { serializeDocument } from '#content/documents/documentText.ts';
import { newMap } from '#content/documents/newDocument.ts';
import { embedModel } from '#content/projects/embeddedModel.ts';
import { GUARD, projectOf } from '#content/projects/npcs/testing/npcFixtures.ts';
import type { StudioBridge } from '#content/projects/studioBridge.ts';
import { MIB } from '#desktop/files/sizeLimit.ts';
import { build } from '../../tools/build.mjs';
import { openStudioShell } from '../browser/openStudioShell.ts';
import { report } from './measure.ts';

const LIMIT_MS = 5000;

/** The test character's GLB, padded with zeros. */
function largeModel(bytes: number) {
  const glb = Buffer.concat([Buffer.from(GUARD.model?.data ?? '', 'base64')], bytes);
  glb.writeUInt32LE(bytes, 8);
  return embedModel('guard.glb', glb);
}

await build();
const { page, folder, dialogs, close } = await openStudioShell();
const [map, project] = [join(folder, 'large.zbm'), join(folder, 'large.zbnpcs')];
writeFileSync(map, serializeDocument(newMap()).padEnd(63 * MIB));
const model = largeModel(29 * MIB);
writeFileSync(project, JSON.stringify(projectOf({ ...GUARD, model }, { ...GUARD, id: 'second', model })));

/** Sends the text that was last opened. It stays in the page, so that only the bridge is timed. */
async function measure(request: keyof StudioBridge, file: string, answer = file): Promise<void> {
  dialogs.answer(answer);
  const ms = await page.evaluate(async (request) => {
    const state = globalThis as { text?: string };
    const send = zembrickStudio?.[request] as (text?: string) => Promise<{ text?: string }>;
    const start = performance.now();
    state.text = (await send(state.text)).text ?? state.text;
    return performance.now() - start;
  }, request);
  report(`${request}, ${Math.round(statSync(file).size / MIB)} MiB`, ms, 'ms', LIMIT_MS);
}

try {
  await measure('open', map);
  await measure('save', map);
  await measure('npcOpen', project);
  await measure('npcSave', project);
  await measure('npcExport', project, folder);
} finally {
  await close();
}
