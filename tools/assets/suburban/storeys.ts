// Houses of two storeys and more.
import { balcony, canopy, chimney, railing } from '../details.ts';
import { around, door, gate, passage, row, volume, wall, window } from '../facade.ts';
import type { DrawModel } from '../modelKit.ts';
import { flatRoof, gableRoof, hipRoof, leanRoof } from '../roofs.ts';
import { box, extrude, prism, repeat } from '../solids.ts';
import { bay, type Colors, dormer, flowerBox, porch, turret } from './houseParts.ts';

/**
 * Centred on x, with its lower edge at y. Pass it to map inside an arrow function, since map would
 * otherwise hand the index in as y. With the defaults, a pair fills 1 to 2.35 and 3.9 to 5.25, so
 * the wall has to be higher than that.
 */
const small = (x: number, y = 1) => window(x, y, 1.1, 1.35);
/** A window on the ground and one above. */
const pair = (x: number, upper = 3.9) => [small(x), small(x, upper)];

/** Its pointed side to the street, with a porch over the whole width. */
export const gableFront: DrawModel = (shape) => {
  // Only porch receives these, and it reads just roof and trim. The walls, door and main roof name
  // their colours themselves, so a new colour has to be set in both places.
  const colors: Colors = { walls: 'mist', roof: 'shingle', trim: 'trim', accent: 'red' };
  // A volume is placed by the middle of its base, so the front wall stands at z = -0.9 + 4 = 3.1,
  // where the porch is attached. The arched window at 6.5 lies above the 5.8 wall; it fits because
  // ridge 'z' and rise 3 carry the front up into a gable.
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
  // Same centre, size, ridge and rise as the volume, starting at its wall height. Change one and
  // the other must follow, or roof and gable part.
  gableRoof(shape, [0, 5.8, -0.9], [7.2, 3, 8], 'z', 'shingle');
  porch(shape, [0, 0, 3.1], [7.2, 2.6, 1.8], colors, { posts: 4 });
  // At x = 2.2 the slope is at about 6.97, so a foot at 6.4 is buried in the roof.
  chimney(shape, [2.2, 6.4, -2.6], 2.4);
};

/** Five windows over four and a door; everything in balance. */
export const manor: DrawModel = (shape) => {
  // as const keeps panes a fixed pair and shutters a literal colour name; without it they would
  // widen to number[] and string.
  const style = { panes: [2, 2], shutters: 'navy' } as const;
  // Both floors share the same window columns, so they line up. Column 0 is missing below, where
  // the door takes its place.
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
  // The canopy starts at the front wall, z = 3.7, and reaches to 4.8. The posts at 4.5 stand under
  // it and end at 2.6, exactly where it begins, so their tops are left out.
  for (const x of [-0.95, 0.95]) box(shape, [x, 0, 4.5], [0.2, 2.6, 0.2], 'trim', { without: ['top'] });
  canopy(shape, [0, 2.6, 3.7], [2.4, 0.6, 1.1], 'slate');
  for (const x of [-4.6, 4.6]) chimney(shape, [x, 6.5, 0], 2.2, 'brick', 0.8);
};

