// Pausing, with real keyboard and mouse events.
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { type Game, openGame } from '#testing/browser/openGame.ts';

const SIZE = { width: 480, height: 270 };

let game: Game;
let page: Page;

beforeAll(async () => {
  game = await openGame({
    realTime: true,
    size: [SIZE.width, SIZE.height],
    // A headless window has no full screen of its own.
    beforeLoad: () => {
      const { matchMedia } = globalThis;
      const fullscreen = matchMedia('(display-mode: fullscreen)');
      Object.defineProperty(fullscreen, 'matches', { value: false, writable: true });
      globalThis.matchMedia = (query) => (query === fullscreen.media ? fullscreen : matchMedia(query));
    },
  });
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

test('F11 ends full screen without a pause, and Escape after it pauses', async () => {
  const toggleFullscreen = (freesMouse: boolean) =>
    page.evaluate((freesMouse) => {
      const fullscreen = matchMedia('(display-mode: fullscreen)');
      const toggle = () => {
        const matches = !fullscreen.matches;
        Object.assign(fullscreen, { matches });
        fullscreen.dispatchEvent(new MediaQueryListEvent('change', { matches }));
      };
      if (!freesMouse) return toggle();
      document.addEventListener('pointerlockchange', toggle, { once: true });
      document.exitPointerLock();
    }, freesMouse);
  await game.play();
  await toggleFullscreen(false);
  await page.waitForFunction(() => document.fullscreenElement);
  await toggleFullscreen(false);
  await page.waitForFunction(() => !document.fullscreenElement);
  await page.evaluate(() => document.exitPointerLock());
  await page.getByRole('button', { name: 'Resume game' }).waitFor();

  await game.play();
  await toggleFullscreen(false);
  await page.waitForFunction(() => document.fullscreenElement);
  await toggleFullscreen(true);
  await page.waitForFunction(() => __qv.world.state === 'play' && __qv.input.locked);
});
