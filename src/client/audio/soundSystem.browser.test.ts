import { afterAll, beforeAll, expect, test } from 'vitest';
import { openSourcePage } from '#testing/browser/sourcePage.ts';
import type { Recording, Scene } from './testing/offlineSound.ts';

let opened: Awaited<ReturnType<typeof openSourcePage>>;
beforeAll(async () => {
  opened = await openSourcePage();
});
afterAll(() => opened?.close());

/** The script runs in the page, and has no closure. */
const record = <Value>(script: (scene: Scene, value: Value) => unknown, value?: Value): Promise<Recording> =>
  opened.page.evaluate(`import('/src/client/audio/testing/offlineSound.ts').then(({ record }) =>
    record((scene) => (${script})(scene, ${JSON.stringify(value)})))`);

const shotAt = (x: number, z: number) =>
  record(({ sound, at }, [x, z]) => sound.play('gunshot', at(x, z)), [x, z] as const);

test('the level falls in inverse proportion to distance, up to the range of the sound', async () => {
  const [near, far, beyond] = [await shotAt(0, -20), await shotAt(0, -80), await shotAt(0, -221)];
  expect(near.left / far.left).toBeCloseTo(4, 0);
  expect(beyond.peak).toBe(0);
});

test('left is left, wherever the camera looks', async () => {
  const ahead = await shotAt(-10, -2);
  expect(ahead.left).toBeGreaterThan(3 * ahead.right);
  const turned = await record(({ sound, camera, at }) => {
    sound.update(camera.rotateY(Math.PI));
    sound.play('gunshot', at(-10, -2));
  });
  expect(turned.right).toBeGreaterThan(3 * turned.left);
});

test("24 explosions don't clip, and only the player's own sounds exceed the voice limit", async () => {
  const { voices, peak } = await record(({ sound, world, at }) => {
    for (let n = 0; n < 30; n++) world.events.emit('explosion', { pos: at(1, -1), radius: 12 });
    sound.play('gunshot', at(0, 500), { local: true });
  });
  expect(voices).toBe(25);
  expect(peak).toBeGreaterThan(0.7);
  expect(peak).toBeLessThan(0.99);
});

test('distant shots give way to an explosion nearby, and not the other way round', async () => {
  const { voices, peak } = await record(({ sound, world, at }) => {
    for (let n = 0; n < 30; n++) sound.play('gunshot', at(0, -200));
    world.events.emit('explosion', { pos: at(0, -8), radius: 7 });
    sound.play('gunshot', at(0, -210));
  });
  expect(voices).toBe(24);
  expect(peak).toBeGreaterThan(0.3);
});

test('every shot of a firefight is heard, while the player fires too', async () => {
  const { durations } = await record(({ sound, at, later }) => {
    const distances = [0, 8, 15, 20, 30, 40, 60, 90];
    for (let n = 0; n < 104; n++) {
      const distance = distances[n % distances.length] ?? 0;
      later(n / 80, () => sound.play('gunshot', at(0, -distance), { local: distance === 0 }));
    }
  });
  expect(durations).toHaveLength(104);
  expect(Math.min(...durations)).toBeGreaterThan(0.1);
});

test("a long sound that doesn't fade keeps its voice", async () => {
  const { durations } = await record(({ sound, at, later }) => {
    const drone = new AudioBuffer({ length: 88_200, sampleRate: 44_100 });
    sound.buffers.set('grunt', drone);
    drone.getChannelData(0).fill(0.5);
    for (let n = 0; n < 24; n++) sound.play('grunt', at(0, -10));
    later(1, () => sound.play('gunshot', at(0, -100)));
  });
  expect(durations).toEqual(Array(24).fill(1.5));
});

test.each([
  ['killed', 1],
  ['drowned', 0],
])('a character who is %s makes %i grunts', async (how, grunts) => {
  const { voices, peak } = await record(
    ({ world, at }, how) => world.events.emit('died', { how, character: { eyeWorld: () => at(0, -3) } }),
    how,
  );
  expect([voices, Math.ceil(peak)]).toEqual([grunts, grunts]);
});

