// Town houses of two or more storeys.
import { canopy, chimney, railing } from '../buildings/details.ts';
import { volume, wall } from '../buildings/facade.ts';
import { flatRoof } from '../buildings/flatRoof.ts';
import { hipRoof } from '../buildings/hipRoof.ts';
import { door, gate, row, window } from '../buildings/openings.ts';
import { gableRoof, leanRoof } from '../buildings/roofs.ts';
import { box, extrude, prism, repeat } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import { bay, type Colors, porch } from './houseParts.ts';

/**
 * Centred on x, with its lower edge at y. The pair below puts the second one at 3.9 to 5.25, so
 * walls that use it must be higher than 5.25.
 */
const small = (x: number, y = 1) => window(x, y, 1.1, 1.35);
/** A ground-floor window and one above it. */
const pair = (x: number, upper = 3.9) => [small(x), small(x, upper)];

/** A front-gabled house with a full-width porch. */
export const gableFront: DrawModel = (shape) => {
  // Used by the porch alone, which takes roof and trim from it; the other parts repeat their
  // colour names.
  const colors: Colors = { walls: 'mist', roof: 'shingle', trim: 'trim', accent: 'red' };
  // The front wall is at z = -0.9 + 4 = 3.1, and the porch starts from there. ridge and rise raise
  // the front to a point at 8.8, which makes room for the arched window above the 5.8 wall.
  volume(shape, [0, 0, -0.9], [7.2, 5.8, 8], 'mist', {
    front: [
      door(-1.9, 1.1, 2.2, 'red', { glass: 0.5 }),
      window(1.3, 0.8, 2, 1.5, { panes: [3, 1] }),
      ...[-1.7, 1.7].map((x) => window(x, 3.9, 1.2, 1.35, { panes: [2, 2] })),
      window(0, 6.5, 0.9, 1.2, { arched: true, panes: [2, 1] }),
    ],
    back: [...pair(-1.8), ...pair(1.8)],
    left: [...pair(-2), ...pair(1.6)],
    right: [...pair(-2), ...pair(1.6)],
    ridge: 'z',
    rise: 3,
    corners: 'trim',
    plinth: 'stone',
  });
  // Repeats the volume's centre, size and rise; the two have to change together or the roof leaves
  // the gable.
  gableRoof(shape, [0, 5.8, -0.9], [7.2, 3, 8], 'z', 'shingle');
  porch(shape, [0, 0, 3.1], [7.2, 2.6, 1.8], colors, { posts: 4 });
  chimney(shape, [2.2, 6.4, -2.6], 2.4);
};

/** A symmetric front: five windows over four and a door. */
export const manor: DrawModel = (shape) => {
  // as const preserves the literal colour and the pair of panes, which would otherwise widen to
  // string and number[].
  const style = { panes: [2, 2], shutters: 'navy' } as const;
  volume(shape, [0, 0, 0], [10.8, 5.9, 7.4], 'white', {
    front: [
      door(0, 1.2, 2.3, 'navy', { glass: 0 }),
      ...[-4.1, -2.1, 2.1, 4.1].map((x) => window(x, 0.9, 0.95, 1.5, style)),
      ...[-4.1, -2.1, 0, 2.1, 4.1].map((x) => window(x, 3.85, 0.95, 1.4, style)),
    ],
    back: [...pair(-3.6), ...pair(0), ...pair(3.6)],
    left: [...pair(-1.6), ...pair(1.6)],
    right: [...pair(-1.6), ...pair(1.6)],
    plinth: 'stone',
  });
  hipRoof(shape, [0, 5.9, 0], [10.8, 2.6, 7.4], 'slate', { eaves: 0.5 });
  // These posts carry the canopy: they stand at z = 4.5, within its reach from 3.7 to 4.8, and end
  // at 2.6 where it starts.
  for (const x of [-0.95, 0.95]) box(shape, [x, 0, 4.5], [0.2, 2.6, 0.2], 'trim', { without: ['top'] });
  canopy(shape, [0, 2.6, 3.7], [2.4, 0.6, 1.1], 'slate');
  for (const x of [-4.6, 4.6]) chimney(shape, [x, 6.5, 0], 2.2, 'brick', 0.8);
};

