import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { VEHICLE_PRESETS } from '#content/projects/vehicles/vehiclePresets.ts';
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
import { exportedPackage } from '#testing/testContent.ts';
import { sampleCar } from './testing/sampleCar.ts';

let studio: StudioShell;
let page: Page;
beforeAll(async () => {
  studio = await openStudioShell({ workspace: 'vehicles', size: [900, 600] });
  ({ page } = studio);
  await page.waitForFunction(() => '__vehicleWorkshop' in globalThis);
});

const text = (id: string) => page.locator(`#${id}`).textContent();

async function importModel(name: string, bytes: Uint8Array | string, status: string | RegExp): Promise<void> {
  writeFileSync(join(studio.folder, name), bytes);
  await page.setInputFiles('#vehicle-model-file', join(studio.folder, name));
  await waitForStatus(page, status);
}

async function authorBuggy(): Promise<void> {
  await clickAction(page, 'new');
  await page.locator('#vehicle-model-name', { hasText: 'No model imported' }).waitFor();
  await importModel('torn.glb', 'not a model at all, just text', /GLB|glTF/);
  expect(await text('project-name')).toBe('My Vehicles');
  await importModel('buggy.glb', await sampleCar(), 'Vehicle model imported.');
  for (const title of ['1. Model', '2. Moving', '3. Movement', '4. Seats']) await openSection(page, title);
  await fillField(page, 'vehicle-label', 'Buggy');

  await fillField(page, 'vehicle-mass', '');
  expect(await page.getAttribute('#vehicle-preview-tools [data-do="test"]', 'title')).toMatch(
    /^Resolve the listed/,
  );
  await page.keyboard.press('Control+KeyZ');
  await expect.poll(() => text('vehicle-import-report')).toBe('Model parts and configuration checked.');

  // What was typed is applied before the next edit, so that neither takes back the other.
  for (const title of ['6. Controls', 'Advanced configuration']) await openSection(page, title);
  const typed = { ...JSON.parse(await page.inputValue('#vehicle-definition-json')), accel: 7 };
  await page.locator('#vehicle-definition-json').fill(JSON.stringify(typed));
  await fillField(page, 'vehicle-mass', 1234);
  expect(JSON.parse(await page.inputValue('#vehicle-definition-json'))).toMatchObject({
    accel: 7,
    mass: 1234,
  });

  await clickAction(page, 'add-seat');
  await clickAction(page, 'pick-seat');
  await page.locator('#vehicle-viewport canvas').click();
  await waitForStatus(page, 'Placed the selected seat point.');
  expect(await page.inputValue('#vehicle-seat-position-z')).not.toBe('0');
  expect(await seriousViolations(page)).toEqual([]);
}

async function driveBuggy(): Promise<void> {
  await clickAction(page, 'test');
  await page.locator('#vehicle-test-info', { hasText: 'Buggy · 500 HP' }).waitFor();
  expect(await seriousViolations(page)).toEqual([]);
  await clickAction(page, 'enter-test');
  await page.waitForFunction(() => document.pointerLockElement);
  // Pilots hold both to descend backwards.
  await page.keyboard.press('Control+KeyS');
  await page.keyboard.down('KeyW');
  await page.waitForFunction(() => (__vehicleWorkshop.testVehicle?.pos.z ?? 0) < -2);
  await page.keyboard.up('KeyW');
  await page.keyboard.press('Escape');
  await page.waitForFunction(() => !document.pointerLockElement);
  expect(studio.dialogs.shown).toEqual([]);
  await clickAction(page, 'reset-test');
  expect(await page.evaluate(() => __vehicleWorkshop.testVehicle?.pos.z)).toBeCloseTo(0, 0);
  await page.keyboard.press('Escape');
  await page.locator('#vehicle-preview-tools').waitFor();
}

async function saveAndReopen(): Promise<void> {
  const [file, damaged] = [join(studio.folder, 'pack.zbvehicles'), join(studio.folder, 'damaged.zbvehicles')];
  studio.dialogs.answer(file);
  await page.keyboard.press('Control+KeyS');
  await waitForStatus(page, 'Saved pack.zbvehicles');
  expect(await text('project-name')).toBe('Garage');
  await fillField(page, 'vehicle-label', 'Unsaved');
  writeFileSync(damaged, readFileSync(file, 'utf8').replace('"vehicles": [', '"cars": ['));
  for (const [path, status, label] of [
    [damaged, 'A vehicle project needs 1–32 vehicles', 'Unsaved'],
    [file, 'Vehicle project opened.', 'Buggy'],
  ] as const) {
    studio.dialogs.answer(path);
    await clickAction(page, 'open');
    await answerQuestion(page, true);
    await waitForStatus(page, status);
    expect(await text('vehicle-list')).toBe(label);
  }
}

