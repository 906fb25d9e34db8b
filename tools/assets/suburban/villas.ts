// Large, distinctive houses.
import { balcony, canopy, chimney, railing } from '../buildings/details.ts';
import { volume, wall } from '../buildings/facade.ts';
import { flatRoof } from '../buildings/flatRoof.ts';
import { hipRoof } from '../buildings/hipRoof.ts';
import { dormer } from '../buildings/mansard.ts';
import { door, passage, row, window } from '../buildings/openings.ts';
import { around } from '../buildings/plan.ts';
import { gableRoof, leanRoof } from '../buildings/roofs.ts';
import { box } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import { type Colors, flowerBox, porch, turret } from './houseParts.ts';

const small = (x: number, y = 1) => window(x, y, 1.1, 1.35);
/** A ground-floor window and one above it. */
const pair = (x: number, upper = 3.9) => [small(x), small(x, upper)];

/** Offset white boxes, with timber and a terrace. */
export const cubes: DrawModel = (shape) => {
  const wide = { panes: [2, 1], sill: false, frame: 'slateDark', rim: 0.05 } as const;
  volume(shape, [0, 0, -0.6], [10.4, 3, 7.2], 'white', {
    front: [
      window(-3, 0.15, 3, 2.5, { ...wide, panes: [3, 1] }),
      door(0.2, 1.1, 2.35, 'orange', { frame: 'slateDark', glass: 0 }),
      window(3.4, 0.9, 2, 1, wide),
    ],
    back: [window(-2.4, 0.15, 3.4, 2.4, { ...wide, panes: [3, 1] }), window(2.6, 1, 1.6, 1.2, wide)],
    left: [window(0, 0.9, 2.4, 1.4, wide)],
    right: [window(0, 1.6, 3, 0.7, wide)],
    plinth: 'slateDark',
  });
  flatRoof(shape, [0, 3, -0.6], [10.4, 0.25, 7.2], 'white', { coping: 'slateDark', deck: 'timberGrey' });
  // Its right wall stands a little behind the parapet below.
  volume(shape, [1.89, 3.1, -0.1], [6.58, 2.8, 7.2], 'timber', {
    front: [window(-1.4, 0.3, 2.4, 2.1, wide), window(1.8, 0.3, 1.2, 2.1, { ...wide, panes: [1, 1] })],
    back: [window(0, 0.8, 3, 1.3, { ...wide, panes: [3, 1] })],
    left: [window(0.6, 0.15, 2.6, 2.2, wide)],
    right: [window(0, 1.3, 3, 0.8, wide)],
  });
  shape.face(
    [
      [-1.4, 3.09, 3.5],
      [-1.4, 3.09, 3],
      [5.18, 3.09, 3],
      [5.18, 3.09, 3.5],
    ],
    { color: 'timberDark', shade: 0.6 },
  );
  flatRoof(shape, [1.89, 5.9, -0.1], [6.58, 0.25, 7.2], 'white', { coping: 'slateDark' });
  railing(shape, [-3.3, 3.35, 2.8], 3.6, 0.75, 'slateDark', 0.6);
  shape.within({ at: [-5, 3.35, -0.6], yaw: Math.PI / 2 }, () =>
    railing(shape, [0, 0, 0], 6.8, 0.75, 'slateDark', 0.6),
  );
};

/** A round tower at the corner, and gables in two directions. */
export const towerHouse: DrawModel = (shape) => {
  const colors: Colors = { walls: 'rose', roof: 'slate', trim: 'trim', accent: 'purple' };
  volume(shape, [0.4, 0, -1], [8.8, 5.9, 6.8], 'rose', {
    front: [
      door(0.6, 1.1, 2.3, 'purple', { glass: 0.45 }),
      window(3, 0.9, 1.3, 1.5),
      ...[0.6, 3].map((x) => window(x, 3.9, 1.1, 1.4)),
    ],
    back: [...pair(-2.8), ...pair(0), ...pair(2.8)],
    left: [...pair(-1.8)],
    right: [...pair(-1.6), ...pair(1.6)],
    ridge: 'x',
    rise: 3,
    plinth: 'stoneDark',
  });
  gableRoof(shape, [0.4, 5.9, -1], [8.8, 3, 6.8], 'x', 'slate', { courses: 6 });
  volume(shape, [2.6, 5.9, 0.9], [3, 0.6, 3], 'rose', {
    front: [window(0, 0.3, 0.9, 1.2, { arched: true })],
    ridge: 'z',
    rise: 1.9,
  });
  gableRoof(shape, [2.6, 6.5, 0.85], [3, 1.9, 3.1], 'z', 'slate', { courses: 3 });
  turret(shape, [-3.3, 0, 2.2], 1.75, 7, 3.4, colors);
  porch(shape, [1.8, 0, 2.4], [5.4, 2.7, 1.7], colors, { posts: 4 });
  chimney(shape, [3.2, 7.6, -2], 2);
};

