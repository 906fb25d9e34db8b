/*
 * Draws cafe parasols from solids and single faces written into the shape it is given. Both models
 * set up their pole and furniture first, then call the shared canopy routine, whose low and high
 * heights must suit the pole: the pole has to end between them to stay hidden under the cloth.
 */
import type { Vector3Tuple } from '#core/vector.ts';
import { circle } from '../geometry/outline.ts';
import type { Shape } from '../geometry/shape.ts';
import { box, lathe, rod } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import type { ColorName } from '../palette/colors.ts';

/** A canopy of alternating coloured panels with a hanging hem. */
export function canopy(
  shape: Shape,
  sides: number,
  radius: number,
  [low, high]: readonly [number, number],
  colors: readonly [ColorName, ColorName],
): void {
  const rim = circle(radius, sides, 0.5);
  const tip: Vector3Tuple = [0, high, 0];
  rim.forEach(([ax, az], i) => {
    // The modulo joins the last panel back to the first rim point. With an odd number of sides,
    // the two panels at that seam would share a colour.
    const [bx, bz] = rim[(i + 1) % sides] ?? [ax, az];
    const color = colors[i % 2] ?? colors[0];
    const [a, b]: [Vector3Tuple, Vector3Tuple] = [
      [ax, low, az],
      [bx, low, bz],
    ];
    // The hem hangs 0.16 below the rim and stands 1% further out, so it flares slightly.
    const [c, d]: [Vector3Tuple, Vector3Tuple] = [
      [ax * 1.01, low - 0.16, az * 1.01],
      [bx * 1.01, low - 0.16, bz * 1.01],
    ];
    // Panel and hem are added twice with opposite winding, so the cloth also shows from below, in
    // a darker shade.
    shape.face([b, a, tip], color);
    shape.face([a, b, tip], { color, shade: 0.45 });
    shape.face([d, c, a, b], { color, shade: 0.9 });
    shape.face([c, d, b, a], { color, shade: 0.4 });
  });
  lathe(
    shape,
    [0, high - 0.05, 0],
    [
      [0.06, 0],
      [0.06, 0.1],
      [0, 0.2],
    ],
    5,
    'timber',
  );
}

/** A round parasol through a cafe table. */
export const roundParasol: DrawModel = (shape) => {
  rod(shape, [0, 0, 0], [0, 2.75, 0], 0.035, 6, 'timber');
  lathe(
    shape,
    [0, 0, 0],
    [
      [0.3, 0],
      [0.3, 0.05],
      [0.05, 0.12],
      [0.05, 0.7],
      [0.5, 0.72],
      [0.5, 0.76],
      [0, 0.76],
    ],
    10,
    'trim',
    { facets: true },
  );
  canopy(shape, 8, 1.5, [2.3, 2.85], ['red', 'white']);
};

/** A square parasol on a heavy base. */
export const squareParasol: DrawModel = (shape) => {
  box(shape, [0, 0, 0], [0.55, 0.1, 0.55], 'stone', { bevel: 0.03 });
  rod(shape, [0, 0.1, 0], [0, 2.85, 0], 0.045, 6, 'timberDark');
  // Two equal colours cancel the alternation in the canopy.
  canopy(shape, 4, 1.85, [2.35, 3], ['yellow', 'yellow']);
  for (const [x, z] of [
    [0.62, 0.2],
    [-0.55, -0.35],
  ] as const) {
    lathe(
      shape,
      [x, 0, z],
      [
        [0.14, 0],
        [0.05, 0.1],
        [0.05, 0.4],
        [0.19, 0.44],
        [0, 0.46],
      ],
      6,
      'teal',
      { facets: true },
    );
  }
};
