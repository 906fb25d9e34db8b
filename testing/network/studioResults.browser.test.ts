// What all six workshops export, and the modding guide's addon, installed together in the game and on a server.

import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { serializeDocument } from '#content/documents/documentText.ts';
import { embedModel } from '#content/projects/embeddedModel.ts';
import { logicExample } from '#content/projects/logic/logicExample.ts';
import { exportNpcFiles } from '#content/projects/npcs/exportNpcs.ts';
import { newNpcProject } from '#content/projects/npcs/npcProject.ts';
import { exportObjectFiles } from '#content/projects/objects/exportObjects.ts';
import { newObjectProject } from '#content/projects/objects/objectProject.ts';
import { exportVehicleFiles } from '#content/projects/vehicles/exportVehicles.ts';
import { newVehicle, newVehicleProject } from '#content/projects/vehicles/newVehicle.ts';
import { exportWeaponFiles } from '#content/projects/weapons/exportWeapons.ts';
import { newWeaponProject } from '#content/projects/weapons/newWeapon.ts';
import { ITEMS } from '#content/stock/items.ts';
import { blankMap } from '#studio/map/editing/blankMap.ts';
import { openGame } from '../browser/openGame.ts';
import { exported } from '../logicProjects.ts';
import { guideFiles } from '../moddingGuide.ts';
import { bundledPackage, type PackageFiles } from '../testContent.ts';
import { startServerProcess } from './serverProcess.ts';

const CAR_MODEL = new URL(
  '../../dist/assets/bundled/addons/zembrick-vehicles/models/car.glb',
  import.meta.url,
);
/** Spawn entries, and the replicated type of what each creates. */
const SPAWNS = [
  ['item:my-weapons.ak', 'pickup'],
  ['object:my-objects.lamp', 'object'],
  ['object:beacon.red', 'object'],
  ['npc:my-npcs.character', 'character'],
  ['vehicle:my-vehicles.car', 'vehicle'],
] as const;

function allResults(): PackageFiles {
  const configured = { packageConfigured: true };
  const car = { ...newVehicle(), model: embedModel('car.glb', readFileSync(CAR_MODEL)) };
  return {
    ...bundledPackage(exportWeaponFiles(newWeaponProject(ITEMS))),
    ...bundledPackage(exportVehicleFiles({ ...newVehicleProject(), ...configured, vehicles: [car] })),
    ...bundledPackage(exportObjectFiles(newObjectProject())),
    ...bundledPackage(exportNpcFiles({ ...newNpcProject(), ...configured })),
    ...exported({ ...logicExample('scoring'), kind: 'addon' }),
    ...guideFiles('addons'),
    ...guideFiles('maps'),
    'maps/house/house.zbm': serializeDocument(blankMap()),
  };
}

test('they load without an issue, and everything spawns alone and on a server', async () => {
  const content = { files: allResults(), map: 'house', mode: 'sandbox' };
  const [server, game] = await Promise.all([
    startServerProcess(content),
    openGame({ ...content, realTime: true }),
  ]);
  const { page } = game;

  async function spawnAll(): Promise<void> {
    await page.getByText('Red 0').waitFor();
    await page.evaluate(() => {
      Object.assign(__qv.world.player ?? {}, { pitch: -0.25 });
    });
    for (const [index, [entry, type]] of SPAWNS.entries()) {
      const count = () =>
        page.evaluate((type) => {
          const { characters, vehicles, pickups, objects, remote } = __qv.world;
          const local = {
            character: characters,
            vehicle: vehicles,
            pickup: pickups.list,
            object: objects.all(),
          };
          return remote
            ? [...remote.store.entities.values()].filter((it) => it.type === type).length
            : local[type].length;
        }, type);
      const before = await count();
      await page.evaluate(
        ({ entry, yaw }) => {
          Object.assign(__qv.world.player ?? {}, { yaw });
          __qv.world.command('free.select', entry, {});
        },
        { entry, yaw: index * 1.2 },
      );
      // The aim reaches a server a moment later, and a vehicle's model may still be loading.
      const place = async (): Promise<number> => {
        await page.evaluate(() => void __qv.world.command('free.place'));
        return count();
      };
      await expect.poll(place, { interval: 400, message: entry }).toBeGreaterThan(before);
    }
  }

  expect(await game.evaluate(({ game }) => game.world.packages.issues)).toEqual([]);
  await game.play();
  await spawnAll();
  await page.evaluate((address) => __qv.joinServer({ address, name: 'Ann' }), server.address);
  await page.waitForFunction(() => __qv.world.remote && __qv.world.player);
  await spawnAll();
  expect(server.output()).not.toMatch(/issue|problem|error/i);
});
