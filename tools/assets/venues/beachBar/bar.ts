// The bar inside, and the one at the serving hatch.
import type { Vector3Tuple } from '#core/vector.ts';
import { plate } from '../../buildings/glass.ts';
import { lettering } from '../../buildings/lettering.ts';
import type { Shape } from '../../geometry/shape.ts';
import { box, lathe, repeat, rod } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import type { ColorName } from '../../palette/colors.ts';
import { lightString } from '../fixtures.ts';
import { caneWall, post } from './bamboo.ts';
import { surfboard } from './boards.ts';
import { bottle, cocktail, pineapple } from './drinks.ts';
import { thatchSlope } from './thatch.ts';

const HEIGHT = 1.05;
const TOP = 0.06;
const CEILING = 2.75;

/** A counter of canes; `atWall` leaves its back open. */
function caneCounter(shape: Shape, width: number, depth: number, atWall = false): void {
  const overhang = 0.08;
  const sides = [
    { yaw: 0, length: width, out: depth / 2 },
    { yaw: Math.PI, length: width, out: depth / 2 },
    { yaw: Math.PI / 2, length: depth, out: width / 2 },
    { yaw: -Math.PI / 2, length: depth, out: width / 2 },
  ];
  for (const { yaw, length, out } of sides) {
    if (atWall && yaw === Math.PI) continue;
    const panel = [length - 2 * overhang, HEIGHT - TOP] as const;
    shape.within({ yaw }, () => caneWall(shape, [0, 0, out - overhang - 0.06], panel));
  }
  box(shape, [0, HEIGHT - TOP, 0], [width, TOP, depth], 'timberDark', { bevel: 0.015, top: 'timber' });
}

function stool(shape: Shape, x: number, z: number): void {
  const seat = 0.74;
  for (let leg = 0; leg < 3; leg++) {
    const [a, b] = [Math.sin(leg * 2.1), Math.cos(leg * 2.1)];
    rod(shape, [x + a * 0.19, 0, z + b * 0.19], [x + a * 0.09, seat, z + b * 0.09], 0.025, 4, 'straw');
  }
  lathe(
    shape,
    [x, seat, z],
    [
      [0, 0],
      [0.18, 0],
      [0.18, 0.06],
      [0, 0.07],
    ],
    8,
    'red',
    { facets: true },
  );
}

const LIQUORS: readonly ColorName[] = ['green', 'red', 'ochre', 'teal', 'white', 'orange', 'plum', 'yellow'];

/** Bottles on a cabinet and on two boards above it. */
function backBar(shape: Shape, width: number, depth: number): void {
  box(shape, [0, 0, 0], [width, 0.9, depth], 'teal', { top: 'timber' });
  repeat(3, -width / 3, width / 3, (x) =>
    box(shape, [x, 0.1, depth / 2], [width / 3 - 0.1, 0.7, 0.03], 'white', { without: ['back'] }),
  );
  repeat(2, 1.25, 1.6, (y) => box(shape, [0, y, 0], [width, 0.04, depth - 0.06], 'timber'));
  // Lit from behind, so that the bottles stand out at night.
  plate(shape, [-width / 2 + 0.05, 0.95], [width / 2 - 0.05, 1.95], 0.012 - depth / 2, 'roomWarm');
  for (const x of [-width / 2 + 0.03, width / 2 - 0.03]) post(shape, [x, 0.9, 0], 1.05, 0.04);
  [0.9, 1.29, 1.64].forEach((y, row) => {
    repeat(10, -width / 2 + 0.16, width / 2 - 0.16, (x, n) => {
      if ((n * 3 + row * 5) % 7 === 0) return;
      const liquor = LIQUORS[(n * 3 + row) % LIQUORS.length] ?? 'green';
      bottle(shape, [x, y, (n % 2) * 0.06], 0.24 + ((n + row) % 3) * 0.03, liquor);
    });
  });
}

/** A surfboard with the bar's offer. */
function drinksSign(shape: Shape): void {
  const length = 2.3;
  shape.within({ at: [length / 2, 0, 0], roll: Math.PI / 2 }, () =>
    surfboard(shape, { length, width: 0.56, color: 'yellow', stripe: 'yellow' }),
  );
  lettering(shape, [0, -0.09, 0.052], 'COLD DRINKS', 0.18, 'red');
}