/** Two opposed lean-to roofs. */
export const blades: DrawModel = (shape) => {
  const wide = { panes: [1, 1], sill: false, frame: 'iron', rim: 0.05 } as const;
  shape.within({ yaw: Math.PI }, () => {
    volume(shape, [2.6, 0, 0], [4.8, 4.4, 8], 'timber', {
      front: [window(0, 1, 2.2, 1.3, wide)],
      right: [window(-1.8, 0.6, 0.9, 3, wide), window(1.4, 0.6, 0.9, 3, wide)],
      back: [
        window(0, 0.3, 3.4, 2.4, { ...wide, panes: [3, 1] }),
        window(0, 3.2, 3.4, 2.1, { ...wide, panes: [3, 1] }),
      ],
      lean: 1.8,
      plinth: 'concrete',
    });
    leanRoof(shape, [2.6, 4.4, 0], [4.8, 1.8, 8], 'slateDark', {
      eaves: 0.5,
      verge: 0.25,
      thickness: 0.2,
      edge: 'iron',
      courses: 1,
    });
  });
  volume(shape, [2.1, 0, -0.4], [4.8, 2.9, 6.8], 'white', {
    front: [door(-1.4, 1.1, 2.3, 'teal', { glass: 0, frame: 'iron' }), window(1, 0.5, 1.7, 1.9, wide)],
    right: [window(0, 0.9, 3, 1.2, { ...wide, panes: [2, 1] })],
    back: [window(0, 0.9, 2.4, 1.4, wide)],
    lean: 1.3,
    plinth: 'concrete',
  });
  leanRoof(shape, [2.1, 2.9, -0.4], [4.8, 1.3, 6.8], 'slateDark', {
    eaves: 0.7,
    verge: 0.3,
    thickness: 0.2,
    edge: 'iron',
    courses: 1,
  });
};

/** An entrance arcade and a lookout tower. */
export const villa: DrawModel = (shape) => {
  const arched = { arched: true, panes: [2, 1], frame: 'timberDark', sill: 'clay' } as const;
  volume(shape, [0.8, 0, -1], [9.6, 3.3, 6.6], 'cream', {
    front: [
      door(1, 1.2, 2.3, 'timberDark', { frame: 'timberDark' }),
      window(-1.4, 0.9, 1.2, 1.6, arched),
      window(3.4, 0.9, 1.2, 1.6, arched),
    ],
    back: row(4, -3.4, 3.4, (x) => window(x, 0.9, 1.1, 1.5, arched)),
    right: [window(-1.5, 0.9, 1.1, 1.5, arched), window(1.5, 0.9, 1.1, 1.5, arched)],
    plinth: 'clay',
  });
  hipRoof(shape, [0.8, 3.3, -1], [9.6, 1.8, 6.6], 'tile', { eaves: 0.5, edge: 'timberDark' });
  volume(shape, [-3.6, 0, 1], [3.6, 6.4, 3.8], 'cream', {
    front: [window(0, 0.9, 1.4, 1.8, arched), ...[-0.75, 0.75].map((x) => window(x, 4.3, 0.9, 1.5, arched))],
    left: [window(0, 0.9, 1.2, 1.6, arched), window(0, 4.3, 1.2, 1.5, arched)],
    right: [window(0.4, 4.3, 1.2, 1.5, arched)],
    back: [window(0, 4.3, 1.2, 1.5, arched)],
    plinth: 'clay',
  });
  hipRoof(shape, [-3.6, 6.4, 1], [3.6, 1.3, 3.8], 'tile', { eaves: 0.45, edge: 'timberDark', courses: 3 });
  flowerBox(shape, [-3.6, 0.58, 3.05], 1.4, 'pink');
  const arcade = [
    [-1.8, 2.3],
    [5.6, 2.3],
    [5.6, 4.1],
    [-1.8, 4.1],
  ] as const;
  around(shape, arcade, 0, (width, facing) => {
    if (Math.sin(facing) < -0.1 || Math.cos(facing) < -0.1) return;
    const front = Math.cos(facing) > 0.9;
    const arches = front ? [-2.3, 0, 2.3] : [0];
    const openings = arches.map((x) => passage(x, front ? 1.7 : 1.1, 2.5, 0.3));
    wall(shape, width, 3, 'cream', { openings });
    shape.within({ at: [0, 0, -0.3], yaw: Math.PI }, () =>
      wall(shape, width, 3, 'cream', { openings: openings.map(({ outline }) => ({ outline, fill() {} })) }),
    );
  });
  leanRoof(shape, [1.9, 3, 3.2], [7.4, 0.9, 1.8], 'tile', { eaves: 0.35, edge: 'timberDark' });
};

