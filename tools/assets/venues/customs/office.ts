/*
 * Draws the furnishings of one long wall: a cabinet on the right, and a clock, a sea chart and a
 * notice board to its left. `officeWall` calls one helper for each and sets it in place with
 * `shape.within`. The cabinet is built around the middle of its depth, while the hanging pieces
 * grow forward from z 0, so only those are moved back to the wall's plane. What lies in the
 * pigeonholes is drawn from `shape.random`; the ledgers there take their colours from the shared
 * list.
 */
import type { Vector3Tuple } from '#core/vector.ts';
import { plate } from '../../buildings/glass.ts';
import { lettering } from '../../buildings/lettering.ts';
import type { Point2 } from '../../geometry/outline.ts';
import { lit, type Shape } from '../../geometry/shape.ts';
import { beam, box, lathe, repeat } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import type { ColorName } from '../../palette/colors.ts';
import { LEDGERS, ledgerColor } from './ledgers.ts';

const WALL = { width: 6.2, depth: 0.36 };
/**
 * `drawers` is the height of the lower part; the pigeonholes fill the rest up to `height`.
 */
const CABINET = { width: 2.1, height: 2.05, drawers: 0.84 };

/** Ledgers, or letters and rolled charts, in one pigeonhole. */
function pigeonhole(shape: Shape, [x, y, z]: Vector3Tuple, width: number, height: number): void {
  // A little under half the compartments get three upright ledgers, the others one flat pile.
  if (shape.random() < 0.45) {
    // Ledgers take 60 to 85 % of the height passed in. With 0.2875 that is 0.244 at most, and the
    // clear space under the next shelf is about 0.255, so none pokes through.
    repeat(3, -0.07, 0.07, (dx) =>
      box(
        shape,
        [x + dx, y, z],
        [0.06, height * (0.6 + shape.random() * 0.25), 0.2],
        ledgerColor(Math.floor(shape.random() * LEDGERS.length)),
        { without: ['back', 'bottom'] },
      ),
    );
  } else {
    const thick = 0.04 + shape.random() * 0.09;
    box(shape, [x, y, z], [width * 0.75, thick, 0.22], 'cream', { without: ['back', 'bottom'] });
  }
}

/** Drawers below and pigeonholes above. */
function cabinet(shape: Shape): void {
  const { width, height, drawers } = CABINET;
  const { depth } = WALL;
  box(shape, [0, 0, 0], [width, drawers, depth], lit('timberDark', 0, drawers, 0.65, 1));
  // Four columns of three fronts. The top row ends at 0.79, below the drawer block's upper edge at
  // 0.84.
  repeat(4, -0.77, 0.77, (x) =>
    repeat(3, 0.07, 0.57, (y) => {
      box(shape, [x, y, depth / 2], [0.46, 0.22, 0.03], 'timber', { without: ['back'] });
      box(shape, [x, y + 0.09, depth / 2 + 0.02], [0.1, 0.03, 0.04], 'yellow', { without: ['back'] });
    }),
  );
  // The dark back panel closes the compartments, so the boards in front of it need no back faces.
  box(shape, [0, drawers, -depth / 2 + 0.01], [width, height - drawers, 0.02], {
    color: 'timberDark',
    shade: 0.5,
  });
  const [columns, rows] = [7, 4];
  // Seven bays of about 0.293 and four rows of 0.2875. `bay` and `step` size the contents, while
  // the boards are spaced by `repeat` from their own end points, so change both together.
  const [bay, step] = [(width - 0.05) / columns, (height - drawers - 0.06) / rows];
  repeat(columns + 1, -width / 2 + 0.02, width / 2 - 0.02, (x) =>
    box(shape, [x, drawers, 0], [0.035, height - drawers, depth - 0.06], 'timber', {
      without: ['back', 'top', 'bottom'],
    }),
  );
  // Four rows need five shelves. The last one only closes the top, hence the early return before
  // it would be filled.
  repeat(rows + 1, drawers, height - 0.05, (y, row) => {
    box(shape, [0, y, 0], [width, 0.035, depth - 0.05], 'timber', { without: ['back'] });
    if (row === rows) return;
    repeat(columns, -width / 2 + bay / 2 + 0.025, width / 2 - bay / 2 - 0.025, (x) =>
      pigeonhole(shape, [x, y + 0.035, -0.02], bay, step),
    );
  });
  box(shape, [0, height, 0], [width + 0.06, 0.06, depth], 'timberDark');
}

