// Somebody plays the built game with real keys and a real mouse. Pictures of it are kept in `look/`.
import { mkdirSync } from 'node:fs';
import { join, resolve } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type ServedPages, servePages } from '#testing/browser/servedPages.ts';
import type { DebuggingHandle } from './gameWindow.ts';

declare global {
  var __qv: DebuggingHandle;
}

const SIZE = { width: 480, height: 270 };
const pictures = resolve(import.meta.dirname, '../../../look');
/** Pixels a radian, at three times the usual sensitivity. */
const PIXELS = 1 / (0.0022 * 3);
/** Metres that can be seen while nobody takes a picture: the processor draws all this by itself. */
const HAZE = 40;

let pages: ServedPages;
let page: Page;
const complaints: string[] = [];

beforeAll(async () => {
  mkdirSync(pictures, { recursive: true });
  pages = await servePages();
  page = await pages.browser.newPage({ viewport: SIZE });
  page.on('pageerror', (failure) => complaints.push(failure.message));
  page.on('console', (message) => {
    if (message.type() === 'error' && !message.text().includes('404')) complaints.push(message.text());
  });
  await page.addInitScript(() => {
    const choices = { graphicsPreset: 'low', sensitivity: 3, fov: 80 };
    localStorage.setItem('zembrick.preferences.v1', JSON.stringify(choices));
  });
  await page.goto(pages.address);
  await page.getByRole('button', { name: 'Play' }).waitFor();
  await page.evaluate((haze) => {
    const { world, game } = __qv;
    world.lighting.configure({ fogNear: haze / 3, fogFar: haze });
    // Frames take long here, and let little time pass.
    game.consoleTimeScale = 2;
  }, HAZE);
}, 120_000);
afterAll(() => pages?.close());

const seen = () =>
  page.evaluate(() => {
    const { world, stage, game } = __qv;
    const { pos, yaw, pitch, state } = world.player ?? {};
    const { memory, programs } = stage.renderer.info;
    return {
      ...{ x: pos?.x ?? 0, z: pos?.z ?? 0, yaw: yaw ?? 0, pitch: pitch ?? 0, state },
      region: world.map.regionAt(pos?.x ?? 0, pos?.z ?? 0),
      offer: game.driver?.interaction?.label,
      taken: { ...memory, programs: programs?.length },
    };
  });

/** The browser has given the mouse, and its moves count. */
const hasMouse = () =>
  page.waitForFunction(() => __qv.input.locked && performance.now() > __qv.input.settledAt);

/** Looks to a point of the ground by moving the mouse. */
async function lookTo(x: number, z: number, pitch = 0): Promise<void> {
  const { x: px, z: pz, yaw, pitch: now } = await seen();
  const turn = Math.atan2(px - x, pz - z) - yaw;
  const [dx, dy] = [-Math.atan2(Math.sin(turn), Math.cos(turn)) * PIXELS, (now - pitch) * PIXELS];
  // Who has come so near looks ahead.
  if (Math.hypot(x - px, z - pz) < 0.5 || Math.hypot(dx, dy) < 2) return;
  mouse.x += dx;
  mouse.y += dy;
  await page.mouse.move(mouse.x, mouse.y, { steps: Math.ceil(Math.hypot(dx, dy) / 40) });
}
const mouse = { x: 240, y: 135 };

/** Walks like a player: ahead, and corrects the way with the mouse. */
async function walkTo(
  x: number,
  z: number,
  isThere = (at: Awaited<ReturnType<typeof seen>>) => Math.hypot(at.x - x, at.z - z) < 0.8,
): Promise<void> {
  await lookTo(x, z);
  await page.keyboard.down('KeyW');
  while (!isThere(await seen())) await lookTo(x, z);
  await page.keyboard.up('KeyW');
}

/** One picture without the haze. */
async function picture(name: string): Promise<void> {
  await page.evaluate(async (haze) => {
    const { world } = __qv;
    world.lighting.reset();
    world.cullT = 0;
    await new Promise((next) => requestAnimationFrame(() => requestAnimationFrame(next)));
    world.lighting.configure({ fogNear: haze / 3, fogFar: haze });
  }, HAZE);
  await page.screenshot({ path: join(pictures, `play-${name}.png`) });
}

