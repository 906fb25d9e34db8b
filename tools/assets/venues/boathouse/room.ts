// What stands in the boathouse.
import type { Vector3Tuple } from '#core/vector.ts';
import { plate } from '../../buildings/glass.ts';
import { lit, type Shape } from '../../geometry/shape.ts';
import { beam, box, lathe, repeat, rod } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import type { ColorName } from '../../palette/colors.ts';
import { lifebelt } from '../rigging.ts';
import { signBoard } from '../signBoard.ts';
import { type BoatPaint, canoe, lantern, oar, rowingBoat } from './boats.ts';

/**
 * Draws the boathouse's furniture: a rack of boats, the ticket desk, a wall of gear and a canoe
 * under the ceiling. The exported models set up the frames, and the small helpers place their
 * parts in them, so a helper's y = 0 is the desk top when the desk calls it. The paints are shared
 * constants, and the varnished one serves both the rack and the hanging canoe. Parts that lie on a
 * surface are set a few millimetres in front of it or sunk into it, so that no two faces fall in
 * one plane.
 */
const VARNISHED: BoatPaint = { hull: ['timber', 'ochre', 'timber'], rim: 'timberDark' };
const WHITE: BoatPaint = { hull: ['red', 'white', 'white'], rim: 'timberDark' };
const GREEN: BoatPaint = { hull: ['green', 'green', 'trim'], rim: 'timber' };

/**
 * The value posts is half the distance between the uprights, while depth is the full one.
 */
const RACK = { depth: 1.16, height: 2.15, posts: 1.25 };

/** Three boats above each other, their back to a wall. */
export const boatRack: DrawModel = (shape) => {
  const { depth, height, posts } = RACK;
  // Tops of the crossbars; the lower two are also the keel heights of their boats and must change
  // with them. The third canoe is turned over, so its origin is its keel on top: 2.02 - 0.36 =
  // 1.66 puts its rim just above the bar at 1.6.
  const tiers = [0.2, 0.98, 1.6];
  for (const x of [-posts, posts]) {
    // Half the post's thickness is taken off, so that its outer face is flush with the rack's
    // depth.
    box(shape, [x, 0, 0.05 - depth / 2], [0.12, height, 0.1], 'timberDark');
    box(shape, [x, 0, depth / 2 - 0.05], [0.12, height, 0.1], 'timberDark');
    for (const y of tiers) box(shape, [x, y - 0.1, 0], [0.1, 0.1, depth - 0.1], 'timber');
  }
  shape.within({ at: [0, 0.2, 0.02] }, () => rowingBoat(shape, [3.7, 0.6, 1], WHITE));
  shape.within({ at: [0.05, 0.98, 0], yaw: Math.PI }, () => canoe(shape, [3.6, 0.36, 0.84], GREEN));
  // Keel up.
  shape.within({ at: [0, 2.02, 0], pitch: Math.PI }, () => canoe(shape, [3.6, 0.36, 0.84], VARNISHED));
};

const DESK = { width: 2.2, height: 1.05, depth: 0.66 };

/** Where boats are hired: open to the public at its front. */
export const ticketDesk: DrawModel = (shape) => {
  const { width, height, depth } = DESK;
  // Ends at 0.99, where the desk top starts.
  box(shape, [0, 0, 0], [width - 0.08, height - 0.06, depth - 0.1], {
    color: 'timberDark',
    shade: 0.6,
  });
  // The slats are 0.18 wide and 0.2 apart, so the dark core shows in the gaps. The half turn
  // repeats them at the back, and eleven of them make both ends the same colour.
  for (const yaw of [0, Math.PI])
    shape.within({ yaw }, () =>
      repeat(11, -1, 1, (x, n) =>
        box(
          shape,
          [x, 0.04, depth / 2 - 0.05],
          [0.18, height - 0.1, 0.03],
          lit(n % 2 === 0 ? 'trim' : 'green', 0, height, 0.7, 1),
          { without: ['back', 'bottom', 'top'] },
        ),
      ),
    );
  box(shape, [0, height - 0.06, 0], [width, 0.06, depth], 'timber', { bevel: 0.015 });
  // From here on y = 0 is the desk top.
  shape.within({ at: [0, height, 0] }, () => {
    cashBox(shape, -0.2);
    lantern(shape, [-0.86, 0, 0.05]);
    bell(shape, [0.2, 0, 0.18]);
    lemonade(shape, [0.72, 0, -0.02]);
  });
  // Two boards back to back, so that the word can be read from either side.
  for (const yaw of [0, Math.PI])
    shape.within({ at: [0, 2.18, 0], yaw }, () =>
      signBoard(shape, [0, 0, 0], [1.9, 0.4], 'TICKETS', { board: 'green' }),
    );
  // The rods start at the sign's upper edge, 2.18 + 0.4 = 2.58.
  for (const x of [-0.8, 0.8]) rod(shape, [x, 2.58, 0], [x, 2.75, 0], 0.014, 4, 'iron');
};