/** High in front and low behind, under one long slope. */
export const saltBox: DrawModel = (shape) => {
  const front = { panes: [3, 2] } as const;
  // The front part ends at z = -1.2, where the low rear part covers its back wall; hence no
  // openings there.
  volume(shape, [0, 0, 1.2], [9, 5.7, 4.8], 'straw', {
    front: [
      door(0, 1.1, 2.2, 'brickDark', { glass: 0 }),
      ...[-2.9, 2.9].map((x) => window(x, 0.9, 1.4, 1.4, front)),
      ...[-2.9, 0, 2.9].map((x) => window(x, 3.8, 1.3, 1.3, front)),
    ],
    left: pair(0),
    right: pair(0),
    ridge: 'x',
    rise: 2.1,
    plinth: 'stone',
    corners: 'timberDark',
  });
  gableRoof(shape, [0, 5.7, 1.2], [9, 2.1, 4.8], 'x', 'shingleBrown', { eaves: 0.3, edge: 'timberDark' });
  // Turned by half, so z = 2.8 lies behind the house and the lean falls to the rear. The high
  // side, at -1.1, overlaps the front part by 0.1.
  shape.within({ yaw: Math.PI }, () => {
    volume(shape, [0, 0, 2.8], [9, 2.7, 3.4], 'straw', {
      front: row(3, -3, 3, (x) => small(x)),
      left: [small(0)],
      right: [small(0)],
      lean: 2.75,
      plinth: 'stone',
    });
    // Climbs from 2.72 to 5.57, just under the main eaves at 5.7, at nearly the main roof's pitch.
    // A change to either roof's rise or depth breaks the long slope.
    leanRoof(shape, [0, 2.72, 2.8], [9, 2.85, 3.4], 'shingleBrown', {
      verge: 0.3,
      thickness: 0.16,
      edge: 'timberDark',
      courses: 4,
    });
  });
  chimney(shape, [0, 7, 1.2], 1.9, 'brick', 1.1);
};

/** Two homes under one roof, each with its own garage at the outer end. */
export const twins: DrawModel = (shape) => {
  // One home, drawn on the right from x = 2.4 to 7. The side towards the middle block has no
  // openings.
  const half = () => {
    volume(shape, [4.7, 0, 0.7], [4.6, 5.6, 8.2], 'cream', {
      front: [
        gate(0, 2.9, 2.3, 'green', 5),
        window(0, 3.5, 2, 1.4, { panes: [3, 1] }),
        window(0, 6, 0.7, 0.7, { panes: [1, 1] }),
      ],
      back: [window(0, 0.9, 1.8, 1.4), window(0, 3.9, 1.4, 1.3)],
      right: [...pair(-2), ...pair(1.6)],
      ridge: 'z',
      rise: 2,
      plinth: 'brickDark',
    });
    gableRoof(shape, [4.7, 5.6, 0.7], [4.6, 2, 8.2], 'z', 'tile', { eaves: 0.3 });
  };
  half();
  // The mirror image gives the left home, with its side windows again on the outer wall.
  shape.within({ scale: [-1, 1, 1] }, half);
  volume(shape, [0, 0, 0], [4.8, 5.6, 7], 'brick', {
    front: [...[-0.75, 0.75].map((x) => door(x, 1, 2.2, 'green')), ...[-1.2, 1.2].map((x) => small(x, 3.7))],
    back: [...pair(-1.2), ...pair(1.2)],
  });
  // Wider than the 4.8 block below it, so both ends run 1.1 into the neighbouring roofs and close
  // the joints.
  gableRoof(shape, [0, 5.6, 0], [7, 2.2, 7], 'x', 'tile');
  canopy(shape, [0, 2.4, 3.5], [3.2, 0, 1.1], 'tile');
  chimney(shape, [0, 7.2, -0.4], 1.7, 'brick', 1);
};

