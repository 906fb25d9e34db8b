/*
 * Draws two finished towers, a block of flats and a stepped tower with a crown. Both build their
 * own ground storey from wall openings, add the shared porch, then stack glass walls and roof
 * parts on top. The flats derive their heights from the storey size, whereas the stepped tower
 * lists them as fixed numbers that have to be kept consistent by hand.
 */
import { coolingUnit, railing } from '../buildings/details.ts';
import { glassWalls } from '../buildings/glass.ts';
import { cornice, deck, moulding, parapet, plan, stringCourse } from '../buildings/plan.ts';
import { antenna, stairHouse } from '../buildings/roofEquipment.ts';
import { entrance, shopWindow } from '../buildings/shopfront.ts';
import { walls } from '../buildings/storeys.ts';
import { cutRectangle, type Point2 } from '../geometry/outline.ts';
import { lit } from '../geometry/shape.ts';
import { box, repeat } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import { lobby, tables } from './goods.ts';
import { hedge } from './planting.ts';
import { porch } from './towerFoot.ts';

/** Twelve storeys of flats with staggered balconies. */
export const flats: DrawModel = (shape) => {
  const front = 4.6;
  const z = front - 5;
  const house = plan(12, 10, 0, z);
  walls(shape, house, 0, 4.4, 'slate', {
    front: [
      shopWindow(-3.7, 0.4, 3.6, 3.2, { goods: tables, frame: 'white', panes: 2 }),
      entrance(0, 2.4, 3.4, 'teal', { leaves: 2, frame: 'white', head: 2.5 }),
      shopWindow(3.7, 0.4, 3.6, 3.2, { goods: lobby, frame: 'white', panes: 2 }),
    ],
    right: { columns: 2, rows: 1, size: [2, 1.8], foot: 1.4, sill: false },
    left: { columns: 2, rows: 1, size: [2, 1.8], foot: 1.4, sill: false },
    back: [entrance(3, 1.2, 2.3, 'slate', { recess: 0.2 })],
    plinth: 'stoneDark',
  });
  porch(shape, 3.5, front, 3.4, 'SEAVIEW', 'teal');
  const storey = 3.05;
  // Eleven storeys of 3.05 on a 4.4 ground floor put the roof at 37.95.
  glassWalls(shape, house, 4.4, storey * 11, {
    bay: 2,
    rows: 11,
    depth: 0.3,
    corner: 0.6,
    share: 2,
    posts: { width: 0.5, back: 0.06, paint: lit('white', 0, 34, 0.86) },
    bands: { height: 0.7, back: 0, paint: lit('white', 0, 34, 0.9) },
  });
  for (let i = 0; i < 11; i++) {
    const y = 4.4 + i * storey;
    // Balconies shift left and right on alternate storeys. Multiplying by `facing` mirrors the
    // back, so a viewer sees the same pattern from either side.
    const side = i % 2 ? 1 : -1;
    for (const facing of [1, -1]) {
      // The 1 m deep balcony is centred 5.5 from the middle, so it just touches the wall at 5.
      // Starting 0.15 below the floor, its 1.1 height leaves a 0.95 parapet.
      const at = [side * facing * 1.4, y - 0.15, z + facing * 5.5] as const;
      // The pattern repeats after four storeys: white, teal, white, mint.
      const color = i % 4 === 1 ? 'teal' : i % 4 === 3 ? 'mint' : 'white';
      box(shape, at, [8.4, 1.1, 1], color, { without: [facing > 0 ? 'back' : 'front'], top: 'slate' });
    }
  }
  const roof = 4.4 + storey * 11;
  parapet(shape, house, roof, 0.9, 'white', { deck: 'timberGrey' });
  walls(shape, plan(6, 5, -1.5, z - 1), roof, 3, 'teal', {
    front: { columns: 2, rows: 1, size: [1.8, 1.9], foot: 0.3, sill: false },
  });
  deck(shape, plan(6, 5, -1.5, z - 1), roof + 3, 'gravel');
  hedge(shape, [0, roof, front - 0.8], 9);
  antenna(shape, [-3, roof + 3, z - 2], 4);
  coolingUnit(shape, [-0.4, roof + 3, z - 2], 1.6);
};

