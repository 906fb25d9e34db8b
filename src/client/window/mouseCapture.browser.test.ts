// With a real keyboard and mouse: whatever frees the mouse, play goes on after it.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import type { ToolGunStatus } from '#game/sandbox/tools/sandboxHooks.ts';
import { isMouseCaptured } from '#testing/browser/gamePage.ts';
import { controlPage } from '#testing/browser/openGame.ts';
import { type RealInput, realInput } from '#testing/browser/realInput.ts';
import { type StartedProgram, startProgram } from '#testing/browser/startProgram.ts';

interface ScreenControls {
  readonly screen: string;
  readonly opens: string;
  /** The keys and the button that close it. */
  readonly keys: readonly string[];
  readonly button?: string | RegExp;
}

const SCREENS: readonly (readonly [name: string, controls: ScreenControls])[] = [
  ['pause menu', { screen: 'engine.system', opens: 'Escape', keys: ['Escape'], button: 'Resume game' }],
  ['spawn menu', { screen: 'engine.spawn-menu', opens: 'Tab', keys: ['Escape', 'Tab'], button: /^Close/ }],
  ['inventory', { screen: 'engine.inventory', opens: 'g', keys: ['Escape', 'g'] }],
  ['chat', { screen: 'engine.chat', opens: 'Return', keys: ['Escape', 'Return'] }],
  ['console', { screen: 'engine.console', opens: 'grave', keys: ['Escape', 'grave'], button: 'Close' }],
  [
    'list of players',
    { screen: 'engine.communication', opens: 'F2', keys: ['Escape', 'F2'], button: 'Close' },
  ],
];

describe.runIf(process.platform === 'linux')('in the started program', () => {
  let program: StartedProgram;
  let page: Page;
  let user: RealInput;

  const button = (name: string | RegExp) => page.getByRole('button', { name }).first();
  const openScreen = () => user.read(() => __qv.screens.top()?.id);

  async function expectToLookAround(): Promise<void> {
    await user.waitFor(isMouseCaptured);
    const yaw = () => user.read(() => __qv.world.player?.yaw);
    const before = await yaw();
    await user.moveMouse(25, 0);
    await expect.poll(yaw).not.toBe(before);
  }

  beforeAll(async () => {
    program = await startProgram({ content: {}, ownDisplay: true });
    ({ page } = await controlPage(program.page, { map: 'flat', realTime: true }));
    user = await realInput(page, program);
    await user.click(button('Play'));
    await user.click(button(/^Free Mode/));
    await user.click(button('Start Game'));
    await user.waitFor(isMouseCaptured);
  });
  afterAll(() => program.close());

  test.each(SCREENS)('the %s opens and closes', async (_, { screen, opens, keys, button: name }) => {
    const ways = keys.map((key) => () => user.press(key));
    if (name) ways.push(() => user.click(button(name)));
    for (const close of ways) {
      await user.press(opens);
      await expect.poll(openScreen).toBe(screen);
      await user.waitFor(() => !__qv.input.locked);
      await close();
      await expectToLookAround();
    }
  });

  test('Escape resumes the game long after the last click', async () => {
    await user.press('Escape');
    await user.waitFor(() => __qv.world.state === 'paused' && !navigator.userActivation.isActive);
    await user.press('Escape');
    await expectToLookAround();
  });

  test('Escape cancels a staged move', async () => {
    const isStaged = () =>
      user.read(() => (__qv.world.status() as ToolGunStatus).construction?.preview !== undefined);
    await user.read(() => {
      const { world } = __qv;
      const { player, objects } = world;
      if (!player) return;
      player.pitch = -0.6;
      world.command('free.select', 'object:engine.button', {});
      world.command('free.place');
      world.command('free.mode', 'manipulate');
      const [[x, y, z] = [0, 0, 0]] = objects.all().map((object) => objects.inspect(object).position);
      const eye = player.eyeWorld(player.pos.clone());
      player.yaw = Math.atan2(eye.x - x, eye.z - z);
      player.pitch = Math.atan2(y - eye.y, Math.hypot(x - eye.x, z - eye.z));
    });
    await user.clickHere();
    await expect.poll(isStaged).toBe(true);
    await user.press('Escape');
    await expect.poll(isStaged).toBe(false);
    await user.press('Escape');
    await expectToLookAround();
  });

  test("the mouse's and the keyboard's back buttons do not leave the game", async () => {
    await user.press('Escape');
    await user.waitFor(() => __qv.world.state === 'paused');
    await user.clickHere('back');
    for (const keys of ['XF86Back', 'alt+Left']) await user.press(keys);
    await user.click(button('Resume game'));
    await expectToLookAround();
  });

  test('the mouse stays captured through a death, so that the browser has nothing to announce', async () => {
    await user.waitFor(isMouseCaptured);
    await user.read(() => {
      document.addEventListener('pointerlockchange', () => document.body.classList.add('lock-changed'));
      __qv.world.player?.damage(1000);
    });
    await user.waitFor(() => __qv.game.death.current?.ready);
    await user.clickHere();
    await user.waitFor(() => __qv.world.player?.alive);
    await expectToLookAround();
    expect(await user.read(() => document.body.classList.contains('lock-changed'))).toBe(false);
  });

  test('one click resumes the game in full screen, which outlasts the Escape that closes a screen or pauses', async () => {
    const isWindowFull = () => matchMedia('(display-mode: fullscreen)').matches;
    // Only in the page's own full screen does the browser not announce each new capture of the mouse.
    const isPageFull = () => document.fullscreenElement !== null;
    await user.press('Escape');
    await user.waitFor(() => __qv.world.state === 'paused');
    await user.click(button('Resume fullscreen'));
    await user.waitFor(isWindowFull);
    await user.waitFor(isPageFull);
    await expectToLookAround();
    await user.press('Tab');
    await expect.poll(openScreen).toBe('engine.spawn-menu');
    await user.waitFor(() => !navigator.userActivation.isActive);
    await user.press('Escape');
    await user.waitFor(isPageFull);
    await expectToLookAround();
    await user.press('Tab');
    await expect.poll(openScreen).toBe('engine.spawn-menu');
    await user.press('Tab');
    await user.waitFor(isPageFull);
    await expectToLookAround();
    await user.press('Escape');
    await user.waitFor(() => __qv.world.state === 'paused');
    expect(await user.read(isWindowFull)).toBe(true);
    await user.click(button('Resume game'));
    await expectToLookAround();
    await user.waitFor(isPageFull);
  });
});
