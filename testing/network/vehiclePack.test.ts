// A pack of every Vehicle Workshop preset, exported and installed on a server.
import { expect, test } from 'vitest';
import { exportVehicleFiles } from '#content/projects/vehicles/exportVehicles.ts';
import { loadVehiclePreset, newVehicleProject } from '#content/projects/vehicles/newVehicle.ts';
import { VEHICLE_PRESETS } from '#content/projects/vehicles/vehiclePresets.ts';
import type { GameMode } from '#game/modes/gameMode.ts';
import { bundledPackage } from '../testContent.ts';
import { createTestWorld } from '../testWorld.ts';
import { ARENA } from './arenaMode.ts';
import { simulateNetwork } from './simulatedNetwork.ts';
import { createTestServer } from './testServer.ts';

test('every preset installs and spawns, and a client drives one', async () => {
  await createTestWorld();
  const vehicles = await Promise.all(VEHICLE_PRESETS.map(({ id }) => loadVehiclePreset(id)));
  const pack = exportVehicleFiles({ ...newVehicleProject(), id: 'fleet', packageConfigured: true, vehicles });

  const server = await createTestServer({}, { files: { ...ARENA.files, ...bundledPackage(pack) } });
  const { run, join } = simulateNetwork(server, { latency: 50, jitter: 0 });
  const driver = await join('Driver');
  const services = (server.world.mode as GameMode).game.vehicles;
  const { x, y, z } = driver.real().pos;
  const spawned = [];
  for (const [index, { id }] of vehicles.entries()) {
    await services.ready(`fleet.${id}`);
    await driver.world.vehicleDefinitions.ready(`fleet.${id}`);
    spawned.push(
      services.create(`fleet.${id}`, {
        at: index === 0 ? { x: x + 2, y, z } : { x: 12 * index - 60, y, z: z - 30 },
      }),
    );
  }
  run(1);
  expect(driver.world.vehicles.length + driver.world.boats.length).toBe(vehicles.length);
  driver.press('KeyF');
  run(0.5);
  driver.press('KeyW');
  run(2);
  expect(spawned[0]?.pos.z).toBeGreaterThan(z + 3);
});
