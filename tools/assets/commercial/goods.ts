// Shop window displays.
import type { Vector3Tuple } from '#core/vector.ts';
import { plate } from '../buildings/glass.ts';
import type { Goods } from '../buildings/shopfront.ts';
import { lit, type Paint, type Shape } from '../geometry/shape.ts';
import { box, lathe, repeat } from '../geometry/solids.ts';
import type { ColorName } from '../palette/colors.ts';

/**
 * Scales one random draw to a list index. An empty list gives undefined at index 0, and the
 * fallback then steps in.
 */
const pick = <Value>(shape: Shape, list: readonly Value[], otherwise: Value): Value =>
  list[Math.floor(shape.random() * list.length)] ?? otherwise;

/** A tapered box: a loaf, cake, cushion or heap of fruit. It has a back face only if `free` (free-standing). */
export function lump(
  shape: Shape,
  [x, y, z]: Vector3Tuple,
  [width, height, depth]: Vector3Tuple,
  paint: Paint,
  free = false,
): void {
  // Half sizes: a and b at the foot, c and d at the top, which keeps 80% of the width and 72% of
  // the depth. A lump 0.62 wide is thus about 0.5 wide on top.
  const [a, b, c, d] = [width / 2, depth / 2, width * 0.4, depth * 0.36];
  const top = y + height;
  const corner = (px: number, py: number, pz: number): Vector3Tuple => [x + px, py, z + pz];
  const [p, q, r, s] = [corner(-c, top, d), corner(c, top, d), corner(c, top, -d), corner(-c, top, -d)];
  // Corners run counter-clockwise as seen from outside, so the faces point outwards. No underside
  // is made, and y is the level the lump rests on.
  shape.face([corner(-a, y, b), corner(a, y, b), q, p], paint);
  shape.face([corner(a, y, b), corner(a, y, -b), r, q], paint);
  shape.face([corner(-a, y, -b), corner(-a, y, b), p, s], paint);
  shape.face([p, q, r, s], paint);
  if (free) shape.face([corner(a, y, -b), corner(-a, y, -b), s, r], paint);
}

/**
 * The board hangs below y, so goods placed at the same y stand on its top. Its ends are left out.
 */
const shelf = (shape: Shape, y: number, z: number, width: number, paint: Paint = 'timber') =>
  box(shape, [0, y - 0.05, z], [width, 0.05, 0.3], paint, { without: ['back', 'left', 'right'] });

export const bread: Goods = (shape, width) => {
  for (const [y, z] of [
    [0.02, 0.5],
    [0.62, 0.2],
    [1.15, 0.2],
  ] as const) {
    // The lowest row rests near the window's floor and needs no board.
    if (y > 0.1) shelf(shape, y, z, width);
    // Rounding down keeps loaves apart: a width of 2.6 gives 5 loaves 0.51 apart, and none is
    // wider than 0.43.
    const count = Math.floor(width / 0.5);
    repeat(count, -width / 2 + 0.28, width / 2 - 0.28, (x) => {
      const size: Vector3Tuple = [0.36 + shape.random() * 0.07, 0.16 + shape.random() * 0.12, 0.24];
      lump(
        shape,
        [x, y, z],
        size,
        pick(shape, ['ochre', 'straw', 'timber', 'clay', 'cream'] as const, 'ochre'),
      );
    });
  }
};

const SPINES: readonly ColorName[] = [
  'red',
  'teal',
  'yellow',
  'navy',
  'green',
  'cream',
  'plum',
  'orange',
  'denim',
];

