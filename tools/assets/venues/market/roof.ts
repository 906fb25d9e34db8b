/*
 * Draws what stands on top of the market house: a pergola hung with cloth and bulbs, a bell under
 * a gabled roof, and three sign boards. `roof` passes one shape through all of them and uses
 * `shape.within` to move or turn the parts that are drawn around their own origin. Heights count
 * from the terrace, and the constants below tie the parts to the house, so a new house size has to
 * be entered there.
 */
import type { Vector3Tuple } from '#core/vector.ts';
import { lit, type Shape } from '../../geometry/shape.ts';
import { beam, box, lathe, repeat } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import type { ColorName } from '../../palette/colors.ts';
import { bulb } from '../fixtures.ts';
import { signBoard } from '../signBoard.ts';

/** Half the outline of the house, and the top of its parapet above the terrace, in metres. */
const HALF = 3.5;
const PARAPET = 1.13;
const PERGOLA = { height: 2.6, from: -3.4, to: 0.3 };
/**
 * The spacing allowed for a strip, not its final width: `strip` trims 0.03 from each side and
 * leaves 0.64. Nine strips between -2.9 and 2.9 stand 0.725 apart, so 0.085 stays open between
 * neighbours.
 */
const CLOTH = 0.7;

/** A strip of cloth that sags between the beams. */
function strip(shape: Shape, x: number, color: ColorName): void {
  const { height, from, to } = PERGOLA;
  const parts = 5;
  const point = (n: number): Vector3Tuple => {
    const part = n / parts;
    // Half a sine wave gives no sag at the ends and the most in the middle. Of the five parts,
    // points 2 and 3 hang lowest, at about 2.62 - 0.21 = 2.41. The cloth runs 0.1 past the beams
    // at both ends.
    return [x, height + 0.02 - 0.22 * Math.sin(part * Math.PI), from - 0.1 + (to - from + 0.2) * part];
  };
  const half = CLOTH / 2 - 0.03;
  for (let n = 0; n < parts; n++) {
    const [[, ya, za], [, yb, zb]] = [point(n), point(n + 1)];
    const cloth: readonly Vector3Tuple[] = [
      [x - half, yb, zb],
      [x + half, yb, zb],
      [x + half, ya, za],
      [x - half, ya, za],
    ];
    shape.face(cloth, color);
    // Reversed corners make the face look down, so the underside can have a darker shade.
    shape.face(cloth.toReversed(), { color, shade: 0.62 });
  }
}

/** Cloth over the rear half of the terrace, and lights along its front. */
function pergola(shape: Shape): void {
  const { height, from, to } = PERGOLA;
  for (const x of [-1, 1]) {
    for (const z of [from + 0.15, to - 0.1])
      box(shape, [x * 3.3, 0, z], [0.14, height, 0.14], 'timberDark', { without: ['top'] });
    beam(
      shape,
      [x * 3.3, height - 0.1, from - 0.15],
      [x * 3.3, height - 0.1, to + 0.25],
      [0.1, 0.14],
      'timber',
    );
  }
  for (const z of [from, to]) box(shape, [0, height - 0.02, z], [7.24, 0.14, 0.1], 'timber');
  repeat(9, -2.9, 2.9, (x, n) => strip(shape, x, n % 2 === 0 ? 'yellow' : 'white'));
  repeat(9, -2.8, 2.8, (x, n) => {
    bulb(shape, [x, height - 0.06 - 0.07 * (n % 2), to]);
  });
}

/** The market's bell under a small roof. */
function bellGable(shape: Shape): void {
  for (const x of [-1, 1]) {
    box(shape, [x * 0.72, PARAPET, 0], [0.16, 1.75, 0.2], 'trim');
    beam(shape, [x * 0.66, PARAPET + 1.2, 0], [x * 0.3, PARAPET + 1.7, 0], [0.08, 0.08], 'trim');
  }
  box(shape, [0, PARAPET + 1.68, 0], [1.9, 0.12, 0.3], 'trim');
  const [y, rise, half, depth] = [PARAPET + 1.8, 0.62, 1.05, 0.4];
  for (const side of [-1, 1]) {
    // One pass draws a slope and a gable end; the half turn of the other pass supplies the
    // opposite slope and the opposite end.
    shape.within({ yaw: side > 0 ? 0 : Math.PI }, () => {
      shape.face(
        [
          [half, y, depth],
          [half, y, -depth],
          [0, y + rise, -depth],
          [0, y + rise, depth],
        ],
        'copper',
      );
      shape.face(
        [
          [-half, y, depth],
          [half, y, depth],
          [0, y + rise, depth],
        ],
        'trim',
      );
    });
  }
  shape.face(
    [
      [-half, y, -depth],
      [half, y, -depth],
      [half, y, depth],
      [-half, y, depth],
    ],
    { color: 'copper', shade: 0.5 },
  );
  // The profile starts inside the mouth, goes out to the lip and then up. Its top, 0.92 + 0.76 =
  // 1.68 above the parapet, just meets the underside of the crossbar.
  lathe(
    shape,
    [0, PARAPET + 0.92, 0],
    [
      [0.05, 0.1],
      [0.24, 0.08],
      [0.36, 0],
      [0.27, 0.14],
      [0.2, 0.42],
      [0.08, 0.55],
      [0.04, 0.76],
    ],
    10,
    lit('yellow', PARAPET + 0.9, PARAPET + 1.5, 0.55, 0.95),
  );
  lathe(
    shape,
    [0, PARAPET + 0.82, 0],
    [
      [0, 0],
      [0.07, 0.06],
      [0.03, 0.2],
    ],
    5,
    'iron',
  );
}

/** Stands on the terrace: signs on three sides of the house, the bell, and a pergola of cloth. */
export const roof: DrawModel = (shape) => {
  pergola(shape);
  shape.within({ at: [0, 0, HALF - 0.12] }, () => bellGable(shape));
  for (const [yaw, width] of [
    [0, 5.4],
    [Math.PI, 4.6],
    [-Math.PI / 2, 4.6],
  ] as const) {
    shape.within({ yaw }, () =>
      signBoard(shape, [0, 0.06, HALF], [width, 1.02], 'MARKET', { board: 'green' }),
    );
  }
};