/** Narrow and tall, with a stepped gable to the street. */
export const stepGable: DrawModel = (shape) => {
  const tall = { panes: [2, 3], surround: 'cream' } as const;
  // The front stays empty because a separate street wall and stepped gable cover it.
  volume(shape, [0, 0, -0.2], [6.4, 8.4, 8.6], 'brick', {
    back: [...pair(-1.5), ...pair(1.5), small(0, 6.7)],
    left: [...pair(-2), ...pair(2)],
    right: [...pair(-2), ...pair(2)],
    ridge: 'z',
    rise: 3.2,
    front: [],
  });
  // Stops at z = 3.8, behind the gable that begins at 4.1.
  gableRoof(shape, [0, 8.4, -0.35], [6.4, 3.2, 8.3], 'z', 'tileDark', {
    eaves: 0.25,
    verge: 0.02,
    courses: 6,
  });
  const steps = 4;
  const outline: [number, number][] = [];
  // Each turn adds one riser, 0.95 high and 0.78 further in. Four of them reach 12.4, enough to
  // hide the ridge at 11.6; fewer or lower steps may let the roof show.
  for (let i = 0; i < steps; i++) {
    const x = 3.35 - i * 0.78;
    outline.push([x, 8.6 + i * 0.95], [x, 8.6 + (i + 1) * 0.95]);
  }
  // Mirrored and reversed, the right half continues down the left, so the points stay in order
  // round the outline.
  const profile = [...outline, ...outline.toReversed().map(([x, y]): [number, number] => [-x, y])];
  extrude(shape, [[-3.35, 8.2], [3.35, 8.2], ...profile], 4.1, 4.5, 'brick');
  // Neighbours of equal height form a tread and get a slab, 0.06 longer at each end; risers are
  // passed over. The top tread runs from 1.01 to -1.01, so its slab is 2.14 wide.
  for (const [i, [x, y]] of profile.entries()) {
    const next = profile[i + 1];
    if (next && Math.abs(next[1] - y) < 0.01)
      box(shape, [(x + next[0]) / 2, y, 4.3], [Math.abs(x - next[0]) + 0.12, 0.12, 0.54], 'cream');
  }
  shape.within({ at: [0, 0, 4.42] }, () => {
    wall(shape, 6.7, 8.2, 'brick', {
      openings: [
        door(-1.9, 1.2, 2.4, 'blue', { glass: 0.3 }),
        window(1, 0.8, 2.6, 1.8, { panes: [4, 2], surround: 'cream' }),
        ...row(3, -2, 2, (x) => window(x, 3.7, 1, 1.7, tall)),
        ...row(3, -2, 2, (x) => window(x, 6.1, 1, 1.4, { ...tall, panes: [2, 2] })),
      ],
    });
    // Closes the 0.32 between the street wall at z = 4.42 and the volume's front at 4.1, once on
    // each side.
    for (const side of [-1, 1])
      shape.within({ at: [side * 3.35, 0, -0.16], yaw: (side * Math.PI) / 2 }, () =>
        wall(shape, 0.32, 8.2, 'brick'),
      );
  });
  repeat(2, 3.3, 5.7, (y) => box(shape, [0, y, 4.46], [6.8, 0.12, 0.12], 'cream', { without: ['back'] }));
  // A raised panel on the gable, standing 0.06 out from its face at z = 4.5.
  prism(
    shape,
    [
      [-0.45, 4.5],
      [0.45, 4.5],
      [0.45, 4.56],
      [-0.45, 4.56],
    ],
    9.3,
    10.4,
    'cream',
  );
};

