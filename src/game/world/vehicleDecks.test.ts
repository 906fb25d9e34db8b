import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { findInteraction } from '#simulation/interaction/findInteraction.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import { createTestWorld } from '#testing/testWorld.ts';

test.each([
  ['a solid floor', 1, 1],
  ['a bridge', 5, 0.4],
])('people get into and out of a car on %s', async (_, top, thickness) => {
  const { world, player, step } = await createTestWorld({
    mapData: {
      objects: [{ type: 'block', position: [0, top - thickness / 2, 0], size: [40, thickness, 40] }],
    },
  });
  world.addVehicle('zembrick-vehicles.car', player.team, 0, new V(0, top, 0));
  const [car] = world.vehicles;
  player.placeOnGround(new V(3, top, 0));
  step(1);
  findInteraction(player, world)?.run();
  expect(player.vehicle).toBe(car);
  step(1);
  expect(car?.exit(player)).toBe(true);
  step(1);
  expect(player.pos.y).toBeCloseTo(top);
  expect(Math.hypot(player.pos.x, player.pos.z)).toBeLessThan(5);
});

test('nobody gets out of a car into a loose crate', async () => {
  const { world, player, step } = await createTestWorld();
  const car = world.addVehicle('zembrick-vehicles.car', player.team, 0, new V()) as Vehicle;
  world.objects.create(world.objectDefinitions.get('fixtures.crate'), { position: [4.4, 0.5, 0] });
  car.enter(player);
  step(1);
  expect(car.exit(player)).toBe(true);
  expect(player.pos.x + player.radius).toBeLessThan(3.9);
});

test('nobody walks through a car on a bridge, and people pass below it', async () => {
  const { world, player, step } = await createTestWorld({
    mapData: { objects: [{ type: 'block', position: [0, 4.8, 0], size: [40, 0.4, 40] }] },
  });
  world.addVehicle('zembrick-vehicles.car', player.team, 0, new V(0, 5, 0));
  const walk = (y: number): number => {
    player.placeOnGround(new V(-4, y, 0));
    player.yaw = -Math.PI / 2;
    player.input.moveY = 1;
    step(2);
    return player.pos.x;
  };
  expect(walk(5)).toBeLessThan(-1);
  expect(walk(0)).toBeGreaterThan(2);
});
