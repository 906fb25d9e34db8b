import { expect, it, test } from 'vitest';
import type { TerrainGrid } from '#content/documents/terrainGrid.ts';
import { mulberry32 } from '#core/random.ts';
import { Box3, BufferAttribute, Triangle, Vector3 } from '#scene/three.ts';
import { coastHeight, coastTriangles } from './documentCoast.ts';
import { terrainHeight } from './documentTerrain.ts';

const grid = (width: number, depth: number, cell: number, level: number): TerrainGrid => ({
  width,
  depth,
  cell,
  origin: [-7, 1.5, 30],
  heights: Array.from({ length: width * depth }, (_, sample) => level + 2 * Math.sin(sample * 1.7)),
});

it.each([
  ['oblong', grid(5, 12, 1, 3)],
  ['a single cell', grid(2, 2, 20, 3)],
  ['high', grid(9, 9, 8, 40)],
  ['in shallow water', grid(9, 9, 4, -4)],
  ['on the bed of a deep sea', grid(4, 4, 10, -20)],
])('the ground around a map that is %s is where feet stand, and faces up', (_, terrain) => {
  const random = mulberry32(1);
  const corners = new BufferAttribute(coastTriangles(terrain), 3);
  const { a, b, c } = new Triangle();
  const area = new Box3();
  for (let first = 0; first < corners.count; first += 3) {
    for (const [n, corner] of [a, b, c].entries()) {
      area.expandByPoint(corner.fromBufferAttribute(corners, first + n));
    }
    expect(new Triangle(a, b, c).getNormal(new Vector3()).y).toBeGreaterThan(0);
    const point = a.clone().lerp(b.clone().lerp(c, random()), random());
    expect(coastHeight(terrain, point.x, point.z)).toBeCloseTo(point.y, 4);
  }
  const { x, z } = area.getSize(new Vector3());
  expect(Math.min(x, z)).toBeGreaterThan(400);
});

test('the ground falls to the seabed on all sides, and stays as it is on the map', () => {
  const terrain = grid(5, 12, 1, 3);
  for (const [x, z] of [
    [-7, 30],
    [-5.2, 33.7],
    [-3, 41],
  ] as const)
    expect(coastHeight(terrain, x, z)).toBe(terrainHeight(terrain, x, z));
  for (const [x, z] of [
    [-40, 35],
    [30, 35],
    [-5, 0],
    [-5, 80],
    [1e6, -1e6],
  ] as const)
    expect(coastHeight(terrain, x, z)).toBe(-8);
});
