/*
 * Runs each character generator twice to check size, glTF validity and byte equality, then checks
 * that the looping clips close.
 */
import '../portableMath.ts';
import { validateBytes } from 'gltf-validator';
import { expect, test } from 'vitest';
import { STOCK_CLIPS } from '#content/characters/characterModels.ts';
import { stockClips } from './clips.ts';
import generator from './generator.ts';

test.each(Object.entries(generator))('%s is small, valid and deterministic', async (_file, generate) => {
  const bytes = await generate();
  expect(bytes.length).toBeLessThan(1.8 * 2 ** 20);
  expect((await validateBytes(new Uint8Array(bytes))).issues.messages).toEqual([]);
  expect(Buffer.compare(bytes, await generate())).toBe(0);
});

test('looping clips end as they begin', () => {
  const clips = stockClips();
  for (const key of ['idle', 'walk', 'run', 'sit', 'clap'] as const) {
    const { root, rotations } = clips.get(STOCK_CLIPS[key])!;
    // `root` is a flat list of x, y, z, so this compares heights only; a gait moves forward in z.
    expect(root.at(-2), key).toBeCloseTo(root[1]!, 3);
    for (const [joint, values] of rotations) {
      // A quaternion and its negative are the same rotation, hence the absolute value. A dot
      // product of 0.9999 allows about 1.6 degrees.
      const dot = values.slice(-4).reduce((sum, value, i) => sum + value * values[i]!, 0);
      expect(Math.abs(dot), `${key}: ${joint}`).toBeGreaterThan(0.9999);
    }
  }
});
