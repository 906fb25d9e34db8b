/*
 * Draws tables, seats, storage and lamps for the kit, each standing on y = 0 around the origin. A
 * draw function adds its visible parts to the builder's shape and, mostly as a few coarse boxes,
 * the solids that stand for them. Round things are lathe profiles, given as points of radius and
 * height. The sizes in the exported table are written out again by hand, so a change of dimensions
 * in a draw function has to be repeated there.
 */
import type { Point2 } from '../geometry/outline.ts';
import type { Shape } from '../geometry/shape.ts';
import { box, lathe, repeat, rod } from '../geometry/solids.ts';
import type { ColorName } from '../palette/colors.ts';
import type { Piece, PieceBuilder } from './piece.ts';

function table(piece: PieceBuilder): void {
  const [width, height, depth] = [1.6, 0.75, 0.9];
  piece.part([0, height - 0.045, 0], [width, 0.045, depth], 'timber', { bevel: 0.01 });
  // One loop serves both axes: `side` places a rail along the front or back and one at the left or
  // right end, and `end` adds two legs, four in all. Only top and legs are solid.
  for (const side of [-1, 1]) {
    const z = side * (depth / 2 - 0.1);
    box(piece.shape, [0, height - 0.14, z], [width - 0.24, 0.095, 0.025], 'timberDark');
    const x = side * (width / 2 - 0.1);
    box(piece.shape, [x, height - 0.14, 0], [0.025, 0.095, depth - 0.24], 'timberDark');
    for (const end of [-1, 1]) {
      piece.part([x, 0, end * (depth / 2 - 0.1)], [0.08, height - 0.045, 0.08], 'timberDark', {
        bevel: 0.01,
      });
    }
  }
}

function chair(piece: PieceBuilder): void {
  const { shape } = piece;
  const [width, seat, depth, height] = [0.46, 0.46, 0.46, 0.95];
  // The shift of 0.01 puts the front edge at 0.24, half of the 0.48 m depth in FURNITURE; the back
  // posts end just inside the other half.
  piece.part([0, seat - 0.04, 0.01], [width, 0.04, depth], 'timber', { bevel: 0.012 });
  for (const side of [-1, 1]) {
    const x = side * (width / 2 - 0.03);
    piece.part([x, 0, 0.19], [0.045, seat - 0.04, 0.045], 'timberDark', { bevel: 0.006 });
    box(shape, [x, 0, -0.215], [0.045, height, 0.045], 'timberDark', { bevel: 0.006 });
    box(shape, [x, 0.2, -0.01], [0.025, 0.035, 0.38], 'timberDark');
  }
  for (const y of [0.6, 0.74, 0.88]) box(shape, [0, y, -0.215], [width - 0.1, 0.07, 0.02], 'timber');
  // The back is solid as one upright slab, which also covers the rear legs, drawn above without
  // collision of their own.
  piece.solid([0, 0, -0.215], [width, height, 0.045]);
}

function bed(piece: PieceBuilder): void {
  const { shape } = piece;
  const [width, length] = [1.1, 2.1];
  const foot = length / 2;
  box(shape, [0, 0.18, 0], [width - 0.04, 0.16, length - 0.08], 'timberDark', { bevel: 0.008 });
  box(shape, [0, 0.34, 0], [width - 0.1, 0.18, length - 0.14], 'white', { bevel: 0.03 });
  box(shape, [0, 0.36, 0.32], [width - 0.04, 0.19, length - 0.74], 'teal', { bevel: 0.03 });
  // The turned-down edge is 5 mm thicker and wider than the blanket, so that their faces do not
  // share a plane.
  box(shape, [0, 0.36, -0.36], [width - 0.035, 0.195, 0.22], 'trim', { bevel: 0.03 });
  box(shape, [0, 0.51, -0.76], [0.66, 0.11, 0.36], 'trim', { bevel: 0.04 });
  for (const side of [-1, 1]) {
    const x = side * (width / 2 - 0.04);
    box(shape, [x, 0, 0.035 - foot], [0.08, 0.98, 0.07], 'timber', { bevel: 0.012 });
    box(shape, [x, 0, foot - 0.035], [0.08, 0.6, 0.07], 'timber', { bevel: 0.012 });
  }
  box(shape, [0, 0.3, 0.035 - foot], [width - 0.16, 0.6, 0.04], 'timber');
  box(shape, [0, 0.2, foot - 0.035], [width - 0.16, 0.34, 0.04], 'timber');
  // Flat at the height of the blanket, 0.36 + 0.19 = 0.55. The headboard gets its own box, since
  // it rises to 0.98.
  piece.solid([0, 0, 0], [width, 0.55, length]);
  piece.solid([0, 0, 0.035 - foot], [width, 0.98, 0.07]);
}

const BOOKS: readonly ColorName[] = ['red', 'navy', 'teal', 'ochre', 'plum', 'green', 'cream', 'slate'];

/** A row of books of different height and thickness. */
function books(shape: Shape, y: number, from: number, to: number): void {
  // The last book may start just before `to` and end almost 0.06 beyond it. The shelf's sides
  // begin at 0.56, so a row must not be given a `to` above 0.5. If `from` is not below `to`,
  // nothing is drawn.
  for (let x = from; x < to; ) {
    const thickness = 0.03 + shape.random() * 0.03;
    const height = 0.2 + shape.random() * 0.1;
    const color = BOOKS[Math.floor(shape.random() * BOOKS.length)] ?? 'red';
    box(shape, [x + thickness / 2, y, -0.01], [thickness - 0.003, height, 0.22], color, {
      without: ['back', 'bottom'],
    });
    x += thickness;
  }
}

