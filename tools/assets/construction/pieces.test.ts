import { beforeEach, expect, test } from 'vitest';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { HOUSE, mapPieces } from '#testing/pieceHouse.ts';
import { walkTo } from '#testing/routeWalker.ts';
import { createTestWorld, type TestGame } from '#testing/testWorld.ts';

let game: TestGame;
beforeEach(async () => {
  game = await createTestWorld({ mapData: { objects: mapPieces(HOUSE), spawn: [3, 0, 12] } });
  game.world.controllers = [];
});

test.each<[string, Vector3Tuple]>([
  ['through the doorway', [1.5, 0.2, 2]],
  ['up the stairs to the upper floor', [3, 3.2, 2.5]],
  ['up the ramp', [9, 1.4, 1]],
])('people walk %s', (_, goal) => {
  expect(walkTo(game, new V(...goal))).toBeUndefined();
});

test('shots pass the windows and the doorway, and no wall', () => {
  const { world } = game;
  const hit = (from: Vector3Tuple, to: Vector3Tuple) => {
    const direction = new V(...to).sub(new V(...from));
    return world.rayStatic(new V(...from), direction.clone().normalize(), direction.length()) !== undefined;
  };
  expect({
    window: hit([0, 1.7, 8], [0, 1.7, 3]),
    sill: hit([0, 0.8, 8], [0, 0.8, 3]),
    doorway: hit([3, 1.7, 8], [3, 1.7, 3]),
    lintel: hit([3, 2.6, 8], [3, 2.6, 3]),
    wall: hit([0, 1.7, -4], [0, 1.7, 0]),
    roof: hit([1, 9, 3], [1, 5, 3]),
    attic: hit([-1, 6.3, 1.5], [4, 6.3, 1.5]),
  }).toEqual({
    window: false,
    sill: true,
    doorway: false,
    lintel: true,
    wall: true,
    roof: true,
    attic: false,
  });
});
