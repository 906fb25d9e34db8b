// What stands around a market: a handcart, crates, sacks and barrels.
import type { Point2 } from '../../geometry/outline.ts';
import type { Shape } from '../../geometry/shape.ts';
import { beam, box, lathe, repeat, rod } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import { barrel, boardCrate, fruitCrate, heap, lyingSack, openSack } from '../produce.ts';

/**
 * Built lying flat around the y axis, then rolled a quarter turn so that its axle runs along X.
 * Lifting it by its own radius rests the rim on y = 0.
 */
function wheel(shape: Shape, x: number, radius: number): void {
  // The first point comes again at the end to close the ring; without it the rim would lack its
  // inner face.
  const rim: readonly Point2[] = [
    [radius - 0.07, -0.03],
    [radius, -0.03],
    [radius, 0.03],
    [radius - 0.07, 0.03],
    [radius - 0.07, -0.03],
  ];
  shape.within({ at: [x, radius, 0], roll: Math.PI / 2 }, () => {
    lathe(shape, [0, 0, 0], rim, 14, 'timberDark', { facets: true });
    lathe(
      shape,
      [0, 0, 0],
      [
        [0, -0.07],
        [0.07, -0.07],
        [0.07, 0.07],
        [0, 0.07],
      ],
      6,
      'iron',
      { facets: true },
    );
    // Each beam runs through the hub from rim to rim, so four of them, 45 degrees apart, make
    // eight spokes.
    for (let n = 0; n < 4; n++) {
      const [a, b] = [Math.sin((n * Math.PI) / 4), Math.cos((n * Math.PI) / 4)];
      const reach = radius - 0.05;
      beam(shape, [-a * reach, 0, -b * reach], [a * reach, 0, b * reach], [0.035, 0.035], 'timber');
    }
  });
}

/** Full of pumpkins, its handles towards +Z. */
export const handcart: DrawModel = (shape) => {
  const [width, length, floor] = [0.95, 1.5, 0.52];
  for (const side of [-1, 1]) {
    wheel(shape, side * (width / 2 + 0.1), 0.42);
    const x = side * (width / 2 - 0.06);
    beam(shape, [x, floor - 0.03, -0.7], [x, floor + 0.22, 1.35], [0.06, 0.06], 'timberDark');
    beam(shape, [x, 0, 0.62], [x, floor, 0.6], [0.06, 0.06], 'timberDark');
    box(shape, [side * (width / 2 - 0.02), floor, 0], [0.04, 0.36, length], 'red');
  }
  // The axle's height must equal the radius given to `wheel`, 0.42, and its ends lie at the
  // wheels' middles.
  rod(shape, [-width / 2 - 0.1, 0.42, 0], [width / 2 + 0.1, 0.42, 0], 0.03, 5, 'iron');
  box(shape, [0, floor - 0.05, 0], [width - 0.02, 0.06, length - 0.02], 'timber');
  for (const end of [-1, 1])
    box(shape, [0, floor, end * (length / 2 - 0.02)], [width - 0.06, 0.36, 0.04], 'red');
  heap(shape, [0, floor + 0.32, 0], [width - 0.1, length - 0.08], { color: 'orange', radius: 0.19 });
  // The bar joins the two shafts. They rise from y = 0.49 at z = -0.7 to 0.74 at z = 1.35, which
  // gives about 0.73 at z = 1.28. These numbers are fixed, so move them along with `floor` or
  // `width`.
  rod(shape, [-0.41, 0.73, 1.28], [0.41, 0.73, 1.28], 0.025, 5, 'timber');
};

/** High enough to stand behind. */
export const crateStack: DrawModel = (shape) => {
  const size = [0.84, 0.64, 0.7] as const;
  boardCrate(shape, [-0.43, 0, 0], size);
  boardCrate(shape, [-0.42, 0.65, 0.01], size, 0.05);
  boardCrate(shape, [-0.44, 1.3, 0], size, -0.04);
  boardCrate(shape, [0.44, 0, 0], size, -0.03);
  fruitCrate(shape, [0.44, 0.65, 0], [0.8, 0.3, 0.64], { color: 'leafYoung', radius: 0.15 });
};

/** Breast-high: barrels behind sacks. */
export const sacksAndBarrels: DrawModel = (shape) => {
  barrel(shape, [-0.75, 0, -0.2], 1.05, 0.36);
  barrel(shape, [-0.02, 0, -0.24], 1.05, 0.36);
  openSack(shape, [0.72, 0, -0.25], 'ochre', 0.8);
  repeat(3, -0.7, 0.66, (x, n) => lyingSack(shape, [x, 0, 0.32], 0.1 * (n - 1)));
  // The upper two sacks lie over the gaps of the lower three, which are at x = -0.7, -0.02 and
  // 0.66.
  repeat(2, -0.36, 0.34, (x, n) => lyingSack(shape, [x, 0.21, 0.3], 0.12 - n * 0.2, 'cream'));
};
