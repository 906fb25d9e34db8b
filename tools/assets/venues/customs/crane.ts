// The hand crane on the roof of the customs house, and what hangs from it.
import type { Point2 } from '../../geometry/outline.ts';
import { lit, type Shape } from '../../geometry/shape.ts';
import { beam, box, lathe, rod } from '../../geometry/solids.ts';
import { type DrawModel, withUnderside } from '../../modelKit.ts';
import { fullSack } from '../sacks.ts';

/**
 * Heights count from the foot of the crane. Post and tip lie at equal distances on either side of
 * the origin.
 */
const POST = { x: 1.7, height: 2.7 };
/** The end of the jib. */
const TIP = { x: -1.7, height: 3.5 };

function winch(shape: Shape): void {
  const drum: readonly Point2[] = [
    [0, 0],
    [0.2, 0],
    [0.2, 0.04],
    [0.11, 0.04],
    [0.11, 0.22],
    [0.2, 0.22],
    [0.2, 0.26],
    [0, 0.26],
  ];
  // The spool is turned around Y; the pitch lays its axis along +Z, so it fills z 0 to 0.26 and
  // the crank at 0.28 just clears it.
  shape.within({ pitch: Math.PI / 2 }, () =>
    lathe(shape, [0, 0, 0], drum, 10, 'slateDark', { facets: true }),
  );
  beam(shape, [0, 0, 0.28], [0.22, 0.23, 0.28], [0.035, 0.035], 'steel');
}

/** Its jib reaches towards −X, over the parapet. */
export const crane: DrawModel = (shape) => {
  const { x: post, height } = POST;
  const { x: tip, height: end } = TIP;
  box(shape, [post, 0, 0], [0.62, 0.14, 0.62], 'iron', { bevel: 0.03 });
  box(shape, [post, 0.14, 0], [0.24, height - 0.14, 0.24], lit('red', 0, height, 0.75, 1));
  beam(shape, [post, 1.25, 0], [tip, end, 0], [0.18, 0.16], 'red');
  beam(shape, [post, height - 0.05, 0], [tip + 0.15, end - 0.02, 0], [0.06, 0.06], 'iron');
  // The strut ends at x 0.35, where the jib's centre line is at about 2.14, so its end is buried
  // in the jib. The 2.05 is set by hand and must follow any change to the jib's slope.
  beam(shape, [post, height - 0.7, 0], [post - 1.35, 2.05, 0], [0.1, 0.1], 'red');
  // At z 0.12 the winch starts on the post's front face.
  shape.within({ at: [post, 0.85, 0.12] }, () => winch(shape));
  rod(shape, [post - 0.1, 0.95, 0.2], [tip, end + 0.1, 0.02], 0.012, 3, 'rubber');
};

/** Sacks on a board, below 3.8 m of rope. */
export const craneLoad: DrawModel = withUnderside((shape) => {
  const hook = 1.3;
  rod(shape, [0, hook, 0], [0, 3.8, 0], 0.014, 4, 'rubber');
  box(shape, [0, hook, 0], [0.16, 0.26, 0.12], 'yellow');
  box(shape, [0, 0, 0], [1.05, 0.08, 1], 'timberDark');
  for (const z of [-0.25, 0.25]) fullSack(shape, [0, 0.08, z], [0.85, 0.24, 0.48], 0.05);
  // The third sack lies across the other two and sinks 0.01 into them: 0.08 + 0.24 − 0.01.
  fullSack(shape, [0, 0.31, 0], [0.85, 0.24, 0.48], 0.25, 'cream');
  // Four slings rise from near the board's corners and meet inside the hook block.
  for (const x of [-0.5, 0.5])
    for (const z of [-0.48, 0.48]) rod(shape, [x, 0.05, z], [0, hook + 0.05, 0], 0.014, 3, 'straw');
});
