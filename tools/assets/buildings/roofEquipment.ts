// Rooftop equipment. A position is the part's bottom centre.
import type { Vector3Tuple } from '#core/vector.ts';
import { circle } from '../geometry/outline.ts';
import { lit, type Paint, type Shape } from '../geometry/shape.ts';
import { box, lathe, prism, repeat, rod } from '../geometry/solids.ts';

/** The stairwell's roof exit: a small hut with a door. */
export function stairHouse(shape: Shape, at: Vector3Tuple, paint: Paint, yaw = 0): void {
  shape.within({ at, yaw }, () => {
    box(shape, [0, 0, 0], [2.4, 2.4, 3], paint, { without: ['bottom', 'top'] });
    box(shape, [0, 2.4, 0.05], [2.7, 0.16, 3.4], 'stone');
    box(shape, [0.1, 0, 1.52], [1, 2.05, 0.06], 'slate', { without: ['back', 'bottom'] });
  });
}

/** A wooden water tank on legs, with a conical lid. */
export function roofTank(shape: Shape, at: Vector3Tuple, radius = 1.3, legs = 1.6): void {
  const high = radius * 2;
  shape.within({ at }, () => {
    for (const [x, z] of [
      [-1, -1],
      [1, -1],
      [1, 1],
      [-1, 1],
    ] as const) {
      const [a, b] = [x * radius * 0.68, z * radius * 0.68];
      box(shape, [a, 0, b], [0.16, legs, 0.16], 'iron', { without: ['top', 'bottom'] });
    }
    prism(shape, circle(radius * 1.04, 10), legs - 0.14, legs, 'timberDark', { bottom: true });
    lathe(
      shape,
      [0, legs, 0],
      [
        [radius, 0],
        [radius * 0.94, high],
      ],
      10,
      lit('timber', 0, high + legs, 0.6, 1),
      { facets: true },
    );
    for (const y of [0.25, 0.55, 0.85])
      lathe(
        shape,
        [0, legs + y * high - 0.04, 0],
        [
          [radius * (1.02 - 0.06 * y), 0],
          [radius * (1.02 - 0.06 * y), 0.08],
        ],
        10,
        'timberDark',
        { facets: true },
      );
    lathe(
      shape,
      [0, legs + high, 0],
      [
        [radius * 0.9, -0.05],
        [radius * 1.12, -0.05],
        [0, radius * 0.75],
      ],
      10,
      'slate',
      { facets: true },
    );
  });
}

/** A pipe with a hood. */
export function vent(shape: Shape, at: Vector3Tuple, height = 0.9, radius = 0.16): void {
  lathe(
    shape,
    at,
    [
      [radius, 0],
      [radius, height],
      [radius * 1.9, height],
      [0, height + radius * 1.5],
    ],
    6,
    'steel',
    { facets: true },
  );
}

/** A pitched skylight. */
export function skylight(
  shape: Shape,
  [x, y, z]: Vector3Tuple,
  [width, depth]: readonly [number, number],
): void {
  box(shape, [x, y, z], [width, 0.3, depth], 'trim', { without: ['bottom'] });
  shape.within({ at: [x, y + 0.3, z] }, () => {
    const [a, b, rise] = [width / 2 - 0.08, depth / 2 - 0.08, 0.45];
    for (const side of [1, -1]) {
      shape.within({ yaw: side > 0 ? 0 : Math.PI }, () => {
        shape.face(
          [
            [-a, 0.01, b],
            [a, 0.01, b],
            [a, rise, 0],
            [-a, rise, 0],
          ],
          lit(side > 0 ? 'pane5' : 'pane2', 0, rise, 0.6, 1),
        );
        shape.face(
          [
            [a, 0.01, b],
            [a, 0.01, -b],
            [a, rise, 0],
          ],
          'trim',
        );
      });
    }
  });
}

/** A mast with cross bars. */
export function antenna(shape: Shape, [x, y, z]: Vector3Tuple, height: number, paint: Paint = 'steel'): void {
  rod(shape, [x, y, z], [x, y + height, z], [0.07, 0.03], 4, paint);
  repeat(3, y + height * 0.55, y + height * 0.9, (at, i) =>
    box(shape, [x, at, z], [0.9 - i * 0.2, 0.05, 0.05], paint),
  );
}

/** A row of tilted solar panels. */
export function solarPanels(shape: Shape, at: Vector3Tuple, count: number, yaw = 0): void {
  shape.within({ at, yaw }, () =>
    repeat(count, -(count - 1) * 0.6, (count - 1) * 0.6, (x) => {
      shape.within({ at: [x, 0.55, 0], pitch: 0.45 }, () =>
        box(shape, [0, 0, 0], [1.08, 0.06, 1.7], 'steel', { top: 'navy' }),
      );
      box(shape, [x, 0, -0.55], [0.08, 0.8, 0.08], 'steel', { without: ['top', 'bottom'] });
    }),
  );
}
