// Pausing, with real keyboard and mouse events.
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { type Game, openGame } from '#testing/browser/openGame.ts';

const SIZE = { width: 480, height: 270 };

let game: Game;
let page: Page;

beforeAll(async () => {
  game = await openGame({ realTime: true, size: [SIZE.width, SIZE.height] });
  ({ page } = game);
});

const view = () => game.evaluate(({ player: { yaw, pitch } }) => ({ yaw, pitch }));

test('whoever leaves lets go of everything, and comes back to the view they left', async () => {
  const play = page.getByRole('button', { name: 'Resume game' });
  const isMoving = (moves: boolean) =>
    page.waitForFunction((moves) => __qv.world.player?.moving === moves, moves);
  await game.play();
  await page.keyboard.down('KeyW');
  await isMoving(true);
  await page.evaluate(() => document.exitPointerLock());
  await play.waitFor();
  const left = await view();
  await page.mouse.move(20, 250, { steps: 5 });
  await game.play();
  // The key is still down, but was pressed before.
  await isMoving(false);
  expect(await view()).toMatchObject({ yaw: left.yaw, pitch: left.pitch });
  await page.keyboard.up('KeyW');

  await page.keyboard.down('KeyW');
  await isMoving(true);
  await page.evaluate(() => window.dispatchEvent(new Event('blur')));
  await isMoving(false);
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await page.keyboard.up('KeyW');

  // A window made as small as can be, and large again.
  await page.setViewportSize({ width: 1, height: 1 });
  await page.waitForFunction(() => __qv.stage.camera.aspect === 1);
  await page.setViewportSize(SIZE);
  await expect
    .poll(() => page.evaluate(() => __qv.stage.camera.aspect))
    .toBeCloseTo(SIZE.width / SIZE.height);
  await page.evaluate(() => document.exitPointerLock());
  await play.waitFor();
});
