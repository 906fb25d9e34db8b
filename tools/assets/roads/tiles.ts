// Road tiles, 16 m square. Kerbs, gutters and lines match at every connecting edge, and the centre line's dashes keep
// their spacing across tiles.
import { circle, type Point2, rectangle } from '../geometry/outline.ts';
import type { Shape } from '../geometry/shape.ts';
import type { DrawModel } from '../modelKit.ts';
import { arc, flat, HALF, KERB, KERB_WIDTH, kerb, offsetPath, pavement, RISE, strip } from './ground.ts';

const GUTTER = 0.34;
const LINE = 0.12;
/** From the road's centre to the inner side of its edge line. */
const LANES = KERB - GUTTER - LINE;
const CORNER = HALF - KERB;
/** X boundaries of the dash pattern: half gap, dash, gap, dash, half gap. */
const DASH_PATTERN = [-HALF, -6, -2, 2, 6, HALF] as const;
const PALE = { color: 'paving', shade: 1 } as const;
const DIM = { color: 'paving', shade: 0.9 } as const;

const quarter = (path: readonly Point2[], turns: number): readonly Point2[] =>
  turns === 0 ? path : quarter(path, turns - 1).map(([x, z]): Point2 => [-z, x]);

/** The kerb around the south-east corner, rotated by quarter turns (south-west next). */
const corner = (turns: number): readonly Point2[] => quarter(arc(HALF, HALF, CORNER, -1, -2, 4), turns);

/** A kerb along the north side, with a vertex at each x. */
const north = (...xs: readonly number[]): readonly Point2[] => xs.map((x) => [x, -KERB]);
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

/** The edge of the asphalt: at the edge line, or at the gutter where there is no line. */
const roadside = (path: readonly Point2[], line: boolean): readonly Point2[] =>
  offsetPath(path, -GUTTER - (line ? LINE : 0));

const dash = (x0: number, x1: number): readonly Point2[] => rectangle(x0, -0.07, x1, 0.07);

/** The stop line for traffic from the east, rotated by quarter turns for south, west and north. */
const stopLine = (turns: number): readonly Point2[] =>
  quarter(rectangle(7.1, -LANES + 0.25, 7.5, -0.25), turns);

function paint(shape: Shape, outline: readonly Point2[], markings: readonly (readonly Point2[])[]): void {
  flat(shape, outline, 0, 'asphalt', markings);
  for (const marking of markings) flat(shape, marking, 0, 'marking');
}

/** A round manhole cover with a bright rim and two bars, so that nobody takes it for a shadow. */
function manhole(shape: Shape, x: number, z: number): readonly Point2[] {
  const ring = (radius: number) => circle(radius, 12, 0.5).map(([dx, dz]): Point2 => [x + dx, z + dz]);
  const bars = [-0.11, 0.11].map((at) => rectangle(x - 0.2, z + at - 0.035, x + 0.2, z + at + 0.035));
  flat(shape, ring(0.42), 0, 'steel', [ring(0.34)]);
  flat(shape, ring(0.34), 0, 'iron', bars);
  for (const bar of bars) flat(shape, bar, 0, 'steel');
  return ring(0.42);
}

const straight: DrawModel = (shape) => {
  sidewalk(shape, 0);
  sidewalk(shape, 2);
  const cover = manhole(shape, 4.6, 2.5);
  const dashes = [dash(DASH_PATTERN[1], DASH_PATTERN[2]), dash(DASH_PATTERN[3], DASH_PATTERN[4])];
  flat(shape, rectangle(-HALF, -LANES, HALF, LANES), 0, 'asphalt', [...dashes, cover]);
  for (const marking of dashes) flat(shape, marking, 0, 'marking');
};

const ZEBRA_STRIPES = 7;
const ZEBRA_HALF = 4.55;
const zebraArea = rectangle(5.6, -ZEBRA_HALF, 7.6, ZEBRA_HALF);

/** A zebra crossing: alternating bands of marking and asphalt. */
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

/** A dead end with a turning circle. */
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
  paint(shape, roadside(around, true), [dash(DASH_PATTERN[3], DASH_PATTERN[4])]);
};

/** A small paved square. */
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