test('a model becomes a car that is driven, saved, exported and driven in the game', {
  retry: 0,
}, async () => {
  await authorBuggy();
  await driveBuggy();
  await setPackageDetails(page, 'garage', 'Garage');
  await saveAndReopen();
  studio.dialogs.answer(studio.folder);
  await clickAction(page, 'export');
  await waitForStatus(page, 'Exported to');

  const game = await openGame({ files: exportedPackage(join(studio.folder, 'garage')) });
  await game.play();
  await game.evaluate(async ({ services, player }) => {
    await services.vehicles.ready('garage.car');
    services.vehicles.create('garage.car', { at: { x: player.pos.x + 2, y: player.pos.y, z: player.pos.z } });
  });
  await game.hold('KeyF', 0.2);
  await game.hold('KeyW', 2);
  const [buggy] = await game.evaluate(({ services }) =>
    services.vehicles.all().map(services.vehicles.inspect),
  );
  expect(buggy?.seats.map(({ occupied }) => occupied)).toEqual([true, false, false]);
  expect(buggy?.speed).toBeGreaterThan(3);
});

test('a click in a list at the edge of its panel chooses one object', async () => {
  for (const title of ['1. Model', '2. Moving']) await openSection(page, title);
  const list = page.locator('#vehicle-part-nodes');
  await list.evaluate((element) => {
    element.scrollIntoView({ block: 'end' });
    element.closest('aside')!.scrollTop -= 60;
  });
  const { x, y } = (await list.boundingBox())!;
  await page.mouse.move(x + 30, y + 30);
  await page.mouse.down();
  await page.mouse.move(x + 31, y + 30);
  await page.mouse.up();
  expect(await list.locator('option:checked').count()).toBe(1);
});

test("a click on a heading that its panel's edge cuts opens or closes the section", async () => {
  for (const title of ['1. Model', '2. Moving']) await openSection(page, title);
  const heading = page.locator('summary', { hasText: '3. Movement' });
  const isOpen = () => heading.evaluate((element) => element.matches('[open] > *'));
  const before = await isOpen();
  await heading.evaluate((element) => {
    const { top, height } = element.getBoundingClientRect();
    const panel = element.closest('aside')!;
    panel.scrollTop += top + height / 2 - panel.getBoundingClientRect().bottom;
  });
  const { x, y } = (await heading.boundingBox())!;
  await page.mouse.move(x + 40, y + 12);
  await page.mouse.down();
  // The hand moves a little, over a letter's middle.
  await page.mouse.move(x + 47, y + 12);
  await page.waitForTimeout(100);
  await page.mouse.up();
  expect(await isOpen()).toBe(!before);
});

test('a draft with junk in any one place is shown without an error', async () => {
  const failures = await page.evaluate(async () => {
    await __vehicleWorkshop.addPreset('tank');
    const { current, refresh } = __vehicleWorkshop;
    const failures: string[] = [];
    const visit = async (parent: Record<string, unknown>, key: string): Promise<void> => {
      const value = parent[key];
      for (const junk of [null, 'junk']) {
        parent[key] = junk;
        await refresh();
        if (document.querySelector('#vehicle-status.error')) failures.push(`${key}: ${junk}`);
      }
      parent[key] = value;
      if (typeof value !== 'object' || value === null) return;
      const members = Object.keys(value).slice(0, Array.isArray(value) ? 1 : undefined);
      for (const member of members) await visit(value as Record<string, unknown>, member);
    };
    for (const key of ['label', 'definition']) await visit(current as never, key);
    await refresh();
    return failures;
  });
  expect(failures).toEqual([]);
});

test('every preset can be boarded in its test area', async () => {
  const ids = VEHICLE_PRESETS.map(({ id }) => id);
  const boarded = await page.evaluate(async (presets) => {
    const boarded = [];
    for (const id of presets) {
      await __vehicleWorkshop.addPreset(id);
      const { current } = __vehicleWorkshop;
      // Edits are ignored meanwhile.
      for (const action of ['test', 'enter-test', 'undo', 'remove']) {
        await __vehicleWorkshop.actions[action]?.();
      }
      await __vehicleWorkshop.addPreset(id);
      const player = __vehicleWorkshop.runtime?.world.player;
      if ((player?.inVehicle || player?.aboard) && __vehicleWorkshop.current === current) boarded.push(id);
      await __vehicleWorkshop.actions.stop?.();
    }
    return boarded;
  }, ids);
  expect(boarded).toEqual(ids);
});

test('tests leave the spawn catalogue and the renderer as they were', async () => {
  expect(await workshopLeaks(page, 'vehicle', 3)).toEqual(NO_LEAKS);
});

test('a held Ctrl+Z undoes one step after the other, also on a slow computer', async () => {
  for (const label of ['Van', 'Bus']) await fillField(page, 'vehicle-label', label);
  await page.evaluate(() => {
    (document.activeElement as HTMLElement).blur();
    const request = requestAnimationFrame.bind(window);
    window.requestAnimationFrame = (frame) =>
      request((time) => {
        const end = performance.now() + 50;
        frame(time);
        while (performance.now() < end);
      });
    const label = document.querySelector<HTMLInputElement>('#vehicle-label');
    window.addEventListener('keydown', () => {
      document.body.dataset.atLastPress = label?.value;
    });
  });
  await page.keyboard.down('Control');
  const presses: Promise<void>[] = [];
  for (let repeats = 0; repeats < 30; repeats++) {
    presses.push(page.keyboard.down('KeyZ'));
    await sleep(30);
  }
  await Promise.all(presses);
  await page.keyboard.up('KeyZ');
  await page.keyboard.up('Control');
  expect(await page.getAttribute('body', 'data-at-last-press')).not.toMatch(/Van|Bus/);
});
