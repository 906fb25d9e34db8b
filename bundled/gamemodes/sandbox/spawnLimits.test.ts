import { expect, test } from 'vitest';
import { SpawnLimits } from './spawnLimits.js';

const WORLD = { objects: 512, lights: 16, npcs: 128 };

test.each<[string, readonly number[], number, string]>([
  ['alone, with room', [199], 1, ''],
  ['alone, at the limit', [200], 1, 'You have 200 spawns; undo or clean up first'],
  ['with too little room for all parts', [195], 9, 'This takes 9 spawns, and you have room for 5'],
  [
    'over a share that became smaller',
    [200, 0, 0, 0],
    1,
    "You have 200 spawns, more than your share of the world's 512; undo or clean up first",
  ],
  [
    'in a world that the others have filled',
    [0, 200, 200, 112],
    1,
    "The world's 512 spawns are all in use; other players must clean up first",
  ],
])('a builder %s is told the truth', (_, counts, parts, message) => {
  const builders = counts.map((spawns) => ({ count: (kind: string) => (kind === 'spawns' ? spawns : 0) }));
  const limits = new SpawnLimits(WORLD, new Map(builders.map((builder) => [builder, builder])));
  expect(limits.problem({ spawns: parts, lamps: 0, npcs: 0 }, builders[0])).toBe(message);
});
