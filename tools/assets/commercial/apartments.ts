/*
 * Draws a block of flats from the ground up: shop storey, three upper storeys, bays and balconies,
 * then the roof. The parts share one house outline and the `front` plane, but their heights are
 * written as absolute numbers. Raising a storey therefore means moving everything above it too.
 * `bay` works in its own local frame, so it can be placed on any wall height.
 */
import type { Vector3Tuple } from '#core/vector.ts';
import { awning, balcony, chimney } from '../buildings/details.ts';
import { dormer, mansard } from '../buildings/mansard.ts';
import { door, row, window } from '../buildings/openings.ts';
import { cornice, deck, plan, soffit, stringCourse } from '../buildings/plan.ts';
import { entrance, shopWindow, signBand } from '../buildings/shopfront.ts';
import { walls } from '../buildings/storeys.ts';
import type { Point2 } from '../geometry/outline.ts';
import type { Paint, Shape } from '../geometry/shape.ts';
import { repeat } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import { flowers } from './goods.ts';
import { rear } from './rear.ts';

/** A bay window over several storeys; `at` is its bottom centre on the wall. */
export function bay(
  shape: Shape,
  at: Vector3Tuple,
  [width, height, out]: Vector3Tuple,
  storeys: number,
  paint: Paint,
): void {
  // The slanted sides take this much off each end of the front. A bay 2.9 wide and 0.8 deep has a
  // cut of 0.64, which leaves a front face of 1.62 and a window of 1.12.
  const cut = out * 0.8;
  const outline: readonly Point2[] = [
    [-width / 2, 0],
    [width / 2, 0],
    [width / 2 - cut, out],
    [cut - width / 2, out],
  ];
  shape.within({ at }, () => {
    walls(shape, outline, 0, height, paint, {
      front: {
        columns: 1,
        rows: storeys,
        size: [width - cut * 2 - 0.5, 1.7],
        foot: 0.75,
        panes: [2, 1],
        depth: 0.1,
        sill: false,
      },
      corner: { columns: 1, rows: storeys, size: [0.55, 1.7], foot: 0.75, flush: true },
    });
    // The bay starts above the ground, so its underside can be seen and needs closing.
    soffit(shape, outline, 0, { color: 'stoneDark', shade: 0.4 });
    cornice(shape, outline, height - 0.05, 'trim', 0.16, 0.3);
    stringCourse(shape, outline, 0, 'trim', 0.08);
    deck(shape, outline, height + 0.24, 'trim');
  });
}

/** Three storeys of flats with bay windows and a steep roof, over a florist. */
export const apartments: DrawModel = (shape) => {
  const front = 3.6;
  // Centring the 9.2 m depth at `front - 4.6` puts the front wall at z 3.6 and the back wall at
  // -5.6, where `rear` is placed.
  const house = plan(10.4, 9.2, 0, front - 4.6);
  walls(shape, house, 0, 3.9, 'stone', {
    front: [
      shopWindow(-2.2, 0.5, 4.8, 2.5, { goods: flowers, panes: 3, frame: 'pink' }),
      entrance(1.25, 1.3, 3, 'pink'),
      door(3.9, 1.3, 2.7, 'plum', { glass: 0.4, step: 0.05 }),
    ],
    left: { columns: 2, rows: 1, size: [1.2, 1.4], foot: 1.2 },
    right: { columns: 2, rows: 1, size: [1.2, 1.4], foot: 1.2 },
    back: [entrance(0, 1.1, 2.2, 'slate', { recess: 0.2 })],
    plinth: 'stoneDark',
  });
  signBand(shape, [-1.5, 3.05, front], [6.8, 0.62], 'FLOWERS', 'plum');
  awning(shape, [-2.2, 3, front], [5, 0.5, 1.1], ['pink', 'white']);
  // One wall covers all three storeys, from 3.9 to 13.1. The front has only a middle column of
  // windows, because the bays cover the wall from 1.75 to 4.65 on either side.
  walls(shape, house, 3.9, 9.2, 'sage', {
    front: [0.75, 3.82, 6.88].flatMap((y) =>
      row(1, 0, 0, (x) => window(x, y - 0.6, 1.5, 2.3, { sill: false })),
    ),
    left: { columns: 2, rows: 3, size: [1, 1.6], foot: 0.85 },
    right: { columns: 2, rows: 3, size: [1, 1.6], foot: 0.85 },
    back: { columns: 4, rows: 3, size: [1, 1.6], foot: 0.85, flush: true },
  });
  stringCourse(shape, house, 3.9, 'trim');
  // The bays reach 4.15 + 8.6 = 12.75, the height at which the main cornice begins.
  for (const x of [-3.2, 3.2]) bay(shape, [x, 4.15, front], [2.9, 8.6, 0.8], 3, 'white');
  // These heights match the feet of the middle windows: 3.9 + 0.15 = 4.05 for the lowest and 3.9 +
  // 6.28 = 10.18 for the highest.
  repeat(3, 4.05, 10.18, (y) => balcony(shape, [0, y, front], [2.4, 0.95, 0.75], 'trim', 'iron', 1.2));
  cornice(shape, house, 12.75, 'trim', 0.3, 0.4);
  mansard(shape, house, 13.12, 2.6, 'shingle');
  for (const x of [-3.2, 0, 3.2]) dormer(shape, [x, 13.35, front + 0.05], [1.4, 1.6, 1.1], 'shingle');
  chimney(shape, [-4.1, 14.4, -2], 2.6);
  chimney(shape, [4.1, 14.4, -2], 2.6);
  rear(shape, [0, 0, front - 9.2], 10.4, 12.7, 0);
};
