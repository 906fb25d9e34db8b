/*
 * Draws a narrow house whose front wall ends in a stepped gable that hides the end of a plain
 * pitched roof. `steppedGable` builds that front piece as one extruded outline with separate
 * capstones. The walls end at 9.9, and the gable, the roof and the rear gable all start there. The
 * front plane is z 4.2 and the back plane -5.2, so a change of plan affects the fixed depths
 * below.
 */
import type { Vector3Tuple } from '#core/vector.ts';
import { awning, chimney } from '../buildings/details.ts';
import { wall } from '../buildings/facade.ts';
import { row, window } from '../buildings/openings.ts';
import { plan, stringCourse } from '../buildings/plan.ts';
import { gableRoof } from '../buildings/roofs.ts';
import { entrance, shopWindow, signBand } from '../buildings/shopfront.ts';
import { walls } from '../buildings/storeys.ts';
import type { Point2 } from '../geometry/outline.ts';
import type { Paint, Shape } from '../geometry/shape.ts';
import { box, extrude } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import { books } from './goods.ts';
import { rear } from './rear.ts';

/** A stepped gable with a capstone on each step. */
function steppedGable(
  shape: Shape,
  at: Vector3Tuple,
  width: number,
  steps: number,
  rise: number,
  paint: Paint,
): void {
  // Each side has `steps` treads and the top one is shared, which makes `steps * 2 + 1` runs. A
  // width of 7.4 with 4 steps gives runs of about 0.82.
  const [half, run, thick] = [width / 2, width / (steps * 2 + 1), 0.4];
  // Two points per step, the foot and the head of each riser. With a rise of 0.92 the outline goes
  // (-3.7, 0), (-3.7, 0.92), (-2.88, 0.92) and so on up to 4.6.
  const left = Array.from({ length: steps + 1 }, (_, i): Point2[] => [
    [-half + i * run, i * rise],
    [-half + i * run, (i + 1) * rise],
  ]).flat();
  // Mirrored and reversed, so the outline carries on from the top down the right side without
  // crossing itself.
  const right = left.toReversed().map(([x, y]): Point2 => [-x, y]);
  shape.within({ at }, () => {
    extrude(shape, [...left, ...right], -thick, 0, paint);
    for (let i = 0; i <= steps; i++) {
      const y = (i + 1) * rise;
      // The top step spans the centre line, so it gets one cap; the lower steps get one on each
      // side.
      if (i === steps) box(shape, [0, y, -thick / 2], [run + 0.2, 0.14, thick + 0.16], 'trim');
      else
        for (const side of [-1, 1])
          box(
            shape,
            [side * (half - (i + 0.5) * run), y, -thick / 2],
            [run + 0.1, 0.14, thick + 0.16],
            'trim',
          );
    }
  });
}

/** A narrow gabled bookshop with a hoist beam. */
export const bookshop: DrawModel = (shape) => {
  const house = plan(7.4, 9.4, 0, -0.5);
  walls(shape, house, 0, 3.9, 'denim', {
    front: [
      shopWindow(-1.1, 0.5, 4.3, 2.5, { goods: books, room: 'roomWarm', transom: 0.6 }),
      entrance(2.35, 1.3, 3, 'yellow'),
    ],
    left: { columns: 2, rows: 1, size: [1.2, 1.4], foot: 1.2, margin: 1 },
    right: { columns: 2, rows: 1, size: [1.2, 1.4], foot: 1.2, margin: 1 },
    back: [entrance(-1.85, 1.1, 2.2, 'slate', { recess: 0.2 })],
    plinth: 'stoneDark',
  });
  signBand(shape, [0, 3.1, 4.2], [6.9, 0.66], 'BOOKS', 'navy', 'yellow');
  awning(shape, [-1.1, 3.05, 4.3], [4.5, 0.5, 0.9], ['yellow', 'white']);
  walls(shape, house, 3.9, 6, 'mist', {
    front: [0.8, 3.8].flatMap((y) => row(3, -2.3, 2.3, (x) => window(x, y, 1.1, 1.75, { panes: [2, 3] }))),
    back: { columns: 2, rows: 2, size: [1, 1.5], foot: 0.9, flush: true },
    left: { columns: 2, rows: 2, size: [0.8, 1.3], foot: 0.9, margin: 1 },
    right: { columns: 2, rows: 2, size: [0.8, 1.3], foot: 0.9, margin: 1 },
  });
  stringCourse(shape, house, 3.9, 'trim');
  steppedGable(shape, [0, 9.9, 4.2], 7.4, 4, 0.92, 'mist');
  shape.within({ at: [0, 10.2, 4.2] }, () => {
    const attic = window(0, 0.2, 1.2, 1.7, { arched: true, panes: [2, 1] });
    // The gable is a solid extrusion and not made by `walls`, so the window is drawn directly, set
    // 0.16 in front of it.
    shape.within({ at: [0, 0, 0.16] }, () => attic.fill(shape, 'mist'));
    box(shape, [0, 3.05, 0.4], [0.16, 0.2, 0.9], 'timberDark');
    // The iron piece reaches from 2.75 to 3.05, where it meets the underside of the beam.
    box(shape, [0, 2.75, 0.78], [0.1, 0.3, 0.1], 'iron');
  });
  // Runs from z -5.15 to 3.75, ending just behind the gable's back at 3.8. Its ridge is 1 m lower
  // than the gable's top step, so the steps stand clear of it.
  gableRoof(shape, [0, 9.9, -0.7], [7.4, 3.6, 8.9], 'z', 'tile', { verge: 0.05, eaves: 0.3 });
  // Turned by half a circle to face backwards. It closes the roof's open end and stays 0.05 below
  // the ridge.
  shape.within({ at: [0, 9.9, -5.21], yaw: Math.PI }, () => wall(shape, 7.4, 0.05, 'mist', { gable: 3.55 }));
  chimney(shape, [1.6, 11.6, -2], 2.2);
  rear(shape, [0, 0, -5.2], 7.4, 9.9, -1.85);
};
