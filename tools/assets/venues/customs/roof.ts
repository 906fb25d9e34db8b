// What makes the customs house known from afar: a lookout, a signal mast and a crane.
import type { Point2 } from '../../geometry/outline.ts';
import { lit, type Shape } from '../../geometry/shape.ts';
import { beam, box, lathe, repeat, rod } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import type { ColorName } from '../../palette/colors.ts';
import { signalFlag } from '../rigging.ts';
import { signBoard } from '../signBoard.ts';

/** The top of the parapet above the terrace, in metres. */
const PARAPET = 1.13;

export const sign: DrawModel = (shape) =>
  signBoard(shape, [0, 0, 0], [4.1, 0.98], 'CUSTOMS', { board: 'red' });

/** From the middle to the posts; above the terrace. Nothing hangs lower than people are tall. */
const LOOKOUT = { half: 1.12, height: 2.75 };

function telescope(shape: Shape): void {
  const top = 1.5;
  for (const [x, z] of [
    [0, 0.24],
    [0.21, -0.12],
    [-0.21, -0.12],
  ] as const)
    rod(shape, [x, 0, z], [0, top, 0], 0.022, 4, 'timberDark');
  // The wide end is the higher one, so the tube looks up and towards +Z.
  rod(shape, [0, top - 0.06, -0.32], [0, top + 0.12, 0.3], [0.045, 0.07], 8, 'yellow');
  lathe(
    shape,
    [0, top - 0.07, 0],
    [
      [0.05, 0],
      [0.05, 0.07],
      [0, 0.08],
    ],
    6,
    'iron',
  );
}

/** A watchman's shelter on the corner of the parapet that is at +X and +Z, with a lantern on its steep roof. */
export const lookout: DrawModel = (shape) => {
  const { half, height } = LOOKOUT;
  for (const [x, z] of [
    [-1, -1],
    [-1, 1],
    [1, -1],
    [1, 1],
  ] as const) {
    // The shelter stands over a corner of the parapet, so three posts start on top of it. Only the
    // inner one, at −X and −Z, goes down to the terrace and is 2.75 long instead of 1.62.
    const foot = x < 0 && z < 0 ? 0 : PARAPET;
    box(shape, [x * half, foot, z * half], [0.17, height - foot, 0.17], 'trim');
  }
  // The plan is square, so one side drawn at +Z and turned by quarters gives all four.
  for (let side = 0; side < 4; side++) {
    shape.within({ yaw: (side * Math.PI) / 2 }, () => {
      box(shape, [0, height - 0.36, half], [2 * half + 0.2, 0.36, 0.12], 'trim');
      box(shape, [0, height - 0.24, half + 0.04], [2 * half + 0.22, 0.1, 0.1], 'red');
      // The braces start at 2.10, the lowest point of this frame; a longer brace would come down
      // into headroom.
      for (const end of [-1, 1])
        beam(
          shape,
          [end * (half - 0.05), height - 0.65, half],
          [end * (half - 0.35), height - 0.33, half],
          [0.08, 0.07],
          'trim',
        );
    });
  }
  // A four-sided lathe measures its radius to the corners, and the turn by 45° sets its sides
  // parallel to the beams.
  shape.within({ yaw: Math.PI / 4 }, () => {
    const diagonal = Math.SQRT2;
    // Multiplying by √2 makes a half width into a corner radius: the eaves are to reach 1.12 +
    // 0.42 = 1.54 from the middle, so the radius is about 2.18. Starting at the axis closes the
    // roof from below.
    const roof: readonly Point2[] = [
      [0, height],
      [(half + 0.42) * diagonal, height - 0.02],
      [(half + 0.42) * diagonal, height + 0.08],
      [0.75 * diagonal, height + 0.62],
      [0.26 * diagonal, height + 1.55],
      [0.26 * diagonal, height + 1.6],
    ];
    lathe(shape, [0, 0, 0], roof, 4, lit('tileDark', height, height + 1.6, 0.8, 1), { facets: true });
    const glass: readonly Point2[] = [
      [0.3, 0],
      [0.3, 0.45],
    ];
    // These radii have no such factor, so the glass is 0.3 / √2 ≈ 0.21 from the middle to a side.
    // The bars below use that 0.21 to stand on its corners.
    lathe(shape, [0, height + 1.6, 0], glass, 4, 'room', { facets: true });
    const cap: readonly Point2[] = [
      [0, 0.44],
      [0.46, 0.44],
      [0.46, 0.5],
      [0.06, 0.84],
      [0, 0.84],
    ];
    lathe(shape, [0, height + 1.6, 0], cap, 4, 'red', { facets: true });
  });
  // The bars start 0.02 below the roof's top edge and run up into the cap, which hides both ends.
  for (const x of [-1, 1])
    for (const z of [-1, 1])
      box(shape, [x * 0.21, height + 1.58, z * 0.21], [0.05, 0.48, 0.05], 'trim', {
        without: ['top', 'bottom'],
      });
  // The y values are negative because the lamp hangs from the underside of the roof.
  const bulb: readonly Point2[] = [
    [0, -0.16],
    [0.1, -0.08],
    [0.06, 0],
  ];
  lathe(shape, [0, height, 0], bulb, 8, 'room');
  // Turned by 45°, the telescope looks out over the corner at +X and +Z.
  shape.within({ at: [0.62, 0, 0.62], yaw: Math.PI / 4 }, () => telescope(shape));
};

