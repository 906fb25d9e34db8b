// Cover in the park: a boat on its trailer, logs, and a playhouse with a slide.
import type { Vector3Tuple } from '#core/vector.ts';
import { gableRoof } from '../../buildings/roofs.ts';
import type { Point2 } from '../../geometry/outline.ts';
import type { Shape } from '../../geometry/shape.ts';
import { beam, box, lathe, repeat, rod } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import type { ColorName } from '../../palette/colors.ts';
import { oar, rowingBoat } from './boats.ts';

/**
 * Draws three pieces of cover into the shape it is given, with the ground at y = 0 and boxes
 * placed by the middle of their underside. Helpers draw in the frame their caller has opened, so
 * the slide and the holds meet the playhouse only because they are called inside its shift of
 * -0.78. Those two and the tower read the same HOUSE sizes, which keeps them joined when a size
 * changes. A wheel is a closed profile turned about its axle, then pitched a quarter turn so that
 * the axle lies along z.
 */
function wheel(shape: Shape, at: Vector3Tuple, radius: number): void {
  const tyre: readonly Point2[] = [
    [0, -0.07],
    [radius * 0.5, -0.07],
    [radius, -0.06],
    [radius, 0.06],
    [radius * 0.5, 0.07],
    [0, 0.07],
  ];
  shape.within({ at, pitch: Math.PI / 2 }, () =>
    lathe(shape, [0, 0, 0], tyre, 10, 'rubber', { facets: true }),
  );
}

/** Its gunwale is breast-high. */
export const boatOnTrailer: DrawModel = (shape) => {
  // The chassis beam is centred at 0.26 and 0.08 thick, so its top is at 0.3 and carries the keel.
  // The rim ends at 0.3 + 0.76 = 1.06.
  const keel = 0.3;
  for (const side of [-1, 1]) wheel(shape, [-0.2, 0.26, side * 0.5], 0.26);
  rod(shape, [-0.2, 0.26, -0.5], [-0.2, 0.26, 0.5], 0.03, 5, 'iron');
  beam(shape, [-1.1, 0.26, 0], [1.6, 0.26, 0], [0.08, 0.08], 'iron');
  for (const x of [-0.85, 0.75]) {
    // Reaches from 0.21 to 0.36, so the keel is let into the timber by 0.06 instead of floating
    // above it.
    box(shape, [x, 0.21, 0], [0.12, 0.15, 0.9], 'timberDark');
    for (const side of [-1, 1])
      beam(shape, [x, 0.3, side * 0.42], [x, 0.62, side * 0.55], [0.1, 0.08], 'timberDark');
  }
  box(shape, [1.5, 0, 0], [0.08, 0.26, 0.08], 'iron');
  shape.within({ at: [0, keel, 0] }, () => {
    rowingBoat(shape, [3, 0.76, 1.25], { hull: ['teal', 'white', 'white'], rim: 'red' });
    // Heights count from the keel here: 0.72 is 1.02 above the ground, just under the rim.
    for (const side of [-1, 1]) oar(shape, [-1.1, 0.72, side * 0.16], [0.5, 0.68, side * 0.3], 'yellow');
  });
};

/** A stack of trunks, breast-high, held by stakes. */
export const logPile: DrawModel = (shape) => {
  const [radius, length] = [0.195, 2];
  // Centres of three touching logs form a triangle with sides of 2 * radius, whose height is
  // radius * √3, about 0.338. The top of the third layer is thus at about 1.07.
  const step = radius * Math.sqrt(3);
  for (let layer = 0; layer < 3; layer++) {
    const count = 4 - layer;
    // Centres lie 2 * radius apart around z = 0: four logs at ±0.195 and ±0.585, three at 0 and
    // ±0.39. One log fewer per layer puts the upper ones over the gaps.
    repeat(count, -(count - 1) * radius, (count - 1) * radius, (z, n) => {
      // The length is drawn before the shift along x; swapping the two calls to random changes the
      // pile.
      const long = length * (0.94 + shape.random() * 0.12);
      const log: readonly Point2[] = [
        [0, -long / 2],
        [radius, -long / 2],
        [radius, long / 2],
        [0, long / 2],
      ];
      const at: Vector3Tuple = [(shape.random() - 0.5) * 0.12, radius + layer * step, z];
      shape.within({ at, roll: Math.PI / 2 }, () => {
        // The middle two points give the bark, and the slices below reuse them for the end discs,
        // so the edges meet. The pale logs are the second of the bottom layer and the second of
        // the top one.
        lathe(shape, [0, 0, 0], log.slice(1, 3), 9, (2 * layer + n) % 4 === 1 ? 'barkPale' : 'bark', {
          facets: true,
        });
        for (const end of [log.slice(0, 2), log.slice(2)]) lathe(shape, [0, 0, 0], end, 9, 'straw');
      });
    });
  }
  // The bottom layer reaches z = 4 * 0.195 = 0.78, so the stakes must stay outside that.
  for (const x of [-0.7, 0.7])
    for (const side of [-1, 1])
      beam(shape, [x, 0, side * 0.86], [x, 0.85, side * 0.84], [0.09, 0.09], 'timberDark');
};

