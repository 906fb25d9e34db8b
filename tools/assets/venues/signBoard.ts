import type { Vector3Tuple } from '#core/vector.ts';
import { lettering } from '../buildings/lettering.ts';
import type { Paint, Shape } from '../geometry/shape.ts';
import { box } from '../geometry/solids.ts';

/** A framed board with a word on it that glows at night. It faces +Z, with its back at z 0 and its bottom at `y`. */
export function signBoard(
  shape: Shape,
  at: Vector3Tuple,
  [width, height]: readonly [width: number, height: number],
  word: string,
  { board, rim = 'trim', letters = 'room' }: { board: Paint; rim?: Paint; letters?: Paint },
): void {
  const thickness = 0.1;
  const edge = 0.07;
  shape.within({ at }, () => {
    // A little lower than the rim, which would flicker on its top and bottom.
    const inset = 0.003;
    const face: Vector3Tuple = [width, height - 2 * inset, thickness];
    box(shape, [0, inset, thickness / 2], face, board, { without: ['back'] });
    for (const y of [0, height - edge]) {
      box(shape, [0, y, thickness / 2 + 0.03], [width + 0.06, edge, thickness], rim);
    }
    for (const x of [-1, 1]) {
      const middle = x * (width / 2 - edge / 2 + 0.03);
      box(shape, [middle, 0, thickness / 2 + 0.03], [edge, height, thickness], rim, { without: ['back'] });
    }
    const size = height * 0.62;
    lettering(shape, [0, (height - size) / 2, thickness + 0.02], word, size, letters);
  });
}
