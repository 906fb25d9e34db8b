// The café's bar: a counter in front of a shelf with cups, below the menu.
import type { Vector3Tuple } from '#core/vector.ts';
import { plate } from '../../buildings/glass.ts';
import { lettering } from '../../buildings/lettering.ts';
import type { Point2 } from '../../geometry/outline.ts';
import { lit, type Shape } from '../../geometry/shape.ts';
import { box, lathe, repeat, rod } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import type { ColorName } from '../../palette/colors.ts';

/**
 * Draws the bar around the origin, with customers at +Z and the wall at -Z. The helpers build the
 * counter, the shelf and the things on them around their own origins, and bar moves them into
 * place. Three sizes tie this together: DEPTH holds the outer limits, and COUNTER and SHELF are
 * pushed against them, which leaves a lane of 2.25 - 0.62 - 0.28 = 1.35 for the barista. Things on
 * the counter get its height as their y, so they follow when it changes.
 */
const WIDTH = 3.9;
/** From the back of the shelf to the front of the counter. */
const DEPTH = 2.25;
const COUNTER = { height: 1.05, depth: 0.62 };
const SHELF = { height: 1.95, depth: 0.28 };

/**
 * The profile ends on the axis below the rim, at 1.3 against 1.5 times the radius, so one surface
 * forms both the wall and the drink. The bottom stays open and has to stand on something.
 */
function cup(shape: Shape, at: Vector3Tuple, color: ColorName, radius = 0.05): void {
  const profile: readonly Point2[] = [
    [radius * 0.6, 0],
    [radius, radius * 1.5],
    [0, radius * 1.3],
  ];
  lathe(shape, at, profile, 5, color);
}

function counter(shape: Shape): void {
  const { height, depth } = COUNTER;
  // Shallower than the body above it, which leaves a recess for the toes.
  box(shape, [0, 0, 0], [WIDTH - 0.1, 0.1, depth - 0.14], 'rubber');
  box(shape, [0, 0.1, 0], [WIDTH - 0.04, height - 0.16, depth - 0.08], lit('teal', 0.1, height, 0.55, 0.85));
  // Seventeen slats have sixteen steps of about 0.231, so gaps of 0.1 show the teal body. Their
  // backs lie 0.005 inside it and are left out.
  repeat(17, -WIDTH / 2 + 0.1, WIDTH / 2 - 0.1, (x) =>
    box(shape, [x, 0.14, depth / 2 - 0.03], [0.13, height - 0.24, 0.03], lit('timber', 0.1, height, 0.7, 1), {
      without: ['back', 'bottom', 'top'],
    }),
  );
  box(shape, [0, height - 0.06, 0], [WIDTH, 0.06, depth], 'trim', { bevel: 0.015 });
  // The foot rail runs 0.1 in front of the counter's edge, so it reaches beyond DEPTH.
  rod(
    shape,
    [-WIDTH / 2 + 0.1, 0.2, depth / 2 + 0.1],
    [WIDTH / 2 - 0.1, 0.2, depth / 2 + 0.1],
    0.02,
    5,
    'ochre',
  );
}

/** Chrome and red, with warm cups on top. Its groups are on the barista's side, at the back. */
function espressoMachine(shape: Shape): void {
  for (const x of [-0.34, 0.34]) box(shape, [x, 0, 0], [0.07, 0.1, 0.36], 'rubber');
  // Starts 0.02 below the top of the feet, so the two overlap instead of sharing a face.
  box(shape, [0, 0.08, 0.06], [0.86, 0.36, 0.3], lit('red', 0.08, 0.44, 0.8, 1), { bevel: 0.03 });
  box(shape, [0, 0.36, -0.02], [0.9, 0.1, 0.48], 'steel', { bevel: 0.02 });
  box(shape, [0, 0.07, -0.14], [0.86, 0.05, 0.24], 'steel');
  // The body's front is at 0.06 + 0.15 = 0.21; the plate lies just before it.
  plate(shape, [-0.2, 0.18], [0.2, 0.3], 0.214, 'steel');
  // The groups hang from the steel top over the drip tray, and their handles point to -Z, towards
  // the barista.
  for (const x of [-0.22, 0.22]) {
    rod(shape, [x, 0.26, -0.16], [x, 0.37, -0.16], 0.05, 7, 'iron');
    rod(shape, [x, 0.27, -0.18], [x, 0.25, -0.38], 0.018, 5, 'rubber');
  }
  repeat(5, -0.34, 0.34, (x, n) => cup(shape, [x, 0.46, n % 2 ? 0.08 : -0.08], 'white'));
}

/** Cakes and croissants between two glass shelves. */
function pastryDisplay(shape: Shape): void {
  const [width, height, depth] = [1.15, 0.36, 0.44];
  const baked: readonly ColorName[] = ['ochre', 'straw', 'plum', 'rose', 'timberDark', 'cream'];
  // Taking a post's thickness off before halving keeps the posts flush with the corners.
  for (const x of [-1, 1])
    for (const z of [-1, 1])
      box(shape, [(x * (width - 0.03)) / 2, 0, (z * (depth - 0.03)) / 2], [0.03, height, 0.03], 'steel');
  box(shape, [0, height - 0.02, 0], [width, 0.03, depth], 'mist');
  box(shape, [0, 0.17, 0], [width - 0.04, 0.015, depth - 0.08], 'mist');
  // The upper value is the top of the middle shelf, 0.17 + 0.015.
  for (const y of [0.01, 0.185]) {
    repeat(5, -width / 2 + 0.15, width / 2 - 0.15, (x, n) => {
      // The upper shelf starts three colours further on, so the same cake never lies above itself.
      const color = baked[(n + (y > 0.1 ? 3 : 0)) % baked.length] ?? 'ochre';
      const bun: readonly Point2[] = [
        [0.09, 0],
        [0.085, 0.06],
        [0, 0.11],
      ];
      for (const z of [-0.1, 0.1]) lathe(shape, [x, y, z], bun, 5, color);
    });
  }
}