function cashBox(shape: Shape, x: number): void {
  box(shape, [x, 0, -0.08], [0.34, 0.12, 0.24], 'red', { bevel: 0.01 });
  // The frame's origin is the rear upper edge of the box, and the lid reaches from 0 to 0.24 in
  // it. The pitch of about 63 degrees therefore swings the lid open around its hinge.
  shape.within({ at: [x, 0.12, -0.2], pitch: -1.1 }, () =>
    box(shape, [0, 0, 0.12], [0.34, 0.03, 0.24], 'red'),
  );
  lathe(
    shape,
    [x - 0.32, 0, 0],
    [
      [0.09, 0],
      [0.09, 0.1],
      [0.03, 0.1],
    ],
    10,
    'yellow',
    { facets: true },
  );
}

/**
 * The profile ends on the axis, which closes the top; the open bottom stands on the desk.
 */
function bell(shape: Shape, at: Vector3Tuple): void {
  lathe(
    shape,
    at,
    [
      [0.08, 0],
      [0.07, 0.05],
      [0, 0.09],
    ],
    8,
    'yellow',
  );
}

/** A glass jar with a tap, and cups. */
function lemonade(shape: Shape, [x, y, z]: Vector3Tuple): void {
  lathe(
    shape,
    [x, y, z],
    [
      [0.1, 0],
      [0.13, 0.1],
      [0.13, 0.34],
      [0.07, 0.4],
      [0, 0.41],
    ],
    8,
    'yellow',
  );
  // The tap starts at z + 0.11, inside the glass of radius 0.13, so it stays attached.
  box(shape, [x, y + 0.12, z + 0.15], [0.03, 0.04, 0.08], 'steel');
  // The last profile point lies below the rim, at 0.09 against 0.11, which makes the cups look
  // hollow. The outer one ends at x = 1.062, just inside the desk's edge at 1.1.
  for (const dx of [0.2, 0.3])
    lathe(
      shape,
      [x + dx, y, z + 0.04],
      [
        [0.03, 0],
        [0.042, 0.11],
        [0, 0.09],
      ],
      6,
      'trim',
    );
}

/** A life jacket on a peg; `y` is its top. */
function lifeJacket(shape: Shape, x: number, y: number, color: ColorName): void {
  // Two halves with a gap of 0.03 between them; the belt below is deeper than they are and shows
  // in front.
  for (const side of [-1, 1])
    box(shape, [x + side * 0.1, y - 0.5, 0.09], [0.17, 0.48, 0.12], lit(color, y - 0.5, y, 0.7, 1), {
      bevel: 0.03,
    });
  box(shape, [x, y - 0.26, 0.1], [0.38, 0.05, 0.135], 'rubber');
}

const GEAR = { width: 2.3 };

/** Oars, life jackets and a lifebelt along a wall. */
export const gearWall: DrawModel = (shape) => {
  const { width } = GEAR;
  for (const y of [0.5, 1.72]) box(shape, [0, y, 0.04], [width, 0.1, 0.08], 'timberDark');
  // The oars start at 0.06, so their ends sink 0.01 into this ledge, then lean back towards the
  // wall.
  box(shape, [-0.62, 0, 0.13], [1.05, 0.07, 0.24], 'timberDark');
  const blades: readonly ColorName[] = ['red', 'white', 'green', 'red', 'yellow'];
  repeat(blades.length, -1.04, -0.2, (x, n) =>
    oar(shape, [x, 0.06, 0.17], [x + 0.02, 1.66, 0.11], blades[n]),
  );
  lifebelt(shape, [0.2, 1.32, 0.1], 0.32);
  lifeJacket(shape, 0.68, 1.7, 'orange');
  lifeJacket(shape, 0.98, 1.7, 'yellow');
  box(shape, [0.55, 0, 0.2], [1.1, 0.5, 0.4], lit('green', 0, 0.5, 0.65, 1), { bevel: 0.02 });
  box(shape, [0.55, 0.46, 0.2], [1.14, 0.06, 0.44], 'timber');
  // Lies 0.005 in front of the chest, whose face is at 0.4, to keep the two from flickering.
  plate(shape, [0.45, 0.28], [0.65, 0.36], 0.405, 'yellow');
};

/** A canoe that hangs from the ceiling; its top is 0.55 m above its keel. */
export const hangingCanoe: DrawModel = (shape) => {
  canoe(shape, [3.6, 0.36, 0.84], VARNISHED);
  // The straps follow the canoe's own frame, with the keel at y = 0, and are drawn as separate
  // pieces: two at the sides and one under the hull.
  for (const x of [-1, 1]) {
    for (const side of [-1, 1])
      beam(shape, [x, 0.3, side * 0.37], [x, 0.55, side * 0.3], [0.05, 0.02], 'red');
    beam(shape, [x, 0.005, -0.3], [x, 0.005, 0.3], [0.05, 0.02], 'red');
  }
};
