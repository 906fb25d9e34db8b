// Drives a vehicle with real keyboard and mouse events.
import { expect, test } from 'vitest';
import { openGame } from '#testing/browser/openGame.ts';

test('a player gets into a tank, drives, fires at the crosshair from the second seat, and gets out', async () => {
  const game = await openGame();
  const { page } = game;
  const state = () =>
    game.evaluate(({ player, world }) => ({
      state: player.state,
      seat: player.vseat,
      aimZ: player.aimPoint?.z ?? 0,
      tanks: world.vehicles.map(({ pos, seats }) => ({ z: pos.z, ammo: seats[1]?.weapons[0]?.ammo ?? 0 })),
    }));
  await game.play();
  await game.evaluate(({ world, player, V }) => {
    world.addVehicle('tank', player.team, 0x3d6fb3, new V(4, 0, 0).add(player.pos), Math.PI);
  });
  await game.step(0.5);
  await game.hold('KeyF', 0.1);
  const start = await state();
  expect(start).toMatchObject({ state: 'vehicle', seat: 0 });

  await game.hold('KeyW', 2);
  await game.hold('KeyF', 0.1);
  await game.hold('KeyX', 0.1);
  await page.mouse.down();
  await game.step(0.5);
  await page.mouse.up();
  const { tanks, aimZ, ...seated } = await state();
  expect(seated).toEqual({ state: 'vehicle', seat: 1 });
  expect(tanks[0]?.z).toBeLessThan(start.tanks[0]!.z - 8);
  expect(tanks[0]?.ammo).toBeLessThan(start.tanks[0]!.ammo);
  expect(aimZ).toBeLessThan(tanks[0]!.z);

  await game.step(3);
  await game.hold('KeyF', 0.1);
  expect((await state()).state).toBe('ground');
});

test('the camera stays in front of a wall behind the car, and moves back out as the car drives off', async () => {
  const game = await openGame({
    mapData: { objects: [{ type: 'block', position: [0, 5, 4.5], size: [20, 10, 1] }] },
  });
  const camera = () =>
    game.evaluate(({ player }) => {
      const { z } = __qv.stage.camera.position;
      return { z, behind: z - player.pos.z };
    });
  await game.play();
  await game.evaluate(({ world, player, V }) => {
    world.addVehicle('zembrick-vehicles.car', player.team, 0x3d6fb3, new V(), Math.PI);
    world.vehicles[0]?.enter(player);
  });
  await game.step(0.5);
  expect((await camera()).z).toBeCloseTo(3.7, 1);
  await game.hold('KeyW', 2);
  expect((await camera()).behind).toBeGreaterThan(6.5);
});
