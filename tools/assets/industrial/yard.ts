import { railing } from '../buildings/details.ts';
import { lettering } from '../buildings/lettering.ts';
import { circle } from '../geometry/outline.ts';
import { lit } from '../geometry/shape.ts';
import { beam, box, lathe, prism, repeat } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import { cagedLadder, pipe, silo } from './plantParts.ts';

const largeTank: DrawModel = (shape) => {
  prism(shape, circle(2.6, 12), 0, 0.3, 'concrete');
  silo(shape, [0, 0.3, 0], 2.4, 5, 'white', { sides: 14, lid: 0.28, band: 'red' });
  cagedLadder(shape, [0, 0, 2.42], 5.2);
  railing(shape, [0, 5.3, 2.1], 1.6, 0.9, 'yellow', 0.8);
  pipe(
    shape,
    [
      [1.9, 0.9, 1.2],
      [2.35, 0.9, 1.5],
      [2.35, 0.2, 1.5],
    ],
    0.12,
    'red',
  );
};

const lyingTank: DrawModel = (shape) => {
  for (const x of [-1.4, 1.4]) box(shape, [x, 0, 0], [0.45, 0.95, 1.5], 'concrete', { bevel: 0.06 });
  shape.within({ at: [0, 1.55, 0], roll: -Math.PI / 2 }, () => {
    lathe(
      shape,
      [0, -2.4, 0],
      [
        [0, 0],
        [0.65, 0.12],
        [0.98, 0.5],
        [0.98, 4.3],
        [0.65, 4.68],
        [0, 4.8],
      ],
      12,
      'steel',
    );
    for (const y of [-1.4, 1.4])
      lathe(
        shape,
        [0, y - 0.1, 0],
        [
          [1.01, 0],
          [1.01, 0.2],
        ],
        12,
        'orange',
      );
  });
  lathe(
    shape,
    [0, 2.45, 0],
    [
      [0.3, 0],
      [0.3, 0.3],
      [0, 0.36],
    ],
    8,
    'iron',
    { facets: true },
  );
  pipe(
    shape,
    [
      [-0.6, 2.5, 0],
      [-0.6, 3, 0],
      [-0.6, 3, 1.15],
      [-0.6, 0.2, 1.15],
    ],
    0.08,
    'orange',
  );
};

const waterTower: DrawModel = (shape) => {
  const [foot, top, high] = [2.3, 1.5, 12];
  const corners = [
    [-1, -1],
    [1, -1],
    [1, 1],
    [-1, 1],
  ] as const;
  corners.forEach(([x, z], i) => {
    beam(shape, [x * foot, 0.1, z * foot], [x * top, high, z * top], [0.3, 0.3], 'teal', {
      without: ['top', 'bottom'],
    });
    box(shape, [x * foot, 0, z * foot], [0.8, 0.35, 0.8], 'concrete');
    const [nx, nz] = corners[(i + 1) % 4] ?? [x, z];
    for (const [y0, y1] of [
      [0.4, 4.2],
      [4.2, 8],
      [8, 11.8],
    ] as const) {
      const at = (y: number) => foot + ((top - foot) * y) / high;
      const bar = (fx: number, fz: number, tx: number, tz: number, a: number, b: number) =>
        beam(shape, [fx * at(a), a, fz * at(a)], [tx * at(b), b, tz * at(b)], [0.09, 0.09], 'iron', {
          without: ['top', 'bottom'],
        });
      bar(x, z, nx, nz, y0, y1);
      bar(nx, nz, x, z, y0, y1);
      bar(x, z, nx, nz, y1, y1);
    }
  });
  lathe(
    shape,
    [0, high - 0.6, 0],
    [
      [0.35, 0],
      [2, 0.7],
      [2.5, 1.5],
      [2.5, 4.6],
      [2.7, 4.6],
      [1.2, 6],
      [0, 6.5],
    ],
    14,
    'white',
    { facets: true },
  );
  lathe(
    shape,
    [0, high + 0.95, 0],
    [
      [2.52, 0],
      [2.52, 0.5],
    ],
    14,
    'teal',
    { facets: true },
  );
  lathe(
    shape,
    [0, 0, 0],
    [
      [0.3, 0],
      [0.3, high],
    ],
    7,
    'steel',
  );
  // Letters are placed one by one around the tank.
  for (const side of [0, Math.PI])
    for (const [i, letter] of Array.from('EMBER').entries())
      shape.within({ yaw: side + (i - 2) * 0.27 }, () =>
        lettering(shape, [0, high + 2.2, 2.53], letter, 0.9, 'teal'),
      );
};

const brickChimney: DrawModel = (shape) => {
  prism(shape, circle(2.2, 8, 0.5), 0, 3.2, lit('brickDark', 0, 3.2, 0.75), { top: 'stone' });
  box(shape, [0, 0, 2.02], [1.1, 2, 0.12], 'iron', { without: ['back'] });
  lathe(
    shape,
    [0, 3.2, 0],
    [
      [1.75, 0],
      [1.15, 24],
      [1.4, 24.5],
      [1.4, 25.4],
      [1.1, 25.4],
      [0.9, 23],
    ],
    12,
    lit('brick', 0, 22, 0.8),
  );
  for (const [y, color] of [
    [18.4, 'white'],
    [20.2, 'red'],
    [22, 'white'],
  ] as const) {
    const radius = (at: number) => 1.75 - (0.6 * at) / 24 + 0.03;
    lathe(
      shape,
      [0, 3.2 + y, 0],
      [
        [radius(y), 0],
        [radius(y + 1.8), 1.8],
      ],
      12,
      color,
    );
  }
  cagedLadder(shape, [0, 3.2, 1.45], 12);
};

const steelChimney: DrawModel = (shape) => {
  box(shape, [0, 0, 0], [2.6, 1.8, 2.6], 'concrete', { bevel: 0.1 });
  lathe(
    shape,
    [0, 1.8, 0],
    [
      [1, 0],
      [0.72, 1],
      [0.72, 16.4],
      [0.85, 16.4],
      [0.85, 17],
      [0.6, 17],
      [0.55, 15],
    ],
    10,
    lit('steel', 0, 16, 0.8),
  );
  for (const y of [13.4, 15.8])
    lathe(
      shape,
      [0, y, 0],
      [
        [0.75, 0],
        [0.75, 1.2],
      ],
      10,
      'red',
    );
  cagedLadder(shape, [0, 1.8, 0.72], 14);
  repeat(2, 6.5, 12, (y) => box(shape, [0, y, 0], [1.9, 0.12, 1.9], 'iron'));
};

export const YARD: Readonly<Record<string, DrawModel>> = {
  'detail-tank-large': largeTank,
  'detail-tank': lyingTank,
  'water-tower': waterTower,
  'chimney-large': brickChimney,
  'chimney-medium': steelChimney,
};
