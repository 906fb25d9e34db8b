// Fruit, sacks and crates, modelled to be seen from all sides and from above.
import type { Vector3Tuple } from '#core/vector.ts';
import { plate } from '../buildings/glass.ts';
import type { Point2 } from '../geometry/outline.ts';
import { lit, type Paint, type Shape } from '../geometry/shape.ts';
import { box, lathe, repeat } from '../geometry/solids.ts';
import type { ColorName } from '../palette/colors.ts';

/**
 * Of unit size, from the widest point up to the top, to be multiplied by a fruit's radius. There
 * is no lower half, so a fruit needs something beneath it that hides its open bottom.
 */
const DOME: readonly Point2[] = [
  [1, 0],
  [0.78, 0.62],
  [0, 1],
];

/** The visible upper half of a fruit. */
function fruit(shape: Shape, at: Vector3Tuple, radius: number, paint: Paint): void {
  const profile = DOME.map(([r, y]): Point2 => [r * radius, y * radius]);
  lathe(shape, at, profile, 5, paint);
}

/**
 * What a heap consists of. The radius also sets how many fruits are drawn: half the radius means
 * about four times as many.
 */
export interface Produce {
  readonly color: ColorName;
  /** In metres. */
  readonly radius: number;
}

/** A heap that fills a tray of `width` by `depth`, piled higher in the middle. */
export function heap(
  shape: Shape,
  [x, y, z]: Vector3Tuple,
  [width, depth]: readonly [width: number, depth: number],
  { color, radius }: Produce,
): void {
  const [a, b] = [width / 2, depth / 2];
  // A dark floor that shows between the fruits. The corners run counterclockwise seen from above,
  // so that it faces up.
  shape.face(
    [
      [x - a, y, z + b],
      [x + a, y, z + b],
      [x + a, y, z - b],
      [x - a, y, z - b],
    ],
    { color, shade: 0.45 },
  );
  // At least one fruit, however narrow the tray. A width of 0.5 with a radius of 0.04 gives 0.5 /
  // 0.076, rounded down to 6.
  const columns = Math.max(1, Math.floor(width / (radius * 1.9)));
  const rows = Math.max(1, Math.floor(depth / (radius * 1.9)));
  // The outermost places lie one radius inside the tray, so that the fruits there only touch its
  // edge.
  const spread = (count: number, length: number, draw: (place: number) => void) =>
    repeat(count, -length / 2 + radius, length / 2 - radius, draw);
  spread(rows, depth, (dz) =>
    spread(columns, width, (dx) => {
      // Falls off towards all four edges: 1.1 radii in the middle and near 0.2 at the border. Only
      // 0.6 of it is used, so the middle fruits rise by 0.66 of their radius.
      const lift = radius * (0.2 + 0.9 * (1 - Math.abs(dx) / a) * (1 - Math.abs(dz) / b));
      fruit(shape, [x + dx, y + lift * 0.6, z + dz], radius, {
        color,
        shade: 0.82 + shape.random() * 0.18,
      });
    }),
  );
}

/** An open crate of fruit. */
export function fruitCrate(
  shape: Shape,
  [x, y, z]: Vector3Tuple,
  [width, height, depth]: Vector3Tuple,
  produce: Produce,
): void {
  box(shape, [x, y, z], [width, height, depth], lit('timber', y, y + height, 0.7, 1), {
    without: ['bottom', 'top'],
  });
  // The heap's floor closes the crate 2 cm below its rim, and is 5 mm smaller on each side so that
  // it doesn't come through the boards.
  heap(shape, [x, y + height - 0.02, z], [width - 0.01, depth - 0.01], produce);
}

/** A price on a small card, facing +Z. */
export function priceTag(shape: Shape, [x, y, z]: Vector3Tuple): void {
  plate(shape, [x - 0.09, y], [x + 0.09, y + 0.12], z, 'trim');
  // 4 mm in front of the card, since two plates in one plane would flicker.
  plate(shape, [x - 0.055, y + 0.04], [x + 0.055, y + 0.08], z + 0.004, 'red');
}

