// Plays the built game with real keys and a real mouse. Pictures of it are kept in `look/`.
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { type Game, openGame, SCREENSHOT_FOLDER } from '#testing/browser/openGame.ts';

/** Pixels a radian, at three times the usual sensitivity. */
const PIXELS = 1 / (0.0022 * 3);
/** Metres that can be seen while nobody takes a picture: the processor draws all this by itself. */
const HAZE = 40;
/** In pixels, for the same reason. */
const SIZE = [320, 180] as const;

let game: Game;
let page: Page;

beforeAll(async () => {
  const preferences = { sensitivity: 3, fov: 80 };
  // Soldiers would shoot the walker, and every character that comes into view uploads its bones.
  const settings = { soldiers: 0, civilians: 0 };
  game = await openGame({
    map: 'city',
    mode: 'war',
    settings,
    draw: true,
    realTime: true,
    preferences,
    size: SIZE,
  });
  ({ page } = game);
  await page.evaluate(async (haze) => {
    const { world, game, stage } = __qv;
    // As the menu does for a round that it starts.
    world.present();
    await stage.compile();
    world.lighting.configure({ fogNear: haze / 3, fogFar: haze });
    // Frames take long here, and let little time pass.
    game.consoleTimeScale = 2;
  }, HAZE);
});

const seen = () =>
  page.evaluate(() => {
    const { world, stage, game } = __qv;
    const { pos, yaw, pitch, state } = world.player ?? {};
    const { memory, programs } = stage.renderer.info;
    return {
      x: pos?.x ?? 0,
      z: pos?.z ?? 0,
      yaw: yaw ?? 0,
      pitch: pitch ?? 0,
      state,
      region: world.map.regionAt(pos?.x ?? 0, pos?.z ?? 0),
      offer: game.driver?.interaction?.label,
      taken: { ...memory, programs: programs?.length },
    };
  });

/** Looks to a point of the ground by moving the mouse. */
async function lookTo(x: number, z: number, pitch = 0): Promise<void> {
  const { x: px, z: pz, yaw, pitch: now } = await seen();
  const turn = Math.atan2(px - x, pz - z) - yaw;
  const [dx, dy] = [-Math.atan2(Math.sin(turn), Math.cos(turn)) * PIXELS, (now - pitch) * PIXELS];
  // Too near to turn towards it.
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

/** One larger picture without the haze. */
async function picture(name: string): Promise<void> {
  await page.setViewportSize({ width: 640, height: 360 });
  await page.evaluate(async (haze) => {
    const { world } = __qv;
    world.lighting.reset();
    world.cullT = 0;
    await new Promise((next) => requestAnimationFrame(() => requestAnimationFrame(next)));
    world.lighting.configure({ fogNear: haze / 3, fogFar: haze });
  }, HAZE);
  await page.screenshot({ path: `${SCREENSHOT_FOLDER}/play-${name}.png` });
  await page.setViewportSize({ width: SIZE[0], height: SIZE[1] });
}

test('a player crosses a street, opens a door and swims', async () => {
  await page.evaluate(() => {
    const { player } = __qv.world;
    // On the pavement across from the square.
    player?.placeOnGround({ x: 38.8, y: 3, z: 76 });
    if (player) player.yaw = Math.PI / 2;
  });
  const before = await seen();
  await game.play();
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
  // After all the sprinting, the player would be too tired to swim.
  await page.evaluate(() => {
    const { player } = __qv.world;
    if (player) player.stamina = 100;
  });
  await walkTo(18, 118, ({ state }) => state === 'swim');
  await picture('swim');
  expect(await page.getByRole('button', { name: 'Resume game' }).isVisible()).toBe(false);
});
