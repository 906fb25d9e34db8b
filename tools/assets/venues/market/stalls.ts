// The market's stalls.
import { plate } from '../../buildings/glass.ts';
import { lit, type Shape } from '../../geometry/shape.ts';
import { beam, box, lathe, repeat } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import type { ColorName } from '../../palette/colors.ts';
import { fruitCrate, type Produce, priceTag } from '../produce.ts';

const apples: Produce = { color: 'red', radius: 0.095 };
const oranges: Produce = { color: 'orange', radius: 0.1 };
const lemons: Produce = { color: 'yellow', radius: 0.09 };
const limes: Produce = { color: 'leafLight', radius: 0.09 };
const cabbages: Produce = { color: 'leafYoung', radius: 0.15 };
const melons: Produce = { color: 'green', radius: 0.15 };
const plums: Produce = { color: 'purple', radius: 0.085 };
const tomatoes: Produce = { color: 'signalRed', radius: 0.09 };

/** A row of tilted crates with their prices. */
function crateRow(shape: Shape, y: number, z: number, width: number, kinds: readonly Produce[]): void {
  // Each kind gets an equal share of the width. For the bench that is 2.1 / 3 = 0.7, with crates
  // centred at -0.7, 0 and 0.7 and each 0.66 wide, so that 0.04 stays free between them.
  const each = width / kinds.length;
  repeat(kinds.length, -width / 2 + each / 2, width / 2 - each / 2, (x, n) => {
    const produce = kinds[n];
    if (!produce) return;
    // The pitch leans the crates towards +Z, where the buyer stands. The price tag is placed
    // inside the same transform and so tilts along with its crate.
    shape.within({ at: [x, y, z], pitch: 0.3 }, () => {
      fruitCrate(shape, [0, 0, 0], [each - 0.04, 0.2, 0.5], produce);
      priceTag(shape, [0, 0.12, 0.265]);
    });
  });
}

/** Two steps of crates, their back to a wall. */
export const fruitBench: DrawModel = (shape) => {
  const width = 2.1;
  box(shape, [0, 0, 0.18], [width, 0.42, 0.52], lit('green', 0, 0.42, 0.6, 1), { without: ['back'] });
  // The rear step ends at z = -0.26 + 0.18 = -0.08, just where the front step begins. That is why
  // the front step can do without a back face.
  box(shape, [0, 0, -0.26], [width, 0.78, 0.36], lit('green', 0, 0.78, 0.6, 1));
  // Thin strips that divide the front into boards; they lie 0.002 before its face at z = 0.44.
  repeat(7, -0.9, 0.9, (x) => plate(shape, [x - 0.012, 0.02], [x + 0.012, 0.4], 0.442, 'leafDeep'));
  crateRow(shape, 0.46, 0.2, width, [oranges, cabbages, apples]);
  crateRow(shape, 0.82, -0.19, width, [lemons, tomatoes, plums]);
};

/** A fish, its head towards +X. */
function fish(shape: Shape, x: number, z: number, yaw: number, color: ColorName, length: number): void {
  // The fish is modelled about one unit long, from the tail at -0.52 to the nose at 0.45, so
  // scaling by `length` gives nearly that many metres.
  shape.within({ at: [x, 0.03, z], yaw, scale: [length, length, length] }, () => {
    // The roll lays the lathe's axis along X with the nose at the positive end. The scale of 0.45
    // then thins the body from top to bottom, so that the fish lies flat.
    shape.within({ roll: -Math.PI / 2, scale: [0.45, 1, 1] }, () =>
      lathe(
        shape,
        [0, 0, 0],
        [
          [0.03, -0.36],
          [0.15, -0.02],
          [0.12, 0.26],
          [0, 0.45],
        ],
        6,
        color,
      ),
    );
    shape.face(
      [
        [-0.33, 0.02, 0],
        [-0.52, 0.02, 0.14],
        [-0.52, 0.02, -0.14],
      ],
      color,
    );
  });
}

