import type { Vector3Tuple } from '#core/vector.ts';
import type { Point2 } from '../geometry/outline.ts';
import { lit, type Shape } from '../geometry/shape.ts';
import type { ColorName } from '../palette/colors.ts';

/** Across the sack, as parts of its half width and height. */
const SECTION: readonly Point2[] = [
  [-1, 0],
  [-0.72, -1],
  [0.72, -1],
  [1, 0],
  [0.72, 1],
  [-0.72, 1],
];
/** The side of the section on which a sack lies. */
const UNDERSIDE = 1;
/** Along the sack: how far from its middle, and how wide and high it is there. */
const STATIONS: readonly (readonly [along: number, width: number, height: number])[] = [
  [-1, 0.7, 0.3],
  [-0.78, 1, 1],
  [0.78, 1, 1],
  [1, 0.7, 0.3],
];

/** A full sack that lies flat, along x, so that others can lie on it. It is open below. */
export function fullSack(
  shape: Shape,
  at: Vector3Tuple,
  [length, height, width]: Vector3Tuple,
  yaw = 0,
  color: ColorName = 'sand',
): void {
  const rings = STATIONS.map(([along, wide, high]) =>
    SECTION.map(
      ([z, y]): Vector3Tuple => [
        (along * length) / 2,
        (height / 2) * (1 + y * high),
        (-z * wide * width) / 2,
      ],
    ),
  );
  const paint = lit(color, 0, height, 0.62, 1);
  shape.within({ at, yaw }, () => {
    rings.slice(1).forEach((ring, n) => {
      const before = rings[n] ?? ring;
      ring.forEach((point, i) => {
        if (i === UNDERSIDE) return;
        const next = (i + 1) % ring.length;
        const [a = point, b = point, c = point] = [before[i], before[next], ring[next]];
        shape.face([a, b, c, point], paint);
      });
    });
    for (const end of [rings[0]?.toReversed(), rings.at(-1)]) if (end) shape.face(end, paint);
  });
}
