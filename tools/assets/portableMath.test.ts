/*
 * Checks that generated files don't depend on the machine's `Math`. `generate` distorts the native
 * functions, loads `portableMath.ts` on top of them and then runs the generators. One test
 * compares an exact run with a distorted one; the other searches the sources for an operator that
 * can't be wrapped.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { AssetGenerator } from './generator.ts';

/**
 * Loaded lazily, so that constants computed on import already use the replaced functions.
 */
const generators = import.meta.glob<AssetGenerator>('./*/generator.ts', { import: 'default' });
const sources = import.meta.glob<string>(
  ['./**/*.ts', '../../src/client/models/characters/{animation,figure,motion}/**/*.ts', '!./**/*.test.ts'],
  { eager: true, query: '?raw', import: 'default' },
);
const nativeMath = Object.getOwnPropertyDescriptors(Math);

afterEach(() => void Object.defineProperties(Math, nativeMath));

/** Generates one file of each generator, on a machine whose functions return `imprecise(exact result)`. */
async function generate(imprecise: (value: number) => number) {
  // Without this, the second run would get cached modules, and nothing would wrap the newly
  // distorted functions.
  vi.resetModules();
  for (const name of ['sin', 'cos', 'tan', 'atan2', 'exp', 'log', 'pow', 'hypot'] as const) {
    const precise = nativeMath[name].value as (...values: number[]) => number;
    Math[name] = (...values: number[]) => imprecise(precise(...values));
  }
  // Must follow the loop, because it wraps whatever `Math` holds when it loads.
  await import('./portableMath.ts');
  const files = await Promise.all(
    Object.values(generators).map(async (load) => {
      const [[file, make] = []] = Object.entries(await load());
      return [file, make && Buffer.from(await make()).toString('base64')];
    }),
  );
  return Object.fromEntries(files);
}

test('a machine whose functions differ in the last digit generates the same files', async () => {
  const files = await generate((value) => value);
  const others = await generate((value) => value * (1 + Number.EPSILON));
  expect(Object.keys(files).filter((file) => files[file] !== others[file])).toEqual([]);
});

test('no generator uses the operator **, which stays imprecise', () => {
  expect(Object.keys(sources).filter((file) => / \*\* /.test(sources[file] ?? ''))).toEqual([]);
});
