/*
 * Checks that the mesh primitives form closed surfaces with outward faces and the expected volume.
 * Each solid is flattened to a list of triangle corners, whose sides are then paired up and whose
 * signed volume is summed.
 */
import { expect, test } from 'vitest';
import { Vector3 } from '#scene/three.ts';
import { arc, block, lathe, plate, rod, type Solid, strap } from './solids.ts';

/**
 * Counter-clockwise in z, y, so plate has to reverse it when it serves as a hole.
 */
const square = (size: number) => [-size, -size, size, -size, size, size, -size, size];
const clockwise = [-1, -1, -1, 1, 1, 1, 1, -1];

/** In millimetres. */
function cornersOf({ faces, edges }: Solid): number[][] {
  // Bevels lie in a separate geometry, so a bevelled solid is closed only with both together.
  return [faces, edges ?? []].flat().flatMap((geometry) => {
    const position = geometry.getAttribute('position');
    return Array.from({ length: position.count }, (_, i) =>
      [position.getX(i), position.getY(i), position.getZ(i)].map((metres) => metres * 1000),
    );
  });
}

/** Signed volume; negative when the faces point inward. */
function volumeOf(corners: readonly number[][]): number {
  const points = corners.map((corner) => new Vector3(...corner));
  let volume = 0;
  for (let i = 0; i < points.length; i += 3) {
    // Signed tetrahedron from the origin to the triangle. The position of the origin cancels out
    // only if the mesh is closed.
    volume += points[i]!.dot(points[i + 1]!.clone().cross(points[i + 2]!)) / 6;
  }
  return volume;
}

/** Number of boundary edges, which no other triangle shares. */
function openSides(corners: readonly number[][]): number {
  const key = (corner: number[]) => corner.map((value) => (Math.round(value * 100) + 0).toString()).join();
  const sides = new Map<string, number>();
  corners.forEach((corner, i) => {
    const next = corners[i % 3 === 2 ? i - 2 : i + 1]!;
    const [a, b] = [key(corner), key(next)];
    // A closed mesh runs along every side once in each direction, which cancels to 0. A flipped
    // triangle repeats its neighbours' direction and leaves 2.
    sides.set(`${a} ${b}`, (sides.get(`${a} ${b}`) ?? 0) + 1);
    sides.set(`${b} ${a}`, (sides.get(`${b} ${a}`) ?? 0) - 1);
  });
  return [...sides.values()].filter((count) => count !== 0).length;
}

test.each<[string, Solid, number]>([
  ['a box', block(2, 1, 4, 0), 8],
  ['a box with cut edges', block(2, 1, 4, 0.1), 7.86],
  ['a plate', plate(square(1), 3, 0), 12],
  ['a plate whose outline runs the other way', plate(clockwise, 3, 0.1), 11.9],
  ['a plate with a hole', plate(square(1), 3, 0, [square(0.5)]), 9],
  ['a plate with a hole with cut rims', plate(square(1), 3, 0.1, [square(0.5)]), 8.84],
  ['a bent strap', plate(strap(arc([0, 0], 1, 0, Math.PI, 8), 0.1), 1, 0), 0.31],
  ['a rod', rod(-1, 2, 1, 48, 0), 9.4],
  ['a pointed piece', lathe([0, 0, 1, 1, 2, 0], 48), 2.09],
])('%s is watertight and faces outward', (_, solid, volume) => {
  const corners = cornersOf(solid);
  expect(openSides(corners)).toBe(0);
  // One decimal digit allows an error below 0.05, enough to tell 7.86 from 8.
  expect(volumeOf(corners)).toBeCloseTo(volume, 1);
});
