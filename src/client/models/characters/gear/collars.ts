/*
 * Adds neckwear for tops to the body it is given: a folded collar with two chest points, or a
 * hood. Both are lofted from rings whose heights are absolute, around 1.5, and both follow the
 * trunk chain.
 */
import { TRUNK } from '../figure/chains.ts';
import { darker } from '../figure/colors.ts';
import { loft } from '../figure/loft.ts';
import { panel } from '../figure/shape.ts';
import type { Piece } from './piece.ts';

/** Mirrors an x range to the left (1) or right (−1) side. */
export const between =
  (side: number) =>
  (from: number, to: number): [number, number] =>
    side > 0 ? [from, to] : [-to, -from];

/** A folded collar whose points lie on the chest. */
export function addCollar(body: Parameters<Piece>[0], color: number, off: number): void {
  // `off` widens just the two lower rings; the neck opening keeps its size. The panels below name
  // no chain themselves, so this `follow` has to come first.
  body.follow(TRUNK).add(
    loft(
      [
        [1.535, 0.094 + off, 0.086 + off, 0.096 + off, -0.014, -0.035],
        [1.535, 0.099 + off, 0.092 + off, 0.101 + off, -0.014, -0.035],
        [1.588, 0.078, 0.07, 0.084, -0.014, -0.025],
        [1.592, 0.072, 0.064, 0.078, -0.014, -0.025],
        [1.56, 0.068, 0.06, 0.072, -0.014, -0.025],
      ],
      { sides: 16, square: 2.1, open: 'both' },
    ),
    color,
  );
  for (const side of [1, -1]) {
    // For the right side the ends are negated and swapped, which keeps the smaller x first:
    // (0.034, 0.04) becomes [-0.04, -0.034].
    const at = between(side);
    body.add(
      panel([
        [1.482, 0.024 + off, ...at(0.034, 0.04)],
        [1.51, 0.026 + off, ...at(0.016, 0.062)],
        [1.54, 0.022 + off, ...at(0.006, 0.078)],
      ]),
      color,
    );
  }
}

export function addHood(body: Parameters<Piece>[0], color: number): void {
  body
    .follow(TRUNK)
    // Lies on the shoulders and hangs behind the neck.
    .add(
      loft(
        [
          [1.48, 0.1, 0.06, 0.13, -0.02, -0.02],
          [1.51, 0.145, 0.115, 0.175, -0.02, -0.045],
          [1.555, 0.125, 0.1, 0.18, -0.024, -0.04],
          [1.585, 0.098, 0.074, 0.14, -0.024, -0.04],
          [1.55, 0.075, 0.06, 0.09, -0.02, -0.04],
        ],
        { sides: 14, open: 'both' },
      ),
      darker(color, 0.92),
    );
}
