import { expect, it } from 'vitest';
import { ITEMS } from '#content/stock/items.ts';
import { bulletDamage } from './bulletDamage.ts';
import { weaponDescription } from './weaponDescriptions.ts';

const { glock, shotgun, redDot } = ITEMS;
const old = { ammo: 'pebbles', damage: 40 };

it.each([
  ['9mm at the muzzle', glock, 0, 30],
  ['9mm, still at its best', glock, 20, 30],
  ['9mm half way', glock, 70, 27],
  ['9mm, spent', glock, 500, 24],
  ['9mm from nowhere', glock, Number.NaN, 30],
  ['9mm from behind', glock, -5, 30],
  ['a pellet', shotgun, 40, 4],
  ['an old gun', old, 300, 40],
  ['an old gun with a falloff', { ...old, falloff: [10, 50, 0.5] as const }, 30, 30],
  ['the same, spent', { ...old, falloff: [10, 50, 0.5] as const }, 90, 20],
  ['a falloff without a way', { ...old, falloff: [10, 10, 0.5] as const }, 10, 40],
  ['the same, further', { ...old, falloff: [10, 10, 0.5] as const }, 10.1, 20],
  ['a gun that says nothing', { ammo: 'constructor' }, 3, 0],
])('the damage of %s', (_name, gun, distance, points) => {
  expect(bulletDamage(gun, distance)).toBeCloseTo(points);
});

it('menus tell what a gun does, and what an attachment changes', () => {
  expect(weaponDescription(glock)).toBe('9mm · 15 rounds · 200 rpm · 1.2s reload · 30–24 damage');
  expect(weaponDescription({ ...glock, ammo: 'pebbles' })).toMatch(/^pebbles · .* reload$/);
  expect(weaponDescription(redDot)).toMatch(
    /^optic attachment · aimSpread ×0.85, aimSpeed ×1.1, aimFov -4 · fits: \S.*, /,
  );
  const loose = { ...redDot, attachment: { set: { scope: true }, add: { magazine: 2 } } };
  expect(weaponDescription(loose)).toBe('optic attachment · magazine +2, scope = true');
  expect(['tshirt', 'ammo9', 'rock', 'plateL3'].map((id) => weaponDescription(ITEMS[id]!))).toEqual(
    Array(4).fill(''),
  );
});
