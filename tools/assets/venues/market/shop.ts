/*
 * Draws a market shop: a stocked shelf at the back with a price board above it, and a counter in
 * front that carries a till, scales, jars and hanging food. `shop` sets the origin for each part
 * with `shape.within`, so the parts work in local coordinates and know nothing of each other. The
 * constants at the top hold them together: whatever stands on the counter takes its height from
 * `COUNTER`, and the shelf and counter positions follow from `DEPTH`. Sizes and colours of the
 * packets come from `shape.random()`, while the other variation is computed from loop indices.
 */
import type { Vector3Tuple } from '#core/vector.ts';
import { plate } from '../../buildings/glass.ts';
import { lettering } from '../../buildings/lettering.ts';
import type { Point2 } from '../../geometry/outline.ts';
import { lit, type Shape } from '../../geometry/shape.ts';
import { box, lathe, repeat, rod } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import type { ColorName } from '../../palette/colors.ts';

const WIDTH = 2.7;
/**
 * The shelf and the counter take opposite ends of this depth, which leaves a lane of 2.2 - 0.3 -
 * 0.66 = 1.24 between them.
 */
const DEPTH = 2.2;
/** In front of the shelf, and the counter's own. */
const COUNTER = { height: 1.02, depth: 0.66 };
const SHELF = { height: 1.95, depth: 0.3 };

/**
 * An empty list yields index 0, finds nothing there and so returns `otherwise`.
 */
const pick = <Value>(shape: Shape, list: readonly Value[], otherwise: Value): Value =>
  list[Math.floor(shape.random() * list.length)] ?? otherwise;

/**
 * The body is open at the top, so the lid starts a little below its end and is wider there. At
 * height 0.24 the body stops at 0.211 and the lid begins at 0.206.
 */
function jar(shape: Shape, at: Vector3Tuple, height: number, filling: ColorName): void {
  const profile: readonly Point2[] = [
    [0.075, 0],
    [0.075, height * 0.8],
    [0.05, height * 0.88],
  ];
  lathe(shape, at, profile, 6, filling);
  const lid: readonly Point2[] = [
    [0.06, height * 0.86],
    [0.06, height],
    [0, height],
  ];
  lathe(shape, at, lid, 6, 'trim', { facets: true });
}

function counter(shape: Shape): void {
  const { height, depth } = COUNTER;
  box(shape, [0, 0, 0], [WIDTH - 0.1, 0.1, depth - 0.1], 'slateDark');
  // Starts on the plinth at 0.1 and ends at 1.02 - 0.06 = 0.96, exactly where the worktop begins.
  box(shape, [0, 0.1, 0], [WIDTH - 0.04, height - 0.16, depth - 0.06], lit('green', 0.1, height, 0.65, 1));
  for (const yaw of [0, Math.PI]) {
    shape.within({ yaw }, () =>
      repeat(4, -0.98, 0.98, (x) =>
        box(shape, [x, 0.2, depth / 2 - 0.03], [0.54, 0.62, 0.03], 'leafDeep', { without: ['back'] }),
      ),
    );
  }
  box(shape, [0, height - 0.06, 0], [WIDTH, 0.06, depth], 'timber', { bevel: 0.015 });
}

/** A cash register; the shopkeeper's side is at the back. */
function till(shape: Shape): void {
  box(shape, [0, 0, 0], [0.42, 0.14, 0.4], 'red', { bevel: 0.015 });
  // The tilt lifts one lower edge of the block by about 0.12 * sin 0.4 = 0.047. Starting 0.05
  // below the case's top makes up for that, so that no gap opens under it.
  shape.within({ at: [0, 0.14, -0.02], pitch: -0.4 }, () =>
    box(shape, [0, -0.05, 0], [0.36, 0.15, 0.24], { color: 'trim', shade: 0.95 }, { bevel: 0.01 }),
  );
  box(shape, [0, 0.12, 0.14], [0.34, 0.24, 0.08], 'red', { bevel: 0.015 });
  plate(shape, [-0.13, 0.25], [0.13, 0.33], 0.185, 'room');
}

/** Scales with a round dial and a pan. */
function scales(shape: Shape): void {
  box(shape, [0, 0, 0], [0.34, 0.1, 0.28], 'steel', { bevel: 0.02 });
  box(shape, [0, 0.1, 0], [0.08, 0.1, 0.08], 'iron');
  // A lathe turns around y, so the quarter turn makes the flat side of the dial face along Z. It
  // reaches from 0.17 to 0.47, between the foot and the pan at 0.48.
  shape.within({ at: [0, 0.32, 0], pitch: Math.PI / 2 }, () =>
    lathe(
      shape,
      [0, -0.05, 0],
      [
        [0, 0],
        [0.15, 0],
        [0.15, 0.1],
        [0, 0.1],
      ],
      12,
      'trim',
      { facets: true },
    ),
  );
  // The dial's face is at z = 0.05; the needle begins at 0.051 and so stays visible.
  box(shape, [0.03, 0.32, 0.055], [0.014, 0.12, 0.008], 'red');
  lathe(
    shape,
    [0, 0.48, 0],
    [
      [0, 0],
      [0.16, 0.01],
      [0.23, 0.07],
      [0.16, 0.03],
      [0, 0.02],
    ],
    10,
    'steel',
  );
}

/**
 * `y` is the top of the board. The lowest row holds crates, odd rows hold jars and the remaining
 * even rows hold packets.
 */
