// The open sides of the pavilion.
import type { Vector3Tuple } from '#core/vector.ts';
import type { Point2 } from '../../geometry/outline.ts';
import { lit, type Shape } from '../../geometry/shape.ts';
import { box, lathe, repeat } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import { lightString } from '../fixtures.ts';
import { flowerBox, flowers } from './flowers.ts';

/** The opening that it fills, and the columns on both sides of the way in, in metres. */
const WIDTH = 6;
const HEAD = 2.6;
const COLUMN = { at: 1.25, radius: 0.13 };
const SPRING = 2.2;
/** From the middle of the wall to its surface, and where the flower boxes hang on the parapet. */
const SURFACE = 0.125;
const BOXES = 3.62;

function column(shape: Shape, at: Vector3Tuple): void {
  const { radius } = COLUMN;
  const profile: readonly Point2[] = [
    [radius + 0.07, 0],
    [radius + 0.07, 0.1],
    [radius, 0.22],
    [radius * 0.88, SPRING - 0.2],
    [radius + 0.08, SPRING],
  ];
  lathe(shape, at, profile, 8, lit('trim', 0, SPRING, 0.8, 1));
  box(shape, [at[0], SPRING, at[2]], [0.24, HEAD - SPRING, 0.2], 'trim', { without: ['top'] });
}

/** A thin arch between two columns, from `x0` to `x1`. */
function arch(shape: Shape, x0: number, x1: number): void {
  const [middle, half, steps, depth] = [(x0 + x1) / 2, (x1 - x0) / 2, 6, 0.05];
  const rise = HEAD - 0.08 - SPRING;
  const under = (n: number): Point2 => {
    const angle = Math.PI * (1 - n / steps);
    return [middle + half * Math.cos(angle), SPRING + rise * Math.sin(angle)];
  };
  for (let n = 0; n < steps; n++) {
    const [[ax, ay], [bx, by]] = [under(n), under(n + 1)];
    const front = (z: number): readonly Vector3Tuple[] => [
      [ax, ay, z],
      [bx, by, z],
      [bx, HEAD, z],
      [ax, HEAD, z],
    ];
    shape.face(front(depth), 'trim');
    shape.face(front(-depth).toReversed(), 'trim');
    shape.face(
      [
        [ax, ay, -depth],
        [bx, by, -depth],
        [bx, by, depth],
        [ax, ay, depth],
      ],
      { color: 'trim', shade: 0.75 },
    );
  }
}

/** A breast-high stone trough with panels on both faces, full of flowers. */
export function flowerWall(shape: Shape, at: Vector3Tuple, length: number, depth: number): void {
  const height = 0.88;
  shape.within({ at }, () => {
    box(shape, [0, 0, 0], [length, 0.12, depth + 0.06], 'stone');
    box(shape, [0, 0.12, 0], [length - 0.02, height - 0.2, depth], lit('trim', 0, height, 0.8, 1));
    box(shape, [0, height - 0.08, 0], [length, 0.08, depth + 0.08], 'trim');
    const panels = Math.max(1, Math.round(length / 0.85));
    const each = length / panels;
    for (const yaw of [0, Math.PI]) {
      shape.within({ yaw }, () =>
        repeat(panels, (each - length) / 2, (length - each) / 2, (x) =>
          box(shape, [x, 0.22, depth / 2], [each - 0.2, height - 0.4, 0.03], 'clay', { without: ['back'] }),
        ),
      );
    }
    flowers(shape, [0, height, 0], [length - 0.1, depth]);
  });
}

/** Columns and arches in an open side, flowers beside the way in and on the parapet, and lights between them. */
export const arcade: DrawModel = (shape) => {
  const { at, radius } = COLUMN;
  const end = WIDTH / 2;
  for (const side of [-1, 1]) {
    column(shape, [side * at, 0, 0]);
    const from = at + radius + 0.04;
    flowerWall(shape, [(side * (from + end)) / 2, 0, 0], end - from, 0.3);
  }
  arch(shape, -end, -at);
  arch(shape, -at, at);
  arch(shape, at, end);
  for (const x of [-2.1, 0, 2.1]) flowerBox(shape, [x, BOXES, SURFACE]);
  const [hook, out] = [HEAD + 0.3, SURFACE + 0.25];
  lightString(shape, [-3.2, hook, out], [3.2, hook, out], 10, 0.36);
};
