// Outward-facing triangles for tests and benchmarks, nine floats each.

type Corner = readonly [x: number, y: number, z: number];

/** Two triangles with counter-clockwise winding. */
export const quad = (a: Corner, b: Corner, c: Corner, d: Corner): number[] => [
  ...a,
  ...b,
  ...c,
  ...a,
  ...c,
  ...d,
];

/** A closed box around its centre. */
export function box(x: number, y: number, z: number, w: number, h: number, d: number): number[] {
  const corner = (i: number, j: number, k: number): Corner => [
    x + (i * w) / 2,
    y + (j * h) / 2,
    z + (k * d) / 2,
  ];
  return [
    quad(corner(-1, 1, 1), corner(1, 1, 1), corner(1, 1, -1), corner(-1, 1, -1)),
    quad(corner(-1, -1, -1), corner(1, -1, -1), corner(1, -1, 1), corner(-1, -1, 1)),
    quad(corner(-1, -1, 1), corner(1, -1, 1), corner(1, 1, 1), corner(-1, 1, 1)),
    quad(corner(1, -1, -1), corner(-1, -1, -1), corner(-1, 1, -1), corner(1, 1, -1)),
    quad(corner(1, -1, 1), corner(1, -1, -1), corner(1, 1, -1), corner(1, 1, 1)),
    quad(corner(-1, -1, -1), corner(-1, -1, 1), corner(-1, 1, 1), corner(-1, 1, -1)),
  ].flat();
}