/** A ball of paper in a bamboo frame that hangs from the ceiling. */
function lantern(shape: Shape, [x, y, z]: Vector3Tuple): void {
  lathe(
    shape,
    [x, y, z],
    [
      [0.09, 0],
      [0.22, 0.12],
      [0.22, 0.24],
      [0.09, 0.36],
    ],
    9,
    'room',
  );
  for (const [height, radius] of [
    [-0.02, 0.1],
    [0.165, 0.235],
    [0.35, 0.1],
  ] as const)
    lathe(
      shape,
      [x, y + height, z],
      [
        [0, 0],
        [radius, 0],
        [radius, 0.03],
        [0, 0.03],
      ],
      9,
      'ochre',
      { facets: true },
    );
  rod(shape, [x, y + 0.36, z], [x, CEILING, z], 0.012, 4, 'rubber');
}

/** A bamboo counter before a shelf of bottles at a wall; the barkeeper's lane is open at both ends. */
export const bar: DrawModel = (shape) => {
  const [width, depth, shelf, counter] = [2.8, 2.15, 0.3, 0.6];
  shape.within({ at: [0, 0, (shelf - depth) / 2] }, () => backBar(shape, width - 0.2, shelf));
  shape.within({ at: [0, 0, (depth - counter) / 2] }, () => {
    caneCounter(shape, width, counter);
    shape.within({ at: [0, 0.56, counter / 2 - 0.02] }, () => drinksSign(shape));
    const drinks: readonly ColorName[] = ['orange', 'pink', 'leafLight'];
    repeat(3, -0.3, 0.35, (x, n) => cocktail(shape, [x, HEIGHT, 0.08 * n], drinks[n] ?? 'orange'));
    pineapple(shape, [0.95, HEIGHT, -0.05]);
    pineapple(shape, [1.18, HEIGHT, 0.08]);
    box(shape, [-1, HEIGHT, 0], [0.42, 0.26, 0.32], 'red', { bevel: 0.02, top: 'white' });
    for (const x of [-1, 1]) post(shape, [x * (width / 2 - 0.12), HEIGHT, 0], CEILING - HEIGHT - 0.02, 0.05);
    const eave = 2.36;
    const valance = { eave: width + 0.1, ridge: width + 0.1, rise: 0.34, run: 0.4, layers: 2 };
    shape.within({ at: [0, eave, 0.36] }, () => thatchSlope(shape, valance));
    lightString(shape, [-width / 2 + 0.12, eave, 0.12], [width / 2 - 0.12, eave, 0.12], 9);
    for (const x of [-0.75, 0.75]) lantern(shape, [x, 2.22, 0.62]);
  });
};

/** A counter under a thatched eave, with stools: its back stands at a wall, below a window. */
export const hatchBar: DrawModel = (shape) => {
  const [width, reach, counter, eave] = [2.7, 1.45, 0.5, 2.3];
  const wall = -reach / 2;
  shape.within({ at: [0, 0, wall + counter / 2] }, () => {
    caneCounter(shape, width - 0.1, counter, true);
    cocktail(shape, [-0.5, HEIGHT, 0.05], 'orange');
    cocktail(shape, [-0.32, HEIGHT, 0.1], 'pink');
    pineapple(shape, [0.95, HEIGHT, 0]);
  });
  for (const x of [-0.75, 0.05, 0.8]) stool(shape, x, wall + counter + 0.28);
  const front = reach / 2 - 0.12;
  for (const x of [-1, 1]) post(shape, [x * (width / 2 - 0.08), 0, front], eave + 0.1, 0.055);
  const slope = { eave: width + 0.3, ridge: width + 0.3, rise: 0.6, run: reach, layers: 3 };
  shape.within({ at: [0, eave, reach / 2] }, () => thatchSlope(shape, slope));
  lightString(shape, [-width / 2 + 0.1, eave, front + 0.08], [width / 2 - 0.1, eave, front + 0.08], 8);
};
