/*
 * Draws tall detailed towers, each as a self-contained model that stacks its parts from the ground
 * up. A model places its plan so that the front wall lies at `front`, adds a lobby and a named
 * porch, then raises glass walls in multiples of the storey height and ends with roof equipment.
 * Heights are passed along in local variables, so a part placed higher up depends on the row
 * counts below it. No state is shared between models apart from the storey constant.
 */
import type { Vector3Tuple } from '#core/vector.ts';
import { coolingUnit } from '../buildings/details.ts';
import { glassWalls, paneOf, plate } from '../buildings/glass.ts';
import { around, cornice, deck, moulding, parapet, plan, soffit } from '../buildings/plan.ts';
import { antenna } from '../buildings/roofEquipment.ts';
import { circle, type Point2, rectangle } from '../geometry/outline.ts';
import { lit } from '../geometry/shape.ts';
import { beam, box, extrude, lathe, repeat } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import { lump } from './goods.ts';
import { hedge } from './planting.ts';
import { hall, porch } from './towerFoot.ts';

const STOREY = 3.3;

/** Blue glass under a roof that is cut at a slant. */
export const slantedTower: DrawModel = (shape) => {
  const front = 5;
  // The centre lies half the plan's depth behind the front wall, since 10.9 / 2 = 5.45. Changing
  // the depth means changing this number too, or the porch leaves the wall.
  const z = front - 5.45;
  const [w, d] = [12, 10.9];
  const house = plan(w, d, 0, z);
  hall(shape, house, w, 5.2, 'slate', 'green');
  porch(shape, 4.3, front, 3.6, 'AZURE', 'green');
  const rows = 15;
  const top = 5.2 + rows * STOREY;
  glassWalls(shape, house, 5.2, rows * STOREY, {
    bay: 1.5,
    rows,
    depth: 0.16,
    corner: 0.3,
    share: 2,
    posts: { width: 0.12, paint: 'steel' },
    bands: { height: 0.5, back: 0.05, paint: 'denim' },
  });
  // The wedge on top is glazed on three sides.
  const rise = 9;
  const [x0, x1, z0, z1] = [-w / 2, w / 2, z - d / 2, z + d / 2];
  // The profile is drawn in x and y and extruded along z: 1 m high at the left edge, 9 m at the
  // right.
  const wedge: readonly Point2[] = [
    [x0, top],
    [x1, top],
    [x1, top + rise],
    [x0, top + 1],
  ];
  extrude(shape, wedge, z0, z1, 'denim');
  // A scale of -1 in z mirrors the back panel, so its 0.02 offset also points away from the wedge.
  for (const [at, side] of [
    [z1, 1],
    [z0, -1],
  ] as const)
    shape.within({ at: [0, 0, at], scale: [1, 1, side] }, () =>
      shape.face(
        wedge.map(([x, y]): Vector3Tuple => [x, y, 0.02]),
        lit('pane6', top, top + rise, 0.5, 1),
      ),
    );
  // The origin moves up to `top` here, so the gradient runs from 0 to `rise`, while the front and
  // back panels above use absolute heights.
  shape.within({ at: [x1, top, z], yaw: Math.PI / 2 }, () =>
    plate(shape, [-d / 2, 0], [d / 2, rise], 0.02, lit('pane5', 0, rise, 0.5, 1)),
  );
  for (const edge of [z0, z1])
    beam(shape, [x0, top + 0.95, edge], [x1, top + rise - 0.05, edge], [0.3, 0.3], 'trim');
  repeat(7, x0 + 1.6, x1 - 1.6, (x) => {
    // Follows the slanted roof line: at x = 0 the post is 1 + 0.5 * 8 = 5 high.
    const high = 1 + ((x - x0) / w) * (rise - 1);
    for (const edge of [z0 - 0.03, z1 + 0.03])
      box(shape, [x, top, edge], [0.12, high, 0.1], 'steel', { without: ['top', 'bottom'] });
  });
  antenna(shape, [x1 - 0.6, top + rise, z], 7);
};

