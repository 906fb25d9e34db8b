// What makes the house a café from afar: a giant cup, glass, and its name in lights.
import type { Vector3Tuple } from '#core/vector.ts';
import { lettering } from '../../buildings/lettering.ts';
import type { Point2 } from '../../geometry/outline.ts';
import { lit, type Shape } from '../../geometry/shape.ts';
import { box, lathe, repeat, rod, tube } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import { signBoard } from '../signBoard.ts';

/** Half the outline of the house, and the top of its parapet above the terrace, in metres. */
const HALF = 3.5;
const PARAPET = 1.13;
const CANOPY = { reach: 1.3, width: 7.5 };
/** Its middle, along the canopy. */
const SIGN = { x: -1.55, width: 3.1 };

/** Steams on the parapet. */
function giantCup(shape: Shape): void {
  const saucer: readonly Point2[] = [
    [0.3, 0],
    [0.82, 0.12],
    [0.82, 0.17],
    [0.3, 0.08],
  ];
  lathe(shape, [0, 0, 0], saucer, 18, 'trim');
  const bowl: readonly Point2[] = [
    [0.34, 0.06],
    [0.36, 0.14],
    [0.55, 0.36],
    [0.66, 0.66],
    [0.68, 0.98],
    [0.62, 0.98],
    [0.6, 0.88],
  ];
  lathe(shape, [0, 0, 0], bowl, 18, lit('trim', 0.05, 1, 0.8, 1));
  const coffee: readonly Point2[] = [
    [0.61, 0.88],
    [0, 0.89],
  ];
  lathe(shape, [0, 0, 0], coffee, 18, 'bark');
  const stripe: readonly Point2[] = [
    [0.625, 0.5],
    [0.69, 0.72],
  ];
  lathe(shape, [0, 0, 0], stripe, 18, 'teal');
  const handle = Array.from({ length: 8 }, (_, n): Vector3Tuple => {
    const angle = -0.5 * Math.PI + (n / 7) * Math.PI;
    return [0.56 + 0.36 * Math.cos(angle), 0.62 + 0.23 * Math.sin(angle), 0];
  });
  tube(shape, handle, 0.07, 6, 'trim');
  for (const [x, height] of [
    [-0.25, 0.75],
    [0.05, 1],
    [0.32, 0.65],
  ] as const) {
    const steam = Array.from({ length: 7 }, (_, n): Vector3Tuple => {
      const part = n / 6;
      return [x + 0.09 * Math.sin(part * 7), 1 + part * height, 0];
    });
    tube(shape, steam, (part) => 0.055 * Math.sin(Math.PI * (0.12 + 0.86 * part)), 5, 'white');
  }
}

/** Steel and glass along a whole side, lit from below and hung from the parapet; the café's name stands on its edge. */
function glassCanopy(shape: Shape): void {
  const { reach, width } = CANOPY;
  const [middle, edge] = [HALF + reach / 2, HALF + reach];
  box(shape, [0, 0.07, middle], [width - 0.1, 0.03, reach - 0.06], 'glass');
  box(shape, [0, 0.04, edge], [width, 0.14, 0.08], 'rubber');
  box(shape, [0, 0, edge - 0.12], [width - 0.2, 0.04, 0.07], 'room');
  repeat(7, -width / 2 + 0.04, width / 2 - 0.04, (x) =>
    box(shape, [x, 0.04, middle], [0.06, 0.1, reach], 'rubber'),
  );
  for (const x of [-2.35, 0, 2.35])
    rod(shape, [x, 0.14, edge - 0.1], [x, 0.95, HALF + 0.04], 0.016, 4, 'steel');
  box(shape, [SIGN.x, 0.18, edge], [SIGN.width, 0.8, 0.06], 'rubber');
  lettering(shape, [SIGN.x, 0.29, edge + 0.04], 'CAFE', 0.58, 'room');
}

/** Panes between posts in front of the parapet. */
function glassBalustrade(shape: Shape, width: number): void {
  const count = Math.round(width / 1.15);
  const each = width / count;
  repeat(count, (each - width) / 2, (width - each) / 2, (x) =>
    box(shape, [x, 0.06, HALF + 0.03], [each - 0.08, PARAPET - 0.2, 0.04], lit('glass', 0, 1, 0.6, 1), {
      without: ['back'],
    }),
  );
  repeat(count + 1, -width / 2, width / 2, (x) =>
    box(shape, [x, 0.02, HALF + 0.05], [0.08, PARAPET - 0.1, 0.1], 'rubber', { without: ['back'] }),
  );
}

/** Around the terrace, which it is centred on. */
export const roof: DrawModel = (shape) => {
  for (const yaw of [0, Math.PI, -Math.PI / 2]) shape.within({ yaw }, () => glassBalustrade(shape, 2 * HALF));
  for (const yaw of [0, Math.PI]) shape.within({ yaw }, () => glassCanopy(shape));
  shape.within({ yaw: -Math.PI / 2 }, () =>
    signBoard(shape, [0, 0.1, HALF + 0.04], [3, 0.9], 'CAFE', { board: 'rubber', rim: 'teal' }),
  );
  shape.within({ at: [1.05, PARAPET, HALF + 0.08], yaw: -0.3, scale: 1.15 }, () => giantCup(shape));
};