function shelf(piece: PieceBuilder): void {
  const { shape } = piece;
  const [width, height, depth] = [1.2, 2, 0.36];
  for (const side of [-1, 1]) {
    box(shape, [side * (width / 2 - 0.02), 0, 0], [0.04, height, depth], 'timber', { bevel: 0.006 });
  }
  box(shape, [0, 0.06, 0.01 - depth / 2], [width - 0.08, height - 0.08, 0.015], 'timberDark');
  repeat(6, 0.06, height - 0.04, (y) => box(shape, [0, y, 0], [width - 0.08, 0.03, depth - 0.01], 'timber'));
  // The top of the nth board from below, counted from 0. The boards' undersides go from 0.06 to
  // 1.96 in five steps of 0.38, and each is 0.03 thick, so board(2) is 0.09 + 0.76 = 0.85.
  const board = (n: number) => 0.09 + (n * (height - 0.1)) / 5;
  books(shape, board(1), -0.54, 0.1);
  books(shape, board(2), -0.2, 0.5);
  books(shape, board(3), -0.54, 0.34);
  box(shape, [0.3, board(1), 0], [0.34, 0.2, 0.24], 'straw', { bevel: 0.01 });
  box(shape, [-0.28, board(0), 0], [0.5, 0.26, 0.28], 'denim', { bevel: 0.01 });
  const vase: readonly Point2[] = [
    [0, 0],
    [0.05, 0],
    [0.09, 0.1],
    [0.04, 0.19],
    [0.05, 0.22],
    [0, 0.2],
  ];
  lathe(shape, [-0.36, board(2), 0], vase, 10, 'orange');
  lathe(shape, [0.3, board(4), 0], vase, 10, 'copper');
  piece.solid([0, 0, 0], [width, height, depth]);
}

/**
 * Starts and ends on the axis, radius 0, so that the lathe closes the shade at the bottom and the
 * top.
 */
const shade = (bottom: number, top: number, from: number, to: number): readonly Point2[] => [
  [0, bottom],
  [from, bottom],
  [to, top],
  [0, top],
];

function floorLamp(piece: PieceBuilder): void {
  const { shape } = piece;
  const stand: readonly Point2[] = [
    [0, 0],
    [0.16, 0],
    [0.16, 0.02],
    [0.03, 0.045],
    [0.014, 0.08],
    [0.014, 1.3],
  ];
  lathe(shape, [0, 0, 0], stand, 14, 'iron');
  // Begins at 1.27, below the stand's end at 1.3, so that the open end of the stand is hidden
  // inside. The table lamp overlaps by 2 cm in the same way.
  lathe(shape, [0, 0, 0], shade(1.27, 1.6, 0.22, 0.13), 16, 'bulb');
  piece.solid([0, 0, 0], [0.32, 0.05, 0.32]);
  piece.solid([0, 0, 0], [0.04, 1.3, 0.04]);
  // A box between the shade's widths of 0.44 at the bottom and 0.26 at the top.
  piece.solid([0, 1.27, 0], [0.36, 0.33, 0.36]);
}

function tableLamp(piece: PieceBuilder): void {
  const { shape } = piece;
  const foot: readonly Point2[] = [
    [0, 0],
    [0.07, 0],
    [0.1, 0.07],
    [0.07, 0.16],
    [0.02, 0.2],
    [0.015, 0.26],
  ];
  lathe(shape, [0, 0, 0], foot, 12, 'teal');
  lathe(shape, [0, 0, 0], shade(0.24, 0.46, 0.15, 0.09), 14, 'bulb');
  piece.solid([0, 0, 0], [0.26, 0.46, 0.26]);
}

/** A lantern whose back plate touches the wall. */
function wallLamp(piece: PieceBuilder): void {
  const { shape } = piece;
  // The back of the plate is at z = -0.12, half the depth of 0.24. The lantern's axis is at 0.02,
  // so that its cap, 0.1 in radius, ends at +0.12.
  box(shape, [0, 0.08, -0.11], [0.12, 0.26, 0.02], 'iron', { bevel: 0.005 });
  rod(shape, [0, 0.29, -0.1], [0, 0.33, 0.02], 0.01, 6, 'iron');
  const cap: readonly Point2[] = [
    [0.1, 0.26],
    [0.03, 0.33],
    [0, 0.35],
  ];
  lathe(shape, [0, 0, 0.02], cap, 8, 'iron', { facets: true });
  lathe(shape, [0, 0, 0.02], shade(0.05, 0.26, 0.055, 0.08), 8, 'bulb', { facets: true });
  lathe(
    shape,
    [0, 0, 0.02],
    [
      [0, 0],
      [0.06, 0.03],
      [0.06, 0.055],
    ],
    8,
    'iron',
    { facets: true },
  );
  piece.solid([0, 0, 0], [0.2, 0.35, 0.24]);
}

const furniture = (label: string, size: Piece['size'], draw: Piece['draw']): Piece => ({
  label,
  category: 'Furniture',
  size,
  snap: 0.1,
  draw,
});

export const FURNITURE = {
  table: furniture('Table', [1.6, 0.75, 0.9], table),
  chair: furniture('Chair', [0.46, 0.95, 0.48], chair),
  bed: furniture('Bed', [1.1, 0.98, 2.1], bed),
  shelf: furniture('Shelf', [1.2, 2, 0.36], shelf),
  'lamp-floor': furniture('Floor lamp', [0.44, 1.6, 0.44], floorLamp),
  'lamp-table': furniture('Table lamp', [0.3, 0.46, 0.3], tableLamp),
  'lamp-wall': furniture('Wall lamp', [0.2, 0.35, 0.24], wallLamp),
} satisfies Record<string, Piece>;