/** Stone piers and four setbacks under a needle. */
export const needleTower: DrawModel = (shape) => {
  const front = 5;
  const z = front - 5.35;
  const ground = plan(12.6, 10.7, 0, z);
  hall(shape, ground, 12.6, 5.6, 'stone', 'blue');
  porch(shape, 4.7, front, 3.8, 'EMBER ONE', 'blue');
  cornice(shape, ground, 5.3, 'trim', 0.25, 0.5);
  deck(shape, ground, 5.75, 'gravel');
  // Listed from bottom to top, since the loop carries the height forward. The 18 rows add 59.4 to
  // the starting 5.6, which puts the needle's foot at 65.
  const tiers = [
    { width: 11.8, depth: 10, rows: 8 },
    { width: 9.4, depth: 8.6, rows: 5 },
    { width: 7, depth: 6.6, rows: 3 },
    { width: 4.6, depth: 4.4, rows: 2 },
  ];
  let y = 5.6;
  for (const { width, depth, rows } of tiers) {
    const outline = plan(width, depth, 0, z);
    const height = rows * STOREY;
    glassWalls(shape, outline, y, height, {
      bay: 1.6,
      rows,
      depth: 0.45,
      corner: 0.9,
      share: 2,
      posts: { width: 0.62, paint: lit('cream', 0, height, 0.86) },
      bands: { height: 1, back: 0.28, paint: 'stoneDark' },
    });
    // The middle piers extend above the parapet.
    for (const side of [-1, 1])
      repeat(2, -width * 0.16, width * 0.16, (x) =>
        box(shape, [x, y + height, z + side * (depth / 2 - 0.2)], [0.5, 1.1, 0.4], 'cream', {
          without: ['bottom'],
        }),
      );
    // Must come after the middle piers, which still add `height` to the old y, and before the
    // parapet, which sits on this tier's top. The next tier starts from the same value.
    y += height;
    parapet(shape, outline, y, 0.6, 'cream', { coping: 'trim' });
  }
  lathe(
    shape,
    [0, y, z],
    [
      [1.6, 0],
      [1.5, 2.4],
      [0.9, 4],
      [0.5, 4.4],
      [0.12, 14],
      [0, 14.4],
    ],
    8,
    'copper',
    { facets: true },
  );
};

/** Two adjoining slabs of different height, with a roof garden. */
export const twinTower: DrawModel = (shape) => {
  const front = 5;
  const z = front - 5.45;
  const base = plan(13, 10.9, 0, z);
  hall(shape, base, 13, 5.2, 'white', 'orange');
  porch(shape, 4.3, front, 3.6, 'HALCYON', 'orange');
  deck(shape, base, 5.2, 'gravel');
  // The slabs are shifted 2 m against each other in depth and kept 0.2 apart in x, so their
  // neighbouring walls do not share a plane.
  const slabs = [
    { outline: rectangle(-6.3, z - 5.3, -0.1, z + 3.3), rows: 17, wall: 'white', band: 'white' },
    { outline: rectangle(0.1, z - 3.3, 6.3, z + 5.3), rows: 12, wall: 'slateDark', band: 'slate' },
  ] as const;
  for (const { outline, rows, wall, band } of slabs) {
    const height = rows * STOREY;
    glassWalls(shape, outline, 5.2, height, {
      bay: 1.5,
      rows,
      depth: 0.3,
      corner: 0.5,
      share: 2,
      posts: { width: 0.22, back: wall === 'white' ? 0 : 0.12, paint: lit(wall, 0, height, 0.86) },
      bands: { height: wall === 'white' ? 0.45 : 1, back: wall === 'white' ? 0.08 : 0, paint: band },
    });
    parapet(shape, outline, 5.2 + height, 0.8, wall, { coping: 'trim', deck: 'timberGrey' });
  }
  // The 12 here and the 17 below repeat the slabs' row counts. They give roofs at 44.8 and 61.3,
  // and must change together with the rows or the rooftop parts float or sink.
  const low = 5.2 + 12 * STOREY;
  hedge(shape, [3.2, low, front - 1], 5);
  coolingUnit(shape, [2, low, z - 1.4], 1.6);
  // An accent-coloured frame joins the slabs and extends over the lower one.
  for (const x of [0.4, 6]) box(shape, [x, low, z + 1], [0.4, 5.2, 0.4], 'orange', { without: ['bottom'] });
  // Rests on the four posts' tops and ends at z + 3.3 in front, level with the taller slab's face.
  box(shape, [3.2, low + 5.2, z + 1], [6, 0.4, 4.6], 'orange');
  const high = 5.2 + 17 * STOREY;
  box(shape, [-3.2, high, z - 1.5], [3.6, 2.6, 4], 'slate', { without: ['bottom'] });
  antenna(shape, [-4.2, high + 2.6, z - 2], 6);
  coolingUnit(shape, [-2.2, high + 2.6, z - 1.4], 1.6);
};

