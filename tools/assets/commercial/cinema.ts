/*
 * Builds a cinema by adding walls, boxes and flat plates to the one shape passed in. The front
 * wall stands at z 3.6, and the marquee, steps, ribs and tall sign are placed as offsets from it.
 * Heights are stacked by hand: the lower walls end at 3.4, and the upper ones add 5 to reach the
 * roof at 8.4, where the parapet and cooling units stand. Posters and sign letters are drawn in a
 * flat local frame, which shape.within moves and turns into place.
 */
import type { Vector3Tuple } from '#core/vector.ts';
import { coolingUnit } from '../buildings/details.ts';
import { plate } from '../buildings/glass.ts';
import { lettering } from '../buildings/lettering.ts';
import type { Opening } from '../buildings/openings.ts';
import { parapet, plan, stringCourse } from '../buildings/plan.ts';
import { entrance } from '../buildings/shopfront.ts';
import { walls } from '../buildings/storeys.ts';
import { circle, rectangle } from '../geometry/outline.ts';
import type { Shape } from '../geometry/shape.ts';
import { box, repeat } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import type { ColorName } from '../palette/colors.ts';
import { rear } from './rear.ts';

/** A framed poster: a sun over hills in three colours. */
function poster(shape: Shape, x: number, sky: ColorName, hills: ColorName): void {
  // The frame's front lies at z 0.1. Sky at 0.11 and hills and sun at 0.12 keep the layers from
  // sharing a plane and flickering.
  box(shape, [x, 0.8, 0.05], [1.1, 1.6, 0.1], 'iron', { without: ['back'] });
  plate(shape, [x - 0.47, 0.88], [x + 0.47, 2.32], 0.11, sky);
  plate(shape, [x - 0.47, 0.88], [x + 0.47, 1.35], 0.12, hills);
  plate(shape, [x - 0.15, 1.55], [x + 0.15, 1.85], 0.12, 'yellow');
}

/** An advertisement on the side walls, since either may face a second street. */
const painting: Opening = {
  outline: rectangle(-3.6, 0.7, 3.6, 4.4),
  fill(shape) {
    // Behind the joints of the three bands, which would let the sky through.
    plate(shape, [-3.6, 0.7], [3.6, 4.4], -0.12, 'navy');
    plate(shape, [-3.6, 2.4], [3.6, 4.4], 0, 'navy');
    plate(shape, [-3.6, 1.2], [3.6, 2.4], 0, 'orange');
    plate(shape, [-3.6, 0.7], [3.6, 1.2], 0, 'teal');
    // The small tolerance keeps points on the diameter that rounding has put just below zero.
    // Raised by 1.2, the half disc rests on the line where teal meets orange.
    const sun = circle(0.9, 16).filter(([, y]) => y > -0.01);
    shape.face(
      sun.map(([x, y]): Vector3Tuple => [x, 1.2 + y, 0.05]),
      'yellow',
    );
    lettering(shape, [0, 2.8, 0.05], 'CINEMA', 1.2, 'trim');
  },
};

