import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { encodeBase64 } from '#core/base64.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { editGlb } from '#scene/modelFiles/editGlb.ts';
import type { Mesh, MeshStandardMaterial } from '#scene/three.ts';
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
import { sampleGun } from '#testing/sampleGun.ts';
import { exportedPackage } from '#testing/testContent.ts';

const PIXEL =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==';

let studio: StudioShell;
let page: Page;
beforeAll(async () => {
  studio = await openStudioShell({ workspace: 'weapons', size: [900, 600] });
  ({ page } = studio);
  await page.waitForFunction(() => '__weaponWorkshop' in globalThis);
});

const text = (id: string) => page.locator(`#${id}`).textContent();
const stats = (shown: string | RegExp) => page.locator('#weapon-test-stats', { hasText: shown }).waitFor();

/** Moves a model's geometry into a `data:` URL, and gives it a texture in another. */
function withDataUrls(glb: Uint8Array): Uint8Array {
  const binary = glb.subarray(28 + Buffer.from(glb).readUInt32LE(12));
  const uri = `data:application/octet-stream;base64,${encodeBase64(binary)}`;
  return editGlb(glb, (file) => {
    file.buffers = [{ byteLength: binary.length, uri }];
    file.images = [{ uri: PIXEL }];
    file.textures = [{ source: 0 }];
    (file.materials as object[]).fill({
      name: 'wood',
      pbrMetallicRoughness: { baseColorTexture: { index: 0 } },
    });
  });
}

const showsWoodTexture = () =>
  page.evaluate(() => {
    let found = false;
    __weaponWorkshop.camera.parent?.traverse((node) => {
      const { material } = node as Partial<Mesh<never, MeshStandardMaterial>>;
      found ||= material?.name === 'wood' && Boolean(material.map);
    });
    return found;
  });

/** Clicks the place on the screen where a point of gun space is drawn. */
async function clickPoint(...point: Vector3Tuple): Promise<void> {
  const { x, y } = await page.evaluate(async (point) => {
    await new Promise(requestAnimationFrame);
    const { camera, renderer } = __weaponWorkshop;
    const { left, top, width, height } = renderer.domElement.getBoundingClientRect();
    const { x, y } = camera.position.clone().fromArray(point).project(camera);
    return { x: left + ((1 + x) * width) / 2, y: top + ((1 - y) * height) / 2 };
  }, point);
  await page.mouse.click(x, y);
}

async function authorCarbine(): Promise<void> {
  await page.locator('#weapon-list > button').nth(1).click();
  writeFileSync(join(studio.folder, 'carbine.glb'), withDataUrls(await sampleGun()));
  await page.setInputFiles('#model-file', join(studio.folder, 'carbine.glb'));
  await waitForStatus(page, 'Imported carbine.glb');
  expect(await showsWoodTexture()).toBe(true);
  for (const step of ['2. Fit', '4. Hold', '5. Ammunition']) await openSection(page, step);
  await clickAction(page, 'mark-front');
  await clickPoint(1.45, 0, 0.06);
  await clickAction(page, 'mark-rear');
  await clickPoint(-1.4, 0, 0.07);
  await clickAction(page, 'align-model');
  await waitForStatus(page, 'Model aligned');
  await clickAction(page, 'fit');
  await openSection(page, '3. Hands');
  await page.selectOption('#point', 'muzzle:0');
  await openSection(page, 'Advanced point');
  for (const [id, value] of Object.entries({ 'point-x': 0, 'point-y': 0.035, 'point-z': -0.7 }))
    await fillField(page, id, value);
  await clickAction(page, 'add-sight');

  // A redraw in mid-word keeps the text and the caret.
  await page.locator('#weapon-name').fill('Carb');
  await page.evaluate(() => __weaponWorkshop.refresh());
  await page.keyboard.type('ine');
  await fillField(page, 'magazine', 7);
  await fillField(page, 'rpm', '');
  await waitForStatus(page, 'Fire rate must be more than 0');
  expect(await page.inputValue('#rpm')).toBe('429');
  await fillField(page, 'range', 1);
  await page.locator('#status').click();
  await page.keyboard.press('Control+KeyZ');
  await expect.poll(() => page.inputValue('#range')).toBe('240');
  // From the field after the last one, step by step.
  await fillField(page, 'rpm', 100);
  await fillField(page, 'range', 2);
  for (const [field, value] of [
    ['range', '240'],
    ['rpm', '429'],
  ] as const) {
    await page.keyboard.press('Control+KeyZ');
    await expect.poll(() => page.inputValue(`#${field}`)).toBe(value);
  }

  await clickAction(page, 'new-ammo');
  const save = page.getByRole('button', { name: 'Save ammo type' });
  await page.fill('#ammo-form [name="id"]', '9Slug');
  await save.click();
  expect(await page.locator('#ammo-form :invalid').count()).toBe(1);
  await page.fill('#ammo-form [name="id"]', 'pistol');
  await save.click();
  expect(await text('ammo-error')).toBe('Choose a unique ammo ID');
  expect(await seriousViolations(page)).toEqual([]);
  await page.fill('#ammo-form [name="id"]', 'slug');
  await save.click();
  await waitForStatus(page, 'Ammunition saved');
}