/** A round tower of white bands with a restaurant on top. */
export const roundTower: DrawModel = (shape) => {
  const front = 4.9;
  const z = front - 5.4;
  const ground = plan(12, 10.8, 0, z);
  hall(shape, ground, 12, 5, 'slate', 'purple');
  porch(shape, 4.2, front, 3.6, 'ORBIT', 'purple');
  parapet(shape, ground, 5, 0.4, 'slate', { coping: 'trim' });
  // The circle is centred on the origin, so its points are moved back by hand to the centre that
  // the rectangular plan receives as an argument.
  const ring = (radius: number): readonly Point2[] => circle(radius, 12, 0.5).map(([a, b]) => [a, b + z]);
  const rows = 15;
  const height = rows * STOREY;
  glassWalls(shape, ring(4.9), 5, height, {
    bay: 3,
    rows,
    depth: 0.35,
    corner: 0.24,
    posts: { width: 0.2, back: 0.2, paint: 'steel' },
    bands: { height: 1.1, back: 0, paint: lit('white', 0, height, 0.88) },
  });
  const top = 5 + height;
  // The collar flares by 0.5 and rises 1.6, which is where the restaurant's ring of 4.9 + 0.5 =
  // 5.4 begins.
  moulding(
    shape,
    ring(4.9),
    top,
    [
      [0, 0],
      [0.5, 1.2],
      [0.5, 1.6],
    ],
    'purple',
  );
  // The glass sits 0.1 behind the outline. One post at the left end of each wall is enough to
  // cover all corners of the closed ring.
  around(shape, ring(5.4), top + 1.6, (width) => {
    plate(shape, [-width / 2, 0], [width / 2, 2.6], -0.1, paneOf(shape, 0, 2.6));
    box(shape, [-width / 2, 0, -0.1], [0.16, 2.6, 0.2], 'trim', { without: ['back', 'top', 'bottom'] });
  });
  moulding(
    shape,
    ring(5.4),
    top + 4.2,
    [
      [-0.1, 0],
      [0.25, 0.1],
      [0.25, 0.5],
      [-2.6, 1.7],
    ],
    'white',
  );
  // Closes the hole left by the roof moulding, which leans in by 2.6 from 5.4 to 2.8 and climbs
  // 1.7 from 4.2 to 5.9.
  deck(shape, ring(2.8), top + 5.9, 'white');
  lathe(
    shape,
    [0, top + 5.9, z],
    [
      [1, 0],
      [0.8, 2],
      [0.3, 2.4],
      [0.08, 12],
      [0, 12.2],
    ],
    8,
    'purple',
    { facets: true },
  );
};

/** A steel frame with crossed braces around dark glass; trees stand in a gap of three storeys. */
export const bracedTower: DrawModel = (shape) => {
  const front = 5;
  const z = front - 5.45;
  const [w, d] = [12.4, 10.9];
  const house = plan(w, d, 0, z);
  hall(shape, house, w, 5.6, 'slate', 'red');
  porch(shape, 4.7, front, 3.6, 'IRONWOOD', 'red');
  // The glass lies 0.6 inside the plan on all sides to leave room for the frame.
  const inner = plan(w - 1.2, d - 1.2, 0, z);
  const glass = {
    bay: 1.6,
    depth: 0.12,
    corner: 0.2,
    share: 2,
    posts: { width: 0.1, paint: 'iron' },
    bands: { height: 0.6, back: 0.04, paint: 'slateDark' },
  } as const;
  // Floor of the garden, its ceiling and the main roof: 32, 38.6 and 65.
  const [low, gap, high] = [5.6 + 8 * STOREY, 5.6 + 10 * STOREY, 5.6 + 18 * STOREY];
  deck(shape, house, 5.6, 'gravel');
  glassWalls(shape, inner, 5.6, low - 5.6, { ...glass, rows: 8 });
  deck(shape, house, low, 'grass');
  // The overrides must follow the spread, or the shared bay of 1.6 would win over 2.5.
  glassWalls(shape, plan(5, 5, 0, z), low, gap - low, { ...glass, bay: 2.5, rows: 2 });
  // The upper block hangs over the open garden, so its underside is visible and needs a surface.
  soffit(shape, inner, gap, { color: 'timber', shade: 0.7 });
  glassWalls(shape, inner, gap, high - gap, { ...glass, rows: 8 });
  for (const [x, tz] of [
    [-4.2, 3.6],
    [4, 3.4],
    [-4, -3.6],
    [4.2, -3.4],
    [0.3, 4],
  ] as const) {
    box(shape, [x, low, z + tz], [0.2, 1.6, 0.2], 'bark', { without: ['top', 'bottom'] });
    lump(shape, [x, low + 1.4, z + tz], [2.2, 2.6, 2], 'leaf', true);
  }
  // The frame: corner posts, rings and a cross for every eight storeys.
  const [a, b] = [w / 2 - 0.3, d / 2 - 0.3];
  for (const x of [-a, a])
    for (const side of [-b, b])
      box(shape, [x, 5.6, z + side], [0.6, high - 5.6 + 1.2, 0.6], 'trim', { without: ['bottom'] });
  // This outline passes through the post centres, so the ends of rings and braces disappear inside
  // the posts. Its base height is 0, which keeps the y values absolute.
  around(shape, plan(w - 0.6, d - 0.6, 0, z), 0, (width) => {
    for (const y of [low, gap, high])
      box(shape, [0, y - 0.35, 0], [width, 0.7, 0.4], 'trim', { without: ['left', 'right'] });
    // The two spans leave out the garden between `low` and `gap`, which stays free of braces.
    for (const [from, to] of [
      [5.8, low],
      [gap, high],
    ] as const)
      for (const side of [-1, 1])
        beam(shape, [(side * width) / 2, from, 0], [(-side * width) / 2, to, 0], [0.4, 0.36], 'trim', {
          without: ['top', 'bottom'],
        });
  });
  parapet(shape, inner, high, 1, 'slateDark', { coping: 'trim' });
  box(shape, [1, high, z - 1], [5, 2.6, 4], 'red', { without: ['bottom'] });
  coolingUnit(shape, [-3.4, high, z], 1.8);
  antenna(shape, [2.6, high + 2.6, z - 2], 6);
};
