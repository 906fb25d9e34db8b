/*
 * Builds a counter that looks alike from front and back, sets a balance, an open ledger and a pile
 * of ledgers on it and hangs a two-sided sign above. `counter` draws the furniture from the floor
 * upwards, then places the small objects through `shape.within`. Each helper builds around its own
 * origin with its underside at y 0, so passing `height` as y is what stands it on the top. The
 * only measures shared at file level are those in `COUNTER`.
 */
import type { Point2 } from '../../geometry/outline.ts';
import { lit, type Shape } from '../../geometry/shape.ts';
import { beam, box, lathe, repeat, rod } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import { signBoard } from '../signBoard.ts';
import { ledgerColor } from './ledgers.ts';

const COUNTER = { width: 2.3, height: 1.05, depth: 0.72 };

/** A balance with two brass pans. */
function balance(shape: Shape): void {
  box(shape, [0, 0, 0], [0.5, 0.07, 0.2], 'timberDark', { bevel: 0.015 });
  rod(shape, [0, 0.07, 0], [0, 0.58, 0], [0.028, 0.016], 6, 'ochre');
  beam(shape, [-0.33, 0.5, 0], [0.33, 0.56, 0], [0.03, 0.03], 'yellow');
  // `top` repeats the height of the beam's end on that side. Pan and cords are measured from it,
  // so a different tilt has to be entered both here and in the beam.
  for (const [x, top] of [
    [-0.32, 0.5],
    [0.32, 0.56],
  ] as const) {
    const pan: readonly Point2[] = [
      [0, 0],
      [0.11, 0.02],
      [0.15, 0.06],
      [0, 0.03],
    ];
    lathe(shape, [x, top - 0.36, 0], pan, 8, 'yellow');
    for (const side of [-0.13, 0.13]) rod(shape, [x + side, top - 0.3, 0], [x, top, 0], 0.008, 3, 'ochre');
  }
  // The weight sits in the lower pan: 0.5 − 0.36 + 0.03 for the pan's inner surface gives 0.17.
  lathe(
    shape,
    [-0.32, 0.17, 0],
    [
      [0.06, 0],
      [0.05, 0.1],
      [0, 0.11],
    ],
    6,
    'iron',
    { facets: true },
  );
}

function openLedger(shape: Shape): void {
  box(shape, [0, 0, 0], [0.62, 0.02, 0.42], 'red');
  for (const side of [-1, 1])
    shape.within({ at: [side * 0.15, 0.035, 0], roll: side * -0.1 }, () =>
      box(shape, [0, -0.01, 0], [0.29, 0.03, 0.38], 'trim'),
    );
}

function ledgerPile(shape: Shape): void {
  // Books 0.068 thick at steps of 0.07 leave a sliver between them, so no two covers share a
  // plane.
  repeat(4, 0, 0.21, (y, n) =>
    shape.within({ at: [0, y, 0], yaw: [0.1, -0.15, 0.05, 0.3][n] ?? 0 }, () =>
      box(shape, [0, 0, 0], [0.32, 0.068, 0.25], ledgerColor(n)),
    ),
  );
}

/** The counter that everybody must pass, with a sign above. The public stands at its front. */
export const counter: DrawModel = (shape) => {
  const { width, height, depth } = COUNTER;
  box(shape, [0, 0, 0], [width - 0.1, 0.12, depth - 0.12], 'slateDark');
  // The body ends at 0.12 + 0.86 = 0.98, exactly the underside of the top.
  box(
    shape,
    [0, 0.12, 0],
    [width - 0.06, height - 0.19, depth - 0.08],
    lit('timberDark', 0, height, 0.65, 1),
  );
  for (const yaw of [0, Math.PI]) {
    // The panels are centred on the body's face at z 0.32, so half their thickness stands out.
    shape.within({ yaw }, () =>
      repeat(5, -0.88, 0.88, (x) =>
        box(shape, [x, 0.22, depth / 2 - 0.04], [0.35, 0.62, 0.025], 'navy', { without: ['back'] }),
      ),
    );
  }
  box(shape, [0, height - 0.07, 0], [width, 0.07, depth], 'timber', { bevel: 0.015 });
  shape.within({ at: [-0.6, height, 0.02], yaw: 0.15 }, () => balance(shape));
  shape.within({ at: [0.2, height, -0.08], yaw: Math.PI - 0.1 }, () => openLedger(shape));
  shape.within({ at: [0.88, height, 0] }, () => ledgerPile(shape));
  shape.within({ at: [0, 2.16, -0.05] }, () => {
    for (const yaw of [0, Math.PI])
      shape.within({ yaw }, () => signBoard(shape, [0, 0, 0], [2, 0.42], 'DECLARE', { board: 'navy' }));
    // The rods start at 0.42, the height of the board, and must follow if that changes.
    for (const x of [-0.7, 0.7]) rod(shape, [x, 0.42, 0], [x, 0.6, 0], 0.014, 4, 'iron');
  });
};
