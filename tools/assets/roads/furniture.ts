import type { Vector3Tuple } from '#core/vector.ts';
import { circle, type Point2, rectangle } from '../geometry/outline.ts';
import { lit, type Shape } from '../geometry/shape.ts';
import { box, extrude, lathe, prism, repeat, rod, tube } from '../geometry/solids.ts';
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
const streetLight: DrawModel = (shape) => {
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
  const bend = Array.from({ length: 5 }, (_, i): Vector3Tuple => {
    const angle = (i / 4) * (Math.PI / 2) * 0.95;
    return [0, 5.35 + Math.sin(angle) * 1.35, -1.35 * (1 - Math.cos(angle))];
  });
  const end: Vector3Tuple = [0, LAMP_HEIGHT + 0.18, -LAMP_REACH + LAMP_HALF * 0.5];
  tube(shape, [[0, 0.7, 0], ...bend, end], (part) => 0.085 - 0.04 * part, 5, 'iron');
  shape.within({ at: [0, LAMP_HEIGHT, -LAMP_REACH] }, () => {
    prism(shape, lampHead, 0.02, 0.17, 'iron', { bevel: 0.06, bottom: false });
    shape.face(
      lampHead.map(([x, z]): Vector3Tuple => [x, 0.02, z]),
      'lampLight',
    );
  });
  for (const y of [3, 4.5]) rod(shape, [0, y, 0.05], [0, y, 0.78], 0.025, 3, 'iron');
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
    shape.face(side.toReversed(), lit(color, 3, 4.5, 0.85, 1));
  }
  padBounds(shape, [0, LAMP_HEIGHT, LAMP_REACH + LAMP_HALF]);
};

/**
 * The game centres a model on its bounding box; this invisible triangle extends the box so that the pole is at its
 * centre.
 */
function padBounds(shape: Shape, [x, y, z]: Vector3Tuple): void {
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
const trafficLight: DrawModel = (shape) => {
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
      for (const y of [2.8, 3.4])
        box(shape, [0, y, 0.1], [0.06, 0.06, 0.16], 'iron', { without: ['front', 'back'] });
      for (const { y, color, shade } of signals) {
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
  box(shape, [0, 1.05, 0.09], [0.13, 0.2, 0.1], 'yellow', { without: ['back'] });
};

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
  shape.within({ yaw: -Math.PI / 2 }, () => extrude(shape, side, -0.9, 0.9, body, { bottom: true }));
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
      rod(shape, [x * 0.78 - 0.05, 0.1, z], [x * 0.78 + 0.05, 0.1, z], 0.1, 7, 'rubber');
      for (const end of [-1, 1]) {
        shape.face(
          circle(0.1, 7).map(([a, b]): Vector3Tuple => [x * 0.78 + end * 0.05, 0.1 + a, z + end * b]),
          'steel',
        );
      }
    }
  }
  repeat(3, -0.55, 0.55, (x) =>
    shape.within({ at: [x, 0.2, 0.49], pitch: 0.245 }, () =>
      box(shape, [0, 0.02, 0.02], [0.09, 0.74, 0.05], body, { without: ['back', 'bottom'] }),
    ),
  );
};

const cone: DrawModel = (shape) => {
  box(shape, [0, 0, 0], [0.42, 0.05, 0.42], 'orange', { bevel: 0.03 });
  const bands = [
    [0.16, 0.05, 0.125, 0.25, 'orange'],
    [0.125, 0.25, 0.09, 0.45, 'white'],
    [0.09, 0.45, 0.035, 0.76, 'orange'],
  ] as const;
  for (const [r0, y0, r1, y1, color] of bands)
    lathe(
      shape,
      [0, 0, 0],
      [
        [r0, y0],
        [r1, y1],
      ],
      10,
      color,
    );
  lathe(
    shape,
    [0, 0.76, 0],
    [
      [0.035, 0],
      [0, 0],
    ],
    10,
    { color: 'orange', shade: 0.5 },
    { facets: true },
  );
};

/** Diagonal stripes on both sides of a board. */
function stripes(shape: Shape, width: number, y0: number, y1: number, depth: number, count: number): void {
  const slant = (y1 - y0) * 0.8;
  const step = width / count;
  const clamp = (x: number) => Math.max(-width / 2, Math.min(width / 2, x));
  for (const side of [1, -1]) {
    shape.within({ yaw: side > 0 ? 0 : Math.PI }, () => {
      for (let i = -1; i <= count; i++) {
        const [a, b] = [-width / 2 + i * step, -width / 2 + (i + 1) * step];
        const corners: Vector3Tuple[] = [
          [clamp(a), y0, depth / 2],
          [clamp(b), y0, depth / 2],
          [clamp(b + slant), y1, depth / 2],
          [clamp(a + slant), y1, depth / 2],
        ];
        shape.face(corners, i % 2 === 0 ? 'red' : 'white');
      }
    });
  }
}

const barrier: DrawModel = (shape) => {
  for (const x of [-0.68, 0.68]) {
    for (const z of [-1, 1]) {
      shape.within({ at: [x, 0, z * 0.28], pitch: -z * 0.26 }, () =>
        box(shape, [0, 0, 0], [0.07, 1.04, 0.05], 'white', { without: ['top'] }),
      );
    }
    lathe(
      shape,
      [x, 1.04, 0],
      [
        [0.05, 0],
        [0.07, 0.05],
        [0.07, 0.17],
        [0, 0.2],
      ],
      6,
      'yellow',
      { facets: true },
    );
  }
  for (const [y0, y1, width] of [
    [0.72, 0.98, 1.7],
    [0.32, 0.52, 1.6],
  ] as const) {
    const depth = 0.14;
    stripes(shape, width, y0, y1, depth, 7);
    box(shape, [0, y0, 0], [width, y1 - y0, depth], 'white', { without: ['front', 'back'] });
  }
};

/** A construction fence panel: cloth below, bars above, on concrete feet. */
const siteFence: DrawModel = (shape) => {
  const half = 1.5;
  for (const x of [-half + 0.03, half - 0.03]) {
    box(shape, [x, 0.04, 0], [0.06, 2.0, 0.06], 'steel');
    box(shape, [x * 0.94, 0, 0], [0.22, 0.14, 0.66], 'concrete', { bevel: 0.03 });
  }
  for (const y of [0.24, 1.98])
    box(shape, [0, y, 0], [half * 2 - 0.12, 0.06, 0.05], 'steel', { without: ['left', 'right'] });
  repeat(8, -half + 0.33, half - 0.33, (x) =>
    box(shape, [x, 1.5, 0], [0.03, 0.48, 0.03], 'steel', { without: ['top', 'bottom'] }),
  );
  for (const [y0, y1, color] of [
    [0.3, 1.2, 'blue'],
    [1.2, 1.5, 'white'],
  ] as const) {
    for (const side of [1, -1]) {
      const edge = rectangle(-half + 0.06, y0, half - 0.06, y1).map(
        ([x, y]): Vector3Tuple => [x * side, y, side * 0.02],
      );
      shape.face(edge, lit(color, y0, y1, 0.85, 1));
    }
  }
  shape.face(
    [
      [-half + 0.06, 1.5, -0.02],
      [-half + 0.06, 1.5, 0.02],
      [half - 0.06, 1.5, 0.02],
      [half - 0.06, 1.5, -0.02],
    ],
    'white',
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
