// A switch, a lamp and small street furniture.
import type { Point2 } from '../geometry/outline.ts';
import { lit } from '../geometry/shape.ts';
import { beam, box, lathe, repeat, rod } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';

/**
 * The casing's front lies at z = 0. The arms and the grip use lever colours, so they turn with the
 * switch.
 */
const leverSwitch: DrawModel = (shape) => {
  box(shape, [0, 0, -0.1], [0.3, 0.4, 0.02], 'iron', { bevel: 0.005 });
  box(shape, [0, 0.03, -0.045], [0.24, 0.34, 0.09], 'yellow', { bevel: 0.015 });
  for (const x of [-0.06, 0.06]) {
    box(shape, [x, 0.08, 0], [0.03, 0.22, 0.006], 'rubber');
    // Starts at the middle of its slot, (0.08 + 0.3) / 2 = 0.19, and ends inside the grip.
    beam(shape, [x, 0.19, 0], [x, 0.3, 0.09], [0.016, 0.016], 'leverArm');
  }
  box(shape, [0, 0.28, 0.09], [0.19, 0.04, 0.04], 'leverGrip', { bevel: 0.01 });
};

const lamp: DrawModel = (shape) => {
  const stand: Point2[] = [
    [0, 0],
    [0.22, 0],
    [0.22, 0.04],
    [0.07, 0.1],
    [0.03, 0.2],
    [0.025, 0.88],
    [0.1, 0.95],
    [0.1, 0.98],
    [0, 0.98],
  ];
  lathe(shape, [0, 0, 0], stand, 12, 'iron');
  const globe = Array.from({ length: 9 }, (_, i): Point2 => {
    const angle = (i * Math.PI) / 8;
    // Both ends must lie exactly on the axis; `Math.sin(Math.PI)` is a tiny number, not 0.
    return [i % 8 === 0 ? 0 : Math.sin(angle) * 0.18, -Math.cos(angle) * 0.18];
  });
  // The globe's lowest point, 1.12 - 0.18 = 0.94, is sunk into the stand, which ends at 0.98.
  lathe(shape, [0, 1.12, 0], globe, 12, 'bulb');
};

const bench: DrawModel = (shape) => {
  for (const x of [-0.72, 0.72]) {
    box(shape, [x, 0, 0.2], [0.06, 0.62, 0.06], 'iron');
    beam(shape, [x, 0.01, -0.2], [x, 0.9, -0.29], [0.06, 0.06], 'iron');
    // The lower bar ends at 0.41, where the seat's slats rest; the upper one is the armrest, on
    // top of the front leg.
    for (const y of [0.37, 0.62]) box(shape, [x, y, -0.01], [0.066, 0.04, 0.5], 'iron', { bevel: 0.008 });
  }
  repeat(4, -0.16, 0.2, (z) => box(shape, [0, 0.41, z], [1.7, 0.04, 0.1], 'timber', { bevel: 0.01 }));
  // Sets a board back by 0.1 per metre of height, about the lean of the rear legs: 0.09 over 0.89.
  repeat(3, 0.52, 0.8, (y) =>
    box(shape, [0, y, -0.155 - y * 0.1], [1.7, 0.11, 0.035], 'timber', { bevel: 0.01 }),
  );
};

const hydrant: DrawModel = (shape) => {
  const body: Point2[] = [
    [0, 0],
    [0.17, 0],
    [0.17, 0.05],
    [0.11, 0.07],
    [0.11, 0.58],
    [0.15, 0.59],
    [0.15, 0.63],
    [0.11, 0.72],
    [0.03, 0.77],
    [0.03, 0.82],
    [0, 0.82],
  ];
  lathe(shape, [0, 0, 0], body, 12, lit('red', 0, 0.8));
  for (const yaw of [-Math.PI / 2, 0, Math.PI / 2]) {
    // With this pitch, the profile's height becomes the distance from the hydrant's axis. It
    // starts at 0.09, inside the body's radius of 0.11, so the open end is hidden.
    shape.within({ at: [0, 0.45, 0], yaw, pitch: Math.PI / 2 }, () =>
      lathe(
        shape,
        [0, 0, 0],
        [
          [0.045, 0.09],
          [0.045, 0.15],
          [0.06, 0.15],
          [0.06, 0.19],
          [0, 0.19],
        ],
        8,
        'steel',
      ),
    );
  }
};

const litterBin: DrawModel = (shape) => {
  lathe(
    shape,
    [0, 0, 0],
    [
      [0, 0],
      [0.2, 0],
      [0.25, 0.72],
      [0.22, 0.72],
    ],
    12,
    lit('green', 0, 0.7),
    { facets: true },
  );
  // Only the top 0.12 of the inside exists: a dark floor closes it at 0.6.
  lathe(
    shape,
    [0, 0, 0],
    [
      [0.22, 0.72],
      [0.21, 0.6],
      [0, 0.6],
    ],
    12,
    'rubber',
  );
  // They stand in the rim, between 0.22 and 0.25, and leave an opening of 0.18 below the lid.
  for (const x of [-0.235, 0.235]) rod(shape, [x, 0.7, 0], [x, 0.9, 0], 0.015, 6, 'iron');
  lathe(
    shape,
    [0, 0.9, 0],
    [
      [0, 0],
      [0.27, 0],
      [0.27, 0.03],
      [0.14, 0.09],
      [0, 0.1],
    ],
    12,
    'iron',
  );
};

export const FITTINGS: Readonly<Record<string, DrawModel>> = {
  switch: leverSwitch,
  lamp,
  bench,
  hydrant,
  'litter-bin': litterBin,
};
