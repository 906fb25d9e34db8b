import { expect, it } from 'vitest';
import { V } from '#core/vector.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import type { Vehicle } from './base/vehicle.ts';

/** Metres from a junction's centre to the start and end of a run, and from the centre line to a car whose outer wheels are on the kerb. */
const HALF_RUN = 14;
const KERB = 4.5;

it("a car crosses the city's junctions and kerbs at top speed without a jolt", async () => {
  const { world, player, step } = await createTestWorld({ map: 'city' });
  for (const prop of [...(world.physics?.props ?? [])]) world.physics?.removeProp(prop);
  const junctions = (world.map.layout.roads ?? []).filter(({ conn }) => conn.n && conn.e && conn.s && conn.w);
  const isClear = (from: V, direction: V): boolean =>
    Array.from({ length: 25 }, (_, n) => n / 10 - 1.2).every((aside) =>
      [0.4, 1.8].every((up) => {
        const origin = new V(direction.z * aside, up, -direction.x * aside)
          .add(from)
          .addScaledVector(direction, -3);
        return !world.rayStatic(origin, direction, 2 * HALF_RUN + 8);
      }),
    );
  let runs = 0;
  for (const { x, z } of junctions) {
    // At a slant, so that the wheels mount and leave the kerb one by one.
    for (const heading of [0.04, Math.PI / 2 - 0.04]) {
      const direction = new V(Math.sin(heading), 0, Math.cos(heading));
      const from = new V(x + direction.z * KERB, 0, z - direction.x * KERB).addScaledVector(
        direction,
        -HALF_RUN,
      );
      from.y = world.map.heightAt(from.x, from.z);
      if (!isClear(from, direction)) continue;
      const car = world.addVehicle('zembrick-vehicles.car', player.team, 0, from, heading) as Vehicle;
      car.enter(player);
      step(0.1);
      car.physicsBody?.setLinvel(direction.clone().multiplyScalar(32), true);
      step(0.85);
      expect([car.speed() > 27, Math.abs(car.vel.y) < 1, car.health], `from ${from.toArray()}`).toEqual([
        true,
        true,
        500,
      ]);
      player.placeOnGround(from);
      car.dispose();
      runs++;
    }
  }
  expect(runs).toBeGreaterThan(10);
});

it.each(['zembrick-vehicles.pickup', 'brisco-truck.truck'])(
  'a car that rams the side of a parked %s pushes it away on its wheels',
  async (type) => {
    const { world, player, step } = await createTestWorld();
    const add = (id: string, x: number, z: number, heading: number) =>
      world.addVehicle(id, player.team, 0, new V(x, 0, z), heading) as Vehicle;
    const car = add('zembrick-vehicles.car', 0, -9, 0);
    const parked = add(type, 1, 0, Math.PI / 2);
    car.enter(player);
    player.input.moveY = 1;
    step(0.3);
    car.physicsBody?.setLinvel(new V(0, 0, 14), true);
    for (let n = 0; n < 30; n++) {
      step(0.1);
      expect([Math.abs(parked.roll) < 0.6, Math.abs(car.pitch) < 0.3]).toEqual([true, true]);
    }
    expect(parked.pos.z).toBeGreaterThan(1);
  },
);

it('a driver who brushes a parked car without throttle can still steer', async () => {
  const { world, player, step } = await createTestWorld();
  world.addVehicle('zembrick-vehicles.car', player.team, 0, new V(2.2, 0, 8), 0);
  const car = world.addVehicle('zembrick-vehicles.car', player.team, 0, new V(), 0.06) as Vehicle;
  car.enter(player);
  step(0.3);
  car.physicsBody?.setLinvel(new V(1, 0, 18), true);
  step(1);
  player.input.moveX = 1;
  step(1);
  expect(Math.abs(car.heading)).toBeGreaterThan(1);
});