/** Piers that run up through three setbacks to a copper crown. */
export const steppedTower: DrawModel = (shape) => {
  const front = 5;
  const z = front - 5.4;
  // Shifts the cut rectangle to the building's centre; `z` must be set before this is called.
  const cutPlan = (width: number, depth: number, cut: number): readonly Point2[] =>
    cutRectangle(width, depth, cut).map(([a, b]) => [a, b + z]);
  const ground = plan(12, 10.8, 0, z);
  walls(shape, ground, 0, 5, 'stone', {
    front: [
      ...[-4, 4].map((x) => shopWindow(x, 0.6, 2.6, 3.4, { goods: lobby, frame: 'yellow', panes: 2 })),
      entrance(0, 2.6, 4.2, 'red', { leaves: 2, frame: 'yellow', head: 2.7, recess: 1 }),
    ],
    left: { columns: 3, rows: 1, size: [1.6, 2.4], foot: 1.4, frame: 'yellow', sill: false },
    right: { columns: 3, rows: 1, size: [1.6, 2.4], foot: 1.4, frame: 'yellow', sill: false },
    back: [entrance(3, 1.2, 2.3, 'slate', { recess: 0.2 })],
    plinth: 'stoneDark',
  });
  porch(shape, 4.3, front, 4, 'MERIDIAN', 'red');
  cornice(shape, ground, 4.7, 'trim', 0.2, 0.4);
  deck(shape, ground, 5.1, 'gravel');
  // Each y is the previous one plus its rows times 3.2: 5 + 19.2 = 24.2, then 24.2 + 12.8 = 37.
  // The last tier ends at 43.4, which is repeated as `top`. Changing a row count means updating
  // all the later values.
  const tiers = [
    { width: 11.4, depth: 10.2, y: 5, rows: 6 },
    { width: 9, depth: 8.6, y: 24.2, rows: 4 },
    { width: 6.4, depth: 6.2, y: 37, rows: 2 },
  ];
  for (const { width, depth, y, rows } of tiers) {
    const outline = cutPlan(width, depth, 1.4);
    const height = rows * 3.2;
    glassWalls(shape, outline, y, height, {
      bay: 1.5,
      rows,
      depth: 0.4,
      corner: 0.5,
      share: 2,
      posts: { width: 0.5, paint: lit('sand', 0, height, 0.88) },
      bands: { height: 1.1, back: 0.22, paint: 'clay' },
    });
    // The profile goes up the outside, leans in over the top and comes back down to 0.1, where the
    // deck meets it. This gives the setback a raised edge with an inner face.
    moulding(
      shape,
      outline,
      y + height,
      [
        [0, 0],
        [0, 0.7],
        [-0.3, 1],
        [-0.3, 0.1],
      ],
      'trim',
    );
    deck(shape, outline, y + height + 0.1, 'gravel');
  }
  const top = 43.4;
  const crown = cutPlan(4.6, 4.4, 1);
  moulding(
    shape,
    crown,
    top,
    [
      [0, 0],
      [0, 1.8],
      [-0.5, 2.4],
      [-0.7, 4],
      [-1.6, 5.4],
    ],
    'copper',
  );
  // The crown's 4.6 m width shrinks by 1.6 on each side to 1.4, so this slightly wider cap just
  // under the rim closes the opening.
  deck(shape, cutPlan(1.6, 1.4, 0.3), top + 5.35, 'copper');
  antenna(shape, [0, top + 5.3, z], 5, 'yellow');
  stringCourse(shape, crown, top + 1, 'yellow', 0.1);
  // The railings stand on the first setback, whose deck lies at 24.2 + 0.1.
  repeat(2, -4, 4, (x) => railing(shape, [x, 24.3, front - 0.6], 1.5, 0.6, 'iron', 0.7));
  stairHouse(shape, [0, 24.2, z], 'sand');
};