test.each([
  ['a pause is silent, whatever is pressed', true, 0],
  ['a key press recovers from an interruption', false, 1],
])('%s', async (_, isPaused, voices) => {
  const recording = await record(async ({ sound }, isPaused) => {
    if (isPaused) sound.pause();
    else await sound.ctx?.suspend();
    document.dispatchEvent(new KeyboardEvent('keydown'));
    sound.play('gunshot');
  }, isPaused);
  expect([recording.voices, Math.ceil(recording.peak)]).toEqual([voices, voices]);
});

test('nothing of the last round is heard in the next', async () => {
  const { voices, peak } = await record(({ sound, world, at }) => {
    world.events.emit('explosion', { pos: at(0, -2), radius: 12 });
    sound.pause();
    sound.reset();
    return sound.unlock();
  });
  expect([voices, peak]).toEqual([0, 0]);
});

test.each([
  ['walks', { moving: true }, 0, true],
  ['stands', { moving: false }, 0, false],
  ['swims', { moving: true, state: 'swim' }, 0, false],
  ['walks beyond the six nearest', { moving: true }, 6, false],
])('the footsteps of a character who %s', async (_, fields, nearer, isHeard) => {
  const { peak } = await record(
    ({ sound, world, camera, at }, { fields, nearer }) => {
      const standing = { alive: true, state: 'ground', pos: at(0, -2) };
      world.characters = [
        { ...standing, pos: at(0, -5), ...fields },
        ...Array.from({ length: nearer }, () => ({ ...standing })),
      ];
      sound.update(camera);
    },
    { fields, nearer },
  );
  expect(peak > 0.01).toBe(isHeard);
});

test('the footsteps end when the window is hidden', async () => {
  const { durations } = await record(({ sound, world, camera, at }) => {
    world.characters = [{ alive: true, state: 'ground', moving: true, pos: at(0, -5) }];
    sound.update(camera);
    Object.defineProperty(document, 'hidden', { value: true, configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
    Reflect.deleteProperty(document, 'hidden');
  });
  expect(durations).toEqual([0]);
});

test("the player's own footsteps don't drown those of an enemy who sprints 13 m away", async () => {
  const sprint = (distance: number) =>
    record(({ sound, world, camera, at }, distance) => {
      const pos = at(0, -distance);
      const character = { alive: true, state: 'ground', moving: true, sprinting: true, pos };
      Object.assign(world, { characters: [character], player: distance === 0 ? character : undefined });
      sound.update(camera);
    }, distance);
  const [own, enemy] = [await sprint(0), await sprint(13)];
  expect(enemy.peak / own.peak).toBeGreaterThan(0.2);
});

test('the footsteps on a deck are heard where the boat is', async () => {
  const { peak } = await record(({ sound, world, camera, at }) => {
    const boat = { toWorld: (_: unknown, out: ReturnType<typeof at>) => out.copy(at(0, -2)) };
    const sailor = { aboard: true, boat, local: at(0, 0), pos: at(0, -900) };
    world.characters = [{ alive: true, moving: true, state: 'deck', ...sailor }];
    sound.update(camera);
  });
  expect(peak).toBeGreaterThan(0.01);
});

test('the decoded footsteps loop in time and through silence', async () => {
  const { onsets, length, seam } = await opened.page.evaluate(async () => {
    const file = await (await fetch('/assets/sounds/walkrunsound.mp3')).arrayBuffer();
    const data = (await new OfflineAudioContext(1, 1, 44_100).decodeAudioData(file)).getChannelData(0);
    const onsets: number[] = [];
    data.forEach((sample, i) => {
      if (Math.abs(sample) > 0.1 && i > (onsets.at(-1) ?? -Infinity) + 10_000) onsets.push(i);
    });
    return {
      onsets,
      length: data.length,
      seam: Math.max(...[...data.slice(0, 200), ...data.slice(-200)].map(Math.abs)),
    };
  });
  const gaps = onsets.map((onset, i) => (onsets[i + 1] ?? (onsets[0] ?? 0) + length) - onset);
  expect(gaps).toHaveLength(8);
  expect(Math.max(...gaps) - Math.min(...gaps)).toBeLessThan(200);
  expect(seam).toBeLessThan(0.001);
});
