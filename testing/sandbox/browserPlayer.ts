import { RADIANS_PER_PIXEL } from '#client/controls/readOnFoot.ts';
import { wrapAngle } from '#core/math.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { spawnRegistry } from '#game/sandbox/catalog/spawnRegistry.ts';
import type { ToolGunStatus } from '#game/sandbox/tools/sandboxHooks.ts';
import { isMouseCaptured } from '../browser/gamePage.ts';
import type { GameControls } from '../browser/openGame.ts';
import { type SandboxPlayer, surveyWorld } from './builds.ts';

/** Plays the bundled sandbox mode in a page, with mouse and keyboard only. */
export function browserPlayer(game: GameControls) {
  const { page, step, hold } = game;
  const status = (): Promise<ToolGunStatus> => game.evaluate(({ world }) => world.status());
  const inMenu = (selector: string) => page.locator(`#spawn-menu ${selector}`);

  async function useMode(mode: string): Promise<void> {
    if ((await status()).creatorMode !== mode) await hold('KeyX');
  }
  /** `work` must close the menu, and leave the mouse where it is. */
  async function throughMenu(work: () => Promise<void>): Promise<void> {
    await hold('Tab');
    await page.waitForFunction(() => !__qv.input.locked);
    await work();
    await step();
    await page.waitForFunction(isMouseCaptured);
  }

  async function pixelsTo(point: Vector3Tuple): Promise<[dx: number, dy: number]> {
    const { turn, tilt, sensitivity } = await game.evaluate(({ player, input, V }, point) => {
      const { x, y, z } = new V(...point).sub(player.eyeWorld(new V()));
      const [turn, tilt] = [Math.atan2(-x, -z) - player.yaw, Math.atan2(y, Math.hypot(x, z)) - player.pitch];
      return { turn, tilt, sensitivity: input.sensitivity };
    }, point);
    const pixels = (radians: number): number => -Math.round(radians / (RADIANS_PER_PIXEL * sensitivity));
    return [pixels(wrapAngle(turn)), pixels(tilt)];
  }

  const player = {
    async select(entryId, label: string = spawnRegistry.get(entryId)?.label ?? '') {
      await useMode('spawn');
      await throughMenu(async () => {
        await inMenu('[name="search"]').fill(label);
        await inMenu(`[data-entry="${entryId}"]`).press('Enter');
      });
    },
    async choose(action, axis?: 'x') {
      await useMode('manipulate');
      for (let n = 0; n < 7 && (await status()).construction?.action !== action; n++) await hold('KeyB');
      if (!axis) return;
      await throughMenu(async () => {
        await inMenu('[name="axis"]').selectOption(axis);
        await page.getByRole('button', { name: 'Use selected action' }).press('Enter');
      });
    },
    async aim(point) {
      // The game may discard the first movement after pointer lock.
      for (let tries = 0; tries < 4; tries++) {
        const [dx, dy] = await pixelsTo(point);
        if (Math.hypot(dx, dy) <= 1) return;
        await game.moveMouse(dx, dy);
        await step();
      }
      throw new Error(`The view doesn't turn to ${point}`);
    },
    async click() {
      await page.mouse.down();
      await page.mouse.up();
      await step(2 / 60);
    },
    async rotate(dx, dy) {
      await page.keyboard.down('KeyR');
      await game.moveMouse(dx, dy);
      await step();
      await page.keyboard.up('KeyR');
    },
    interact: () => hold('KeyF'),
    walk: (seconds) => hold('KeyW', seconds),
    async standAt(x, z) {
      await game.evaluate(({ player }, at) => player.placeOnGround(at), { x, y: 0, z });
      await step(0.1);
    },
    wait: step,
    survey: () => game.evaluate(surveyWorld),
  } satisfies SandboxPlayer;
  return { ...player, status };
}
