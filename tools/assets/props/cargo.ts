// Crates, barrels and a pallet.
import { lettering } from '../buildings/lettering.ts';
import type { Point2 } from '../geometry/outline.ts';
import { lit, type Shape } from '../geometry/shape.ts';
import { beam, box, extrude, lathe, repeat } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import type { ColorName } from '../palette/colors.ts';

const BOARD = 0.11;
/**
 * Planks are 0.18 high and end 0.01 below these tops, so they fill 0.115 to 0.88, between the
 * rails' edges at 0.11 and 0.89, with gaps of 0.015.
 */
const PLANK_TOPS = [0.305, 0.5, 0.695, 0.89];

/** Draws once for each side, with that side facing +Z. */
function eachSide(shape: Shape, draw: (side: number) => void): void {
  for (let side = 0; side < 4; side++) shape.within({ yaw: (side * Math.PI) / 2 }, () => draw(side));
}

/**
 * Fits between the posts: 1 - 2 * 0.11 = 0.78 long, with its outer face at z = 0.5.
 */
const rail = (shape: Shape, y: number) =>
  box(shape, [0, y, 0.5 - BOARD / 2], [1 - 2 * BOARD, BOARD, BOARD], 'timberDark', { bevel: 0.008 });
/**
 * Only the corner at +X, +Z; the four turns of `eachSide` supply the other three.
 */
const post = (shape: Shape, height: number) =>
  box(shape, [0.5 - BOARD / 2, 0, 0.5 - BOARD / 2], [BOARD, height, BOARD], 'timberDark', { bevel: 0.012 });
/**
 * Spans z = 0.43 to 0.46, behind the frame's face at 0.5. Its ends reach 0.01 into the posts.
 */
const plank = (shape: Shape, top: number) =>
  box(shape, [0, top - 0.19, 0.445], [0.8, 0.18, 0.03], {
    color: 'timber',
    shade: 0.8 + shape.random() * 0.2,
  });
/**
 * The outer boards end at 0.295 + 0.0925 = 0.3875, just short of the rails, which begin at 0.39.
 */
const deck = (shape: Shape, y: number) =>
  repeat(4, -0.295, 0.295, (z) => box(shape, [0, y, z], [0.8, 0.03, 0.185], 'timber'));

const crate: DrawModel = (shape) => {
  // A dark core, seen through the gaps between boards. It touches the planks at 0.43 and the decks
  // at 0.05 and 0.94.
  box(shape, [0, 0.05, 0], [0.86, 0.89, 0.86], { color: 'timberDark', shade: 0.2 });
  for (const y of [0.02, 0.94]) deck(shape, y);
  eachSide(shape, () => {
    post(shape, 1);
    for (const y of [0, 1 - BOARD]) rail(shape, y);
    for (const top of PLANK_TOPS) plank(shape, top);
    // A diagonal brace on the planks' faces. Its ends are cut to fit the corners of the frame's
    // opening.
    extrude(
      shape,
      [
        [-0.39, 0.11],
        [-0.31, 0.11],
        [0.39, 0.81],
        [0.39, 0.89],
        [0.31, 0.89],
        [-0.39, 0.19],
      ],
      0.46,
      0.49,
      'timberDark',
    );
  });
};

/** Fills the same box as the whole crate, so that it can replace it. */
const brokenCrate: DrawModel = (shape) => {
  deck(shape, 0.02);
  eachSide(shape, (side) => {
    post(shape, [0.42, 1, 0.8, 0.3][side] ?? 1);
    rail(shape, 0);
    // Whole planks by side; the next one up is broken. With 2 whole, it starts at 0.695 - 0.19 =
    // 0.505.
    const whole = [0, 2, 3, 1][side] ?? 0;
    for (const top of PLANK_TOPS.slice(0, whole)) plank(shape, top);
    const y = (PLANK_TOPS[whole] ?? 0) - 0.19;
    // From -0.1 to 0.2: the stump keeps its end at x = 0.4 and varies in length.
    const tip = shape.random() * 0.3 - 0.1;
    extrude(
      shape,
      [
        [0.4, y],
        [0.4, y + 0.18],
        [tip + 0.14, y + 0.18],
        [tip, y + 0.12],
        [tip + 0.16, y + 0.08],
        [tip + 0.06, y],
      ],
      0.43,
      0.46,
      'timber',
    );
  });
  beam(shape, [-0.25, 0.07, 0.25], [0.3, 0.6, -0.36], [0.17, 0.03], 'timber');
  beam(shape, [0.3, 0.08, 0.3], [-0.3, 0.16, -0.1], [0.17, 0.03], 'straw');
};

