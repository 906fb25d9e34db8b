import { expect, test } from 'vitest';
import { NavGrid } from '#simulation/navigation/navGrid.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { TestWorld } from '#simulation/testing/testWorld.ts';
import { hashOf, mapDigest } from './mapDigest.ts';

test('values are hashed as one text', () => {
  expect(hashOf([])).toBe(2166136261);
  // The published 32-bit FNV-1a hash of "foobar".
  expect(hashOf(['foo', 'bar'])).toBe(0xbf9cf968);
  expect(hashOf([1, 23])).toBe(hashOf([12, 3]));
  expect(hashOf([-0])).toBe(hashOf([0]));
});

test('two builds differ as soon as a spot, a wall or a nav cell does', () => {
  const digest = ({ wall = 5, fence = 10, anchor = 'plaza' } = {}) => {
    const map = kitMap((kit) => {
      for (let x = 0; x < 20; x++) kit.spot({ x: x / 2 - 5, z: 0 });
      kit.anchor(anchor, { x: 1, z: 3 });
      kit.solid(0, wall, 30, 0.5, 0, 0, 3);
      // Below the probe rays.
      kit.solid(0, -fence, 30, 0.5, 0, 0, 1);
    });
    const world = new TestWorld(map);
    const navigation = { nav: new NavGrid(map), tankNav: new NavGrid(map, { cell: 2, clearance: 2.4 }) };
    return mapDigest(Object.assign(world, navigation));
  };
  const first = digest();
  expect(first).toMatchObject({ map: 'test', bounds: { minX: -16 }, solids: 2, modelFiles: 0 });
  expect(first).not.toHaveProperty('meshes');
  expect(first.rays).toHaveLength(16 * 8);
  expect(first.rays.slice(0, 3)).toEqual([[4.75, 'stone'], [6.7175, 'stone'], []]);
  expect(first.nav).not.toBe(first.tankNav);
  expect(digest()).toEqual(first);
  expect(digest({ wall: 5.001 }).rays).not.toEqual(first.rays);
  const { nav, tankNav, ...rest } = digest({ fence: 8 });
  expect([nav, tankNav]).not.toContain(first.nav);
  expect(first).toMatchObject(rest);
  expect(digest({ anchor: 'park' }).anchors).not.toBe(first.anchors);
});