/** A cinema with a stepped front, a lit marquee and a tall sign. */
export const cinema: DrawModel = (shape) => {
  const front = 3.6;
  // The centre lies half the depth behind the front, so the hall runs from z -5.2 to 3.6.
  const hall = plan(12.4, 8.8, 0, front - 4.4);
  walls(shape, hall, 0, 3.4, 'plum', {
    front: [-2.1, 0, 2.1].map((x) =>
      entrance(x, 1.7, 2.7, 'red', { leaves: 2, recess: 0.9, frame: 'yellow' }),
    ),
    back: [entrance(-3, 1.6, 2.2, 'slate', { leaves: 2, recess: 0.2 })],
    plinth: 'stoneDark',
  });
  // The side walls are 6.2 from the middle, half of 12.4, and their frames are centred on the
  // hall's depth at z -0.8.
  for (const [yaw, out] of [
    [0, front],
    [Math.PI / 2, 6.2],
    [-Math.PI / 2, 6.2],
  ] as const)
    shape.within({ at: yaw === 0 ? [0, 0, out] : [Math.sign(yaw) * out, 0, front - 4.4], yaw }, () => {
      poster(shape, yaw === 0 ? -4.6 : -1.6, 'teal', 'navy');
      poster(shape, yaw === 0 ? 4.6 : 1.6, 'orange', 'plum');
    });
  walls(shape, hall, 3.4, 5, 'sand', {
    left: [painting],
    right: [painting],
    back: { columns: 2, rows: 1, size: [1.2, 1.2], foot: 2.2 },
  });
  stringCourse(shape, hall, 3.4, 'trim');
  parapet(shape, hall, 8.4, 0.6, 'sand');
  // The stepped centre of the front, each step with a lighter edge.
  for (const [width, height, out] of [
    [8.6, 6.2, 0.2],
    [6.2, 7.4, 0.4],
    [3.4, 8.8, 0.6],
  ] as const) {
    // The depth grows with the step while the back stays at front - 0.8, inside the hall. For out
    // 0.2 the box is 1 deep and its face stands at front + 0.2.
    box(shape, [0, 3.4, front - 0.4 + out / 2], [width, height, 0.8 + out], 'sand', { without: ['bottom'] });
    box(shape, [0, 3.4 + height, front - 0.4 + out / 2], [width + 0.16, 0.18, 0.96 + out], 'trim');
  }
  // The outer ribs at x ±2.4 stand on the second step, the inner ones at ±0.8 on the taller third.
  // Their open backs are sunk 0.1 into those steps.
  repeat(4, -2.4, 2.4, (x) => {
    const [high, out] = Math.abs(x) > 1 ? [5, 0.45] : [6.4, 0.65];
    box(shape, [x, 5, front + out], [0.2, high, 0.3], 'plum', { without: ['back'] });
  });
  for (const side of [-1, 1])
    repeat(3, 5, 7, (y) =>
      box(shape, [side * 5.2, y, front + 0.06], [1.6, 0.16, 0.12], 'plum', { without: ['back'] }),
    );
  // The marquee: a white programme board, lit from below.
  shape.within({ at: [0, 3.1, front] }, () => {
    box(shape, [0, 0, 0.75], [8.6, 0.2, 1.5], 'red', { without: ['back', 'bottom'] });
    box(shape, [0, 0.2, 0.72], [8.4, 0.95, 1.44], 'trim', { without: ['back'], top: 'slate' });
    box(shape, [0, 1.15, 0.75], [8.62, 0.12, 1.5], 'red', { without: ['back'], top: 'slate' });
    // Closes the red box left open below. The corner order turns this face downwards, towards the
    // street.
    shape.face(
      [
        [-4.3, 0, 0],
        [4.3, 0, 0],
        [4.3, 0, 1.5],
        [-4.3, 0, 1.5],
      ],
      'pane7',
    );
    lettering(shape, [0, 0.72, 1.45], 'TONIGHT', 0.3, 'navy');
    lettering(shape, [0, 0.3, 1.45], 'THE LAST WAVE', 0.3, 'red');
  });
  shape.within({ at: [0, 5.1, front + 0.6] }, () => {
    box(shape, [0, 0, 0.55], [0.5, 7.9, 1.1], 'red', { without: ['back'] });
    box(shape, [0, 7.9, 0.5], [0.7, 0.2, 1.3], 'yellow', { without: ['back'] });
    // The letters float 0.02 off the sign's sides, turned a quarter each way so that they read
    // from both directions along the street.
    for (const side of [1, -1])
      shape.within({ at: [side * 0.27, 0, 0.55], yaw: (side * Math.PI) / 2 }, () =>
        lettering(shape, [0, 0.35, 0], 'CINEMA', 0.82, 'trim', { upright: true }),
      );
  });
  coolingUnit(shape, [-3, 8.4, -2.5], 1.6);
  coolingUnit(shape, [-0.8, 8.4, -2.5], 1.6);
  // The -3 repeats the x of the back entrance above.
  rear(shape, [0, 0, front - 8.8], 12.4, 8.4, -3);
};
