// Stone furniture of the square.
import type { Vector3Tuple } from '#core/vector.ts';
import { canopy } from '../../commercial/parasols.ts';
import type { Point2 } from '../../geometry/outline.ts';
import { lit } from '../../geometry/shape.ts';
import { box, lathe, repeat, rod, tube } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import { flowerWall } from './arcade.ts';
import { flowers, urn } from './flowers.ts';

/** A stone bench with a breast-high back of boards. */
export const gardenBench: DrawModel = (shape) => {
  const [width, height] = [1.9, 1.05];
  for (const x of [-1, 1]) {
    const middle = x * (width / 2 - 0.1);
    box(shape, [middle, 0, -0.16], [0.2, height, 0.24], lit('trim', 0, height, 0.8, 1), { bevel: 0.02 });
    // The armrest is narrower than the post and reaches 4 cm into it, so their sides share no
    // plane and no gap opens.
    box(shape, [middle, 0, 0.1], [0.18, 0.62, 0.36], lit('trim', 0, 0.62, 0.8, 1), { bevel: 0.02 });
  }
  box(shape, [0, 0, 0.05], [width - 0.3, 0.4, 0.38], lit('stone', 0, 0.4, 0.7, 1));
  // Boards of 0.12 at steps of 0.13 leave gaps of 1 cm.
  repeat(3, -0.02, 0.24, (z) => box(shape, [0, 0.42, z], [width - 0.34, 0.05, 0.12], 'timber'));
  // The dark core of the back, which shows through the 3 cm gaps between its boards.
  box(shape, [0, 0.4, -0.16], [width - 0.3, 0.6, 0.05], 'timberDark');
  // A half turn about the core's middle gives the rear the same boards as the front. They sink 5
  // mm into the core, so their backs can be left out.
  for (const yaw of [0, Math.PI]) {
    shape.within({ at: [0, 0, -0.16], yaw }, () =>
      repeat(3, 0.5, 0.84, (y) =>
        box(shape, [0, y, 0.035], [width - 0.34, 0.14, 0.03], 'timber', { without: ['back'] }),
      ),
    );
  }
};

/** Flowers between two piers with urns. */
export const flowerBed: DrawModel = (shape) => {
  flowerWall(shape, [0, 0, 0], 1.8, 0.5);
  for (const x of [-1.1, 1.1]) {
    // Each part starts where the one below ends: base to 0.14, shaft to 0.98, cap to 1.08, then
    // the urn. A change to one height must be carried on upwards.
    box(shape, [x, 0, 0], [0.52, 0.14, 0.62], 'stone');
    box(shape, [x, 0.14, 0], [0.44, 0.84, 0.54], lit('trim', 0, 1, 0.8, 1));
    box(shape, [x, 0.98, 0], [0.54, 0.1, 0.64], 'trim', { bevel: 0.02 });
    urn(shape, [x, 1.08, 0], 'clay');
  }
};

/** A parasol in a round, breast-high flower bed. */
export const parasolBed: DrawModel = (shape) => {
  const [radius, height] = [0.62, 0.84];
  // The last point, on the axis, closes the tub level with its rim, where the flowers and the pole
  // start.
  const tub: readonly Point2[] = [
    [radius + 0.06, 0],
    [radius + 0.06, 0.12],
    [radius - 0.04, 0.18],
    [radius - 0.04, height - 0.12],
    [radius + 0.05, height - 0.06],
    [radius + 0.05, height],
    [0, height],
  ];
  lathe(shape, [0, 0, 0], tub, 12, lit('trim', 0, height, 0.8, 1), { facets: true });
  // Two rows crossed at right angles fill the round bed. Their corners lie about 0.58 from the
  // middle, inside the rim at 0.67.
  for (const yaw of [0, Math.PI / 2])
    shape.within({ yaw }, () => flowers(shape, [0, height, 0], [1.05, 0.5], 0.22));
  // The pole ends at the upper height passed to `canopy`, so change both together.
  rod(shape, [0, height, 0], [0, 2.95, 0], 0.04, 6, 'trim');
  canopy(shape, 8, 1.6, [2.3, 2.95], ['pink', 'white']);
};

/** A bronze trumpeter on a plinth. */
export const statue: DrawModel = (shape) => {
  const height = 1.15;
  box(shape, [0, 0, 0], [1.3, 0.16, 1.3], 'stoneDark', { bevel: 0.02 });
  box(shape, [0, 0.16, 0], [1.12, 0.14, 1.12], 'stone', { bevel: 0.02 });
  // The 0.42 is the two steps below, 0.3, plus the cap's 0.12, so the shaft ends at 1.03, just
  // where the cap begins.
  box(shape, [0, 0.3, 0], [0.9, height - 0.42, 0.9], lit('trim', 0.3, height, 0.8, 1));
  // One panel for each side, standing out 1.5 cm. Quarter turns suffice because the shaft is
  // square.
  for (let side = 0; side < 4; side++)
    shape.within({ yaw: (side * Math.PI) / 2 }, () =>
      box(shape, [0, 0.42, 0.45], [0.6, 0.46, 0.03], 'stone', { without: ['back'] }),
    );
  box(shape, [0, height - 0.12, 0], [1.06, 0.12, 1.06], 'trim', { bevel: 0.03 });
  const bronze = lit('copper', height, height + 1.7, 0.6, 1);
  shape.within({ at: [0, height, 0] }, () => {
    // The neck stays open at 1.5, hidden in the head, which starts at 1.46 and is wider there.
    const robe: readonly Point2[] = [
      [0.32, 0],
      [0.27, 0.3],
      [0.17, 0.85],
      [0.2, 1.12],
      [0.23, 1.32],
      [0.08, 1.42],
      [0.06, 1.5],
    ];
    lathe(shape, [0, 0, 0], robe, 9, bronze, { facets: true });
    const head: readonly Point2[] = [
      [0.05, 1.46],
      [0.115, 1.56],
      [0.11, 1.68],
      [0, 1.76],
    ];
    lathe(shape, [0, 0, 0.01], head, 8, bronze);
    // The last point turns back from the bell to the axis, which makes the mouth a hollow funnel.
    const trumpet: readonly Point2[] = [
      [0.02, 0],
      [0.03, 0.7],
      [0.13, 0.92],
      [0, 0.74],
    ];
    shape.within({ at: [0, 1.58, 0.13], pitch: 1.2 }, () => lathe(shape, [0, 0, 0], trumpet, 9, 'yellow'));
    for (const side of [-1, 1]) {
      // Shoulder, elbow and hand. The term with `side` puts one hand at 0.37 and the other at
      // 0.23, one behind the other along the trumpet.
      const arm: readonly Vector3Tuple[] = [
        [side * 0.2, 1.3, 0],
        [side * 0.27, 1.2, 0.2],
        [side * 0.03, 1.64, 0.3 + side * 0.07],
      ];
      tube(shape, arm, 0.055, 6, bronze);
    }
  });
};