const HOUSE = { half: 0.68, floor: 1.04, eaves: 2.12 };

function slide(shape: Shape): void {
  const { half, floor } = HOUSE;
  const [top, bottom]: readonly Vector3Tuple[] = [
    [half, floor + 0.02, 0],
    [half + 1.5, 0.16, 0],
  ];
  // Both points exist; the check only narrows their type, since destructuring an array may give
  // undefined.
  if (!top || !bottom) return;
  beam(shape, top, bottom, [0.52, 0.04], 'yellow');
  for (const side of [-1, 1]) {
    // Keeps x, lifts y and replaces z, so both rails follow the bed just outside its half width of
    // 0.26.
    const rail = ([x, y]: Vector3Tuple): Vector3Tuple => [x, y + 0.06, side * 0.27];
    beam(shape, rail(top), rail(bottom), [0.05, 0.2], 'red');
  }
  box(shape, [half + 1.62, 0.08, 0], [0.34, 0.06, 0.54], 'yellow');
}

/** A small tower with a solid foot: people shoot over its floor and hide behind its foot. */
export const playhouse: DrawModel = (shape) => {
  const { half, floor, eaves } = HOUSE;
  shape.within({ at: [-0.78, 0, 0] }, () => {
    // A dark core whose faces show through the gaps between the planks.
    box(shape, [0, 0, 0], [2 * half - 0.08, floor - 0.04, 2 * half - 0.08], {
      color: 'timberDark',
      shade: 0.6,
    });
    const colors: readonly ColorName[] = ['timber', 'straw', 'timber', 'ochre'];
    // Planks are 0.225 high at steps of about 0.243, which leaves gaps of 0.018. Their backs lie
    // inside the core and are left out, and adding the side to the index shifts the colours from
    // wall to wall.
    for (let side = 0; side < 4; side++) {
      shape.within({ yaw: (side * Math.PI) / 2 }, () =>
        repeat(4, 0.03, floor - 0.28, (y, n) =>
          box(
            shape,
            [0, y, half - 0.04],
            [2 * half - 0.1, 0.225, 0.05],
            colors[(n + side) % colors.length] ?? 'timber',
            { without: ['back'] },
          ),
        ),
      );
    }
    box(shape, [0, floor - 0.05, 0], [2 * half, 0.06, 2 * half], 'timber');
    for (const x of [-1, 1])
      for (const z of [-1, 1])
        box(shape, [x * (half - 0.05), 0, z * (half - 0.05)], [0.12, eaves, 0.12], 'green');
    gableRoof(shape, [0, eaves, 0], [2 * half, 0.62, 2 * half], 'x', 'red', {
      eaves: 0.16,
      verge: 0.14,
      thickness: 0.07,
      courses: 3,
      edge: 'yellow',
    });
    climbingHolds(shape);
    slide(shape);
  });
};

/**
 * Uses the same turned frame as the planks. Holds alternate left and right, 0.17 apart in height;
 * the highest ends at 0.88, below the floor, and they stand 0.06 proud of the planks.
 */
function climbingHolds(shape: Shape): void {
  const colors: readonly ColorName[] = ['red', 'blue', 'yellow', 'green', 'pink'];
  shape.within({ yaw: -Math.PI / 2 }, () =>
    colors.forEach((color, n) => {
      box(shape, [n % 2 === 0 ? -0.22 : 0.22, 0.12 + n * 0.17, HOUSE.half], [0.13, 0.08, 0.09], color, {
        bevel: 0.02,
      });
    }),
  );
}
