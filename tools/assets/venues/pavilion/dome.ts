/*
 * Builds a pavilion from the ground up: columns, a ring of beams with bulbs, then the dome with
 * its ceiling, ribs and tip. `COLUMNS.height` is the base for them all, so changing it moves
 * everything above the columns. Roof, ceiling and ribs are derived from `CURVE`, and the tip is
 * measured on the same scale.
 */
import type { Vector3Tuple } from '#core/vector.ts';
import { circle, type Point2 } from '../../geometry/outline.ts';
import { lit } from '../../geometry/shape.ts';
import { beam, lathe, tube } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import { bulb } from '../fixtures.ts';

/** In metres; the columns stand on the corners of a hexagon. */
const COLUMNS = { count: 6, radius: 1.7, height: 2.45 };

/** Half of the dome's outline, from its eaves to its tip. */
const CURVE: readonly Point2[] = [
  [2.3, 0],
  [2.2, 0.32],
  [1.9, 0.72],
  [1.42, 1.08],
  [0.85, 1.34],
  [0.35, 1.5],
  [0, 1.6],
];

/** A copper dome on slender columns, with a gilded tip. */
export const dome: DrawModel = (shape) => {
  const { count, radius, height } = COLUMNS;
  const corners = circle(radius, count, 0.5);
  const column: readonly Point2[] = [
    [0.15, 0],
    [0.15, 0.12],
    [0.085, 0.2],
    [0.07, height - 0.16],
    [0.14, height],
    [0.15, height + 0.2],
  ];
  for (const [x, z] of corners) lathe(shape, [x, 0, z], column, 6, lit('trim', 0, height, 0.85, 1));
  corners.forEach(([ax, az], n) => {
    // The remainder closes the ring: after corner 5 comes corner 0.
    const [bx, bz] = corners[(n + 1) % count] ?? [ax, az];
    beam(shape, [ax, height + 0.1, az], [bx, height + 0.1, bz], [0.2, 0.2], 'trim');
    for (const part of [0.33, 0.67]) bulb(shape, [ax + (bx - ax) * part, height, az + (bz - az) * part]);
  });
  const roof = CURVE.map(([r, y]): Point2 => [r, y + height + 0.14]);
  lathe(shape, [0, 0, 0], roof, 12, lit('copper', height, height + 1.8, 0.8, 1), { facets: true });
  // Reversed, so that this surface faces inwards, just below the roof.
  const ceiling = CURVE.map(([r, y]): Point2 => [0.98 * r, y + height + 0.1]).toReversed();
  // Added after the ceiling's last point, this closes the edge between both shells, from radius
  // 2.254 to 2.3.
  const eaves = roof.slice(0, 1);
  lathe(shape, [0, 0, 0], [...ceiling, ...eaves], 12, { color: 'cream', shade: 0.9 }, { facets: true });
  // The same count and offset as for the columns, so each rib comes down towards one. At radius 1,
  // `r` alone sets the distance.
  for (const [x, z] of circle(1, count, 0.5)) {
    const rib = roof.map(([r, y]): Vector3Tuple => [x * r, y + 0.01, z * r]);
    tube(shape, rib, 0.03, 3, 'ochre');
  }
  // Starts inside the dome, which is still about 0.28 in radius at 1.52, so the open foot is
  // hidden.
  const tip: readonly Point2[] = [
    [0.17, 1.52],
    [0.22, 1.74],
    [0.06, 1.86],
    [0.16, 2.02],
    [0.14, 2.14],
    [0.03, 2.24],
    [0, 2.6],
  ].map(([r = 0, y = 0]): Point2 => [r, y + height + 0.14]);
  lathe(shape, [0, 0, 0], tip, 8, 'yellow');
};
