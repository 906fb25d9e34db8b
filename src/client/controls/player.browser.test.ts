// Drives the player with real keyboard and mouse events.
import { expect, test } from 'vitest';
import { openGame } from '#testing/browser/openGame.ts';

test('a player looks around, runs, jumps, and stands still once the mouse is gone', async () => {
  const game = await openGame();
  const { page } = game;
  const state = () =>
    game.evaluate(({ player: { pos, yaw, state, moving } }) => ({ x: pos.x, z: pos.z, yaw, state, moving }));

  await game.play();
  await game.step();
  expect((await state()).yaw).toBe(0);
  await game.moveMouse(100, 0);
  await game.step();
  expect((await state()).yaw).toBeCloseTo(-0.22, 5);

  const start = await state();
  await page.keyboard.down('ShiftLeft');
  await page.keyboard.down('KeyW');
  await game.step(1);
  expect((await state()).z).toBeLessThan(start.z - 1);
  expect((await state()).x).toBeGreaterThan(start.x);
  await game.hold('Space', 0.1);
  expect((await state()).state).toBe('air');
  await game.step(1.5);
  expect((await state()).state).toBe('ground');

  await page.evaluate(() => document.exitPointerLock());
  await page.getByRole('button', { name: 'Resume game' }).waitFor();
  // Losing the pointer pauses the game; let it run on without one.
  await game.evaluate(({ world }) => {
    world.state = 'play';
  });
  await game.step(1);
  const stopped = await state();
  expect(stopped.moving).toBe(false);
  await page.mouse.move(10, 10);
  await game.step(0.2);
  expect(await state()).toEqual(stopped);
});
