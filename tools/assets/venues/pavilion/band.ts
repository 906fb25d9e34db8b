// The band's corner: instruments in front of a curtain.
import type { Vector3Tuple } from '#core/vector.ts';
import { plate } from '../../buildings/glass.ts';
import type { Point2 } from '../../geometry/outline.ts';
import { lit, type Shape } from '../../geometry/shape.ts';
import { box, extrude, lathe, repeat, rod, tube } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';

/**
 * Depth of the whole corner, centred on z = 0: the wall is at -0.8 and the microphone stands at
 * 0.65.
 */
const DEPTH = 1.6;

/** Red velvet in folds under a gilded valance, facing +Z. */
function curtain(shape: Shape, width: number, height: number): void {
  const folds = 22;
  const each = width / folds;
  for (let n = 0; n < folds; n++) {
    const [a, b] = [n * each - width / 2, (n + 1) * each - width / 2];
    // Even and odd folds mirror each other, so each one starts at the depth where its neighbour
    // ended and the zigzag has no gaps.
    const [za, zb] = n % 2 ? [0.12, 0.03] : [0.03, 0.12];
    shape.face(
      [
        [a, 0.06, za],
        [b, 0.06, zb],
        [b, height, zb],
        [a, height, za],
      ],
      lit('red', 0, height, 0.5, 0.9),
    );
  }
  box(shape, [0, height - 0.14, 0.08], [width + 0.1, 0.16, 0.18], 'ochre', { without: ['back'] });
  const scallops = 8;
  const wide = width / scallops;
  // The scallops lie in the plane of the valance's front, 0.08 + 0.09 = 0.17, and start at its
  // lower edge, so they continue it downwards.
  repeat(scallops, (wide - width) / 2, (width - wide) / 2, (x) =>
    shape.face(
      [
        [x - wide / 2, height - 0.14, 0.17],
        [x - wide * 0.3, height - 0.3, 0.17],
        [x, height - 0.36, 0.17],
        [x + wide * 0.3, height - 0.3, 0.17],
        [x + wide / 2, height - 0.14, 0.17],
      ],
      'yellow',
    ),
  );
}

/** An upright piano; the pianist sits in front of it. */
function piano(shape: Shape): void {
  box(shape, [0, 0, -0.12], [1.5, 1.2, 0.36], lit('bark', 0, 1.2, 0.65, 1), { bevel: 0.015 });
  box(shape, [0, 0.62, 0.16], [1.5, 0.12, 0.3], 'bark');
  box(shape, [0, 0.74, 0.2], [1.34, 0.02, 0.17], 'trim');
  repeat(14, -0.6, 0.6, (x, n) => {
    // Leaving out places 2, 6, 9 and 13 of the fourteen gives the black keys their usual groups of
    // two and three.
    if (n % 7 !== 2 && n % 7 !== 6) box(shape, [x, 0.76, 0.17], [0.045, 0.015, 0.1], 'rubber');
  });
  for (const x of [-0.7, 0.7]) box(shape, [x, 0, 0.24], [0.08, 0.64, 0.08], 'bark');
  shape.within({ at: [0, 0.9, 0.09], pitch: -0.2 }, () => {
    box(shape, [0, 0, 0], [0.5, 0.28, 0.015], 'trim');
    // The lines lie at z = 0.012, slightly before the sheet, whose face is at 0.0075.
    for (const y of [0.06, 0.13, 0.2]) plate(shape, [-0.2, y], [0.2, y + 0.015], 0.012, 'rubber');
  });
  for (const x of [-0.55, 0.55]) {
    rod(shape, [x, 1.2, -0.1], [x, 1.32, -0.1], 0.03, 6, 'ochre');
    rod(shape, [x, 1.32, -0.1], [x, 1.46, -0.1], 0.018, 5, 'room');
  }
  box(shape, [0, 0.4, 0.72], [0.62, 0.08, 0.32], 'red');
  for (const x of [-0.26, 0.26]) box(shape, [x, 0, 0.72], [0.05, 0.4, 0.26], 'bark');
}

