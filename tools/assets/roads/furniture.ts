/*
 * Draws an electricity pole and a dumpster, and lists them with the lights and roadworks under
 * their names in the kit. Parts that touch are often sunk slightly into each other, which avoids
 * gaps and lets some hidden faces be left out.
 */
import type { Vector3Tuple } from '#core/vector.ts';
import { circle, type Point2 } from '../geometry/outline.ts';
import { lit } from '../geometry/shape.ts';
import { box, extrude, lathe, repeat, rod } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import { streetLight, trafficLight } from './lights.ts';
import { barrier, cone, siteFence } from './roadworks.ts';

const electricityPole: DrawModel = (shape) => {
  lathe(
    shape,
    [0, 0, 0],
    [
      [0.19, 0],
      [0.13, 9.4],
      [0, 9.5],
    ],
    7,
    lit('bark', 0, 9, 0.75, 1),
  );
  // Height and half length of each crossarm.
  for (const [y, half] of [
    [8.7, 1.2],
    [7.7, 0.95],
  ] as const) {
    box(shape, [0, y, 0.14], [half * 2, 0.16, 0.12], 'timberDark');
    for (const x of [-half + 0.12, -half * 0.45, half * 0.45, half - 0.12]) {
      lathe(
        shape,
        [x, y + 0.16, 0.14],
        [
          [0.03, 0],
          [0.075, 0.06],
          [0.05, 0.16],
          [0, 0.2],
        ],
        5,
        'copper',
        { facets: true },
      );
    }
  }
  lathe(
    shape,
    [0, 5.9, 0.42],
    [
      [0, 0],
      [0.26, 0.04],
      [0.26, 0.86],
      [0.18, 0.95],
      [0, 0.95],
    ],
    8,
    lit('steel', 5.9, 6.9, 0.75, 1),
  );
  for (const x of [-0.1, 0.1])
    lathe(
      shape,
      [x, 6.85, 0.42],
      [
        [0.04, 0],
        [0.04, 0.2],
        [0, 0.2],
      ],
      5,
      'rust',
      { facets: true },
    );
  // Holds the tank: it reaches from z = 0.06, inside the pole, to 0.22, inside the tank, which
  // begins at 0.16. Both ends are hidden, so they are left out.
  box(shape, [0, 6.2, 0.14], [0.12, 0.1, 0.16], 'iron', { without: ['front', 'back'] });
};

const dumpster: DrawModel = (shape) => {
  // Side profile: z, y.
  const side: readonly Point2[] = [
    [-0.55, 0.2],
    [0.48, 0.2],
    [0.68, 1.0],
    [-0.62, 1.28],
  ];
  const body = lit('green', 0.2, 1.3, 0.7, 1);
  // The profile is drawn in x and y; this turn lays its x along +Z, the lower front.
  shape.within({ yaw: -Math.PI / 2 }, () => extrude(shape, side, -0.9, 0.9, body, { bottom: true }));
  // Slopes like the top of the body and overhangs it by 0.06 at front and back.
  const lid: readonly Point2[] = [
    [-0.68, 1.27],
    [0.74, 0.97],
    [0.74, 1.05],
    [-0.68, 1.36],
  ];
  for (const x of [-0.47, 0.47]) {
    shape.within({ at: [x, 0, 0], yaw: -Math.PI / 2 }, () => extrude(shape, lid, -0.46, 0.46, 'slateDark'));
  }
  for (const x of [-0.94, 0.94]) {
    box(shape, [x, 0.72, 0], [0.1, 0.14, 0.8], lit('green', 0.2, 1.3, 0.6, 0.9));
    for (const z of [-0.42, 0.36]) {
      // Radius and axle height are both 0.1, so the wheels touch the ground and, at 0.2, the body.
      rod(shape, [x * 0.78 - 0.05, 0.1, z], [x * 0.78 + 0.05, 0.1, z], 0.1, 7, 'rubber');
      for (const end of [-1, 1]) {
        // Multiplying by `end` also reverses the order of the corners, so that the two discs face
        // opposite ways, outwards.
        shape.face(
          circle(0.1, 7).map(([a, b]): Vector3Tuple => [x * 0.78 + end * 0.05, 0.1 + a, z + end * b]),
          'steel',
        );
      }
    }
  }
  // The pitch follows the sloping front: atan(0.2 / 0.8) = 0.245. The ribs' backs are sunk into
  // it.
  repeat(3, -0.55, 0.55, (x) =>
    shape.within({ at: [x, 0.2, 0.49], pitch: 0.245 }, () =>
      box(shape, [0, 0.02, 0.02], [0.09, 0.74, 0.05], body, { without: ['back', 'bottom'] }),
    ),
  );
};

export const FURNITURE: Readonly<Record<string, DrawModel>> = {
  'light-curved': streetLight,
  'traffic-light': trafficLight,
  'electricity-pole': electricityPole,
  dumpster,
  'construction-cone': cone,
  'construction-barrier': barrier,
  'construction-fence': siteFence,
};
