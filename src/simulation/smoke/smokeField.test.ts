/*
 * Checks a cloud's life cycle, its soft edge and how much smoke blocks a line, with default
 * settings and clouds aged in a single update.
 */
import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { SmokeField } from './smokeField.ts';

/** Default clouds of a given age, centred at y = 0 on the given x. */
function smoke(age: number, ...xs: number[]): SmokeField {
  const field = new SmokeField();
  // Cancels the height that `add` puts between source and centre.
  for (const x of xs) field.add({ x, y: -1.5, z: 0 });
  field.update(age);
  return field;
}

test('a cloud grows, lasts and fades', () => {
  // At 23 s, 2 of the 5 fading seconds remain, giving 0.4; at 25 s the cloud is gone.
  const densities = [1, 2, 20, 23, 25].map((age) => smoke(age, 0).clouds[0]?.density);
  expect(densities).toEqual([0.5, 1, 1, 0.4, undefined]);
});

test('opacity ramps up over the outer two metres', () => {
  expect([0, 7, 8].map((x) => smoke(5, 0).opacityAt(new V(x)))).toEqual([1, 0.5, 0]);
});

// At 7.98 m off centre, a chord is about 1.13 m: below the blocking 1.5 m alone, above it when
// doubled.
test.each([
  ['through the middle', [0], new V(-30), new V(30), true],
  ['grazing one cloud', [0], new V(-30, 0, 7.98), new V(30, 0, 7.98), false],
  ['grazing two', [0, 20], new V(-30, 0, 7.98), new V(30, 0, 7.98), true],
  ['a metre inside', [0], new V(), new V(1), false],
  ['ending before the cloud', [0], new V(-30), new V(-9), false],
  ['of no length', [0], new V(), new V(), false],
])('a line %s', (_name, clouds, from, to, isBlocked) => {
  expect(smoke(5, ...clouds).blocks(from, to)).toBe(isBlocked);
});
