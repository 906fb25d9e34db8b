/*
 * Builds a hipped roof from four slopes that climb the same horizontal distance, so they share one
 * pitch and meet along the hips. A closed edge board lies beneath them, and an optional flat top
 * fills the space they leave.
 */
import type { Vector3Tuple } from '#core/vector.ts';
import { colorOf, type Paint, type Shape } from '../geometry/shape.ts';
import { box } from '../geometry/solids.ts';
import { type RoofOptions, slope, slopePaint } from './slope.ts';

/** Four slopes; a pyramid on a square plan. `deck` is the fraction of the shorter side left flat. */
export function hipRoof(
  shape: Shape,
  at: Vector3Tuple,
  [width, rise, depth]: Vector3Tuple,
  paint: Paint,
  { eaves = 0.45, thickness = 0.16, edge = 'trim', courses = 5 }: RoofOptions = {},
  deck = 0,
): void {
  shape.within({ at }, () => {
    const [a, b] = [width / 2 + eaves, depth / 2 + eaves];
    // At width 10, depth 6 and eaves 0.45, a is 5.45 and b 3.45. With no deck the run is 3.45, so
    // c is 2 and d is 0: a ridge 4 long along x. A deck of 0.5 halves the run and leaves a flat
    // top 3.45 deep.
    const run = Math.min(a, b) * (1 - deck);
    const [c, d] = [a - run, b - run];
    const [low, high] = [thickness, thickness + rise];
    const painted = slopePaint(paint, high);
    slope(
      shape,
      [
        [-a, low, b],
        [a, low, b],
        [c, high, d],
        [-c, high, d],
      ],
      painted,
      courses,
    );
    slope(
      shape,
      [
        [a, low, -b],
        [-a, low, -b],
        [-c, high, -d],
        [c, high, -d],
      ],
      painted,
      courses,
    );
    slope(
      shape,
      [
        [a, low, b],
        [a, low, -b],
        [c, high, -d],
        [c, high, d],
      ],
      painted,
      courses,
    );
    slope(
      shape,
      [
        [-a, low, -b],
        [-a, low, b],
        [-c, high, d],
        [-c, high, -d],
      ],
      painted,
      courses,
    );
    if (deck > 0)
      shape.face(
        [
          [-c, high, d],
          [c, high, d],
          [c, high, -d],
          [-c, high, -d],
        ],
        'tar',
      );
    box(shape, [0, 0, 0], [a * 2, thickness, b * 2], edge, { without: ['top', 'bottom'] });
    shape.face(
      [
        [-a, 0, -b],
        [a, 0, -b],
        [a, 0, b],
        [-a, 0, b],
      ],
      { color: colorOf(edge), shade: 0.5 },
    );
  });
}
