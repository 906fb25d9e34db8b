// From an empty Studio to the running game: something from each workspace is tried, saved and exported there; then all of
// it is installed together, and met in the started program and on a dedicated server.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { isMouseCaptured } from '../browser/gamePage.ts';
import { clickAt, mapReady } from '../browser/mapControls.ts';
import { controlPage } from '../browser/openGame.ts';
import { openStudioShell, type StudioShell } from '../browser/openStudioShell.ts';
import { startProgram } from '../browser/startProgram.ts';
import {
  clickAction,
  fillField,
  openSection,
  setPackageDetails,
  waitForStatus,
} from '../browser/studioControls.ts';
import { guideFiles } from '../moddingGuide.ts';
import { exportedPackage, type PackageFiles } from '../testContent.ts';
import { joinFromMenu } from './joinFromMenu.ts';
import { startServerProcess } from './serverProcess.ts';

/** The spawn entries of the workshops' addons and of the modding guide's, and the replicated type of what each creates. */
const SPAWNS = [
  ['Harbour rifle', 'pickup'],
  ['Harbour guard', 'character'],
  ['Harbour lamp', 'object'],
  ['Harbour car', 'vehicle'],
  ['Red beacon', 'object'],
] as const;

const openWorkspace = (page: Page, title: string) => page.getByRole('link', { name: title }).click();

async function save({ page, dialogs, folder }: StudioShell, name: string): Promise<string> {
  const path = join(folder, name);
  dialogs.answer(path);
  await page.keyboard.press('Control+KeyS');
  await waitForStatus(page, /Saved |(Map|project) saved/);
  return path;
}

async function buildMap(studio: StudioShell): Promise<PackageFiles> {
  const { page } = studio;
  await openWorkspace(page, 'Map Workshop');
  await mapReady(page);
  await clickAt(page, [6, 2, 4]);
  await waitForStatus(page, 'Object placed.');
  await page.locator('summary', { hasText: 'Test' }).click();
  await page.getByLabel('Playtest game mode').selectOption('sandbox');
  await clickAction(page, 'play');
  await page.getByText('Health 100 · Free Mode').waitFor();
  await clickAction(page, 'stop');
  await waitForStatus(page, 'Authoring restored');
  const path = await save(studio, 'house.zbm');
  await clickAction(page, 'workspaces');
  return { ...guideFiles('maps'), 'maps/house/house.zbm': readFileSync(path) };
}

const WORKSHOPS: Readonly<Record<string, (page: Page) => Promise<void>>> = {
  async Weapon(page) {
    await fillField(page, 'weapon-name', 'Harbour rifle');
    await clickAction(page, 'test');
    await clickAction(page, 'shoot');
    await waitForStatus(page, /hit: \d+ damage/);
  },
  async NPC(page) {
    await fillField(page, 'npc-label', 'Harbour guard');
    await openSection(page, '4. Equipment');
    await page.getByLabel('Starting item').selectOption({ label: 'Harbour rifle' });
    await clickAction(page, 'equip');
    await clickAction(page, 'test');
    await clickAction(page, 'damage-test');
    await page.getByText('75 / 100 HP').waitFor();
  },
  async Object(page) {
    await fillField(page, 'object-label', 'Harbour lamp');
    await page.check('#has-health');
    await clickAction(page, 'apply');
    await clickAction(page, 'test');
    await clickAction(page, 'damage');
    await waitForStatus(page, 'Hit for 25 damage');
  },
  async Vehicle(page) {
    await page.locator('#vehicle-presets').getByRole('button', { name: 'Car', exact: true }).click();
    await page.locator('#vehicle-model-name', { hasText: 'car.glb' }).waitFor();
    await fillField(page, 'vehicle-label', 'Harbour car');
    await clickAction(page, 'test');
    await clickAction(page, 'enter-test');
    await page.waitForFunction(() => document.pointerLockElement);
    await page.keyboard.down('KeyW');
    await page.waitForFunction(() => (__vehicleWorkshop.testVehicle?.pos.z ?? 0) < -2);
    await page.keyboard.up('KeyW');
    await page.keyboard.press('Escape');
    await page.waitForFunction(() => !document.pointerLockElement);
  },
};