/** White boxes set off against each other, with timber and a terrace. */
export const cubes: DrawModel = (shape) => {
  // Shared by the windows here; where panes is given after the spread, it replaces this pair.
  const wide = { panes: [2, 1], sill: false, frame: 'slateDark', rim: 0.05 } as const;
  // The lower box covers x from -5.2 to 5.2 and z from -4.2 to 3. The terrace, the overhang and
  // the railings below are all measured from these edges.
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
  // Starts at 3.1, a little above the lower walls' top at 3, and covers x from -1.4 to 5.2. Its
  // front at z = 3.5 stands 0.5 out over the lower box.
  volume(shape, [1.9, 3.1, -0.1], [6.6, 2.8, 7.2], 'timber', {
    front: [window(-1.4, 0.3, 2.4, 2.1, wide), window(1.8, 0.3, 1.2, 2.1, { ...wide, panes: [1, 1] })],
    back: [window(0, 0.8, 3, 1.3, { ...wide, panes: [3, 1] })],
    left: [window(0.6, 0.15, 2.6, 2.2, wide)],
    right: [window(0, 1.3, 3, 0.8, wide)],
  });
  // Closes the underside of that overhang, between z = 3 and 3.5. The order of the corners makes
  // it face down; reversed, it would face up into the box.
  shape.face(
    [
      [-1.4, 3.1, 3.5],
      [-1.4, 3.1, 3],
      [5.2, 3.1, 3],
      [5.2, 3.1, 3.5],
    ],
    { color: 'timberDark', shade: 0.6 },
  );
  flatRoof(shape, [1.9, 5.9, -0.1], [6.6, 0.25, 7.2], 'white', { coping: 'slateDark' });
  // Runs from x = -5.1 to -1.5 and so stops just short of the upper box at -1.4.
  railing(shape, [-3.3, 3.35, 2.8], 3.6, 0.75, 'slateDark', 0.6);
  // A quarter turn lays this railing along z, from -4 to 2.8, where it meets the front one at the
  // corner.
  shape.within({ at: [-5, 3.35, -0.6], yaw: Math.PI / 2 }, () =>
    railing(shape, [0, 0, 0], 6.8, 0.75, 'slateDark', 0.6),
  );
};

/** A round tower at the corner, and gables in two directions. */
export const towerHouse: DrawModel = (shape) => {
  const colors: Colors = { walls: 'rose', roof: 'slate', trim: 'trim', accent: 'purple' };
  // Covers x from -4 to 4.8 with its front at z = 2.4. The left wall has a single pair of windows
  // because the turret takes up its front end.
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
  // The cross gable's front is flush with the main wall: 0.9 + 1.5 = 2.4. Heights in its openings
  // count from its own base at 5.9, so the arched window begins at 6.2.
  volume(shape, [2.6, 5.9, 0.9], [3, 0.6, 3], 'rose', {
    front: [window(0, 0.3, 0.9, 1.2, { arched: true })],
    ridge: 'z',
    rise: 1.9,
  });
  // Its ridge, at 6.5 + 1.9 = 8.4, stays below the main ridge at 8.9. The roof runs back to z =
  // -0.7, past the point near -0.43 where the main slope reaches 8.4, so its rear end is buried.
  gableRoof(shape, [2.6, 6.5, 0.85], [3, 1.9, 3.1], 'z', 'slate', { courses: 3 });
  // The house corner at (-4, 2.4) lies inside the radius of 1.75 and disappears in the turret. A
  // height of 7 lifts the turret's roof clear of the eaves at 5.9.
  turret(shape, [-3.3, 0, 2.2], 1.75, 7, 3.4, colors);
  // Spans x from -0.9 to 4.5, which leaves it clear of the turret, whose edge is near -1.55.
  porch(shape, [1.8, 0, 2.4], [5.4, 2.7, 1.7], colors, { posts: 4 });
  chimney(shape, [3.2, 7.6, -2], 2);
};