function goodsOnShelf(shape: Shape, y: number, row: number): void {
  const from = -WIDTH / 2 + 0.16;
  const to = WIDTH / 2 - 0.16;
  if (row === 0) {
    repeat(4, from + 0.2, to - 0.2, (x) =>
      box(shape, [x, y, 0.02], [0.52, 0.3, 0.24], lit('timber', y, y + 0.3, 0.7, 1), {
        without: ['bottom', 'back'],
      }),
    );
  } else if (row % 2 === 1) {
    const fillings: readonly ColorName[] = ['red', 'orange', 'leafLight', 'yellow', 'plum', 'cream'];
    repeat(11, from, to, (x, n) => jar(shape, [x, y, 0.04], 0.24, fillings[n % fillings.length] ?? 'red'));
  } else {
    const colors: readonly ColorName[] = ['teal', 'red', 'straw', 'navy', 'white', 'green', 'ochre'];
    // The number of packets varies, because each step is the packet's own random width plus a gap
    // of 0.02. A step is at least 0.14, so the loop ends after 17 packets at the latest.
    for (let x = from; x < to - 0.05; ) {
      const width = 0.12 + shape.random() * 0.14;
      const height = 0.17 + shape.random() * 0.14;
      box(shape, [x + width / 2, y, 0.03], [width, height, 0.18], pick(shape, colors, 'teal'), {
        without: ['bottom', 'back'],
      });
      x += width + 0.02;
    }
  }
}

function shelf(shape: Shape): void {
  const { height, depth } = SHELF;
  box(shape, [0, 0, -depth / 2 + 0.01], [WIDTH - 0.01, height, 0.02], { color: 'timberDark', shade: 0.8 });
  for (const x of [-WIDTH / 2 + 0.025, 0, WIDTH / 2 - 0.025])
    box(shape, [x, 0, 0.005], [0.05, height, depth - 0.01], 'timberDark');
  // Five boards stand 0.4625 apart, and the fifth is the bare top. Between two boards 0.4225 is
  // free, enough for the tallest packet, 0.31.
  repeat(5, 0.05, height - 0.05, (y, row) => {
    box(shape, [0, y, 0], [WIDTH - 0.04, 0.04, depth - 0.02], 'timber');
    if (row < 4) goodsOnShelf(shape, y + 0.04, row);
  });
}

/** Chalk on slate. */
function priceBoard(shape: Shape): void {
  const [width, height] = [1.9, 0.6];
  box(shape, [0, 0, 0.025], [width, height, 0.05], 'timber', { without: ['back'] });
  // Depth is layered to keep surfaces from coinciding: the frame ends at 0.05, the slate lies at
  // 0.056 and the chalk at 0.062.
  plate(shape, [-width / 2 + 0.05, 0.05], [width / 2 - 0.05, height - 0.05], 0.056, 'slateDark');
  lettering(shape, [0, 0.41, 0.062], 'TODAY', 0.1, 'yellow');
  for (const side of [-0.46, 0.46]) {
    repeat(3, 0.1, 0.3, (y, n) => {
      // Uneven line lengths without random numbers: the left column gets 0.32, 0.42 and 0.52, the
      // right one 0.47, 0.32 and 0.42. Even the longest ends 0.06 before the price.
      const length = 0.32 + ((n * 7 + (side > 0 ? 3 : 0)) % 5) * 0.05;
      plate(shape, [side - 0.38, y], [side - 0.38 + length, y + 0.045], 0.062, 'trim');
      plate(shape, [side + 0.2, y], [side + 0.36, y + 0.045], 0.062, 'trim');
    });
  }
}

/** Hams, sausages and garlic on a rail. */
function hangingGoods(shape: Shape, height: number): void {
  rod(shape, [-1.1, height, 0], [1.1, height, 0], 0.018, 5, 'iron');
  for (const x of [-1.05, 1.05]) rod(shape, [x, height, 0], [x, 2.74, 0], 0.012, 4, 'iron');
  const kinds = [
    { color: 'clay', radius: 0.12, length: 0.4 },
    { color: 'white', radius: 0.08, length: 0.34 },
    { color: 'brickDark', radius: 0.05, length: 0.42 },
    { color: 'clay', radius: 0.1, length: 0.34 },
    { color: 'red', radius: 0.06, length: 0.38 },
  ] as const;
  repeat(9, -0.92, 0.92, (x, n) => {
    const { color, radius, length } = kinds[n % kinds.length] ?? kinds[0];
    // Heights are negative because each piece hangs down from the rail at `height`; the last point
    // is its thin string end.
    const profile: readonly Point2[] = [
      [0, -length],
      [radius, -length * 0.75],
      [radius * 0.7, -length * 0.35],
      [0.01, 0],
    ];
    lathe(shape, [x, height, 0], profile, 6, color);
  });
}

/** A counter in front of a shelf, which stands at a wall; the shopkeeper's lane is open at both ends. */
export const shop: DrawModel = (shape) => {
  // Puts the back of the shelf at -DEPTH / 2: its middle is at (0.3 - 2.2) / 2 = -0.95, half its
  // depth from the wall.
  shape.within({ at: [0, 0, (SHELF.depth - DEPTH) / 2] }, () => shelf(shape));
  shape.within({ at: [0, 2.05, -DEPTH / 2] }, () => priceBoard(shape));
  shape.within({ at: [0, 0, (DEPTH - COUNTER.depth) / 2] }, () => {
    counter(shape);
    const top = COUNTER.height;
    shape.within({ at: [-0.85, top, 0], yaw: Math.PI }, () => till(shape));
    shape.within({ at: [0.25, top, 0] }, () => scales(shape));
    for (const [x, color] of [
      [0.8, 'orange'],
      [0.98, 'red'],
      [1.16, 'leafLight'],
    ] as const)
      jar(shape, [x, top, 0.1], 0.26, color);
    hangingGoods(shape, 2.62);
  });
};
