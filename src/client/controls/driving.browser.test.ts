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