/** A double bass on its stand, leaning back. */
function doubleBass(shape: Shape): void {
  // The right-hand edge only, from the bottom up to the neck.
  const half: readonly Point2[] = [
    [0, 0.12],
    [0.24, 0.16],
    [0.32, 0.36],
    [0.27, 0.56],
    [0.19, 0.68],
    [0.25, 0.84],
    [0.2, 1.04],
    [0.05, 1.14],
  ];
  // The mirrored half runs back down the left side and ends on the bottom point where the outline
  // began. `slice` drops that duplicate, leaving 15 of the 16 points. The neck's two points differ
  // in x, so both stay.
  const outline = [...half, ...half.toReversed().map(([x, y]): Point2 => [-x, y])].slice(0, -1);
  shape.within({ pitch: -0.16 }, () => {
    extrude(shape, outline, -0.1, 0.1, lit('rust', 0, 1.1, 0.8, 1));
    // Its back is at z = 0.1, the front of the body, so it rests on the surface.
    box(shape, [0, 0.62, 0.12], [0.06, 1.18, 0.04], 'rubber');
    box(shape, [0, 0.42, 0.12], [0.16, 0.1, 0.03], 'straw');
    for (const x of [-0.14, 0.14]) plate(shape, [x - 0.015, 0.4], [x + 0.015, 0.62], 0.104, 'rubber');
    box(shape, [0, 1.78, 0.1], [0.09, 0.16, 0.08], 'bark');
  });
}

/** A drum around the y axis. */
function drum(shape: Shape, at: Vector3Tuple, radius: number, height: number): void {
  // Shell and skin are separate profiles because each has its own colour. They share the upper
  // edge, and the shell starts at the axis so that the bottom is closed.
  const shell: readonly Point2[] = [
    [0, 0],
    [radius, 0],
    [radius, height],
  ];
  const skin: readonly Point2[] = [
    [radius, height],
    [0, height],
  ];
  lathe(shape, at, shell, 8, 'teal', { facets: true });
  lathe(shape, at, skin, 8, 'trim', { facets: true });
}

function drums(shape: Shape): void {
  // The big drum lies on its side with its skin towards +Z. Starting at -0.2 centres its length of
  // 0.4 on the pivot, and a pivot height equal to the radius, 0.3, sets it on the floor.
  shape.within({ at: [0, 0.3, 0], pitch: Math.PI / 2 }, () => drum(shape, [0, -0.2, 0], 0.3, 0.4));
  drum(shape, [-0.5, 0.4, -0.2], 0.2, 0.2);
  drum(shape, [0.5, 0.2, -0.25], 0.22, 0.42);
  // These two hover 0.04 over the big drum, whose top is at 0.6.
  for (const x of [-0.17, 0.17]) drum(shape, [x, 0.64, 0], 0.14, 0.18);
  for (const [x, y] of [
    [-0.62, 1],
    [0.6, 1.06],
  ] as const) {
    rod(shape, [x, 0, 0.12], [x, y, 0.12], 0.012, 4, 'steel');
    // The heights include `y` because the lathe stands on the floor; the rim is level with the end
    // of the rod.
    const cymbal: readonly Point2[] = [
      [0, y - 0.01],
      [0.2, y],
      [0, y + 0.05],
    ];
    lathe(shape, [x, 0, 0.12], cymbal, 9, 'yellow');
  }
  // The side drums have their undersides at 0.4 and 0.2, so rods of 0.42 reach into both.
  for (const x of [-0.5, 0.5]) rod(shape, [x, 0, -0.2], [x, 0.42, -0.2], 0.02, 4, 'steel');
}

function microphone(shape: Shape, at: Vector3Tuple): void {
  shape.within({ at }, () => {
    rod(shape, [0, 0, 0], [0, 1.45, 0], 0.012, 4, 'steel');
    // Starts 0.02 below the top of the stand, so that the two overlap, and then bends forward.
    tube(
      shape,
      [
        [0, 1.43, 0],
        [0, 1.5, 0.02],
        [0, 1.52, 0.1],
      ],
      0.035,
      6,
      'rubber',
    );
    const foot: readonly Point2[] = [
      [0.15, 0],
      [0.13, 0.03],
      [0, 0.04],
    ];
    lathe(shape, [0, 0, 0], foot, 8, 'rubber');
  });
}

/** Its back to a wall, on a round carpet. */
export const band: DrawModel = (shape) => {
  // The instruments are placed from the wall, so a new `DEPTH` moves them along with the curtain.
  const wall = -DEPTH / 2;
  shape.within({ at: [0, 0, wall] }, () => curtain(shape, 4.6, 2.6));
  // The piano's back is 0.3 behind its origin, so 0.52 leaves it 0.22 from the wall, clear of the
  // valance, which reaches 0.17.
  shape.within({ at: [-1.35, 0, wall + 0.52] }, () => piano(shape));
  shape.within({ at: [0.1, 0, wall + 0.42] }, () => doubleBass(shape));
  shape.within({ at: [1.35, 0, wall + 0.75], yaw: -0.25 }, () => drums(shape));
  microphone(shape, [0.25, 0, DEPTH / 2 - 0.15]);
};