/** A terrace over the garage. */
export const terraceHouse: DrawModel = (shape) => {
  const colors: Colors = { walls: 'slate', roof: 'tar', trim: 'trim', accent: 'red' };
  // The right wall meets the garage at x = 1.3, so its one window is on the upper floor, above the
  // garage roof.
  volume(shape, [-2.2, 0, 0], [7, 5.7, 8], 'slate', {
    front: [
      door(2.2, 1.1, 2.2, 'red', { glass: 0.4 }),
      ...[-1.6, 1.6].map((x) => window(x, 3.8, 1.4, 1.4, { panes: [2, 2] })),
    ],
    back: [...pair(-2), ...pair(2)],
    left: [...pair(-2), ...pair(2)],
    right: [small(-2, 3.9)],
    ridge: 'x',
    rise: 2.8,
    plinth: 'stone',
    corners: 'trim',
  });
  gableRoof(shape, [-2.2, 5.7, 0], [7, 2.8, 8], 'x', 'tar');
  // Lines up with the upper window at x = -3.8 and, with its roof, ends at 3.35, below that
  // window's edge at 3.8.
  bay(shape, [-3.8, 0, 4], [3, 2.7, 0.9], colors);
  volume(shape, [3.5, 0, 0.4], [4.4, 2.8, 6.8], 'white', {
    front: [gate(0, 3, 2.2, 'red', 5)],
    right: [small(0)],
    back: [small(0)],
    plinth: 'stone',
  });
  flatRoof(shape, [3.5, 2.8, 0.4], [4.4, 0.2, 6.8], 'white', { coping: 'trim', deck: 'timberGrey' });
  railing(shape, [3.5, 3.1, 3.7], 4.3, 0.8, 'trim', 0.45);
  // Turned to run along z up to 3.7, where it meets the front railing.
  shape.within({ at: [5.6, 3.1, 0.4], yaw: Math.PI / 2 }, () =>
    railing(shape, [0, 0, 0], 6.6, 0.8, 'trim', 0.45),
  );
  chimney(shape, [-4.4, 7, -1.2], 2.2);
};

/** Two gables side by side, each over a bay. */
export const doubleGable: DrawModel = (shape) => {
  const colors: Colors = { walls: 'cream', roof: 'tileDark', trim: 'trim', accent: 'teal' };
  // rise takes pairs of x and height here, giving two peaks and a valley that must match the two
  // roofs below.
  volume(shape, [0, 0, 0], [10.4, 5.6, 7.6], 'brickDark', {
    front: [
      door(0, 1.1, 2.3, 'teal', { glass: 0.4 }),
      ...[-2.6, 2.6].map((x) => window(x, 3.75, 1.9, 1.4, { panes: [3, 1], surround: 'cream' })),
    ],
    back: [...pair(-3.4), ...pair(0), ...pair(3.4)],
    left: [...pair(-1.8), ...pair(1.8)],
    right: [...pair(-1.8), ...pair(1.8)],
    ridge: 'z',
    rise: [
      [-2.6, 2.9],
      [0, 0.05],
      [2.6, 2.9],
    ],
    plinth: 'stoneDark',
  });
  for (const x of [-2.6, 2.6]) {
    // Each roof covers half the width and they touch at x = 0, so the eaves have to stay very
    // small.
    gableRoof(shape, [x, 5.6, 0], [5.2, 2.9, 7.6], 'z', 'tileDark', { eaves: 0.06, verge: 0.35 });
    // Shifted outwards by 12%, to 2.91, which clears the door and canopy in the middle.
    bay(shape, [x * 1.12, 0, 3.8], [3.1, 2.8, 0.9], colors);
    box(shape, [x, 6.3, 3.84], [0.14, 1.9, 0.08], 'trim', { without: ['back'] });
    box(shape, [x, 6.55, 3.86], [2.9, 0.14, 0.1], 'trim', { without: ['back'] });
  }
  canopy(shape, [0, 2.45, 3.8], [1.7, 0.5, 1], 'tileDark');
  chimney(shape, [0, 5.8, -1.5], 3, 'brick', 1);
};