/** A closed crate of boards. */
export function boardCrate(
  shape: Shape,
  at: Vector3Tuple,
  [width, height, depth]: Vector3Tuple,
  yaw = 0,
): void {
  shape.within({ at, yaw }, () => {
    // A dark core, seen through the gaps between the boards. Its sides lie 5 mm behind their front
    // 3 cm, so the boards' backs are never visible.
    box(shape, [0, 0.02, 0], [width - 0.05, height - 0.03, depth - 0.05], {
      color: 'timberDark',
      shade: 0.55,
    });
    const count = 3;
    // Thirds of the height, less the gaps: at 0.6 a board is 0.165 high and the gaps are 0.0375.
    // The height must exceed 0.105, or nothing is left for the boards.
    const board = height / count - 0.035;
    for (let side = 0; side < 4; side++) {
      // A quarter turn swaps the roles of width and depth: `length` runs along the side, `out`
      // across the crate.
      const [length, out] = side % 2 === 0 ? [width, depth] : [depth, width];
      shape.within({ yaw: (side * Math.PI) / 2 }, () => {
        repeat(count, 0.015, height - board - 0.015, (y) =>
          box(
            shape,
            [0, y, out / 2 - 0.015],
            [length, board, 0.03],
            {
              color: 'timber',
              shade: 0.8 + shape.random() * 0.2,
            },
            { without: ['back', 'bottom', 'left', 'right'] },
          ),
        );
        for (const end of [-1, 1]) {
          // The battens end flush with the corners, where they cover the ends of the boards, which
          // are left out above.
          const middle = end * (length / 2 - 0.04);
          plate(shape, [middle - 0.04, 0], [middle + 0.04, height], out / 2 + 0.012, 'timberDark');
        }
      });
    }
  });
}

/** An open sack with grain or beans in it. */
export function openSack(shape: Shape, at: Vector3Tuple, filling: ColorName, height = 0.62): void {
  // The last point folds the cloth inwards over the rim, as a lip.
  const profile: readonly Point2[] = [
    [0.27, 0],
    [0.33, height * 0.35],
    [0.25, height * 0.85],
    [0.29, height],
    [0.22, height - 0.01],
  ];
  lathe(shape, at, profile, 8, lit('sand', at[1], at[1] + height, 0.65, 1));
  // The edge of the filling, at 0.23, lies under the lip at 0.22, so it can't be seen from above.
  // The middle rises 5 cm over the rim.
  const grain: readonly Point2[] = [
    [0.23, height - 0.04],
    [0, height + 0.05],
  ];
  lathe(shape, at, grain, 8, filling);
}

/** A full sack that lies on its side, along x. */
export function lyingSack(shape: Shape, at: Vector3Tuple, yaw = 0, color: ColorName = 'sand'): void {
  const profile: readonly Point2[] = [
    [0.86, 0],
    [1, 0.35],
    [0.84, 0.8],
    [0, 1],
  ];
  // The profile has unit size, so `scale` makes the sack 0.84 long, 0.24 high and 0.56 deep. The
  // shading runs from 0 to 1 because it is given in heights before scaling.
  shape.within({ at, yaw, scale: [0.42, 0.24, 0.28] }, () =>
    lathe(shape, [0, 0, 0], profile, 8, lit(color, 0, 1, 0.6, 1)),
  );
}

export function barrel(shape: Shape, at: Vector3Tuple, height = 0.95, radius = 0.33): void {
  const [belly, rim] = [radius, radius * 0.82];
  // Up the outside, over the rim and 4 cm down to a sunken lid.
  const staves: readonly Point2[] = [
    [rim, 0],
    [belly, height * 0.35],
    [belly, height * 0.65],
    [rim, height],
    [rim - 0.04, height],
    [rim - 0.04, height - 0.04],
    [0, height - 0.04],
  ];
  lathe(shape, at, staves, 10, lit('timber', at[1], at[1] + height, 0.6, 0.95), { facets: true });
  for (const y of [0.12, 0.78]) {
    // The hoops are straight while the staves bulge, so 2 cm are added to clear them. That is
    // enough up to a radius of about 0.86; beyond it the staves would poke through the upper hoop.
    const r = (rim + belly) / 2 + 0.02;
    lathe(
      shape,
      at,
      [
        [r, y * height],
        [r, (y + 0.08) * height],
      ],
      10,
      'iron',
      { facets: true },
    );
  }
}
