// Players at a turret's gun, aimed at what their screen shows under the crosshair.
import { expect, test } from 'vitest';
import { yawFromDir } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import { simulateNetwork } from './simulatedNetwork.ts';
import { createTestServer } from './testServer.ts';

/** Two players on a slow line, in a vehicle that drives on as long as the driver's keys are down. */
async function ride(type: string, crosshair: V) {
  const server = await createTestServer();
  const { run, join } = simulateNetwork(server, { latency: 200, jitter: 20 });
  const [driver, gunner] = [await join('Driver'), await join('Gunner')];
  const vehicle = server.world.addVehicle(type, 'neutral', 0, new V(0, 0, -40)) as Vehicle;
  vehicle.openToAll = true;
  for (const { real } of [driver, gunner]) vehicle.enter(real());
  run(1);
  /** Turns a player's view so that the crosshair stays on its point. */
  const aim = ({ body, replicaOf }: typeof gunner) => {
    const drawn = replicaOf(vehicle);
    const height = drawn.seats[body().vseat!]?.def.camera.height ?? 0;
    const { x, y, z } = crosshair.clone().sub(drawn.pos);
    body().yaw = yawFromDir(x, z);
    body().pitch = Math.atan2(y - height, Math.hypot(x, z));
    body().aimPoint?.copy(crosshair);
  };
  return { run, world: server.world, driver, gunner, aim };
}

test('the shell of a driving tank lands under the crosshair', async () => {
  const crosshair = new V(15, 0, 30);
  const { run, world, driver, aim } = await ride('tank', crosshair);
  const hits: V[] = [];
  world.events.on('explosion', ({ pos }) => hits.push(pos));
  driver.press('KeyW');
  run(2, () => aim(driver));
  driver.input.clicked = true;
  while (hits.length === 0) run(1 / 60, () => aim(driver));
  expect(hits[0]?.distanceTo(crosshair)).toBeLessThan(1);
});

test('the gun of a driving armoured car hits who is under the crosshair', async () => {
  // At the feet: the bullets of a gun that is aimed too low only hit the ground.
  const crosshair = new V(20, 0.25, 0);
  const { run, world, driver, gunner, aim } = await ride('zembrick-vehicles.apc', crosshair);
  const target = world.addCharacter({ team: 'target', shirt: 0 });
  target.placeOnGround(new V(20, 0, 0));
  driver.press('KeyW');
  run(2, () => aim(gunner));
  gunner.input.mouseHeld = true;
  run(1, () => aim(gunner));
  expect(target.health).toBeLessThan(target.maxHealth);
});
