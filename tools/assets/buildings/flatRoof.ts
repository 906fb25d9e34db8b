/*
 * Draws the deck as one rectangle, then the same length of parapet once per side, turned about the
 * centre, so a single set of coordinates serves the whole ring. Its pieces share mitred corners,
 * which is why their ends depend on the wall's thickness and on the coping's lip.
 */
import type { Vector3Tuple } from '#core/vector.ts';
import { colorOf, type Paint, type Shape } from '../geometry/shape.ts';

/** A flat roof behind a low wall with a coping. */
export function flatRoof(
  shape: Shape,
  [x, y, z]: Vector3Tuple,
  [width, height, depth]: Vector3Tuple,
  paint: Paint,
  {
    coping = 'stone',
    deck = 'gravel',
    thickness = 0.25,
  }: { coping?: Paint; deck?: Paint; thickness?: number } = {},
): void {
  const lip = 0.06;
  shape.within({ at: [x, y, z] }, () => {
    const [a, b] = [width / 2, depth / 2];
    shape.face(
      [
        [-a, 0.05, b],
        [a, 0.05, b],
        [a, 0.05, -b],
        [-a, 0.05, -b],
      ],
      { color: colorOf(deck), shade: 0.85 },
    );
    const ring = (yaw: number, length: number, out: number) =>
      shape.within({ yaw }, () => {
        const [i, o] = [out - thickness, out];
        // Ends step in by the same thickness as the inner face, a 45 degree mitre. At width 10 and
        // thickness 0.25 the inner face ends at 4.75, where the neighbour's inner face stands.
        // Thickness must stay below half the shorter side, or li turns negative and the faces
        // cross.
        const [li, lo] = [length / 2 - thickness, length / 2];
        const cap = height + 0.1;
        const edges: readonly (readonly [number, number, number, number, Paint])[] = [
          [lo, o, 0, height, paint],
          [lo + lip, o + lip, height, cap, coping],
        ];
        for (const [half, at, y0, y1, of] of edges) {
          shape.face(
            [
              [-half, y0, at],
              [half, y0, at],
              [half, y1, at],
              [-half, y1, at],
            ],
            of,
          );
        }
        shape.face(
          [
            [-lo - lip, height, o + lip],
            [-lo, height, o],
            [lo, height, o],
            [lo + lip, height, o + lip],
          ],
          { color: colorOf(coping), shade: 0.4 },
        );
        shape.face(
          [
            [-lo - lip, cap, o + lip],
            [lo + lip, cap, o + lip],
            [li, cap, i],
            [-li, cap, i],
          ],
          coping,
        );
        shape.face(
          [
            [li, 0, i],
            [-li, 0, i],
            [-li, cap, i],
            [li, cap, i],
          ],
          { color: colorOf(paint), shade: 0.7 },
        );
      });
    // The turned sides swap roles: a side as long as the depth stands half the width away from the
    // centre.
    ring(0, width, b);
    ring(Math.PI, width, b);
    ring(Math.PI / 2, depth, a);
    ring(-Math.PI / 2, depth, a);
  });
}
