// Single-storey houses, some with an attic room.
import { canopy, chimney } from '../buildings/details.ts';
import { volume } from '../buildings/facade.ts';
import { hipRoof } from '../buildings/hipRoof.ts';
import { dormer } from '../buildings/mansard.ts';
import { door, row, window } from '../buildings/openings.ts';
import { gableRoof, profileRoof } from '../buildings/roofs.ts';
import { lit } from '../geometry/shape.ts';
import { box } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import { bay, type Colors, flowerBox, porch } from './houseParts.ts';

/**
 * The usual window of these houses, 1.1 by 1.3. Callers of row wrap it as (x) => small(x), so that
 * no further argument can end up as y.
 */
const small = (x: number, y = 1) => window(x, y, 1.1, 1.3);

export const cottage: DrawModel = (shape) => {
  volume(shape, [0, 0, 0], [8, 3, 6.8], 'cream', {
    front: [door(-1.4, 1, 2.2, 'teal'), window(1.9, 0.95, 1.9, 1.4, { shutters: 'teal', panes: [3, 1] })],
    back: row(3, -2.4, 2.4, (x) => small(x)),
    left: [small(-1.4), small(1.4), window(0, 3.4, 0.9, 1, { panes: [2, 2] })],
    right: [small(0), window(0, 3.4, 0.9, 1, { panes: [2, 2] })],
    ridge: 'x',
    rise: 2.7,
    plinth: 'stoneDark',
  });
  // Roof and walls are separate calls whose numbers belong together: the roof starts at the wall
  // height of 3 and repeats the rise of 2.7 and the ridge axis of the gable walls. Changing one
  // alone opens a gap or lets a wall poke through.
  gableRoof(shape, [0, 3, 0], [8, 2.7, 6.8], 'x', 'tile');
  canopy(shape, [-1.4, 2.35, 3.4], [1.9, 0.6, 1], 'tile');
  flowerBox(shape, [1.9, 0.62, 3.54], 1.8, 'red');
  // The foot lies inside the roof. At z -0.9 the slope is at 3 + 2.7 * (1 - 0.9 / 3.4), about
  // 4.99, so starting at 4.4 leaves no gap beneath the stack.
  chimney(shape, [2.4, 4.4, -0.9], 1.9);
};

/** A wing towards the street, and the door in the corner between. */
export const angleHouse: DrawModel = (shape) => {
  const colors: Colors = { walls: 'sage', roof: 'shingle', trim: 'trim', accent: 'orange' };
  volume(shape, [0, 0, -1.4], [11, 2.9, 6], 'sage', {
    front: [door(0.4, 1, 2.2, 'orange', { glass: 0.4 }), window(3.1, 0.9, 2, 1.4, { panes: [3, 1] })],
    back: row(4, -4, 4, (x) => small(x)),
    left: [small(0)],
    right: [small(-1.2), small(1.2)],
    ridge: 'x',
    rise: 2.2,
    plinth: 'stone',
  });
  gableRoof(shape, [0, 2.9, -1.4], [11, 2.2, 6], 'x', 'shingle');
  // The wing runs from z -0.9 to 4.1 and so overlaps the main block, whose front is at 1.6. Its
  // right edge at x -1 keeps clear of the door at 0.4.
  volume(shape, [-3.1, 0, 1.6], [4.2, 2.9, 5], 'white', {
    front: [
      window(0, 0.8, 2.2, 1.6, { panes: [3, 1], shutters: 'orange' }),
      window(0, 3.3, 0.7, 0.8, { panes: [1, 1] }),
    ],
    right: [small(1.4)],
    left: [small(0.8)],
    ridge: 'z',
    rise: 1.9,
    plinth: 'stone',
  });
  // The roof reaches back to z -1.1, 0.2 further than the wing's walls. There the main slope is at
  // 4.88 and hides the end of this ridge at 4.8; at z -0.9 the slope is down to 4.73 and the end
  // would show.
  gableRoof(shape, [-3.1, 2.9, 1.5], [4.2, 1.9, 5.2], 'z', 'shingle');
  porch(shape, [1.7, 0, 1.6], [4.6, 2.25, 1.6], colors, { posts: 3, rail: false, roofRise: 0.3 });
  chimney(shape, [3.6, 4, -2.2], 1.8, 'stone');
};