export const books: Goods = (shape, width) => {
  for (const y of [0.5, 1.1]) {
    shelf(shape, y, 0.2, width);
    // The step is the random thickness of the book, so x advances at the end of the body instead
    // of in the loop header.
    for (let x = -width / 2 + 0.08; x < width / 2 - 0.12; ) {
      const thick = 0.09 + shape.random() * 0.09;
      const high = 0.3 + shape.random() * 0.16;
      // About one book in seven is left out. Its thickness is still added to x below, which leaves
      // a gap of a believable size.
      if (shape.random() < 0.85)
        plate(
          shape,
          [x, y],
          [x + thick - 0.012, y + high],
          0.3 + shape.random() * 0.04,
          pick(shape, SPINES, 'red'),
        );
      x += thick;
    }
  }
  // Face-out books on the floor, leaning back. There are at least two, even in a narrow window.
  repeat(Math.max(2, Math.round(width / 0.55)), -width / 2 + 0.3, width / 2 - 0.3, (x) =>
    shape.within({ at: [x, 0.02, 0.5], pitch: -0.25 }, () =>
      box(shape, [0, 0, 0], [0.3, 0.38, 0.05], pick(shape, SPINES, 'red'), { without: ['back', 'bottom'] }),
    ),
  );
};

export const clothes: Goods = (shape, width) => {
  const count = Math.max(1, Math.round(width / 1.15));
  // Divides the width into equal slots and centres a dress in each. A width of 2.7 gives two slots
  // of 1.35, with centres at ±0.675.
  repeat(count, -width / 2 + width / count / 2, width / 2 - width / count / 2, (x, i) => {
    // Colours follow the position rather than chance, so neighbours differ.
    const dress = (['red', 'yellow', 'teal', 'pink', 'navy'] as const)[i % 5] ?? 'red';
    // From hem to waist, shoulders and neck, as pairs of radius and height above the stand.
    lathe(
      shape,
      [x, 0.1, 0.4],
      [
        [0.3, 0],
        [0.13, 0.85],
        [0.2, 1.25],
        [0.06, 1.36],
      ],
      5,
      lit(dress, 0, 1.4, 0.75, 1),
      { facets: true },
    );
    box(shape, [x, 1.48, 0.4], [0.17, 0.22, 0.17], 'cream', { without: ['back', 'bottom'] });
  });
};

/** Two rows of bouquets. */
export const flowers: Goods = (shape, width) => {
  const blooms: readonly ColorName[] = ['pink', 'yellow', 'red', 'purple', 'white', 'orange'];
  for (const [y, z] of [
    [0.02, 0.5],
    [0.72, 0.2],
  ] as const) {
    if (y > 0.1) shelf(shape, y, z, width, 'timberGrey');
    repeat(Math.floor(width / 0.62), -width / 2 + 0.32, width / 2 - 0.32, (x) => {
      plate(shape, [x - 0.11, y], [x + 0.11, y + 0.22], z + 0.1, 'clay');
      // A fan of leaves leaning forward, its foot tucked behind the pot's rim and its top edge
      // hidden in the blooms.
      shape.face(
        [
          [x - 0.1, y + 0.2, z + 0.08],
          [x + 0.1, y + 0.2, z + 0.08],
          [x + 0.29, y + 0.46, z + 0.16],
          [x - 0.29, y + 0.46, z + 0.16],
        ],
        'leaf',
      );
      lump(shape, [x, y + 0.42, z + 0.05], [0.62, 0.16, 0.28], pick(shape, blooms, 'pink'));
      // The smaller heap starts at 0.54, just inside the lower one, which ends at 0.58.
      lump(shape, [x, y + 0.54, z], [0.34, 0.14, 0.24], pick(shape, blooms, 'pink'));
    });
  }
};

/** Crates tilted towards the window. */
export const fruit: Goods = (shape, width) => {
  const kinds: readonly ColorName[] = ['red', 'orange', 'yellow', 'leafLight', 'green', 'plum'];
  for (const [y, z] of [
    [0.1, 0.5],
    [0.5, 0.15],
  ] as const) {
    // The market's stall width of 3.2 gives 4 crates in a row, 0.8 apart and 0.7 wide.
    repeat(Math.floor(width / 0.75), -width / 2 + 0.4, width / 2 - 0.4, (x) =>
      shape.within({ at: [x, y, z], pitch: 0.35 }, () => {
        box(shape, [0, 0, 0], [0.7, 0.18, 0.4], 'timber', { without: ['back', 'bottom'] });
        // Sunk 0.01 into the crate, whose top is at 0.18, and drawn in the same tilted frame so
        // that both lean together.
        lump(shape, [0, 0.17, 0], [0.62, 0.12, 0.34], pick(shape, kinds, 'red'));
      }),
    );
  }
};