/** A map of the coast: land, shoals and the way in. */
function seaChart(shape: Shape): void {
  const [width, height] = [1.7, 1.1];
  box(shape, [0, 0, 0.025], [width + 0.12, height + 0.12, 0.05], 'timberDark', { without: ['back'] });
  plate(shape, [-width / 2, 0.06], [width / 2, height + 0.06], 0.056, 'mist');
  // Points are given from the middle of the chart's lower edge; the 0.06 added to y is the width
  // of the frame. `z` sets the layer: sheet 0.056, land 0.06, green 0.064, course 0.066. Keep them
  // apart, or the colours flicker.
  const land = (points: readonly Point2[], z: number, color: ColorName) =>
    shape.face(
      points.map(([x, y]): Vector3Tuple => [x, y + 0.06, z]),
      color,
    );
  // This outline and the two below run anticlockwise as seen from the front.
  const coast: readonly Point2[] = [
    [-0.85, 0],
    [0.1, 0],
    [-0.1, 0.3],
    [-0.45, 0.42],
    [-0.5, 0.8],
    [-0.85, 0.95],
  ];
  land(coast, 0.06, 'sand');
  land(
    [
      [0.3, 0.55],
      [0.55, 0.45],
      [0.7, 0.65],
      [0.5, 0.85],
      [0.32, 0.78],
    ],
    0.06,
    'sand',
  );
  land(
    [
      [0.38, 0.58],
      [0.54, 0.52],
      [0.62, 0.65],
      [0.48, 0.75],
    ],
    0.064,
    'sage',
  );
  // Seven dashes lead from the lower right, at 0.8, 0.12, in a slight wave below the island to
  // about −0.2, 0.42, just off the coast.
  repeat(7, 0, 1, (part) => {
    const [x, y] = [0.8 - part * 1, 0.12 + part * 0.32 + 0.08 * Math.sin(part * 6)];
    plate(shape, [x - 0.035, y + 0.06], [x + 0.035, y + 0.09], 0.066, 'red');
  });
}

function wallClock(shape: Shape): void {
  // The pitch turns the lathe's axis to +Z, so the second number of each profile point becomes the
  // distance from the wall.
  shape.within({ pitch: Math.PI / 2 }, () => {
    lathe(
      shape,
      [0, 0, 0],
      [
        [0.27, 0],
        [0.27, 0.07],
        [0.22, 0.08],
      ],
      14,
      'timberDark',
      { facets: true },
    );
    // The face is wider than the rim's opening, 0.23 against 0.22, which leaves no gap between
    // them.
    lathe(
      shape,
      [0, 0, 0],
      [
        [0.23, 0.06],
        [0, 0.06],
      ],
      14,
      'room',
    );
  });
  // Both hands lie in front of the face at 0.06. The long one points straight up and the short one
  // about 63° to the right, so the clock shows roughly two.
  beam(shape, [0, 0, 0.075], [0, 0.17, 0.075], [0.02, 0.01], 'iron');
  beam(shape, [0, 0, 0.075], [0.1, 0.05, 0.075], [0.025, 0.01], 'iron');
}

/** Notices, one of them important. */
function noticeBoard(shape: Shape): void {
  box(shape, [0, 0, 0.02], [1.15, 0.95, 0.04], 'timber', { without: ['back'] });
  plate(shape, [-0.52, 0.05], [0.52, 0.9], 0.046, 'navy');
  // `x` is the middle of a sheet, `y` its lower edge.
  for (const [x, y, w, h, color] of [
    [-0.3, 0.42, 0.34, 0.42, 'trim'],
    [0.08, 0.55, 0.26, 0.3, 'cream'],
    [0.37, 0.46, 0.2, 0.36, 'trim'],
    [-0.26, 0.12, 0.4, 0.24, 'yellow'],
    [0.2, 0.12, 0.42, 0.28, 'cream'],
  ] as const) {
    plate(shape, [x - w / 2, y], [x + w / 2, y + h], 0.05, color);
    repeat(3, y + 0.06, y + h - 0.08, (line) =>
      plate(shape, [x - w * 0.36, line], [x + w * 0.3, line + 0.02], 0.054, 'slateDark'),
    );
  }
  lettering(shape, [-0.26, 0.27, 0.056], 'DUTY', 0.06, 'red');
}

/** All that stands and hangs along the long wall: the officers' cabinet to the right, a chart and notices to the left. */
export const officeWall: DrawModel = (shape) => {
  const { width, depth } = WALL;
  // The cabinet ends flush with the wall's right end and covers x 1.0 to 3.1. The pieces below
  // must stay left of that: the clock reaches to 0.82.
  shape.within({ at: [width / 2 - CABINET.width / 2, 0, 0] }, () => cabinet(shape));
  shape.within({ at: [0, 0, -depth / 2] }, () => {
    shape.within({ at: [0.55, 2.2, 0] }, () => wallClock(shape));
    shape.within({ at: [-0.75, 1.1, 0] }, () => seaChart(shape));
    // Flush with the left end: the board spans −3.1 to −1.95, and the chart's frame begins at
    // −1.66.
    shape.within({ at: [1 - width / 2 - 0.425, 1.15, 0] }, () => noticeBoard(shape));
  });
};