export const dormerHouse: DrawModel = (shape) => {
  volume(shape, [0, 0, 0], [9.4, 3, 7.6], 'brick', {
    front: [
      door(0, 1.1, 2.25, 'green'),
      ...[-3.2, 3.2].map((x) => window(x, 0.9, 1.5, 1.45, { panes: [2, 2], surround: 'cream' })),
    ],
    back: row(4, -3.4, 3.4, (x) => small(x)),
    left: [small(-1.6), small(1.6), window(0, 3.5, 1.2, 1.3, { panes: [2, 2] })],
    right: [small(-1.6), small(1.6), window(0, 3.5, 1.2, 1.3, { panes: [2, 2] })],
    ridge: 'x',
    rise: 3.6,
    plinth: 'brickDark',
  });
  gableRoof(shape, [0, 3, 0], [9.4, 3.6, 7.6], 'x', 'tileDark', { courses: 6 });
  for (const x of [-2.6, 2.6]) dormer(shape, [x, 3.9, 2.95], [1.6, 1.5, 2.4], 'tileDark', 'white');
  canopy(shape, [0, 2.4, 3.8], [2.2, 0.7, 1.2], 'tileDark');
  chimney(shape, [-4.2, 4.4, -0.6], 2.9);
  chimney(shape, [4.2, 4.4, -0.6], 2.9);
};

/** Long and low, with an external stone chimney. */
export const ranch: DrawModel = (shape) => {
  const colors: Colors = { walls: 'sand', roof: 'shingleBrown', trim: 'trim', accent: 'blue' };
  volume(shape, [0, 0, 0], [12.4, 2.9, 7], 'sand', {
    front: [door(-1, 1, 2.2, 'blue', { glass: 0.45 }), window(4.2, 0.7, 2.8, 1.7, { panes: [3, 1] })],
    back: [...row(3, -4.6, 0, (x) => small(x)), window(3.6, 0.1, 2.6, 2.1, { panes: [2, 1], sill: false })],
    left: [small(-1.5), small(1.5)],
    right: [small(-1.5), small(1.5)],
    plinth: 'stoneDark',
  });
  // A hip roof slopes down to all four walls, so the volume has no gables to fill and gets no
  // ridge or rise.
  hipRoof(shape, [0, 2.9, 0], [12.4, 2.1, 7], 'shingleBrown', { eaves: 0.6 });
  bay(shape, [-4, 0, 3.5], [3.2, 2.6, 0.9], colors);
  // The stack spans x 0.6 to 1.9, between the door, which ends at -0.5, and the window, which
  // starts at 2.8. It is sunk 0.25 into the wall, and its top at 5.4 clears the roof, which ends
  // at 5.
  box(shape, [1.25, 0, 3.6], [1.3, 5.4, 0.7], lit('stone', 0, 5.4, 0.75, 1), { bevel: 0.1 });
  box(shape, [1.25, 5.4, 3.6], [1, 0.18, 0.5], 'stoneDark');
};

/** A deep porch with its own roof, on posts with stone bases. */
export const craftsman: DrawModel = (shape) => {
  volume(shape, [0, 0, -1.2], [9.2, 3, 7], 'denim', {
    front: [
      door(1, 1.1, 2.2, 'yellow', { glass: 0.5 }),
      window(-2.2, 0.9, 2.6, 1.4, { panes: [4, 1] }),
      small(3.3),
    ],
    back: row(3, -3, 3, (x) => small(x)),
    left: [small(-1.8), small(1.2), window(0, 3.2, 1.5, 0.8, { panes: [3, 1] })],
    right: [small(-1.8), small(1.2), window(0, 3.2, 1.5, 0.8, { panes: [3, 1] })],
    ridge: 'x',
    rise: 2.1,
    plinth: 'stoneDark',
    corners: 'trim',
  });
  gableRoof(shape, [0, 3, -1.2], [9.2, 2.1, 7], 'x', 'shingleBrown', { eaves: 0.6, verge: 0.7 });
  box(shape, [-1, 0, 3.4], [6.6, 0.07, 2.3], 'timberGrey');
  // The heights build on one another: bases to 1.05, posts to 2.45, the beam to 2.75, a strip of
  // wall to 2.85 and the roof from there. Changing one means moving those above it.
  for (const x of [-4, -1, 2]) {
    box(shape, [x, 0, 4.15], [0.75, 1.05, 0.65], lit('stone', 0, 1.05, 0.7, 1), { bevel: 0.06 });
    // The base and the beam cover the ends of the post, so these faces are left out.
    box(shape, [x, 1.05, 4.15], [0.36, 1.4, 0.36], 'trim', { without: ['top', 'bottom'] });
  }
  box(shape, [-1, 2.45, 4.15], [6.9, 0.3, 0.4], 'trim');
  volume(shape, [-1, 2.75, 3.2], [6.9, 0.1, 2.3], 'sand', {
    front: [window(0, 0.35, 1.6, 0.6, { panes: [4, 1], sill: false })],
    ridge: 'z',
    rise: 1.5,
  });
  // The ridge, at 4.35, runs back to z -0.7, where the main slope is at 4.8, so its end is hidden
  // inside the main roof.
  gableRoof(shape, [-1, 2.85, 1.9], [6.9, 1.5, 5.2], 'z', 'shingleBrown', { eaves: 0.5, verge: 0.4 });
  chimney(shape, [3.4, 4.2, -2], 1.7, 'stone');
};

