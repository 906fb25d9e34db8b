import { describe, expect, test } from 'vitest';
import { mulberry32 } from '#core/random.ts';
import { IcosahedronGeometry, Ray, TorusKnotGeometry, Vector3 } from '#scene/three.ts';
import { buildRayGrid } from './rayGrid.ts';
import { rayModel } from './rayModel.ts';
import type { ModelRayGrid } from './staticModel.ts';

const knot = new TorusKnotGeometry(4, 1, 64, 8);
const grid = buildRayGrid([
  {
    position: Float32Array.from(knot.getAttribute('position').array),
    index: Uint32Array.from(knot.index?.array ?? []),
  },
]);

/** The nearest of all triangles, by the drawing library's own test. */
function nearestOfAll({ tris }: ModelRayGrid, ray: Ray, tMax: number): number {
  const corner = (at: number) => new Vector3().fromArray(tris, at);
  let best = Infinity;
  for (let at = 0; at < tris.length; at += 9) {
    const hit = ray.intersectTriangle(corner(at), corner(at + 3), corner(at + 6), false, new Vector3());
    if (hit) best = Math.min(best, hit.distanceTo(ray.origin));
  }
  return best <= tMax ? best : Infinity;
}

test('finds the nearest triangle wherever a ray starts and ends', () => {
  const random = mulberry32(5);
  const spread = (size: number) =>
    new Vector3(random() - 0.5, random() - 0.5, random() - 0.5).multiplyScalar(size);
  let hits = 0;
  for (let n = 0; n < 400; n++) {
    const origin = spread(24);
    const direction = spread(10).sub(origin).normalize();
    if (n % 5 === 0) direction.set(0, n % 2 ? 1 : -1, 0);
    if (n % 7 === 0) direction.setComponent(0, 0).normalize();
    const tMax = n % 3 === 0 ? 8 : 40;
    const expected = nearestOfAll(grid, new Ray(origin, direction), tMax);
    const found = rayModel(grid, origin.x, origin.y, origin.z, direction.x, direction.y, direction.z, tMax);
    if (expected === Infinity) expect(found).toBe(Infinity);
    else expect(found).toBeCloseTo(expected, 4);
    if (found < Infinity) hits++;
  }
  expect(hits).toBeGreaterThan(100);
});

describe('at the edges of a model', () => {
  /** A wall of two triangles across x, 2 m wide and high. */
  const wall = buildRayGrid([
    {
      position: Float32Array.of(1, 0, -1, 1, 2, -1, 1, 2, 1, 1, 0, 1),
      index: Uint32Array.of(0, 1, 2, 0, 2, 3),
    },
  ]);
  test.each([
    ['straight on', [0, 1, 0, 1, 0, 0, 9], 1],
    ['from behind', [3, 1, 0, -1, 0, 0, 9], 2],
    ['on the shared edge', [0, 1, 0, 1, 0, 0, 1], 1],
    ['on the outer edge', [0, 2, 0, 1, 0, 0, 9], 1],
    ['just too short', [0, 1, 0, 1, 0, 0, 0.999], Infinity],
    ['away from it', [0, 1, 0, -1, 0, 0, 9], Infinity],
    ['beside it', [0, 1, 1.01, 1, 0, 0, 9], Infinity],
    ['along it', [1, 3, 0, 0, -1, 0, 9], Infinity],
  ] as const)('%s', (_, [ox, oy, oz, dx, dy, dz, tMax], expected) => {
    expect(rayModel(wall, ox, oy, oz, dx, dy, dz, tMax)).toBe(expected);
  });

  test('counts its queries round without missing a triangle', () => {
    const ball = new IcosahedronGeometry(1).getAttribute('position');
    const grid = buildRayGrid([
      {
        position: Float32Array.from(ball.array),
        index: Uint32Array.from({ length: ball.count }, (_, n) => n),
      },
    ]);
    const shoot = () => rayModel(grid, -5, 0.1, 0.1, 1, 0, 0, 9);
    const distance = shoot();
    expect(distance).toBeLessThan(5);
    grid.stamp = 0xfffffffe;
    grid.seen.fill(1);
    expect(shoot()).toBe(distance);
    expect(grid.stamp).toBe(1);
  });
});