/** A tiled counter with fish on ice, its back to a wall. */
export const fishCounter: DrawModel = (shape) => {
  const [width, depth] = [2.2, 0.9];
  box(shape, [0, 0, 0], [width, 0.12, depth - 0.08], 'slateDark');
  box(shape, [0, 0.12, 0], [width, 0.68, depth], lit('white', 0.1, 0.8, 0.75, 1));
  // Wider and deeper than the counter by 0.02, so the band stands out 0.01 on each side instead of
  // sharing a surface with the tiles.
  box(shape, [0, 0.5, 0], [width + 0.02, 0.12, depth + 0.02], 'blue', { without: ['top', 'bottom'] });
  // Everything inside tilts towards the front together, so the ice, the fish and the tags keep
  // their places on the tray.
  shape.within({ at: [0, 0.86, 0], pitch: 0.16 }, () => {
    box(shape, [0, -0.1, 0], [width + 0.01, 0.1, depth - 0.02], 'steel');
    for (const side of [-1, 1])
      box(shape, [side * (width / 2 - 0.015), 0, 0], [0.04, 0.09, depth - 0.02], 'steel');
    box(shape, [0, 0, 0.43], [width - 0.06, 0.07, 0.03], 'steel');
    // Lumps 0.3 wide stand about 0.24 apart and overlap into a closed bed. They are sunk by 0.03,
    // which leaves their tops near y = 0.03, the height at which `fish` lays its body. The turn
    // comes from the indices; only the shift and the shade are random.
    repeat(9, -0.95, 0.95, (x, n) => {
      for (const z of [-0.28, 0.02, 0.29]) {
        shape.within({ at: [x, -0.03, z + shape.random() * 0.05], yaw: n * 1.3 + z * 9, roll: 0.12 }, () =>
          box(
            shape,
            [0, 0, 0],
            [0.3, 0.06, 0.32],
            { color: 'mist', shade: 0.95 + shape.random() * 0.05 },
            {
              without: ['bottom'],
            },
          ),
        );
      }
    });
    const kinds: readonly ColorName[] = ['steel', 'denim', 'rose', 'steel', 'clay', 'slate', 'denim'];
    repeat(7, -0.9, 0.9, (x, n) => fish(shape, x, -0.2, 1.35, kinds[n] ?? 'steel', 0.42 + (n % 3) * 0.04));
    // Starts two places further on in the list, so that the front row does not repeat the colours
    // of the row behind it.
    repeat(6, -0.8, 0.85, (x, n) =>
      fish(shape, x, 0.22, 1.35, kinds[(n + 2) % 7] ?? 'steel', 0.36 + (n % 2) * 0.06),
    );
    for (const x of [-0.75, 0, 0.75]) priceTag(shape, [x, 0.05, 0.39]);
  });
};

/** Striped cloth over four posts, open to all sides. */
function canopy(shape: Shape, width: number, depth: number, [low, high]: readonly [number, number]): void {
  // An odd number makes both outer stripes green, like the gables beside them.
  const stripes = 7;
  const each = width / stripes;
  repeat(stripes, -width / 2 + each / 2, width / 2 - each / 2, (x, n) => {
    const color: ColorName = n % 2 === 0 ? 'green' : 'white';
    const [a, b] = [x - each / 2, x + each / 2];
    for (const side of [1, -1]) {
      shape.within({ yaw: side > 0 ? 0 : Math.PI }, () => {
        // A half turn sends x to -x, so the bounds are negated to bring the far slope back under
        // the same stripe. For a stripe from -1.4 to -1 the second pass draws from 1 to 1.4.
        // Swapping them as well keeps `c` below `d`, and with it the direction in which the face
        // looks.
        const [c, d] = side > 0 ? [a, b] : [-b, -a];
        const edge = depth / 2;
        const top = [
          [c, low, edge],
          [d, low, edge],
          [d, high, 0],
          [c, high, 0],
        ] as const;
        const hem = [
          [c, low - 0.2, edge],
          [d, low - 0.2, edge],
          [d, low, edge],
          [c, low, edge],
        ] as const;
        for (const cloth of [top, hem]) {
          shape.face(cloth, color);
          // The same corners in reverse give the cloth a darker inner side.
          shape.face(cloth.toReversed(), { color, shade: 0.5 });
        }
      });
    }
  });
  for (const x of [-width / 2, width / 2]) {
    const gable = [
      [x, low, depth / 2],
      [x, low, -depth / 2],
      [x, high, 0],
    ] as const;
    shape.face(gable, 'green');
    shape.face(gable.toReversed(), { color: 'green', shade: 0.6 });
  }
}

/** A stall that stands alone, with fruit to both sides. */
export const awningStall: DrawModel = (shape) => {
  const [width, depth] = [2.5, 1.3];
  for (const x of [-1, 1]) {
    for (const z of [-1, 1]) {
      const [px, pz] = [x * (width / 2 - 0.05), z * (depth / 2 - 0.05)];
      beam(shape, [px, 0, pz], [px, 2.5, pz], [0.08, 0.08], 'timberDark', { without: ['top'] });
    }
  }
  box(shape, [0, 0, 0], [width - 0.2, 0.78, depth - 0.2], lit('timber', 0, 0.8, 0.6, 0.95));
  repeat(9, -1.05, 1.05, (x) => {
    // Boards on both long sides, 0.005 before the table's face at z = 0.55.
    for (const yaw of [0, Math.PI])
      shape.within({ yaw }, () =>
        plate(shape, [x - 0.012, 0], [x + 0.012, 0.76], depth / 2 - 0.095, 'timberDark'),
      );
  });
  const rows: readonly (readonly Produce[])[] = [
    [apples, melons, lemons],
    [tomatoes, limes, oranges],
  ];
  // The index doubles as the angle: row 0 keeps its place and row 1 is turned by half a circle, so
  // the two rows stand back to back and slope outwards.
  rows.forEach((kinds, side) => {
    shape.within({ yaw: side * Math.PI }, () => crateRow(shape, 0.86, 0.3, width - 0.2, kinds));
  });
  // The cloth reaches 0.15 past the stall at each end and 0.35 at the front and back.
  canopy(shape, width + 0.3, depth + 0.7, [2.5, 3]);
};
