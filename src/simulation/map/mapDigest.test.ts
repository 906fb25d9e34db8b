import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { type DigestedWorld, hashOf, mapDigest } from './mapDigest.ts';

test('values are hashed as one text', () => {
  expect(hashOf([])).toBe(2166136261);
  // The published 32-bit value of "foobar".
  expect(hashOf(['foo', 'bar'])).toBe(0xbf9cf968);
  expect(hashOf([1, 23])).toBe(hashOf([12, 3]));
  expect(hashOf([-0])).toBe(hashOf([0]));
});

test('two builds differ as soon as a spot, a wall or a way does', () => {
  const world = (wall: number, blocked: number[], anchor: string) => {
    const stats = { models: 1, solids: 2, colliders: 3, platforms: 4, tris: 5, modelFiles: 6, meshes: 7 };
    const spawnPoints = Array.from({ length: 20 }, (_, x) => new V(x, 0, 0));
    const anchors = new Map([[anchor, [new V(1, 2, 3)]]]);
    return {
      map: { def: { id: 'town' }, bounds: { minX: 0 }, stats, spawnPoints, anchors },
      nav: { blocked: Uint8Array.from(blocked) },
      tankNav: { blocked: [] },
      rayStatic: ({ y }: V, { z }: V) => (z > 0.9 ? { t: wall + y, effect: 'stone' } : undefined),
    } as unknown as DigestedWorld;
  };
  const digest = mapDigest(world(3.00001, [0, 1], 'plaza'));
  expect(digest).toMatchObject({ map: 'town', bounds: { minX: 0 }, solids: 2, modelFiles: 6 });
  expect(digest).not.toHaveProperty('meshes');
  expect(digest.rays).toHaveLength(16 * 8);
  expect(digest.rays.slice(0, 2)).toEqual([[4.3, 'stone'], []]);
  expect(mapDigest(world(3, [0, 1], 'plaza'))).toEqual(digest);
  expect(mapDigest(world(3.1, [0, 1], 'plaza')).rays).not.toEqual(digest.rays);
  expect(mapDigest(world(3, [1, 0], 'plaza')).nav).not.toBe(digest.nav);
  expect(mapDigest(world(3, [0, 1], 'park')).anchors).not.toBe(digest.anchors);
});
