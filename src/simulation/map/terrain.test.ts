/*
 * Checks the terrain built from a small region grid: its heights, its searches for land and sea,
 * and its mesh. Most tests share a straight coast at x = 0, built anew for each call with optional
 * region settings. Expected values follow from the shoreline at 0.35, the deepest seabed at -7.15
 * and cells of 2 m.
 */
import { expect, test } from 'vitest';
import { Group, type Mesh } from '#scene/three.ts';
import type { RegionSettings } from './mapDefinition.ts';
import { RegionGrid } from './regionGrid.ts';
import { buildTerrain } from './terrain.ts';

/** Sea east of x = 0 and land to the west, on a grid offset from the origin. */
function coast(settings: RegionSettings = {}, names = ['sea', 'land']) {
  const [w, h] = [150, 40];
  // The first 60 of 150 columns are land. At 2 m each from x = -120 they end at x = 0, while the
  // sea runs on to 180.
  const ids = Uint8Array.from({ length: w * h }, (_, cell) => (cell % w < 60 ? 1 : 0));
  const grid = new RegionGrid(w, h, 2, names, ids, -120, -10);
  return { grid, terrain: buildTerrain(grid, new Map([['land', { height: 3, ...settings }]]), 7) };
}

test('lies at its region height inland and falls to the flat seabed', () => {
  const { heightAt } = coast().terrain;
  // Exact, because 80 m inland lies far beyond the default bank of 5 m. At x = 100 the slope would
  // give 22 m of depth, which the cap cuts to 7.5.
  expect(heightAt(-80, 30)).toBe(3);
  expect(heightAt(0, 30)).toBeGreaterThan(-0.5);
  expect(heightAt(0, 30)).toBeLessThan(1);
  expect(heightAt(100, 30)).toBeCloseTo(-7.15, 10);
  expect(heightAt(-5000, 5000)).toBe(-7.15);
});

test('holds its edge half a cell beyond the grid', () => {
  const { heightAt } = coast().terrain;
  // The height is held until half a cell, 1 m, beyond the edge at -120. There it drops to the
  // seabed without a slope.
  expect(heightAt(-120.9, 30)).toBe(3);
  expect(heightAt(-122, 30)).toBe(-7.15);
});

test('rises gently on a beach', () => {
  // About 10 m inland, a normal bank of 5 m has already reached full height, while a beach of 31 m
  // has risen to just over 1 m.
  const [steep, gentle] = [coast(), coast({ beach: true })].map(({ terrain }) => terrain.heightAt(-10, 30));
  expect(steep).toBeCloseTo(3, 1);
  expect(gentle).toBeLessThan(2);
});

test('rolls where a region is rough, the same for the same seed', () => {
  const heights = [coast({ roughness: 1 }), coast({ roughness: 1 })].map(({ terrain }) =>
    [-90, -80, -70].map((x) => terrain.heightAt(x, 30)),
  );
  expect(heights[0]).toEqual(heights[1]);
  expect(new Set(heights[0]).size).toBe(3);
});

test('knows the way to land and to the sea', () => {
  const { nearestLand, distanceToSea } = coast().terrain;
  expect(nearestLand(-50, 30)).toBeUndefined();
  // The search expands in square rings, so the result may be off to the side.
  expect(nearestLand(7, 31)).toMatchObject({ x: -1, y: 0 });
  // From outside, the search starts at the nearest border cell. That cell is land itself and is
  // returned by its centre.
  expect(nearestLand(-500, 31)).toMatchObject({ x: -119, z: 31 });
  // The sea is one cell away, but the ring search finds a diagonal neighbour first, so the
  // distance is √2 cells of 2 m.
  expect(distanceToSea(-1, 31)).toBeCloseTo(2 * Math.SQRT2);
  expect(distanceToSea(20, 31)).toBe(0);
  expect(distanceToSea(-500, 31)).toBe(0);
});

test('works without any sea and without any land', () => {
  const all = (id: number) => new RegionGrid(20, 20, 2, ['sea', 'land'], new Uint8Array(400).fill(id));
  const settings = new Map([['land', { height: 3 }]]);
  const land = buildTerrain(all(1), settings, 1);
  expect(land.heightAt(19, -19)).toBe(3);
  // Without sea the distance is a huge number instead of a failure, so no ground counts as part of
  // a bank.
  expect(land.distanceToSea(0, 0)).toBe(2e9);
  const sea = buildTerrain(all(0), settings, 1);
  expect(sea.heightAt(0, 0)).toBe(-7.15);
  expect(sea.nearestLand(0, 0)).toBeUndefined();
});

test('draws the whole grid and nothing else, on the heights that people stand on', () => {
  const { grid, terrain } = coast();
  const scene = new Group();
  const { geometry }: Mesh = terrain.buildMesh(scene, 4);
  expect(scene.children).toHaveLength(1);
  geometry.computeBoundingBox();
  const { min, max } = geometry.boundingBox ?? {};
  expect([min?.x, max?.x, min?.z, max?.z]).toEqual([-120, 180, -10, 70]);
  const position = geometry.getAttribute('position');
  const normal = geometry.getAttribute('normal');
  // The step of 97 is one more than a multiple of six, so the samples take turns among the six
  // vertices of a quad.
  for (let vertex = 0; vertex < position.count; vertex += 97) {
    const [x, y, z] = [position.getX(vertex), position.getY(vertex), position.getZ(vertex)];
    expect(y).toBeCloseTo(terrain.heightAt(x, z), 4);
    expect(normal.getY(vertex)).toBeGreaterThan(0);
  }
  expect(grid.nameAt(500, 0)).toBe('sea');
});

test('a region grid tells where a region lies', () => {
  const { grid } = coast();
  // The bounds are cell centres, not edges. The area is 60 × 40 cells of 4 m² each.
  expect(grid.stats('land')).toMatchObject({ minX: -119, maxX: -1, cx: -60, cells: 2400, area: 9600 });
  expect(grid.stats('moon')).toMatchObject({ cells: 0, area: 0, minX: Infinity, maxX: -Infinity });
  expect(grid.is(-1, 0, 'land')).toBe(true);
  expect(new RegionGrid(1, 1, 1, ['land'], new Uint8Array(1)).idAt(9, 9)).toBe(-1);
});
