// A pack of every Vehicle Workshop preset, exported and installed on a server.
import { expect, test } from 'vitest';
import { exportVehicleFiles } from '#content/projects/vehicles/exportVehicles.ts';
import { loadVehiclePreset, newVehicleProject } from '#content/projects/vehicles/newVehicle.ts';
import { VEHICLE_PRESETS } from '#content/projects/vehicles/vehiclePresets.ts';
import type { GameMode } from '#game/modes/gameMode.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import { addSeat } from '#studio/vehicles/editing/rigEdits.ts';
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

test('a passenger who takes the controls of a plane flies on ahead', async () => {
  await createTestWorld();
  const plane = await loadVehiclePreset('plane');
  addSeat(plane.definition);
  const pack = exportVehicleFiles({
    ...newVehicleProject(),
    id: 'fleet',
    packageConfigured: true,
    vehicles: [plane],
  });
  const server = await createTestServer({}, { files: { ...ARENA.files, ...bundledPackage(pack) } });
  const { run, join } = simulateNetwork(server, { latency: 80 });
  const { body, real, world, press } = await join('Ann');
  for (const { vehicleDefinitions } of [server.world, world]) await vehicleDefinitions.ready('fleet.plane');
  const vehicle = server.world.addVehicle('fleet.plane', 'neutral', 0, real().pos) as Vehicle;
  vehicle.enter(real(), vehicle.seats[1]);
  run(0.5);
  Object.assign(body(), { yaw: 0.3, pitch: -0.9 });
  run(0.5);
  expect(real().pitch).toBeCloseTo(-0.9);
  press('KeyX');
  run(0.5);
  expect([real().vseat, Math.abs(real().yaw), real().pitch]).toEqual([0, expect.closeTo(Math.PI), 0]);
});