/** A steel drum with two rolling hoops. */
function drum(shape: Shape, color: ColorName): void {
  const hoop = (y: number): Point2[] => [
    [0.29, y - 0.025],
    [0.31, y],
    [0.29, y + 0.025],
  ];
  const side: Point2[] = [[0.29, 0.03], ...hoop(0.3), ...hoop(0.6), [0.29, 0.87]];
  lathe(shape, [0, 0, 0], side, 16, lit(color, 0, 0.9));
  lathe(
    shape,
    [0, 0, 0],
    [
      [0, 0],
      [0.3, 0],
      [0.3, 0.03],
      [0.29, 0.03],
    ],
    16,
    'iron',
  );
  // The rim turns inward and down to 0.875, which leaves the lid 0.025 below its top.
  lathe(
    shape,
    [0, 0, 0],
    [
      [0.29, 0.87],
      [0.3, 0.87],
      [0.3, 0.9],
      [0.275, 0.9],
      [0.275, 0.875],
    ],
    16,
    'steel',
  );
  lathe(
    shape,
    [0, 0, 0],
    [
      [0.275, 0.875],
      [0, 0.875],
    ],
    16,
    color,
  );
  lathe(
    shape,
    [0.15, 0.875, 0.05],
    [
      [0.04, 0],
      [0.04, 0.02],
      [0, 0.02],
    ],
    8,
    'steel',
  );
}

const fuelDrum: DrawModel = (shape) => {
  drum(shape, 'red');
  for (const yaw of [0, Math.PI]) {
    shape.within({ yaw }, () => {
      box(shape, [0, 0.38, 0.28], [0.24, 0.14, 0.04], 'yellow');
      // 0.002 in front of the label's face at 0.28 + 0.02 = 0.3, so that the two don't flicker.
      lettering(shape, [0, 0.42, 0.302], 'FUEL', 0.06, 'iron');
    });
  }
};

const barrel: DrawModel = (shape) => {
  // Widest, 0.35, at half height; at both ends 0.35 - 0.34 * 0.2256 = 0.273. `Math.pow`, because
  // `**` can't be made portable.
  const radius = (y: number) => 0.35 - 0.34 * Math.pow(y - 0.475, 2);
  const staves = [0, 0.2, 0.38, 0.57, 0.75, 0.95].map((y): Point2 => [radius(y), y]);
  const lid: Point2[] = [
    [0.245, 0.95],
    [0.245, 0.91],
    [0, 0.91],
  ];
  lathe(shape, [0, 0, 0], [[0, 0], ...staves, ...lid], 16, lit('timber', 0, 0.95, 0.65), { facets: true });
  for (const y of [0.06, 0.27, 0.63, 0.84]) {
    const top = y + 0.05;
    // Radii are taken at both edges, so the band slants with the staves; it starts 0.01 inside
    // them to leave no gap.
    const band: Point2[] = [
      [radius(y) - 0.01, y],
      [radius(y) + 0.008, y],
      [radius(top) + 0.008, top],
      [radius(top) - 0.01, top],
    ];
    lathe(shape, [0, 0, 0], band, 16, 'iron');
  }
};

const pallet: DrawModel = (shape) => {
  // The layers stack without gaps: 0.022 + 0.08 = 0.102, + 0.022 = 0.124, and the top boards end
  // at 0.146.
  repeat(3, -0.35, 0.35, (z) => {
    box(shape, [0, 0, z], [1.2, 0.022, 0.1], 'timberGrey');
    repeat(3, -0.53, 0.53, (x) => box(shape, [x, 0.022, z], [0.14, 0.08, 0.1], 'timberDark'));
  });
  repeat(3, -0.53, 0.53, (x) => box(shape, [x, 0.102, 0], [0.14, 0.022, 0.8], 'timberGrey'));
  repeat(5, -0.34, 0.34, (z) => box(shape, [0, 0.124, z], [1.2, 0.022, 0.12], 'timber', { bevel: 0.005 }));
};

export const CARGO: Readonly<Record<string, DrawModel>> = {
  crate,
  'crate-broken': brokenCrate,
  barrel,
  drum: (shape) => drum(shape, 'blue'),
  'drum-fuel': fuelDrum,
  pallet,
};
