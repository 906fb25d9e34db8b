import { mapRows } from '../rows.ts';
import type { AmmoDefinition } from './itemDefinition.ts';

const bullet = (
  maxDamage: number,
  minDamage: number,
  fullDamageRange: number,
  minDamageRange: number,
): Pick<AmmoDefinition, 'size' | 'ballistics'> => ({
  size: [1, 1],
  ballistics: { maxDamage, minDamage, fullDamageRange, minDamageRange },
});

export const AMMUNITION = mapRows(
  {
    ammo9: { name: '9mm', stack: 60, color: 0xc9a34a, ...bullet(30, 24, 20, 120) },
    ammo38: { name: '.38 Special', stack: 30, color: 0xc88c52, ...bullet(36, 29, 15, 100) },
    ammo357: { name: '.357 Magnum', stack: 30, color: 0xb87333, ...bullet(55, 45, 30, 140) },
    ammo556: { name: '5.56', stack: 60, color: 0xa8b04a, ...bullet(32, 26, 60, 240) },
    ammo762: { name: '7.62', stack: 40, color: 0x8a6a3a, ...bullet(55, 44, 80, 280) },
    ammo12g: { name: '12 gauge', stack: 20, color: 0xb8412f, ...bullet(12, 4, 7, 40) },
    ammo50: { name: '.50 BMG', stack: 15, color: 0xd6b55d, ...bullet(125, 105, 100, 600) },
    // Rocket damage is defined by the launcher.
    rocket: { name: 'Rocket', stack: 1, color: 0x5d6b4a, size: [3, 1] },
  } satisfies Record<string, Omit<AmmoDefinition, 'kind'>>,
  (row): AmmoDefinition => ({ kind: 'ammo', ...row }),
);

export type AmmoId = keyof typeof AMMUNITION;
