// The boathouse's gable and its plants.
import type { Vector3Tuple } from '#core/vector.ts';
import { lettering } from '../../buildings/lettering.ts';
import { gableRoof } from '../../buildings/roofs.ts';
import type { Blob3D } from '../../geometry/blob.ts';
import type { Point2 } from '../../geometry/outline.ts';
import { lit, type Shape } from '../../geometry/shape.ts';
import { beam, box, lathe, repeat } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import type { ColorName } from '../../palette/colors.ts';
import { crown, GREEN } from '../../suburban/trees.ts';
import { lifebelt } from '../rigging.ts';
import { lantern, oar } from './boats.ts';

/** The top of the parapet above the terrace, in metres. */
const PARAPET = 1.13;
/** Half the width and half the depth between the posts; the eaves hang lower than the posts are high. */
const GABLE = { half: 3.375, depth: 1.75, height: 2.65, rise: 2.7 };

/** The boarded triangle, with oars crossed over a lifebelt and the name below. It faces +Z. */
function gableWall(shape: Shape): void {
  const { half, depth, height, rise } = GABLE;
  // An even number puts a joint at x = 0, under the ridge. With an odd one the middle board would
  // span the peak and cut it flat, because a board is straight between its two upper corners.
  const boards = 14;
  const width = (2 * half) / boards;
  // Gives 2.65 at the eaves and 5.35 at the ridge. The roof in gable uses the same height, rise
  // and half width, so the boards end at its slopes.
  const slopeAt = (x: number) => height + rise * (1 - Math.abs(x) / half);
  // The corners run anticlockwise as seen from +Z, which is what turns the face that way.
  const board = (from: number, to: number, z: number): readonly Vector3Tuple[] => [
    [from, height, z],
    [to, height, z],
    [to, slopeAt(to), z],
    [from, slopeAt(from), z],
  ];
  repeat(boards, -half, half - width, (x, n) => {
    const shade = n % 2 === 0 ? 1 : 0.9;
    // Taking 0.01 off both sides leaves a joint of 0.02, through which the dark layer behind it
    // shows.
    shape.face(board(x + 0.01, x + width - 0.01, depth), { color: 'shingleGreen', shade });
    shape.face(board(x, x + width, depth - 0.03), 'leafDeep');
    // Reversing the corners turns this face to -Z, so that the gable also has boards when seen
    // from under the roof.
    shape.face(board(x, x + width, depth - 0.06).toReversed(), { color: 'timber', shade: shade * 0.75 });
  });
  // Spans 2.51 to 2.71 and so covers the lower ends of the boards at 2.65.
  box(shape, [0, height - 0.14, depth], [2 * half + 0.2, 0.2, 0.2], 'trim');
  lettering(shape, [0, height + 0.2, depth + 0.03], 'BOATS', 0.62, 'room');
  shape.within({ at: [0, height + 1.5, depth + 0.1] }, () => {
    lifebelt(shape, [0, 0, 0], 0.36);
    // The oars run between opposite sides and cross at x = 0 about 0.01 above the middle of the
    // lifebelt.
    for (const side of [-1, 1]) oar(shape, [side * -0.5, -0.42, 0.02], [side * 0.32, 0.28, 0.02], 'yellow');
  });
}

/** A steep roof over one half of the terrace, open below. */
export const gable: DrawModel = (shape) => {
  const { half, depth, height, rise } = GABLE;
  for (const x of [-1, 1]) {
    // Posts at the front stand on the parapet and are 1.52 long; those at the back start at the
    // terrace floor and are 2.65 long. Both end at the same height.
    for (const [z, foot] of [
      [depth - 0.1, PARAPET],
      [-depth + 0.1, 0],
    ] as const)
      box(shape, [x * half, foot, z], [0.18, height - foot, 0.18], 'trim');
    beam(shape, [x * half, height - 0.05, -depth], [x * half, height - 0.05, depth], [0.16, 0.16], 'trim');
    for (const z of [-0.7, 0.7]) lantern(shape, [x * (half - 0.35), height - 0.42, z]);
  }
  // The wall is drawn for +Z only, so the half turn provides the other end, with its name readable
  // from outside.
  for (const yaw of [0, Math.PI]) shape.within({ yaw }, () => gableWall(shape));
  gableRoof(shape, [0, height, 0], [2 * half, rise, 2 * depth], 'z', 'shingleBrown', {
    eaves: 0.42,
    verge: 0.35,
    courses: 6,
    edge: 'trim',
  });
};

/** Geraniums that hang on a wall or on the parapet. */
export const flowerBox: DrawModel = (shape) => {
  const length = 1.9;
  // The trough fills z from 0.01 to 0.25, so the model's origin is at the wall.
  box(shape, [0, 0, 0.13], [length, 0.24, 0.24], lit('timberDark', 0, 0.24, 0.75, 1), { top: 'soil' });
  const colors: readonly ColorName[] = ['red', 'pink', 'white', 'red'];
  repeat(7, -0.81, 0.81, (x, n) => {
    const high = 0.2 + shape.random() * 0.12;
    const leaves: readonly Point2[] = [
      [0.06, -0.12],
      [0.18, 0.06],
      [0, high],
    ];
    // The profile starts 0.12 below this point, at 0.1, so its open lower end is hidden in the
    // trough.
    lathe(shape, [x, 0.22, 0.17 + 0.04 * (n % 2)], leaves, 4, n % 2 === 0 ? 'leaf' : 'leafDeep', {
      facets: true,
    });
    const flower: readonly Point2[] = [
      [0, 0],
      [0.1, 0.06],
      [0, 0.12],
    ];
    // Tied to the random height of the leaves, so the flower stays at their tip: for 0.2 it spans
    // 0.37 to 0.49 around a tip at 0.42.
    lathe(shape, [x + 0.05, 0.22 + high * 0.75, 0.2], flower, 4, colors[n % colors.length] ?? 'red', {
      facets: true,
    });
  });
};

/** A breast-high hedge in a timber trough. */
export const hedge: DrawModel = (shape) => {
  const [length, depth] = [2.2, 0.72];
  box(shape, [0, 0, 0], [length, 0.34, depth], lit('timber', 0, 0.34, 0.7, 1), { top: 'soil' });
  // Slats are 0.03 higher than the trough and stand 0.03 out at front and back, so their faces
  // never coincide with its own.
  for (const x of [-1, 0, 1])
    box(shape, [x * (length / 2 - 0.04), 0, 0], [0.1, 0.37, depth + 0.06], 'timberDark');
  // Five bushes 0.42 apart, set 0.03 forwards and backwards in turn to break up the straight line.
  const bushes = Array.from(
    { length: 5 },
    (_, n): Blob3D => ({
      at: [-0.84 + n * 0.42, 0.62, 0.03 * (n % 2 === 0 ? 1 : -1)],
      size: [0.36, 0.45, 0.4],
      detail: 1,
    }),
  );
  crown(shape, bushes, GREEN);
};
