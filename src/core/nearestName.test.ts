import { expect, it } from 'vitest';
import { nearestName } from './nearestName.ts';

it.each([
  ['fireIntervall', 'fireInterval'],
  ['fireinterval', 'fireInterval'],
  ['fireRate', undefined],
  ['onDeth', 'onDeath'],
  ['onDaeth', 'onDeath'],
  ['hud', 'Hud'],
  ['mga', 'mag'],
  ['x', undefined],
  ['', undefined],
])('takes %j for %j', (word, expected) => {
  expect(nearestName(word, ['onDamage', 'fireInterval', 'onDeath', 'Hud', 'mag', 'y'])).toBe(expected);
});