/** Tables with cups under hanging lamps, in front of a bar with bottles; modelled for a front view only. */
export const tables: Goods = (shape, width) => {
  // The bar spans the full width, so its ends are left out.
  box(shape, [0, 0, 0.1], [width, 0.62, 0.2], 'timberDark', {
    without: ['back', 'left', 'right'],
    top: 'timber',
  });
  shelf(shape, 1.15, 0.1, width * 0.9);
  const bottles: readonly ColorName[] = ['green', 'red', 'yellow', 'teal', 'plum', 'orange'];
  repeat(Math.floor(width / 0.3), -width * 0.42, width * 0.42, (x) => {
    // Leaves about a fifth of the places empty, so the row looks used.
    if (shape.random() < 0.2) return;
    const high = 0.16 + shape.random() * 0.16;
    plate(shape, [x - 0.05, 1.15], [x + 0.05, 1.15 + high], 0.16, pick(shape, bottles, 'green'));
  });
  // One table per 1.3 of width, but at least one.
  repeat(Math.max(1, Math.round(width / 1.3)), -width / 2 + 0.65, width / 2 - 0.65, (x) => {
    plate(shape, [x - 0.04, 0], [x + 0.04, 0.5], 0.55, 'iron');
    box(shape, [x, 0.5, 0.55], [0.66, 0.06, 0.4], 'trim', { without: ['back', 'left', 'right', 'bottom'] });
    for (const side of [-0.15, 0.13])
      plate(shape, [x + side - 0.05, 0.56], [x + side + 0.05, 0.68], 0.6, 'orange');
    plate(shape, [x - 0.015, 1.6], [x + 0.015, 2.4], 0.5, 'iron');
    // The shade reaches up to 1.67 and swallows the lower end of its cord at 1.6.
    lump(shape, [x, 1.5, 0.5], [0.38, 0.17, 0.34], 'yellow');
  });
};

/** An office lobby: desk, painting and plants. */
export const lobby: Goods = (shape, width) => {
  // Half the width up to a limit: 1.8 in a window of 3.6, and 2.2 from 4.4 upwards.
  box(shape, [0, 0, 0.35], [Math.min(2.2, width * 0.5), 0.98, 0.4], 'timber', {
    without: ['back'],
    top: 'trim',
  });
  box(shape, [0, 1.5, 0.03], [Math.min(1.8, width * 0.45), 0.9, 0.04], 'orange', { without: ['back'] });
  for (const side of [-1, 1]) {
    const x = side * (width / 2 - 0.45);
    box(shape, [x, 0, 0.45], [0.42, 0.45, 0.42], 'white', { without: ['back', 'bottom'] });
    lump(shape, [x, 0.45, 0.45], [0.7, 0.55, 0.5], 'leafDeep');
    // Starts 0.1 below the top of the lower foliage, so the two heaps read as one plant.
    lump(shape, [x, 0.9, 0.45], [0.5, 0.55, 0.4], 'leaf');
  }
};

/** Seats along a wall, with a plant at their end. */
export const seats: Goods = (shape, width) => {
  // Seat spacing is 0.21 of the width: 0.756 for a width of 3.6, just over the seat's 0.75. In a
  // narrower window the seats run into one another.
  repeat(3, -width * 0.3, width * 0.12, (x) => lump(shape, [x, 0.1, 0.45], [0.75, 0.5, 0.5], 'teal'));
  lump(shape, [width * 0.36, 0, 0.4], [0.5, 0.5, 0.4], 'white');
  lump(shape, [width * 0.36, 0.45, 0.4], [0.8, 1.1, 0.5], 'leaf');
};
