/*
 * Draws a street lamp and a traffic light out of turned, bent and boxed solids plus single faces.
 * Each drawing function adds its pieces to the given shape in metres, with the foot of the pole at
 * the origin, and uses nested frames for the lamp head, the signal heads and their lights. The
 * lamp's reach and height are shared constants, so the arm, the head and the triangle that
 * balances the bounding box move together.
 */
import type { Vector3Tuple } from '#core/vector.ts';
import { circle, type Point2 } from '../geometry/outline.ts';
import { lit, type Shape } from '../geometry/shape.ts';
import { box, lathe, prism, rod, tube } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';

/** The game's light position: distance from the centre of the model's bounding box, and height. */
const LAMP_REACH = 1.9;
const LAMP_HEIGHT = 6.5;
const LAMP_HALF = 0.3;

/** Plan outline, centred on the light. */
const lampHead: readonly Point2[] = [
  [-0.12, -LAMP_HALF],
  [0.12, -LAMP_HALF],
  [0.19, LAMP_HALF],
  [-0.19, LAMP_HALF],
];

/** A lamp on an arm that bends over the road (-Z), with a banner over the pavement. */
export const streetLight: DrawModel = (shape) => {
  lathe(
    shape,
    [0, 0, 0],
    [
      [0.2, 0],
      [0.19, 0.5],
      [0.1, 0.75],
    ],
    6,
    'iron',
  );
  // Five points climb 85.5 degrees of an arc of radius 1.35, from y 5.35 above the pole to about y
  // 6.70, z -1.24. The arm is almost level there and runs on to `end`, 1 cm above the top of the
  // lamp head.
  const bend = Array.from({ length: 5 }, (_, i): Vector3Tuple => {
    const angle = (i / 4) * (Math.PI / 2) * 0.95;
    return [0, 5.35 + Math.sin(angle) * 1.35, -1.35 * (1 - Math.cos(angle))];
  });
  const end: Vector3Tuple = [0, LAMP_HEIGHT + 0.18, -LAMP_REACH + LAMP_HALF * 0.5];
  tube(shape, [[0, 0.7, 0], ...bend, end], (part) => 0.085 - 0.04 * part, 5, 'iron');
  shape.within({ at: [0, LAMP_HEIGHT, -LAMP_REACH] }, () => {
    prism(shape, lampHead, 0.02, 0.17, 'iron', { bevel: 0.06, bottom: false });
    // The prism leaves its bottom open and this face closes it. In this order the corners face
    // down, towards the road.
    shape.face(
      lampHead.map(([x, z]): Vector3Tuple => [x, 0.02, z]),
      'lampLight',
    );
  });
  for (const y of [3, 4.5]) rod(shape, [0, y, 0.05], [0, y, 0.78], 0.025, 3, 'iron');
  // The bands share one run of light from 3 to 4.5, so it continues across the seams: teal and
  // white both get 0.88 at y 3.3.
  for (const [y0, y1, color] of [
    [3.06, 3.3, 'teal'],
    [3.3, 3.45, 'white'],
    [3.45, 4.46, 'teal'],
  ] as const) {
    const side: readonly Vector3Tuple[] = [
      [0, y0, 0.72],
      [0, y0, 0.14],
      [0, y1, 0.14],
      [0, y1, 0.72],
    ];
    shape.face(side, lit(color, 3, 4.5, 0.85, 1));
    // A face is seen from one side only; the reversed corners make the back of the banner.
    shape.face(side.toReversed(), lit(color, 3, 4.5, 0.85, 1));
  }
  // The head ends at z -2.2, so a corner at z 2.2 puts the middle of the box on the pole.
  padBounds(shape, [0, LAMP_HEIGHT, LAMP_REACH + LAMP_HALF]);
};

/**
 * The game centres a model on its bounding box; this invisible triangle extends the box so that the pole is at its
 * centre.
 */
function padBounds(shape: Shape, [x, y, z]: Vector3Tuple): void {
  // The triangle is tiny but must keep some area: `face` drops one without a direction, and
  // corners closer than about 0.1 mm weld together.
  shape.face(
    [
      [x - 0.001, y, z - 0.001],
      [x + 0.001, y, z - 0.001],
      [x, y, z],
    ],
    'iron',
  );
}

const signals = [
  { y: 0.68, color: 'signalRed', shade: 1 },
  { y: 0.4, color: 'signalAmber', shade: 0.25 },
  { y: 0.12, color: 'signalGreen', shade: 0.2 },
] as const;

/** Signals for both streets of a corner. */
export const trafficLight: DrawModel = (shape) => {
  lathe(
    shape,
    [0, 0, 0],
    [
      [0.16, 0],
      [0.16, 0.25],
      [0.08, 0.35],
    ],
    6,
    'iron',
  );
  lathe(
    shape,
    [0, 0.35, 0],
    [
      [0.08, 0],
      [0.065, 3.3],
      [0, 3.4],
    ],
    6,
    'iron',
  );
  for (const side of [-1, 1]) {
    shape.within({ at: [0, 0, 0], yaw: (side * Math.PI) / 4 }, () => {
      box(shape, [0, 2.65, 0.26], [0.36, 0.98, 0.2], 'rubber', { bevel: 0.04 });
      // The brackets run from inside the pole into the housing, which hides both of their open
      // ends.
      for (const y of [2.8, 3.4])
        box(shape, [0, y, 0.1], [0.06, 0.06, 0.16], 'iron', { without: ['front', 'back'] });
      for (const { y, color, shade } of signals) {
        // The housing's front is at z 0.36; 5 mm more keeps the light from coinciding with it.
        shape.within({ at: [0, 2.72 + y, 0.365] }, () => {
          shape.face(
            circle(0.1, 8, 0.5).map(([a, b]): Vector3Tuple => [a, b, 0]),
            { color, shade },
          );
          // A hood over the light.
          const hood: readonly Point2[] = [
            [0.12, -0.02],
            [0.09, 0.1],
            [-0.09, 0.1],
            [-0.12, -0.02],
          ];
          // `slice(1)` shifts the index by one, so `hood[i]` is the point before [bx, by]: four
          // points give three panels. Each is drawn in both directions, to be seen from outside
          // and from below.
          hood.slice(1).forEach(([bx, by], i) => {
            const [ax, ay] = hood[i] ?? [0, 0];
            shape.face(
              [
                [ax, ay, 0],
                [ax, ay, 0.15],
                [bx, by, 0.15],
                [bx, by, 0],
              ],
              'rubber',
            );
            shape.face(
              [
                [ax, ay, 0.15],
                [ax, ay, 0],
                [bx, by, 0],
                [bx, by, 0.15],
              ],
              'rubber',
            );
          });
        });
      }
      box(shape, [0, 1.95, 0.17], [0.26, 0.34, 0.16], 'rubber', { without: ['back'] });
      shape.face(
        [
          [-0.08, 2.02, 0.255],
          [0.08, 2.02, 0.255],
          [0.08, 2.22, 0.255],
          [-0.08, 2.22, 0.255],
        ],
        { color: 'signalRed', shade: 0.9 },
      );
    });
  }
  // Outside the loop, so there is one box for both heads, facing +Z.
  box(shape, [0, 1.05, 0.09], [0.13, 0.2, 0.1], 'yellow', { without: ['back'] });
};
