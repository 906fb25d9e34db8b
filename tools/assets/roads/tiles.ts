// Road tiles, 16 m square. At an edge where a road goes on, every tile has the same kerbs, gutters and lines, and
// the dashes of the middle line keep their beat from tile to tile.
import type { DrawModel } from '../modelKit.ts';
import { circle, type Point2, rectangle } from '../outline.ts';
import type { Shape } from '../shape.ts';
import { arc, beside, flat, HALF, KERB, KERB_WIDTH, kerb, pavement, RISE, strip } from './ground.ts';

const GUTTER = 0.34;
const LINE = 0.12;
/** From the middle of the road to the inner side of its edge line. */
const LANES = KERB - GUTTER - LINE;
const CORNER = HALF - KERB;
/** Along x, from the tile's west edge: dash, gap, dash between two half gaps. */
const BEAT = [-HALF, -6, -2, 2, 6, HALF] as const;
const PALE = { color: 'paving', shade: 1 } as const;
const DIM = { color: 'paving', shade: 0.9 } as const;

const quarter = (path: readonly Point2[], turns: number): readonly Point2[] =>
  turns === 0 ? path : quarter(path, turns - 1).map(([x, z]): Point2 => [-z, x]);

/** The kerb around the south-east corner, and around the others by quarter turns to the south-west and on. */
const corner = (turns: number): readonly Point2[] => quarter(arc(HALF, HALF, CORNER, -1, -2, 4), turns);

/** A kerb along the north side, with a corner at each of the places. */
const north = (...places: readonly number[]): readonly Point2[] => places.map((x) => [x, -KERB]);
const SLABS = [-HALF, -6, -4, -2, 0, 2, 4, 6, HALF] as const;

function gutter(shape: Shape, path: readonly Point2[], line = true): void {
  strip(shape, path, [-GUTTER, 0], [0, 0], 'asphaltDark');
  if (line) strip(shape, path, [-GUTTER - LINE, 0], [-GUTTER, 0], 'marking');
}

/** The pavement along one side of a tile, in two rows of slabs, and a drain in its gutter. */
function sidewalk(shape: Shape, turns: number): void {
  const side = north(-HALF, HALF);
  const drain = north(-HALF, -0.3, 0.3, HALF);
  shape.within({ yaw: (-turns * Math.PI) / 2 }, () => {
    strip(shape, drain, [-GUTTER, 0], [0, 0], (i) => (i === 1 ? 'iron' : 'asphaltDark'));
    strip(shape, side, [-GUTTER - LINE, 0], [-GUTTER, 0], 'marking');
    kerb(shape, side);
    const middle = (KERB_WIDTH + CORNER) / 2;
    strip(shape, north(...SLABS), [KERB_WIDTH, RISE], [middle, RISE], (i) => (i % 2 === 0 ? PALE : DIM));
    strip(shape, north(...SLABS), [middle, RISE], [CORNER, RISE], (i) => (i % 2 === 0 ? DIM : PALE));
  });
}

function corners(shape: Shape, turns: readonly number[], line: boolean): void {
  for (const turn of turns) {
    gutter(shape, corner(turn), line);
    pavement(shape, corner(turn), quarter([[HALF, HALF]], turn), DIM);
  }
}

/** Where the lines end at the gutter, the lanes reach out to it. */
const roadside = (path: readonly Point2[], line: boolean): readonly Point2[] =>
  beside(path, -GUTTER - (line ? LINE : 0));

const dash = (x0: number, x1: number): readonly Point2[] => rectangle(x0, -0.07, x1, 0.07);

/** Halts the traffic that comes from the east, and from the south, west and north by quarter turns. */
const stopLine = (turns: number): readonly Point2[] =>
  quarter(rectangle(7.1, -LANES + 0.25, 7.5, -0.25), turns);

function paint(shape: Shape, outline: readonly Point2[], markings: readonly (readonly Point2[])[]): void {
  flat(shape, outline, 0, 'asphalt', markings);
  for (const marking of markings) flat(shape, marking, 0, 'marking');
}

const straight: DrawModel = (shape) => {
  sidewalk(shape, 0);
  sidewalk(shape, 2);
  const cover = circle(0.42, 8, 0.5).map(([x, z]): Point2 => [x + 4.6, z + 2.5]);
  const dashes = [dash(BEAT[1], BEAT[2]), dash(BEAT[3], BEAT[4])];
  flat(shape, rectangle(-HALF, -LANES, HALF, LANES), 0, 'asphalt', [...dashes, cover]);
  for (const marking of dashes) flat(shape, marking, 0, 'marking');
  flat(shape, cover, 0, 'iron');
};

