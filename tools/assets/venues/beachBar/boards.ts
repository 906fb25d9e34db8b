// Surfboards.
import type { Vector3Tuple } from '#core/vector.ts';
import type { Shape } from '../../geometry/shape.ts';
import { box, repeat } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import type { ColorName } from '../../palette/colors.ts';
import { post } from './bamboo.ts';

/** Half the width along the length, from tail to nose, as parts of the board's own. */
const OUTLINE = [
  [0, 0.34],
  [0.05, 0.58],
  [0.2, 0.88],
  [0.34, 0.97],
  [0.5, 1],
  [0.72, 0.88],
  [0.88, 0.58],
  [0.97, 0.25],
  [1, 0.04],
] as const;
/** Across the board, counter-clockwise as seen from the nose: part of the half width, and of the thickness. */
const SECTION = [
  [-1, 0],
  [-0.2, 1],
  [0.2, 1],
  [1, 0],
  [0, -1],
] as const;
const THICKNESS = 0.045;
const MIDDLE = 1;
const BANDS: readonly number[] = [2, 5];

interface Surfboard {
  readonly length: number;
  readonly width?: number;
  readonly color: ColorName;
  readonly stripe: ColorName;
  /** Stripes run along it or across. */
  readonly across?: boolean;
}

/** Stands on its tail, its deck towards +Z. */
export function surfboard(
  shape: Shape,
  { length, width = 0.54, color, stripe, across = false }: Surfboard,
): void {
  const corner = (row: number, n: number): Vector3Tuple => {
    const [y, half] = OUTLINE[row] ?? [1, 0];
    const [x, z] = SECTION[n % SECTION.length] ?? [0, 0];
    return [(x * half * width) / 2, y * length, z * THICKNESS];
  };
  for (let row = 0; row < OUTLINE.length - 1; row++) {
    for (let n = 0; n < SECTION.length; n++) {
      const striped = across ? BANDS.includes(row) : n === MIDDLE;
      shape.face(
        [corner(row, n), corner(row, n + 1), corner(row + 1, n + 1), corner(row + 1, n)],
        striped ? stripe : color,
      );
    }
  }
}

/** Behind the tail of a board. */
function fin(shape: Shape, { length, stripe }: Surfboard): void {
  const blade: readonly Vector3Tuple[] = [
    [0, 0.06 * length, -THICKNESS],
    [0, 0.05 * length, -THICKNESS - 0.16],
    [0, 0.16 * length, -THICKNESS],
  ];
  shape.face(blade, stripe);
  shape.face(blade.toReversed(), stripe);
}

const BOARDS: readonly Surfboard[] = [
  { length: 2.25, color: 'yellow', stripe: 'red' },
  { length: 2.05, color: 'white', stripe: 'teal', across: true },
  { length: 2.4, color: 'teal', stripe: 'white' },
  { length: 2.1, color: 'orange', stripe: 'cream', across: true },
  { length: 2.3, color: 'pink', stripe: 'white' },
];

/** Three boards that lean against a wall. */
export const leaningBoards: DrawModel = (shape) => {
  const lean = 0.13;
  repeat(3, -0.62, 0.66, (x, n) => {
    const board = BOARDS[n];
    if (!board) return;
    const foot = Math.sin(lean) * board.length - 0.12;
    shape.within({ at: [x, 0.01, foot], pitch: -lean, roll: 0.05 * (1 - n) }, () => surfboard(shape, board));
  });
};

/** Boards that stand in a rack of bamboo: high enough to stand behind. */
export const boardRack: DrawModel = (shape) => {
  const half = 1.3;
  for (const x of [-half, half]) {
    for (const z of [-0.2, 0.2]) post(shape, [x, 0, z], 1.35, 0.06);
    box(shape, [x, 0, 0], [0.12, 0.1, 0.9], 'timberDark');
  }
  for (const [y, z] of [
    [0.35, 0.2],
    [1.15, 0.2],
    [0.35, -0.2],
    [1.15, -0.2],
  ] as const)
    box(shape, [0, y, z], [2 * half + 0.2, 0.09, 0.06], 'timber');
  repeat(BOARDS.length, -1.04, 1.04, (x, n) => {
    const board = BOARDS[n];
    if (!board) return;
    const transform = { at: [x, 0.01, 0] as const, yaw: n % 2 ? Math.PI : 0, roll: (n % 3) * 0.03 - 0.03 };
    shape.within(transform, () => {
      surfboard(shape, { ...board, width: 0.56 });
      fin(shape, board);
    });
  });
};
