import type { CDPSession } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { seriousViolations } from '#testing/browser/accessibility.ts';
import { isRoundEndDismissible } from '#testing/browser/gamePage.ts';
import { type Game, openGame } from '#testing/browser/openGame.ts';

const SIZE = { width: 844, height: 390 };

let game: Game;
let devtools: CDPSession;

beforeAll(async () => {
  game = await openGame({ touch: true, size: [SIZE.width, SIZE.height] });
  devtools = await game.page.context().newCDPSession(game.page);
  await game.evaluate(({ player, equip }) => equip(player, 'glock'));
  await game.play();
  await game.step(1);
});

const fingers = (type: `touch${'Start' | 'Move' | 'End' | 'Cancel'}`, ...points: [number, number][]) =>
  devtools.send('Input.dispatchTouchEvent', {
    type,
    touchPoints: points.map(([x, y], id) => ({ x, y, id })),
  });

async function tap(name: string): Promise<void> {
  await game.page.getByRole('button', { name, exact: true }).tap();
  await game.step(0.1);
}

test('two fingers walk and look at once, and a cancel releases them', async () => {
  const pose = () => game.evaluate(({ player: { yaw, moving } }) => ({ yaw, moving }));
  const before = await pose();
  const [x, y] = [0.14 * SIZE.width, 0.78 * SIZE.height];
  await fingers('touchStart', [x, y], [500, 120]);
  await fingers('touchMove', [x, y - 50], [560, 120]);
  await game.page.waitForFunction(() => __qv.input.mouseDX === 60);
  await game.step(0.3);
  expect((await pose()).moving).toBe(true);
  expect((await pose()).yaw).toBeLessThan(before.yaw);
  await fingers('touchCancel');
  await game.step(0.5);
  expect((await pose()).moving).toBe(false);
});

test('only the fire button fires, and a toggle stays on', async () => {
  const rounds = () => game.evaluate(({ player }) => player.inv.weapons.sidearm?.ammo ?? 0);
  const loaded = await rounds();
  await game.page.touchscreen.tap(200, 120);
  await game.step(0.5);
  expect(await rounds()).toBe(loaded);
  await tap('Fire / use');
  expect(await rounds()).toBe(loaded - 1);
  await tap('Crouch');
  await game.step(0.5);
  expect(await game.evaluate(({ player }) => player.crouch)).toBeGreaterThan(0.9);
  expect(await game.page.getByRole('button', { pressed: true }).allTextContents()).toEqual(['Crouch']);
});

test('an upright phone shows only the notice', async () => {
  const shown = () => Promise.all(['.touch-portrait', '.touch-toolbar'].map((it) => game.page.isVisible(it)));
  await game.page.setViewportSize({ width: SIZE.height, height: SIZE.width });
  await game.step();
  expect(await shown()).toEqual([true, false]);
  await game.page.setViewportSize(SIZE);
  await game.step();
  expect(await shown()).toEqual([false, true]);
});

test('the rest of a round: drawer, inventory, pause, death, end and restart', async () => {
  const { page } = game;
  await tap('More');
  expect(await seriousViolations(page, '#touchControls')).toEqual([]);
  await tap('Equip slot 6');
  expect(await game.evaluate(({ player }) => player.item.id)).toBe('rock');
  await tap('More');
  await tap('Menu');
  await page.locator('[data-weapon="sidearm"] .inv-tile').tap();
  await tap('Drop here');
  expect(await game.evaluate(({ player }) => player.inv.has('glock'))).toBe(false);
  await tap('Close inventory');
  await tap('Pause');
  expect(await game.evaluate(({ world }) => world.state)).toBe('paused');
  await game.play();

  await game.evaluate(({ player }) => void player.damage(1000));
  await game.step(1.5);
  await page.touchscreen.tap(400, 150);
  await game.step(0.1);
  expect(await game.evaluate(({ world }) => world.corpses.canRespawn(world.viewer!))).toBe(true);
  await game.evaluate(({ world, player }) => world.endMatch('over', { id: player.team, label: 'North' }));
  await game.step(3);
  await page.waitForFunction(isRoundEndDismissible);
  await tap('Main menu');
  expect(await page.isVisible('.touch-toolbar')).toBe(false);
  await page.getByRole('button', { name: 'Play', exact: true }).first().tap();
  await tap('Start Game');
  await page.waitForFunction(() => __qv.world.state === 'play');
  await game.step();
  expect([await page.isVisible('.touch-stick'), await game.evaluate(({ input }) => input.locked)]).toEqual([
    true,
    false,
  ]);
});

test('a laptop whose screen can also be touched is played with the mouse', async () => {
  const laptop = await openGame({
    beforeLoad: () => Object.defineProperty(navigator, 'maxTouchPoints', { value: 10 }),
  });
  await laptop.step();
  expect(await laptop.page.locator('body.touch-game').count()).toBe(0);
  const yaw = () => laptop.evaluate(({ player }) => player.yaw);
  const before = await yaw();
  await laptop.play();
  await laptop.moveMouse(100, 0);
  await laptop.step();
  expect(await yaw()).toBeLessThan(before);
});