const ZEBRA_STRIPES = 7;
const ZEBRA_HALF = 4.55;
const zebraArea = rectangle(5.6, -ZEBRA_HALF, 7.6, ZEBRA_HALF);

/** Stripes and the road between them, edge to edge. */
function zebra(shape: Shape, turns: number): void {
  const bands = ZEBRA_STRIPES * 2 - 1;
  for (let i = 0; i < bands; i++) {
    const at = (edge: number) => -ZEBRA_HALF + (edge * ZEBRA_HALF * 2) / bands;
    flat(
      shape,
      quarter(rectangle(5.6, at(i), 7.6, at(i + 1)), turns),
      0,
      i % 2 === 0 ? 'marking' : 'asphalt',
    );
  }
}

function crossing(shape: Shape, arms: readonly number[], walk: boolean): void {
  const tee = arms.length === 3;
  const around = tee ? [0, 1] : [0, 1, 2, 3];
  if (tee) sidewalk(shape, 0);
  corners(shape, around, false);
  const outline = around.flatMap((turn) => roadside(corner(turn), false));
  if (tee) {
    outline.push([-HALF, -LANES], [HALF, -LANES]);
  }
  if (walk) {
    const zebras = arms.map((turn) => quarter(zebraArea, turn));
    flat(shape, outline, 0, 'asphalt', zebras);
    for (const turn of arms) zebra(shape, turn);
  } else {
    paint(shape, outline, arms.map(stopLine));
  }
}

const bend: DrawModel = (shape) => {
  const [x, z] = [-HALF, HALF];
  const outer = arc(x, z, HALF + KERB, -1, 0, 9);
  const inner = corner(1);
  gutter(shape, outer);
  gutter(shape, inner);
  pavement(shape, inner, [[x, z]], DIM);
  pavement(
    shape,
    outer,
    [
      [HALF, HALF],
      [HALF, -HALF],
      [-HALF, -HALF],
    ],
    PALE,
  );
  const dashes = [
    [-0.84, -0.56],
    [-0.44, -0.16],
  ].map(([from = 0, to = 0]) => [
    ...arc(x, z, HALF + 0.07, from, to, 3),
    ...arc(x, z, HALF - 0.07, to, from, 3),
  ]);
  paint(shape, [...roadside(outer, true), ...roadside(inner, true)], dashes);
};

/** A road that ends in a round turning place. */
const end: DrawModel = (shape) => {
  const around: readonly Point2[] = [[HALF, KERB], ...arc(0, 0, KERB, 1, 3, 12), [HALF, -KERB]];
  gutter(shape, around);
  pavement(
    shape,
    around,
    [
      [HALF, -HALF],
      [-HALF, -HALF],
      [-HALF, HALF],
      [HALF, HALF],
    ],
    PALE,
  );
  paint(shape, roadside(around, true), [dash(BEAT[3], BEAT[4])]);
};

/** A small paved place. */
const square: DrawModel = (shape) => {
  const ring = (radius: number) => circle(radius, 16);
  const outer = rectangle(-HALF, -HALF, HALF, HALF);
  const inner = rectangle(-KERB, -KERB, KERB, KERB);
  flat(shape, outer, RISE, DIM, [inner]);
  flat(shape, inner, RISE, PALE, [ring(3.6)]);
  flat(shape, ring(3.6), RISE, 'kerb', [ring(3.2)]);
  flat(shape, ring(3.2), RISE, 'pavingDark', [ring(1.2)]);
  flat(shape, ring(1.2), RISE, 'kerb');
};

export const TILES: Readonly<Record<string, DrawModel>> = {
  'road-straight': straight,
  'road-intersection': (shape) => crossing(shape, [0, 1, 2], false),
  'road-intersection-path': (shape) => crossing(shape, [0, 1, 2], true),
  'road-crossroad': (shape) => crossing(shape, [0, 1, 2, 3], false),
  'road-crossroad-path': (shape) => crossing(shape, [0, 1, 2, 3], true),
  'road-bend': bend,
  'road-end': end,
  'road-square': square,
};