test('the card binds keys anew, says which clash, and keeps them', async () => {
  const jump = page.getByRole('listitem').filter({ hasText: 'Jump' }).getByRole('button');
  const clashes = page.locator('.clashes');
  expect([await jump.textContent(), await clashes.isVisible()]).toEqual(['Space', false]);
  await jump.click();
  await page.keyboard.press('KeyG');
  await expect.poll(() => clashes.textContent()).toBe('G: Inventory / Jump');
  const saved = () =>
    page.evaluate(() => JSON.parse(localStorage.getItem('zembrick.preferences.v1') ?? '').controls.profiles);
  expect(await saved()).toMatchObject({ shooter: { bindings: { jump: { keys: ['KeyG'] } } } });

  // Escape leaves it as it is; the key of the button itself can be bound like any other.
  await jump.click();
  await page.keyboard.press('Escape');
  await expect.poll(() => jump.textContent()).toBe('G');
  await jump.click();
  await page.keyboard.press('Space');
  await expect.poll(() => jump.textContent()).toBe('Space');
  expect(await clashes.isVisible()).toBe(false);
});

test('whoever leaves lets go of everything, and comes back to the view they left', async () => {
  const play = page.getByRole('button', { name: 'Play' });
  const isMoving = (moves: boolean) =>
    page.waitForFunction((moves) => __qv.world.player?.moving === moves, moves);
  await play.click();
  await hasMouse();
  await page.keyboard.down('KeyW');
  await isMoving(true);
  await page.evaluate(() => document.exitPointerLock());
  await play.waitFor();
  const left = await seen();
  await page.mouse.move(20, 250, { steps: 5 });
  await play.click();
  await hasMouse();
  // The key is still down, but was pressed before.
  await isMoving(false);
  expect(await seen()).toMatchObject({ yaw: left.yaw, pitch: left.pitch });
  await page.keyboard.up('KeyW');

  await page.keyboard.down('KeyW');
  await isMoving(true);
  await page.evaluate(() => window.dispatchEvent(new Event('blur')));
  await isMoving(false);
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await page.keyboard.up('KeyW');

  // A window made as small as can be, and large again.
  await page.setViewportSize({ width: 1, height: 1 });
  await page.waitForTimeout(200);
  await page.setViewportSize(SIZE);
  await expect
    .poll(() => page.evaluate(() => __qv.stage.camera.aspect))
    .toBeCloseTo(SIZE.width / SIZE.height);
  await page.evaluate(() => document.exitPointerLock());
  await play.waitFor();
  expect(complaints).toEqual([]);
});

test('a player crosses a street, opens a door and swims', async () => {
  await page.evaluate(() => {
    const { player } = __qv.world;
    // On the pavement across from the square.
    player?.placeOnGround({ x: 38.8, y: 3, z: 76 });
    if (player) player.yaw = Math.PI / 2;
  });
  const before = await seen();
  await page.getByRole('button', { name: 'Play' }).click();
  await hasMouse();
  await page.keyboard.down('ShiftLeft');
  await walkTo(32, 77);
  expect((await seen()).region).toBe('road');
  // Nothing had to be compiled or sent to the graphics card for the first steps.
  const { programs, geometries, textures } = (await seen()).taken;
  expect(programs).toBe(before.taken.programs);
  expect(geometries).toBeLessThanOrEqual(before.taken.geometries);
  expect(textures).toBeLessThanOrEqual(before.taken.textures);
  await picture('street');

  await walkTo(17.4, 92.4);
  await page.keyboard.up('ShiftLeft');
  await lookTo(16.2, 94.4);
  await expect.poll(async () => (await seen()).offer).toBe('Open bathing hut');
  await picture('door');
  await page.keyboard.press('KeyF');
  await page.waitForFunction(() => __qv.world.doors.list.some(({ fraction }) => fraction === 1));
  await walkTo(16.2, 95.6, ({ z }) => z > 95);
  await picture('hut');

  await lookTo(16.2, 99);
  await page.keyboard.down('KeyS');
  await page.waitForFunction(() => (__qv.world.player?.pos.z ?? 0) < 93);
  await page.keyboard.up('KeyS');
  await page.keyboard.press('KeyC');
  await page.keyboard.down('ShiftLeft');
  await walkTo(19.5, 94);
  // Who ran all the way would be too tired to swim.
  await page.evaluate(() => {
    const { player } = __qv.world;
    if (player) player.stamina = 100;
  });
  await walkTo(18, 118, ({ state }) => state === 'swim');
  await picture('swim');
  expect(await page.getByRole('button', { name: 'Play' }).isVisible()).toBe(false);
  expect(complaints).toEqual([]);
}, 120_000);
