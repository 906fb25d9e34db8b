// Launches that cross a reload of the window, and launches that fail.
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openGame } from '#testing/browser/openGame.ts';
import { expectPageErrors } from '#testing/browser/pageErrors.ts';
import { modePackage } from '#testing/testContent.ts';

const addressWith = (page: Page, parameters: Record<string, string>): string =>
  new URL(`?${new URLSearchParams(parameters)}`, page.url()).href;

async function loadWith(page: Page, parameters: Record<string, string>): Promise<void> {
  await page.goto(addressWith(page, parameters));
  await page.waitForFunction(() => '__qv' in globalThis);
}

test('a carried launch starts by itself, and waits for a click if pointer lock is refused', async () => {
  const { page } = await openGame({
    realTime: true,
    // Automation counts as a user gesture, so the browser itself never refuses.
    beforeLoad: () => {
      const { requestPointerLock } = Element.prototype;
      Element.prototype.requestPointerLock = function () {
        return window.event?.type === 'click'
          ? requestPointerLock.call(this)
          : Promise.reject(new Error('No gesture'));
      };
    },
  });
  // The address can be typed by hand.
  const malformed = { systems: 5, playerPreferences: 'none', playerModel: {} };
  const launch = JSON.stringify({
    map: 'flat',
    mode: 'war',
    settings: { customModels: false },
    ...malformed,
  });
  await loadWith(page, { map: 'flat', mode: 'war', launch });
  const prompt = page.getByRole('button', { name: 'Click to enter' });
  await prompt.waitFor();
  expect(new URL(page.url()).search).toBe('?map=flat&mode=war');
  const known = await page.evaluate(() => {
    const { mainMenu, world, stage } = __qv;
    return [mainMenu.mode, mainMenu.map, world.stage === stage];
  });
  expect(known).toEqual(['war', 'flat', true]);
  const time = await page.evaluate(() => __qv.world.time);
  await prompt.hover();
  expect(await page.evaluate(() => [__qv.world.time, __qv.world.mode?.options])).toMatchObject([
    time,
    { mode: 'war', settings: { customModels: false } },
  ]);
  await prompt.click();
  await page.waitForFunction((time) => __qv.input.locked && __qv.world.time > time, time);

  await loadWith(page, { map: 'flat', launch: JSON.stringify({ map: 'city', mode: 'war' }) });
  await page
    .getByText('Could not start the saved session: Session map does not match the loaded map')
    .waitFor();
});

test('the loading card stays until the shaders of a carried launch are compiled', async () => {
  const { page } = await openGame({
    beforeLoad: () => {
      if (!location.search.includes('launch')) return;
      // A driver that compiles in the background, until the test lets it finish.
      const gl = WebGL2RenderingContext.prototype;
      const { getExtension, getProgramParameter } = gl;
      const COMPLETION_STATUS = 0x91b1;
      Object.assign(gl, {
        getExtension(...values: [string]) {
          return values[0] === 'KHR_parallel_shader_compile' ? {} : Reflect.apply(getExtension, this, values);
        },
        getProgramParameter(...values: [WebGLProgram, number]) {
          return values[1] === COMPLETION_STATUS
            ? 'isCompiled' in globalThis
            : Reflect.apply(getProgramParameter, this, values);
        },
      });
    },
  });
  await loadWith(page, { map: 'flat', launch: '{"map":"flat","mode":"war"}' });
  await page.getByText('Compiling shaders...').waitFor();
  const canPlay = page.getByRole('button', { name: 'Play', exact: true });
  expect([await canPlay.count(), await page.evaluate(() => __qv.world.state)]).toEqual([0, 'menu']);
  await page.evaluate(() => Object.assign(globalThis, { isCompiled: true }));
  await page.waitForFunction(() => __qv.world.state === 'play');
  await page.evaluate(() => __qv.backToMenu());
  await canPlay.waitFor();
});

test('no shader program is linked for the first car, table or shirt', async () => {
  const game = await openGame({
    beforeLoad: () => {
      const gl = WebGL2RenderingContext.prototype;
      const { linkProgram } = gl;
      Object.assign(globalThis, { linked: 0 });
      gl.linkProgram = function (program) {
        (globalThis as unknown as { linked: number }).linked++;
        linkProgram.call(this, program);
      };
    },
  });
  await game.play();
  await game.step();
  const linked = () => game.page.evaluate<number>('linked');
  const before = await linked();
  expect(before).toBeGreaterThan(10);
  await game.evaluate(({ world, services, player, spawn, V }) => {
    const ahead = new V(0, 0, -8).applyAxisAngle(new V(0, 1, 0), player.yaw).add(player.pos);
    world.addVehicle('zembrick-vehicles.car', 'neutral', 0, ahead);
    services.objects.create('fixtures.table', { position: ahead.toArray() });
    const { shirt } = spawn(ahead.x, ahead.z).inv.slots;
    if (shirt) player.dropItems([shirt]);
  });
  // The table's model loads on its own.
  await game.page.waitForFunction(() => {
    let isLoaded = false;
    __qv.stage.scene.traverse(({ userData }) => (isLoaded ||= userData.id === 'object-visual'));
    return isLoaded;
  });
  await game.step(0.1);
  expect(await linked()).toBe(before);
});

test('a mode that fails to start leaves the background round, and nothing to resume', async () => {
  const files = modePackage(
    'broken',
    `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode { setup() { throw new Error('No arena'); } }`,
  );
  const game = await openGame({ files });
  await game.play();
  const start = (mode: string) => game.page.evaluate((mode) => __qv.start({ mode }), mode);
  const state = () => game.evaluate(({ world }) => [world.state, world.modeId, world.player?.alive]);
  await expect(start('missing')).rejects.toThrow('Unknown game mode');
  expect(await state()).toEqual(['play', 'empty', true]);
  await expect(start('broken')).rejects.toThrow('No arena');
  expect(await state()).toEqual(['menu', 'empty', true]);
  await game.page.getByRole('button', { name: 'Play', exact: true }).waitFor();
  expect(await game.page.getByRole('button', { name: 'Resume session' }).isVisible()).toBe(false);

  // The player's last choice may be broken, and must not keep the game from starting.
  expectPageErrors(/The background round of the mode broken failed: No arena/);
  await loadWith(game.page, { map: 'flat', mode: 'broken' });
  expect(await game.page.evaluate(() => [__qv.world.modeId, __qv.game.chosenMode])).toEqual(['war', 'war']);
});

test('after a map that fails to load, "Retry" leads back to the menu', async () => {
  const map = "export default { id: 'pit', label: 'Pit', build() { throw new Error('No ground'); } };";
  const { page } = await openGame({
    files: {
      'maps/pit/manifest.json': '{ "id": "pit", "version": "1.0.0", "entry": "index.js" }',
      'maps/pit/index.js': map,
    },
  });
  expectPageErrors(/No ground/);
  await page.goto(addressWith(page, { map: 'pit', launch: '{"map":"pit","mode":"war"}' }));
  await page.getByText('No ground').waitFor();
  await page.getByRole('button', { name: 'Retry' }).click();
  await page.getByRole('button', { name: 'Play', exact: true }).waitFor();
});