/** An A-frame house. */
export const tentHouse: DrawModel = (shape) => {
  // The side walls are just 0.3 high, so the openings sit in the front and back gables and must
  // stay within the slopes. The outer front windows reach x 2.5 at height 2.4, where the gable
  // still extends to 2.71.
  volume(shape, [0, 0, 0], [7.8, 0.3, 8.4], 'timber', {
    front: [
      door(0, 1.1, 2.2, 'red', { glass: 0.6, frame: 'timberDark' }),
      ...[-1.75, 1.75].map((x) =>
        window(x, 0.3, 1.5, 2.1, { panes: [1, 1], sill: false, frame: 'timberDark' }),
      ),
      window(0, 3.1, 2.3, 1.6, { panes: [3, 1], sill: false, frame: 'timberDark' }),
    ],
    back: [window(-1.2, 0.9, 1.3, 1.4), window(1.2, 0.9, 1.3, 1.4), window(0, 3.6, 1.2, 1.2)],
    ridge: 'z',
    rise: 6.9,
  });
  gableRoof(shape, [0, 0.3, 0], [7.8, 6.9, 8.4], 'z', 'shingleGreen', {
    eaves: 0.12,
    verge: 0.8,
    edge: 'timberDark',
    courses: 8,
  });
  box(shape, [0, 2.75, 4.65], [3.9, 0.14, 0.95], 'timberDark');
  for (const y of [3.25, 3.65]) box(shape, [0, y, 5.05], [3.3, 0.07, 0.06], 'timberDark');
  for (const x of [-1.6, 0, 1.6]) box(shape, [x, 2.89, 5.05], [0.08, 0.8, 0.08], 'timberDark');
  chimney(shape, [1.6, 4.2, -2], 2.4, 'stone');
};

/** A gambrel-roofed house. */
export const barnHouse: DrawModel = (shape) => {
  // The roof's profile across the ridge, with heights counted from the wall top at 2.9. The roof
  // takes all five points, the gable wall just the middle three, since the outer two are the top
  // corners of the wall itself. Sharing one section makes wall and roof meet.
  const section = [
    [-4, 0],
    [-3, 2.3],
    [0, 3.7],
    [3, 2.3],
    [4, 0],
  ] as const;
  volume(shape, [0, 0, 0], [8, 2.9, 8.8], 'clay', {
    front: [
      door(0, 1.2, 2.2, 'white', { glass: 0.4 }),
      ...[-2.5, 2.5].map((x) => window(x, 0.9, 1.5, 1.4, { panes: [2, 2] })),
      ...[-1.3, 1.3].map((x) => window(x, 3.6, 1.1, 1.3, { panes: [2, 2], shutters: 'white' })),
    ],
    back: [small(-2.2), small(2.2), window(0, 3.6, 1.4, 1.3, { panes: [2, 2] })],
    left: row(3, -3, 3, (x) => small(x)),
    right: row(3, -3, 3, (x) => small(x)),
    ridge: 'z',
    rise: section.slice(1, -1),
    plinth: 'stone',
    corners: 'trim',
  });
  profileRoof(shape, [0, 2.9, 0], section, 8.8, 'z', 'slate', { courses: 3, eaves: 0.3 });
  canopy(shape, [0, 2.4, 4.4], [2.4, 0.55, 1.2], 'slate');
};
