// What a person does in the Map Workshop's viewport, for browser tests, benchmarks and `npm run look`.
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { serializeDocument } from '#content/documents/documentText.ts';
import type { MapDocument } from '#content/documents/mapDocument.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { StudioShell } from './openStudioShell.ts';

export async function mapReady(page: Page): Promise<void> {
  await page.waitForFunction(() => '__studio' in globalThis);
}

export async function openMap({ page, dialogs, folder }: StudioShell, map: MapDocument): Promise<void> {
  const path = join(folder, 'house.zbm');
  writeFileSync(path, serializeDocument(map));
  await mapReady(page);
  dialogs.answer(path);
  await page.evaluate(() => __studio.actions.open?.());
}

/** Moves the free cursor over a point of the world. */
export async function pointAt(page: Page, point: Vector3Tuple): Promise<void> {
  const [x, y] = await page.evaluate(async (point) => {
    // The camera follows the page's last change in the next frame.
    await new Promise(requestAnimationFrame);
    const { camera, renderer } = __studio.world?.stage ?? {};
    if (!camera || !renderer) throw new Error('The workshop has no world');
    const { x, y } = camera.position.clone().fromArray(point).project(camera);
    const { left, top, width, height } = renderer.domElement.getBoundingClientRect();
    return [left + ((x + 1) * width) / 2, top + ((1 - y) * height) / 2] as const;
  }, point);
  await page.mouse.move(x, y);
}

export async function clickAt(page: Page, point: Vector3Tuple): Promise<void> {
  await pointAt(page, point);
  await page.mouse.down();
  await page.mouse.up();
}