/** High in front and low behind, under one long slope. */
export const saltBox: DrawModel = (shape) => {
  const front = { panes: [3, 2] } as const;
  // The high front part, from z = -1.2 to 3.6. It has no openings at the back because the low part
  // stands against that wall.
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
  // Half a turn makes the rear the front, so the low part can use the ordinary front openings and
  // a lean that falls away from the house. Its z of 2.8 becomes -2.8, and its high side at -1.1
  // overlaps the front part by 0.1.
  shape.within({ yaw: Math.PI }, () => {
    // Wall plus lean gives 2.7 + 2.75 = 5.45 at the high side, just under the main eaves at 5.7.
    volume(shape, [0, 0, 2.8], [9, 2.7, 3.4], 'straw', {
      front: row(3, -3, 3, (x) => small(x)),
      left: [small(0)],
      right: [small(0)],
      lean: 2.75,
      plinth: 'stone',
    });
    // Ends at 2.72 + 2.85 = 5.57, close below the main eaves. Its pitch of about 0.84 is near the
    // main roof's 0.875, so the two read as one slope.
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
  // Draws the right-hand home, x from 2.4 to 7, and is reused for the left one. It has no openings
  // on its left, the side that meets the middle block at 2.4.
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
  // Mirrors x, so the same home fills -7 to -2.4 and its side windows again look outwards. Changes
  // to half show up in both homes.
  shape.within({ scale: [-1, 1, 1] }, half);
  volume(shape, [0, 0, 0], [4.8, 5.6, 7], 'brick', {
    front: [...[-0.75, 0.75].map((x) => door(x, 1, 2.2, 'green')), ...[-1.2, 1.2].map((x) => small(x, 3.7))],
    back: [...pair(-1.2), ...pair(1.2)],
  });
  // The roof is 7 wide over a block of 4.8, so it runs 1.1 into the roof at either side and leaves
  // no gap at the joints.
  gableRoof(shape, [0, 5.6, 0], [7, 2.2, 7], 'x', 'tile');
  canopy(shape, [0, 2.4, 3.5], [3.2, 0, 1.1], 'tile');
  chimney(shape, [0, 7.2, -0.4], 1.7, 'brick', 1);
};

/** Two blades of roof that lean away from each other. */
export const blades: DrawModel = (shape) => {
  const wide = { panes: [1, 1], sill: false, frame: 'iron', rim: 0.05 } as const;
  // Inside this half turn the names are swapped: front is the rear of the house, back faces the
  // street, and right is the outer wall at x = -5.
  shape.within({ yaw: Math.PI }, () => {
    // The lean lifts the wall opposite the low front from 4.4 to 6.2. Only there does the upper
    // window fit, as it ends at 3.2 + 2.1 = 5.3.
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
  // Not turned, so this blade is low at the street and rises to 2.9 + 1.3 = 4.2 at the rear,
  // against the other's fall. At x = -0.3 it overlaps its neighbour, which ends at -0.2.
  volume(shape, [2.1, 0, -0.4], [4.8, 2.9, 6.8], 'white', {
    front: [door(-1.4, 1.1, 2.3, 'teal', { glass: 0, frame: 'iron' }), window(1, 0.5, 1.7, 1.9, wide)],
    right: [window(0, 0.9, 3, 1.2, { ...wide, panes: [2, 1] })],
    back: [window(0, 0.9, 2.4, 1.4, wide)],
    lean: 1.3,
    plinth: 'concrete',
  });
  // Height and rise repeat the volume's wall height and lean, as the roof has to lie on the
  // sloping wall tops.
  leanRoof(shape, [2.1, 2.9, -0.4], [4.8, 1.3, 6.8], 'slateDark', {
    eaves: 0.7,
    verge: 0.3,
    thickness: 0.2,
    edge: 'iron',
    courses: 1,
  });
};

/** Narrow and tall; steps hide the roof from the street. */
export const stepGable: DrawModel = (shape) => {
  const tall = { panes: [2, 3], surround: 'cream' } as const;
  // The front has no openings because the stepped gable, built separately below, stands before it
  // from z = 4.1 on.
  volume(shape, [0, 0, -0.2], [6.4, 8.4, 8.6], 'brick', {
    back: [...pair(-1.5), ...pair(1.5), small(0, 6.7)],
    left: [...pair(-2), ...pair(2)],
    right: [...pair(-2), ...pair(2)],
    ridge: 'z',
    rise: 3.2,
    front: [],
  });
  // Ends at z = 3.8 with hardly any verge, so it stays behind the gable and does not pierce it.
  gableRoof(shape, [0, 8.4, -0.35], [6.4, 3.2, 8.3], 'z', 'tileDark', {
    eaves: 0.25,
    verge: 0.02,
    courses: 6,
  });
  const steps = 4;
  const outline: [number, number][] = [];
  // Adds the foot and head of each riser on the right, from the outside in: x = 3.35, 2.57, 1.79,
  // 1.01. The last head is at 8.6 + 4 * 0.95 = 12.4, above the roof ridge at 11.6, which the gable
  // thus hides.
  for (let i = 0; i < steps; i++) {
    const x = 3.35 - i * 0.78;
    outline.push([x, 8.6 + i * 0.95], [x, 8.6 + (i + 1) * 0.95]);
  }
  // The mirrored half runs in reverse so that the outline goes on from the top step down the left
  // side. toReversed returns a copy, so outline itself stays as it was.
  const profile = [...outline, ...outline.toReversed().map(([x, y]): [number, number] => [-x, y])];
  // The two points at 8.2 close the outline at the bottom, level with the top of the flat wall
  // drawn further down.
  extrude(shape, [[-3.35, 8.2], [3.35, 8.2], ...profile], 4.1, 4.5, 'brick');
  // Walks the neighbouring points and puts a slab on each pair of equal height, which makes seven:
  // three a side and the top. The tread from 3.35 to 2.57 gets a slab 0.9 wide at 9.55. The last
  // point has no next one and is skipped.
  for (const [i, [x, y]] of profile.entries()) {
    const next = profile[i + 1];
    if (next && Math.abs(next[1] - y) < 0.01)
      box(shape, [(x + next[0]) / 2, y, 4.3], [Math.abs(x - next[0]) + 0.12, 0.12, 0.54], 'cream');
  }
  // The street wall stands 0.32 in front of the volume's own front at 4.1.
  shape.within({ at: [0, 0, 4.42] }, () => {
    wall(shape, 6.7, 8.2, 'brick', {
      openings: [
        door(-1.9, 1.2, 2.4, 'blue', { glass: 0.3 }),
        window(1, 0.8, 2.6, 1.8, { panes: [4, 2], surround: 'cream' }),
        ...row(3, -2, 2, (x) => window(x, 3.7, 1, 1.7, tall)),
        ...row(3, -2, 2, (x) => window(x, 6.1, 1, 1.4, { ...tall, panes: [2, 2] })),
      ],
    });
    // Two narrow strips close that 0.32 at the sides. Each is centred 0.16 behind the street wall
    // and turned to face outwards; without them one could look in behind the front.
    for (const side of [-1, 1])
      shape.within({ at: [side * 3.35, 0, -0.16], yaw: (side * Math.PI) / 2 }, () =>
        wall(shape, 0.32, 8.2, 'brick'),
      );
  });
  // Bands at 3.3 and 5.7, in the bare strips between the rows of windows.
  repeat(2, 3.3, 5.7, (y) => box(shape, [0, y, 4.46], [6.8, 0.12, 0.12], 'cream', { without: ['back'] }));
  // A flat panel on the gable, from 9.3 to 10.4 and 0.06 proud of its face at z = 4.5.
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

/** Arches before the door and a tower with a view. */
export const villa: DrawModel = (shape) => {
  const arched = { arched: true, panes: [2, 1], frame: 'timberDark', sill: 'clay' } as const;
  // Covers x from -4 to 5.6 with the front at z = 2.3. The tower stands over the left end, so the
  // front openings keep to the right.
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
  // The right and back walls have openings only at 4.3, because lower down they stand within the
  // main house, whose walls go up to 3.3.
  volume(shape, [-3.6, 0, 1], [3.6, 6.4, 3.8], 'cream', {
    front: [window(0, 0.9, 1.4, 1.8, arched), ...[-0.75, 0.75].map((x) => window(x, 4.3, 0.9, 1.5, arched))],
    left: [window(0, 0.9, 1.2, 1.6, arched), window(0, 4.3, 1.2, 1.5, arched)],
    right: [window(0.4, 4.3, 1.2, 1.5, arched)],
    back: [window(0, 4.3, 1.2, 1.5, arched)],
    plinth: 'clay',
  });
  hipRoof(shape, [-3.6, 6.4, 1], [3.6, 1.3, 3.8], 'tile', { eaves: 0.45, edge: 'timberDark', courses: 3 });
  flowerBox(shape, [-3.6, 0.58, 3.05], 1.4, 'pink');
  // Plan of the arcade as x and z. It starts on the house front at z = 2.3 and on the tower's
  // right wall at x = -1.8.
  const arcade = [
    [-1.8, 2.3],
    [5.6, 2.3],
    [5.6, 4.1],
    [-1.8, 4.1],
  ] as const;
  around(shape, arcade, 0, (width, side) => {
    // Sides are counted from the first edge: 0 lies on the house and 3 is next to the tower, so
    // both stay open. That leaves 1, the right end, and 2, the street side with three arches.
    if (side === 0 || side === 3) return;
    const arches = side === 2 ? [-2.3, 0, 2.3] : [0];
    const openings = arches.map((x) => passage(x, side === 2 ? 1.7 : 1.1, 2.5, 0.3));
    wall(shape, width, 3, 'cream', { openings });
    // A second wall, 0.3 behind and turned round, shows the inside of the arcade. It takes only
    // the outlines, with an empty fill, so it has the holes but draws nothing in them. The turn
    // flips x, so the arches must be symmetric about 0 for the holes to match.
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
  // Stands on the ground floor at 2.9 and juts out 0.1 all round. Opening heights count from that
  // floor, so the window at 2.9 is above the 2.5 wall, in the gable made by ridge and rise.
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
  // Set 0.2 further forward than the walls. With the verge of 1.2 it reaches z = 5 and covers the
  // balcony, which ends at 4.8.
  gableRoof(shape, [0, 5.4, -0.3], [9.2, 2.2, 8.2], 'z', 'shingleBrown', {
    eaves: 1,
    verge: 1.2,
    edge: 'timberDark',
    thickness: 0.22,
  });
  balcony(shape, [0, 2.95, 3.6], [8.6, 0.9, 1.2], 'timberDark', 'timberDark');
  // Centred just beyond the balcony's outer edge at z = 4.8, near the top of its 0.9 railing.
  for (const x of [-2.9, 2.9]) flowerBox(shape, [x, 3.75, 4.88], 2.2, 'red');
  // Beams under the eaves. They start at z = 3.55, inside the wall at 3.6, so the missing back
  // face cannot be seen.
  for (const x of [-4.4, 4.4])
    box(shape, [x, 4.9, 4.1], [0.16, 0.18, 1.1], 'timberDark', { without: ['back'] });
  chimney(shape, [-2, 6, -2], 2, 'stone');
};

/** A steep roof that holds a whole storey, with a flat top. */
export const mansard: DrawModel = (shape) => {
  // Passed only to the dormers, whose 'stone' walls differ from the 'sand' of the house.
  const colors: Colors = { walls: 'stone', roof: 'slateDark', trim: 'trim', accent: 'copper' };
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
  for (const x of [-3, 0, 3]) dormer(shape, [x, 4, 4.08], [1.5, 1.6, 1], colors, 0.5);
  // The house is centred on the origin, so half a turn lets the back dormers use the same height
  // and depth as the front ones.
  shape.within({ yaw: Math.PI }, () => {
    for (const x of [-2, 2]) dormer(shape, [x, 4, 4.08], [1.5, 1.6, 1], colors, 0.5);
  });
  // Stands just above the roof's top, which is at 3.5 + 3 = 6.5.
  railing(shape, [0, 6.65, 2.9], 6.6, 0.5, 'iron', 0.5);
  canopy(shape, [0, 2.75, 4], [2.2, 0, 1], 'copper');
  for (const x of [-3.4, 3.4]) chimney(shape, [x, 6, -0.5], 2.2, 'brick', 0.9);
};

/** A farmhouse with a wing to the street and a porch beside it. */
export const farmhouse: DrawModel = (shape) => {
  const colors: Colors = { walls: 'white', roof: 'shingleGreen', trim: 'trim', accent: 'yellow' };
  const tall = { panes: [2, 2] } as const;
  // Covers z from -4.4 to 0.8. The front openings stay left of the wing, which hides this wall
  // from x = 0.8 on.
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
  // Reaches 1.7 into the main house, back to z = -0.9, so no seam shows. The left wall has only an
  // upper window, at 3.9, because the porch roof rises to 3.4 beside it.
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
  // Longer than the wing's walls, with its front still at z = 3.7. The ridge at 7.7 meets the main
  // slope near z = -1.48, and the roof ends at -1.5, just inside it.
  gableRoof(shape, [2.9, 5.6, 1.1], [4.2, 2.1, 5.2], 'z', 'shingleGreen');
  // Fills the front from the left corner at x = -5.2 to the wing at 0.8.
  porch(shape, [-2.2, 0, 0.8], [6, 2.6, 2], colors, { posts: 4 });
  chimney(shape, [-3, 6.8, -2.2], 2);
};

/** A terrace over the garage. */
export const terraceHouse: DrawModel = (shape) => {
  const colors: Colors = { walls: 'slate', roof: 'tar', trim: 'trim', accent: 'red' };
  // Covers x from -5.7 to 1.3. The right wall has only an upper window, since the garage stands
  // against the ground floor.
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
  // Centred under the left upper window, as -2.2 - 1.6 = -3.8. Its roof ends at 2.7 + 0.65 = 3.35,
  // below that window's lower edge at 3.8.
  bay(shape, [-3.8, 0, 4], [3, 2.7, 0.9], colors);
  // Starts at x = 1.3, flush with the house, so its left wall is covered and gets no openings.
  volume(shape, [3.5, 0, 0.4], [4.4, 2.8, 6.8], 'white', {
    front: [gate(0, 3, 2.2, 'red', 5)],
    right: [small(0)],
    back: [small(0)],
    plinth: 'stone',
  });
  flatRoof(shape, [3.5, 2.8, 0.4], [4.4, 0.2, 6.8], 'white', { coping: 'trim', deck: 'timberGrey' });
  railing(shape, [3.5, 3.1, 3.7], 4.3, 0.8, 'trim', 0.45);
  // Runs along z from -2.9 to 3.7 and joins the front railing at the outer corner; the house
  // closes the opposite side.
  shape.within({ at: [5.6, 3.1, 0.4], yaw: Math.PI / 2 }, () =>
    railing(shape, [0, 0, 0], 6.6, 0.8, 'trim', 0.45),
  );
  chimney(shape, [-4.4, 7, -1.2], 2.2);
};

/** Two gables side by side, each over a bay. */
export const doubleGable: DrawModel = (shape) => {
  const colors: Colors = { walls: 'cream', roof: 'tileDark', trim: 'trim', accent: 'teal' };
  // A list for rise sets the gable line as pairs of x and height: peaks of 2.9 at both sides and a
  // valley of 0.05 in the middle.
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
    // Two roofs of 5.2 make up the 10.4 width and meet at x = 0. The eaves are kept to 0.06
    // because wider ones would cut into the other roof at the valley.
    gableRoof(shape, [x, 5.6, 0], [5.2, 2.9, 7.6], 'z', 'tileDark', { eaves: 0.06, verge: 0.35 });
    // The factor moves each bay out to 2.91, so its inner edge is at 1.36 and leaves room for the
    // door and its canopy.
    bay(shape, [x * 1.12, 0, 3.8], [3.1, 2.8, 0.9], colors);
    // An upright and a crossbar decorate the gable. The bar is 2.9 wide at a height where the
    // gable still measures about 3.2, so it stays within the slopes.
    box(shape, [x, 6.3, 3.84], [0.14, 1.9, 0.08], 'trim', { without: ['back'] });
    box(shape, [x, 6.55, 3.86], [2.9, 0.14, 0.1], 'trim', { without: ['back'] });
  }
  canopy(shape, [0, 2.45, 3.8], [1.7, 0.5, 1], 'tileDark');
  // Rises from the valley between the roofs.
  chimney(shape, [0, 5.8, -1.5], 3, 'brick', 1);
};