/** Broad eaves, a balcony with flowers over a white ground floor. */
export const chalet: DrawModel = (shape) => {
  const wood = { frame: 'trim', shutters: 'red', panes: [2, 2] } as const;
  volume(shape, [0, 0, -0.5], [9, 2.9, 8], 'white', {
    front: [
      door(0, 1.2, 2.2, 'timberDark', { frame: 'timberDark' }),
      ...[-2.9, 2.9].map((x) => window(x, 0.9, 1.3, 1.3, wood)),
    ],
    back: row(3, -3, 3, (x) => small(x)),
    left: [small(-2), small(2)],
    right: [small(-2), small(2)],
    plinth: 'stoneDark',
  });
  volume(shape, [0, 2.9, -0.5], [9.2, 2.5, 8.2], 'timber', {
    front: [
      door(0, 1.5, 2.1, 'timberDark', { step: 0, glass: 0.6, leaves: 2, frame: 'timberDark' }),
      ...[-2.9, 2.9].map((x) => window(x, 0.7, 1.2, 1.2, wood)),
      window(0, 2.9, 1.3, 0.9, { panes: [2, 1] }),
    ],
    back: row(3, -3, 3, (x) => small(x, 0.7)),
    left: [small(-2, 0.7), small(2, 0.7)],
    right: [small(-2, 0.7), small(2, 0.7)],
    ridge: 'z',
    rise: 2.2,
  });
  gableRoof(shape, [0, 5.4, -0.3], [9.2, 2.2, 8.2], 'z', 'shingleBrown', {
    eaves: 1,
    verge: 1.2,
    edge: 'timberDark',
    thickness: 0.22,
  });
  balcony(shape, [0, 2.95, 3.6], [8.6, 0.9, 1.2], 'timberDark', 'timberDark');
  for (const x of [-2.9, 2.9]) flowerBox(shape, [x, 3.75, 4.88], 2.2, 'red');
  for (const x of [-4.4, 4.4])
    box(shape, [x, 4.9, 4.1], [0.16, 0.18, 1.1], 'timberDark', { without: ['back'] });
  chimney(shape, [-2, 6, -2], 2, 'stone');
};

/** A mansard roof with a flat top. */
export const mansard: DrawModel = (shape) => {
  const tall = { panes: [2, 2], surround: 'trim' } as const;
  volume(shape, [0, 0, 0], [9.2, 3.5, 8], 'sand', {
    front: [
      door(0, 1.3, 2.5, 'copper', { leaves: 2, glass: 0.4 }),
      ...[-3, 3].map((x) => window(x, 0.85, 1.5, 1.9, tall)),
    ],
    back: row(3, -3, 3, (x) => window(x, 0.9, 1.2, 1.7)),
    left: row(2, -2, 2, (x) => window(x, 0.9, 1.2, 1.7)),
    right: row(2, -2, 2, (x) => window(x, 0.9, 1.2, 1.7)),
    plinth: 'stoneDark',
    corners: 'trim',
  });
  hipRoof(shape, [0, 3.5, 0], [9.2, 3, 8], 'slateDark', { eaves: 0.35, courses: 5 }, 0.72);
  for (const x of [-3, 0, 3]) dormer(shape, [x, 4, 4.08], [1.5, 1.6, 1.1], 'slateDark', 'stone');
  shape.within({ yaw: Math.PI }, () => {
    for (const x of [-2, 2]) dormer(shape, [x, 4, 4.08], [1.5, 1.6, 1.1], 'slateDark', 'stone');
  });
  railing(shape, [0, 6.65, 2.9], 6.6, 0.5, 'iron', 0.5);
  canopy(shape, [0, 2.75, 4], [2.2, 0, 1], 'copper');
  for (const x of [-3.4, 3.4]) chimney(shape, [x, 6, -0.5], 2.2, 'brick', 0.9);
};

/** A farmhouse with a wing to the street and a porch beside it. */
export const farmhouse: DrawModel = (shape) => {
  const colors: Colors = { walls: 'white', roof: 'shingleGreen', trim: 'trim', accent: 'yellow' };
  const tall = { panes: [2, 2] } as const;
  volume(shape, [0, 0, -1.8], [10.4, 5.6, 5.2], 'white', {
    front: [
      door(-1.2, 1.1, 2.2, 'yellow', { glass: 0.5 }),
      window(-3.6, 0.8, 1.2, 1.6, tall),
      ...[-3.6, -1.2].map((x) => window(x, 3.8, 1, 1.4, tall)),
    ],
    back: [...pair(-3.4), ...pair(0), ...pair(3.4)],
    left: pair(0),
    right: pair(-0.6),
    ridge: 'x',
    rise: 2.4,
    plinth: 'stone',
  });
  gableRoof(shape, [0, 5.6, -1.8], [10.4, 2.4, 5.2], 'x', 'shingleGreen');
  volume(shape, [2.9, 0, 1.4], [4.2, 5.6, 4.6], 'white', {
    front: [
      window(0, 0.7, 2, 1.7, { panes: [3, 2] }),
      window(0, 3.8, 1.6, 1.4, { panes: [2, 2] }),
      window(0, 6.2, 0.7, 0.8, { panes: [1, 1] }),
    ],
    right: pair(-0.6),
    left: [small(-0.8, 3.9)],
    ridge: 'z',
    rise: 2.1,
    plinth: 'stone',
  });
  gableRoof(shape, [2.9, 5.6, 1.1], [4.2, 2.1, 5.2], 'z', 'shingleGreen');
  porch(shape, [-2.2, 0, 0.8], [6, 2.6, 2], colors, { posts: 4 });
  chimney(shape, [-3, 6.8, -2.2], 2);
};