/** The later workshops find it installed. */
async function makeAddon(studio: StudioShell, kind: string): Promise<PackageFiles> {
  const { page, dialogs, addons } = studio;
  await openWorkspace(page, `${kind} Workshop`);
  await WORKSHOPS[kind]?.(page);
  await clickAction(page, 'stop');
  const id = `harbour-${kind.toLowerCase()}`;
  await setPackageDetails(page, id);
  await save(studio, `${id}.project`);
  dialogs.answer(addons);
  await clickAction(page, 'export');
  await waitForStatus(page, 'Exported');
  await clickAction(page, 'workspaces');
  return exportedPackage(join(addons, id));
}

async function writeRules(studio: StudioShell): Promise<PackageFiles> {
  const { page, dialogs, folder } = studio;
  await openWorkspace(page, 'Logic Workshop');
  await clickAction(page, 'example-scoring');
  await clickAction(page, 'test');
  await page.getByText('Player spawn').click();
  await waitForStatus(page, 'Spawned on Red');
  await clickAction(page, 'settings');
  await page.fill('#logic-id', 'harbour-rules');
  await page.selectOption('#logic-kind', 'addon');
  await page.locator('#logic-id').press('Enter');
  await save(studio, 'harbour.zblogic');
  dialogs.answer(folder);
  await clickAction(page, 'export');
  await waitForStatus(page, 'Exported');
  return exportedPackage(join(folder, 'harbour-rules'));
}

/** Places each thing through the spawn menu, in different directions, all away from the map's block. */
async function spawnAll(page: Page): Promise<void> {
  const isPlaying = () => page.waitForFunction(isMouseCaptured);
  await page.getByText('Red 0').waitFor();
  expect(await page.evaluate(() => __qv.world.groundHeight(6, 4))).toBeGreaterThan(2.5);
  for (const [index, [label, type]] of SPAWNS.entries()) {
    const count = () =>
      page.evaluate((type) => {
        const { characters, vehicles, pickups, objects, remote } = __qv.world;
        const local = {
          character: characters,
          vehicle: vehicles,
          pickup: pickups.list,
          object: objects.all(),
        };
        const received = [...(remote?.store.entities.values() ?? [])].filter((it) => it.type === type);
        return (remote ? received : local[type]).length;
      }, type);
    const before = await count();
    await isPlaying();
    await page.evaluate(
      (yaw) => {
        Object.assign(__qv.world.player ?? {}, { yaw, pitch: -0.25 });
      },
      0.5 + index * 0.7,
    );
    await page.keyboard.press('Tab');
    await page.getByRole('searchbox').fill(label);
    await page.locator('#spawn-menu [data-entry]', { hasText: label }).click();
    await isPlaying();
    // The aim reaches a server a moment later, and a vehicle's model may still be loading.
    const place = async (): Promise<number> => {
      await page.mouse.down();
      await page.mouse.up();
      const placed = await count();
      // Somebody may stand there.
      if (placed <= before) {
        await page.evaluate(() => {
          const { player } = __qv.world;
          if (player) player.yaw += 0.1;
        });
      }
      return placed;
    };
    await expect.poll(place, { interval: 400, message: label }).toBeGreaterThan(before);
  }
  // The guard was installed before the rifle's addon, by name.
  await page.waitForFunction(() =>
    __qv.world.characters.some(({ item }) => item.def.name === 'Harbour rifle'),
  );
}

/** The first test adds what the Studio exports. */
const files: Record<string, string | Uint8Array> = guideFiles('addons');

test('each workspace of the Studio makes something that is tried, saved and exported', async () => {
  const studio = await openStudioShell({ size: [1100, 700] });
  Object.assign(files, await buildMap(studio));
  for (const kind of Object.keys(WORKSHOPS)) Object.assign(files, await makeAddon(studio, kind));
  Object.assign(files, await writeRules(studio));
});

test('all of it is played together, alone and on a server', async () => {
  const content = { files, map: 'house', mode: 'sandbox' };
  const [server, program] = await Promise.all([
    startServerProcess(content),
    startProgram({ content, headless: true }),
  ]);
  onTestFinished(program.close);
  const { page, play, evaluate } = await controlPage(program.page, { map: 'house', realTime: true });
  expect(await evaluate(({ game }) => game.world.packages.issues)).toEqual([]);
  for (const name of ['Play', /^Free Mode/, /^My house/])
    await page.getByRole('button', { name, exact: true }).click();
  await play('Start Game');
  await spawnAll(page);

  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Return to Menu' }).click();
  await joinFromMenu(page, server.address, 'Ann');
  await page.waitForFunction(() => __qv.world.remote?.prediction.active);
  await page.mouse.click(400, 250);
  await spawnAll(page);
  expect(server.output()).not.toMatch(/issue|problem|error/i);
});
