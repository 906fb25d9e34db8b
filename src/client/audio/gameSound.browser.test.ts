import { expect, test } from 'vitest';
import { isMouseCaptured } from '#testing/browser/gamePage.ts';
import { openGame } from '#testing/browser/openGame.ts';
import { ARENA } from '#testing/network/arenaMode.ts';
import { startServerProcess } from '#testing/network/serverProcess.ts';

test('the game is heard from the start of play, at the chosen volume, until it is paused', async () => {
  const game = await openGame({ preferences: { volume: 0.5 } });
  const audioState = () => game.evaluate(({ game }) => game.sound.ctx?.state);
  await expect.poll(audioState).toBe('suspended');
  await game.play();
  await expect.poll(audioState).toBe('running');
  await game.evaluate(async ({ game, player, equip }) => {
    await game.sound.ready;
    equip(player, 'glock');
  });
  await game.step(1);
  expect(await game.evaluate(({ game }) => game.sound.master?.gain.value)).toBeCloseTo(0.4);

  const started = await game.page.evaluateHandle(() => {
    const sources: AudioBufferSourceNode[] = [];
    const { start } = AudioBufferSourceNode.prototype;
    AudioBufferSourceNode.prototype.start = function (...values) {
      sources.push(this);
      start.apply(this, values);
    };
    return sources;
  });
  await game.page.mouse.down();
  await game.step(0.1);
  await game.page.mouse.up();
  await game.hold('KeyW', 0.5);
  // A shot, then the footstep loop.
  expect(await started.evaluate((sources) => sources.map(({ loop }) => loop))).toEqual([false, true]);

  // The world stands still until the player clicks, and so do the footsteps.
  const hasEnded = await started.evaluateHandle((sources) => {
    const ended = { value: false };
    sources[1]?.addEventListener('ended', () => Object.assign(ended, { value: true }));
    return ended;
  });
  await game.evaluate(({ input }) => void Object.assign(input, { entryNeeded: true }));
  await game.step();
  await expect.poll(() => hasEnded.evaluate(({ value }) => value)).toBe(true);

  await game.page.evaluate(() => document.exitPointerLock());
  await expect.poll(audioState).toBe('suspended');

  const isRunning = await game.evaluate(({ game: { sound } }) => {
    const resumed = sound.unlock();
    // Paused again within one slow frame.
    for (const end = performance.now() + 50; performance.now() < end; );
    sound.pause();
    return resumed;
  });
  expect(isRunning).toBe(false);
});

test('footsteps end while a server is silent', async () => {
  const server = await startServerProcess(ARENA);
  const { page } = await openGame({ ...ARENA, realTime: true });
  const loops = await page.evaluateHandle(() => {
    const playing = new Set<AudioBufferSourceNode>();
    const { start } = AudioBufferSourceNode.prototype;
    AudioBufferSourceNode.prototype.start = function (...values) {
      if (this.loop) playing.add(this);
      this.addEventListener('ended', () => playing.delete(this));
      start.apply(this, values);
    };
    return playing;
  });
  const count = () => loops.evaluate(({ size }) => size);
  await page.evaluate((request) => __qv.joinServer(request), { address: server.address, name: 'Ann' });
  await page.mouse.click(240, 135);
  await page.waitForFunction(isMouseCaptured);
  await page.keyboard.down('KeyW');
  await expect.poll(count).toBe(1);
  await page.evaluate(() => Object.assign(__qv.world.remote?.connection ?? {}, { onMessage() {} }));
  await expect.poll(count).toBe(0);
});

test('the tone of a death ends when the window is hidden', async () => {
  const game = await openGame();
  await game.play();
  const tones = await game.page.evaluateHandle(() => {
    const playing = new Set<OscillatorNode>();
    const { start } = OscillatorNode.prototype;
    OscillatorNode.prototype.start = function (...values) {
      playing.add(this);
      this.addEventListener('ended', () => playing.delete(this));
      start.apply(this, values);
    };
    return playing;
  });
  const count = () => tones.evaluate(({ size }) => size);
  await expect.poll(() => game.evaluate(({ game }) => game.sound.ctx?.state)).toBe('running');
  await game.evaluate(({ services, player }) => services.vitals.setHealth(player, 0));
  await game.step(1);
  expect(await count()).toBe(1);
  await game.page.evaluate(() => {
    Object.defineProperty(document, 'hidden', { value: true, configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
    Reflect.deleteProperty(document, 'hidden');
  });
  await expect.poll(count).toBe(0);
  await game.step(1);
  expect(await count()).toBe(1);
});

test('nothing of the last session is heard while the next one loads', async () => {
  const game = await openGame();
  await game.play();
  await expect.poll(() => game.evaluate(({ game }) => game.sound.ctx?.state)).toBe('running');
  const voices = await game.page.evaluateHandle(async () => {
    const { world, game } = __qv;
    const { sound } = game;
    await sound.ready;
    sound.play('explosion');
    __qv.backToMenu();
    const counts = [sound.voices];
    const { resume } = AudioContext.prototype;
    AudioContext.prototype.resume = function () {
      if (world.state === 'menu') counts.push(sound.voices);
      return resume.call(this);
    };
    return counts;
  });
  await game.page.getByRole('button', { name: 'Play', exact: true }).click();
  await game.page.getByRole('button', { name: 'Start Game' }).click();
  await game.page.waitForFunction(isMouseCaptured);
  expect(await voices.jsonValue()).toEqual([1, 0]);
});