function till(shape: Shape): void {
  box(shape, [0, 0, 0], [0.3, 0.05, 0.26], 'rubber');
  // Leans the screen by about 20 degrees.
  shape.within({ at: [0, 0.05, 0], pitch: 0.35 }, () => {
    box(shape, [0, 0, 0], [0.34, 0.26, 0.03], 'slateDark');
    // A plate faces +Z, so the half turn shows it to the barista; 0.017 is just outside half the
    // screen's thickness.
    shape.within({ yaw: Math.PI }, () => plate(shape, [-0.14, 0.03], [0.14, 0.23], 0.017, 'room'));
  });
}

/** Cups, tins and bottles on boards, the lowest of which is a worktop over cupboards. */
function shelf(shape: Shape): void {
  const { height, depth } = SHELF;
  box(shape, [0, 0, 0], [WIDTH, 0.86, depth], lit('teal', 0, 0.86, 0.6, 0.9), { without: ['back'] });
  box(shape, [0, 0.86, 0], [WIDTH, 0.05, depth + 0.02], 'timber');
  box(shape, [0, 0.9, 0.02 - depth / 2], [WIDTH, height - 0.9, 0.03], { color: 'timberDark', shade: 0.8 });
  const colors: readonly ColorName[] = ['white', 'white', 'teal', 'orange', 'cream', 'red'];
  for (const [row, y] of [0.91, 1.28, 1.62].entries()) {
    // The first row stands on the worktop, which ends at 0.86 + 0.05 = 0.91, and needs no board of
    // its own.
    if (row > 0) box(shape, [0, y - 0.04, 0], [WIDTH, 0.04, depth], 'timber');
    repeat(15, -WIDTH / 2 + 0.15, WIDTH / 2 - 0.15, (x, n) => {
      // Leaves three of fifteen places empty, shifted per row: 4, 9 and 14 in the lowest, then 2,
      // 7 and 12, then 0, 5 and 10.
      if ((n + row * 2) % 5 === 4) return;
      // Places are grouped in threes that share a colour and a kind. Both follow from the same
      // sum, so the boxes come out white or cream only, and the other colours go to cups.
      const color = colors[(Math.floor(n / 3) + row) % colors.length] ?? 'white';
      if ((Math.floor(n / 3) + row) % 3 === 1)
        box(shape, [x, y, 0.02], [0.16, 0.24, 0.13], color, { without: ['bottom', 'back'] });
      else cup(shape, [x, y, 0.03], color, 0.075);
    });
  }
}

/** Chalk on slate, with a cup drawn beside the prices. */
function menuBoard(shape: Shape, word: string, width: number): void {
  const height = 0.62;
  box(shape, [0, 0, 0.025], [width, height, 0.05], 'rubber', { without: ['back'] });
  // Frame, slate and writing lie at 0.05, 0.056 and 0.062, in this order, so that none hides the
  // next.
  plate(shape, [-width / 2 + 0.04, 0.04], [width / 2 - 0.04, height - 0.04], 0.056, 'slateDark');
  lettering(shape, [0, 0.43, 0.062], word, 0.11, 'room');
  repeat(3, 0.1, 0.32, (y, n) => {
    // The factor mixes the lengths: 0.4, 0.58 and 0.49 from the bottom up.
    const length = 0.4 + ((n * 5) % 3) * 0.09;
    plate(shape, [-width / 2 + 0.12, y], [-width / 2 + 0.12 + length, y + 0.04], 0.062, 'trim');
    plate(shape, [width / 2 - 0.28, y], [width / 2 - 0.12, y + 0.04], 0.062, 'yellow');
  });
}

/** The shelf stands at a wall; the barista's lane is open at both ends. */
export const bar: DrawModel = (shape) => {
  // Puts the shelf's back at -DEPTH / 2, the plane in which the menu boards hang.
  shape.within({ at: [0, 0, (SHELF.depth - DEPTH) / 2] }, () => shelf(shape));
  for (const [x, word] of [
    [-1.25, 'COFFEE'],
    [0, 'CAKES'],
    [1.25, 'TEA'],
  ] as const)
    shape.within({ at: [x, 2.05, -DEPTH / 2] }, () => menuBoard(shape, word, 1.18));
  shape.within({ at: [0, 0, (DEPTH - COUNTER.depth) / 2] }, () => {
    counter(shape);
    const top = COUNTER.height;
    // Along x the machine takes -1.4 to -0.5, the till 0.03 to 0.37 and the cakes 0.625 to 1.775.
    // The loose cups use the space between and beside them.
    shape.within({ at: [-0.95, top, 0] }, () => espressoMachine(shape));
    shape.within({ at: [1.2, top, 0] }, () => pastryDisplay(shape));
    shape.within({ at: [0.2, top, 0.02] }, () => till(shape));
    for (const [x, z] of [
      [-0.25, 0.16],
      [-1.65, 0.1],
    ] as const)
      cup(shape, [x, top, z], 'white');
  });
};