async function tryCarbine(): Promise<void> {
  await clickAction(page, 'test');
  await stats('Carbine | 7/7 loaded, 28 spare | hip | dummy 100 HP');
  await expect.poll(showsWoodTexture).toBe(true);
  expect(await page.getAttribute('.menu-bar [data-do="save"]', 'title')).toBe('Return to editing first');
  expect(await seriousViolations(page)).toEqual([]);
  const spread = () => page.evaluate('__weaponWorkshop.runtime.world.player.item.def.spread');
  expect(await spread()).toBe(0);
  await page.uncheck('#alignment');
  await expect.poll(spread).toBe(0.019);
  await page.check('#alignment');
  await page.check('#weapon-aim');
  await stats('aiming');
  await clickAction(page, 'shoot');
  await waitForStatus(page, /hit: \d+ damage/);
  await page.keyboard.press('Space');
  await stats('6/7 loaded');

  await page.evaluate(() => {
    const { mode, player } = __weaponWorkshop.runtime?.world ?? {};
    if (player) mode?.game.vitals.damage(player, 1000);
  });
  await stats('7/7 loaded, 28 spare | aiming');
  await page.mouse.click(450, 250);
  await page.locator('#weapon-view-label', { hasText: 'Esc releases the mouse' }).waitFor();
  await page.keyboard.press('KeyC');
  expect(await page.evaluate(() => __weaponWorkshop.runtime?.world.view.id)).toBe('third');
  await page.mouse.down();
  await stats(/\| [0-6]\/7 loaded/);
  await page.mouse.up();
  await page.keyboard.press('Escape');
  await page.locator('#weapon-view-label', { hasText: 'Click to play' }).waitFor();
  await page.keyboard.press('Escape');
  await waitForStatus(page, 'Returned to editing');
}

async function saveAndReopen(): Promise<void> {
  const [file, damaged] = [join(studio.folder, 'pack.zbweapons'), join(studio.folder, 'damaged.zbweapons')];
  // An edit made while the save dialog is open stays unsaved.
  let confirm = (_path: string): void => {};
  studio.dialogs.answer(new Promise((resolve) => (confirm = resolve)));
  await clickAction(page, 'save');
  await fillField(page, 'magazine', 9);
  confirm(file);
  await waitForStatus(page, 'Weapon project saved.');
  expect(await text('project-name')).toBe('Armory •');

  writeFileSync(damaged, readFileSync(file, 'utf8').replace('"emitters"', '"barrels"'));
  for (const [path, status, magazine] of [
    [damaged, 'Weapon draft is missing its hands', '9'],
    [file, 'Opened pack.zbweapons', '7'],
  ] as const) {
    studio.dialogs.answer(path);
    await clickAction(page, 'open');
    await answerQuestion(page, true);
    await waitForStatus(page, status);
    await page.locator('#weapon-list > button').nth(1).click();
    expect(await page.inputValue('#magazine')).toBe(magazine);
  }
}

test('cancelling a dialog with typed values leaves the page as it was', async () => {
  await openSection(page, '5. Ammunition');
  await clickAction(page, 'new-ammo');
  await page.fill('#ammo-form [name="name"]', 'Slugs');
  await page.getByRole('button', { name: 'Cancel' }).click();
  await page.locator('#ammo-form').waitFor({ state: 'detached' });
  expect(await page.locator('canvas').count()).toBe(1);
});

test('a model becomes a gun that is tried, saved, exported and fired in the game', { retry: 0 }, async () => {
  await authorCarbine();
  expect(await seriousViolations(page)).toEqual([]);
  expect(await page.locator(':disabled:not([title], option, fieldset)').count()).toBe(0);
  await tryCarbine();
  await setPackageDetails(page, 'armory', 'Armory');
  await saveAndReopen();
  studio.dialogs.answer(studio.folder);
  await clickAction(page, 'export');
  await waitForStatus(page, 'Exported');

  const game = await openGame({ files: exportedPackage(join(studio.folder, 'armory')) });
  await game.play();
  const name = await game.evaluate(({ player, equip, spawn }) => {
    equip(player, 'armory.ak');
    Object.assign(player, { yaw: 0, pitch: 0 });
    spawn(player.pos.x, player.pos.z - 5);
    return player.item.def.name;
  });
  await game.step(1);
  await game.page.mouse.down();
  await game.step();
  const result = await game.evaluate(({ world, player, game }) => ({
    ammo: player.item.ammo,
    hurt: world.characters.filter(({ health, maxHealth }) => health < maxHealth).length,
    issues: game.world.packages.issues,
  }));
  expect([name, result]).toEqual(['Carbine', { ammo: 6, hurt: 1, issues: [] }]);
});

test('a draft with junk in any one place is either refused or shown', async () => {
  const failures = await page.evaluate(async () => {
    const { current, snapshot, refresh } = __weaponWorkshop;
    const failures: string[] = [];
    const visit = async (parent: Record<string, unknown>, key: string): Promise<void> => {
      const value = parent[key];
      for (const junk of [null, 'junk', { a: 1 }]) {
        parent[key] = junk;
        const isAccepted = await Promise.resolve()
          .then(snapshot)
          .then(Boolean, () => false);
        if (isAccepted) await refresh().catch(() => failures.push(`${key}: ${JSON.stringify(junk)}`));
      }
      parent[key] = value;
      if (typeof value !== 'object' || value === null) return;
      for (const member of Object.keys(value)) await visit(value as Record<string, unknown>, member);
    };
    for (const key of Object.keys(current)) await visit(current as never, key);
    await refresh();
    return failures;
  });
  expect(failures).toEqual([]);
});

test('the test room shows the scope that one aims through', async () => {
  await clickAction(page, 'add-rifle');
  await page.selectOption('#builtin-model', 'dmr');
  await clickAction(page, 'test');
  await page.check('#weapon-aim');
  await page.locator('#scope').waitFor();
  await clickAction(page, 'stop');
  await page.locator('#scope').waitFor({ state: 'hidden' });
});

test('tests leave the game’s tables and the renderer as they were', async () => {
  expect(await workshopLeaks(page, 'weapon', 3)).toEqual(NO_LEAKS);
});
