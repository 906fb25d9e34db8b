import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { box, glbOf } from '#scene/testing/glbFile.ts';
import { seriousViolations } from '#testing/browser/accessibility.ts';
import { openGame } from '#testing/browser/openGame.ts';
import { openStudioShell, type StudioShell } from '#testing/browser/openStudioShell.ts';
import {
  answerQuestion,
  clickAction,
  fillField,
  openSection,
  setPackageDetails,
  waitForStatus,
} from '#testing/browser/studioControls.ts';
import { NO_LEAKS, workshopLeaks } from '#testing/browser/workshopLeaks.ts';
import { browserPlayer } from '#testing/sandbox/browserPlayer.ts';
import { clickAt } from '#testing/sandbox/builds.ts';
import { exportedPackage } from '#testing/testContent.ts';

const BENCH_PACK = `export default { assets: { bench: { type: 'model', url: 'bench.glb',
  creator: { label: 'Bench', size: [0.5, 1, 2], offset: [0, 0, 0], footprint: [] } } } };`;

let studio: StudioShell;
let page: Page;
beforeAll(async () => {
  const files = {
    'assetpacks/town/manifest.json': '{ "id": "town", "version": "1.0.0", "entry": "index.js" }',
    'assetpacks/town/index.js': BENCH_PACK,
    'assetpacks/town/bench.glb': await glbOf({ geometry: box(0.5, 1, 2) }),
  };
  studio = await openStudioShell({ workspace: 'objects', size: [900, 600], files });
  ({ page } = studio);
  await page.waitForFunction(() => '__objectWorkshop' in globalThis);
});

const shows = (id: string, text: string) => page.locator(`#${id}`, { hasText: text }).waitFor();
const powered = () =>
  page.evaluate(() => {
    const objects = __objectWorkshop.world?.objects;
    return objects?.all().map((handle) => objects.inspect(handle).on);
  });

async function act(action: string, status: string): Promise<void> {
  await clickAction(page, action);
  await waitForStatus(page, status);
}

async function authorSwitch(): Promise<void> {
  await page.selectOption('#object-preset', 'switch');
  await page.selectOption('#installed-object-model', 'town:bench');
  expect(await page.evaluate(() => __objectWorkshop.dirty)).toBe(false);
  await act('add', 'Added Switch only.');
  await act('use-installed-model', 'Installed model selected');
  await page.waitForFunction(() => __objectWorkshop.modelReady);
  expect(await page.inputValue('#size-x')).toBe('2');

  await page.locator('#object-label').fill('');
  await page.keyboard.type('Pillar');
  writeFileSync(join(studio.folder, 'pillar.glb'), await glbOf({ geometry: box(0.5, 1.9, 0.5) }));
  await page.setInputFiles('#object-model-file', join(studio.folder, 'pillar.glb'));
  await waitForStatus(page, 'Model imported');
  await page.check('#has-health');
  await page.locator('#object-mass').fill('');
  await page.keyboard.type('2.5');
  await act('apply', 'Object settings applied');
  await fillField(page, 'size-y', 7);
  await act('apply', 'Object settings applied');
  await page.keyboard.press('Control+KeyZ');
  await expect.poll(() => page.inputValue('#size-y')).toBe('1.9');
  expect(await page.evaluate(() => __objectWorkshop.project.objects[1]?.definition)).toMatchObject({
    label: 'Pillar',
    physics: { mass: 2.5 },
  });
  for (const title of ['Use, signals', 'Explosion', 'Advanced physics', 'Custom behavior'])
    await openSection(page, title);
  expect(await seriousViolations(page)).toEqual([]);
}

async function trySwitch(): Promise<void> {
  await act('test', 'Test room active');
  await act('damage', 'Hit for 25 damage: 75 health left.');
  await shows('object-live-state', 'Health: 75 · Fixed');
  await page.waitForFunction(() => (__objectWorkshop.world?.player?.cooldown ?? 1) <= 0);
  await act('shoot', 'Fired a real rifle round');
  await page.locator('#object-live-state', { hasNotText: 'Health: 75' }).waitFor();
  expect(await seriousViolations(page)).toEqual([]);

  await page.mouse.click(415, 220);
  await shows('object-view-label', 'Esc releases the mouse');
  await page.keyboard.down('KeyW');
  await page.waitForFunction(() => (__objectWorkshop.world?.player?.pos.z ?? 7) < 2.5);
  await page.keyboard.up('KeyW');
  await page.keyboard.press('KeyF');
  await expect.poll(powered).toEqual([true, true]);
  await page.keyboard.press('Escape');
  await shows('object-view-label', 'click to walk');
  await clickAction(page, 'toggle');

  await clickAction(page, 'room-add');
  await expect.poll(powered).toHaveLength(3);
  await page.keyboard.press('Escape');
  await answerQuestion(page, false);
  await page.keyboard.press('Control+KeyZ');
  await expect.poll(powered).toEqual([false, false]);
  await page.locator('#assembly-label').press('Control+KeyS');
  expect([await page.locator('#assembly-label:focus').count(), studio.dialogs.shown]).toEqual([1, []]);
  await act('room-capture', 'Assembly saved in this pack');
  await act('room-capture', 'Choose a new assembly ID');
  await clickAction(page, 'assembly-restore');
  await shows('room-connections', 'wire #3');
  await page.evaluate(() => {
    const [tested] = __objectWorkshop.world?.objects.all() ?? [];
    if (tested) __objectWorkshop.world?.objects.remove(tested);
  });
  await shows('object-live-state', 'Tested object removed');
  expect(await page.locator('#room-part option:checked').textContent()).toBe('Choose a part…');
  await page.keyboard.press('Escape');
  await waitForStatus(page, 'Returned to editing');
}

test('a model becomes a switch that is tried, wired, saved, exported and used in the game', {
  retry: 0,
}, async () => {
  await authorSwitch();
  await trySwitch();
  await setPackageDetails(page, 'props');
  const file = join(studio.folder, 'props.zbobjects');
  studio.dialogs.answer(file, file, studio.folder);
  await act('save', 'Object project saved.');
  await act('open', 'Opened props.zbobjects.');
  await act('export', 'Exported');

  const game = await openGame({
    mode: 'sandbox',
    size: [900, 600],
    files: exportedPackage(join(studio.folder, 'props')),
  });
  const player = browserPlayer(game);
  await game.play();
  await player.select('assembly:props.my-assembly', 'My assembly');
  await clickAt(player, [0, 0, -2.6]);
  await player.aim((await player.survey()).objects[0]?.position ?? [0, 0, 0]);
  await player.interact();
  expect((await player.survey()).objects.map(({ on }) => on)).toEqual([true, true]);
  expect(await game.evaluate(({ world }) => world.objectModels.isLoaded('props.switch.model'))).toBe(true);
});

test('tests leave the spawn catalogue and the renderer as they were', async () => {
  expect(await workshopLeaks(page, 'object', 3)).toEqual(NO_LEAKS);
});
