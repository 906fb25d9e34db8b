// Somebody plays with real keys and a real mouse: a small world runs in the page, a frame at a time.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { SmallWorld } from '#game/world/testing/smallWorld.ts';
import type { Character } from '#simulation/characters/character.ts';
import { openSourcePage } from '#testing/browser/sourcePage.ts';
import type { DeviceInput } from '../input/deviceInput.ts';

declare global {
  var played: { world: SmallWorld; player: Character; device: DeviceInput };
}

let page: Page;
let close: () => Promise<void>;

beforeAll(async () => {
  ({ page, close } = await openSourcePage());
  await page.evaluate(`(async () => {
    const { SmallWorld } = await import('/src/game/world/testing/smallWorld.ts');
    const { input: device } = await import('/src/client/input/deviceInput.ts');
    const { PlayerController } = await import('/src/client/controls/playerController.ts');
    document.body.innerHTML = '<canvas width="400" height="300"></canvas>';
    const canvas = document.querySelector('canvas');
    const world = new SmallWorld();
    const player = world.person();
    world.state = 'play';
    world.controllers = [new PlayerController(player, world)];
    device.worldPlaying = () => true;
    device.init(canvas, { onLockLost() {}, onLockRefused() {} });
    canvas.addEventListener('mousedown', () => device.locked || device.requestLock());
    const frame = () => {
      requestAnimationFrame(frame);
      world.simulate(1 / 60);
      device.endFrame();
    };
    frame();
    globalThis.played = { world, player, device };
  })()`);
});
afterAll(() => close());

const seen = () =>
  page.evaluate(() => {
    const { player, world } = played;
    const { x, z } = player.pos;
    return { x, z, yaw: player.yaw, state: player.state, moving: player.moving, problems: world.problems };
  });

test('a player looks around, runs, jumps, and stands still once the mouse is gone', async () => {
  await page.mouse.click(200, 150);
  await page.waitForFunction(() => played.device.locked && performance.now() > played.device.settledAt);
  expect((await seen()).yaw).toBe(0);
  await page.mouse.move(300, 150);
  await expect.poll(async () => (await seen()).yaw).toBeCloseTo(-0.22, 5);

  await page.keyboard.down('ShiftLeft');
  await page.keyboard.down('KeyW');
  await expect.poll(async () => (await seen()).z).toBeLessThan(-1);
  expect((await seen()).x).toBeGreaterThan(0);
  await page.keyboard.press('Space');
  await expect.poll(async () => (await seen()).state).toBe('air');
  await expect.poll(async () => (await seen()).state).toBe('ground');

  await page.evaluate(() => document.exitPointerLock());
  await expect.poll(async () => (await seen()).moving).toBe(false);
  const stopped = await seen();
  await page.mouse.move(10, 10);
  await page.waitForTimeout(200);
  expect(await seen()).toEqual(stopped);
  expect(stopped.problems).toEqual([]);
});
