// Outward-facing triangles for tests and benchmarks, nine floats each.
import type { Vector3Tuple } from '#core/vector.ts';

/** Two triangles with counter-clockwise winding. */
export const quad = (a: Vector3Tuple, b: Vector3Tuple, c: Vector3Tuple, d: Vector3Tuple): number[] => [
  ...a,
  ...b,
  ...c,
  ...a,
  ...c,
  ...d,
];

/** A closed box around its centre. */
export function box(x: number, y: number, z: number, w: number, h: number, d: number): number[] {
  // Each argument is -1 or 1 and picks a side. For a centre at x = 2.5 and a width of 1, `i` = -1
  // gives 2.
  const corner = (i: number, j: number, k: number): Vector3Tuple => [
    x + (i * w) / 2,
    y + (j * h) / 2,
    z + (k * d) / 2,
  ];
  // Top, bottom, then the sides at +z, -z, +x and -x. Each lists its corners counter-clockwise
  // seen from outside, because a top with reversed winding couldn't be stood on.
  return [
    quad(corner(-1, 1, 1), corner(1, 1, 1), corner(1, 1, -1), corner(-1, 1, -1)),
    quad(corner(-1, -1, -1), corner(1, -1, -1), corner(1, -1, 1), corner(-1, -1, 1)),
    quad(corner(-1, -1, 1), corner(1, -1, 1), corner(1, 1, 1), corner(-1, 1, 1)),
    quad(corner(1, -1, -1), corner(-1, -1, -1), corner(-1, 1, -1), corner(1, 1, -1)),
    quad(corner(1, -1, 1), corner(1, -1, -1), corner(1, 1, -1), corner(1, 1, 1)),
    quad(corner(-1, -1, -1), corner(-1, -1, 1), corner(-1, 1, 1), corner(-1, 1, -1)),
  ].flat();
}