const MAST = { height: 6.2, span: 7.3, lineEnd: 3.6 };
const FLAGS: readonly (readonly [ColorName, ColorName])[] = [
  ['red', 'yellow'],
  ['navy', 'white'],
  ['yellow', 'yellow'],
  ['white', 'red'],
  ['blue', 'yellow'],
  ['red', 'red'],
  ['white', 'navy'],
];

/** A mast at −X, dressed with signal flags on a line that comes down to the lookout at +X. */
export const signalMast: DrawModel = (shape) => {
  const { height, span, lineEnd } = MAST;
  // The origin is midway between the mast and the far end of the line, not at the mast.
  const [mast, end] = [-span / 2, span / 2];
  box(shape, [mast, 0, 0], [0.34, 0.5, 0.34], 'slateDark', { bevel: 0.04 });
  rod(shape, [mast, 0, 0], [mast, height, 0], [0.09, 0.045], 8, 'white');
  lathe(
    shape,
    [mast, height, 0],
    [
      [0.03, 0],
      [0.1, 0.08],
      [0, 0.18],
    ],
    6,
    'red',
  );
  const yard = height - 1.5;
  rod(shape, [mast, yard, -1.3], [mast, yard, 1.3], 0.035, 6, 'white');
  for (const side of [-1, 1]) {
    rod(shape, [mast, yard, side * 1.2], [mast, height - 0.2, 0], 0.01, 3, 'rubber');
    // Two flags hang under each arm of the yard, turned to lie along it. The 3 keeps the index
    // positive for `side` −1: that side takes patterns 2 and 3, the other 4 and 5.
    repeat(2, yard - 0.1, yard - 0.72, (y, n) =>
      shape.within({ at: [mast, 0, side * 1.1], yaw: Math.PI / 2 }, () =>
        signalFlag(shape, [0, y, 0], [0.5, 0.42], FLAGS[(n + side + 3) % FLAGS.length] ?? ['red', 'red']),
      ),
    );
  }
  /** The line sags between its ends. */
  const lineAt = (part: number): readonly [number, number, number] => [
    mast + (end - mast) * part,
    height - 0.1 + (lineEnd - height) * part - 0.7 * Math.sin(part * Math.PI),
    0,
  ];
  // The line runs from 6.1 at the mast to 3.5 at the far end; halfway, the sag of 0.7 brings it
  // from 4.8 down to 4.1.
  const parts = 12;
  // `part` is the start of a segment, so the last value is 11/12 and its rod ends exactly at 1.
  repeat(parts, 0, 1 - 1 / parts, (part, n) => {
    rod(shape, lineAt(part), lineAt(part + 1 / parts), 0.012, 3, 'rubber');
    // A flag hangs at the middle of each segment. Segments are about 0.61 apart in x, so flags
    // 0.46 wide don't touch; after seven the patterns start again.
    const [x, y, z] = lineAt(part + 0.5 / parts);
    signalFlag(shape, [x, y, z], [0.46, 0.4], FLAGS[n % FLAGS.length] ?? ['red', 'red']);
  });
};
