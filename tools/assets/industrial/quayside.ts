// Harbour buildings.
import type { Vector3Tuple } from '#core/vector.ts';
import { railing } from '../buildings/details.ts';
import { volume } from '../buildings/facade.ts';
import { hipRoof } from '../buildings/hipRoof.ts';
import { lettering } from '../buildings/lettering.ts';
import { door, gate, row, window } from '../buildings/openings.ts';
import { cornice, deck, plan, stringCourse } from '../buildings/plan.ts';
import { antenna } from '../buildings/roofEquipment.ts';
import { gableRoof, leanRoof } from '../buildings/roofs.ts';
import { walls } from '../buildings/storeys.ts';
import { lit, type Shape } from '../geometry/shape.ts';
import { box, repeat, rod } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import { crates } from './crates.ts';
import { landing, steelStairs } from './plantParts.ts';
import { metalHall } from './sheetMetal.ts';

/** Narrow and tall, with a door on every floor and a hoist above them. */
export const ropeStore: DrawModel = (shape) => {
  const [w, h, d] = [7, 6.4, 9.6];
  // The hall sits 0.2 behind the origin, and the roof, the string course and the front face below
  // all repeat that offset.
  volume(shape, [0, 0, -0.2], [w, h, d], 'brick', {
    ridge: 'z',
    rise: 2.6,
    front: [
      gate(0, 2.6, 2.9, 'green', 5),
      ...[-2.4, 2.4].flatMap((x) => [1, 4].map((y) => window(x, y, 1.1, 1.5, { panes: [2, 2] }))),
    ],
    left: row(3, -3, 3, (x) => window(x, 4, 1, 1.3, { panes: [2, 2] })),
    right: row(3, -3, 3, (x) => window(x, 4, 1, 1.3, { panes: [2, 2] })),
    back: row(2, -1.8, 1.8, (x) => window(x, 4, 1, 1.3, { panes: [2, 2] })),
    plinth: 'stoneDark',
  });
  gableRoof(shape, [0, h, -0.2], [w, 2.6, d], 'z', 'tileDark', { eaves: 0.3, verge: 0.3 });
  // The z of the front wall, 4.6. Signs, hoist and crates are measured from it.
  const front = d / 2 - 0.2;
  stringCourse(shape, plan(w, d, 0, -0.2), 3.5, 'stone');
  shape.within({ at: [0, 0, front] }, () => {
    // The loft door is a panel laid on the wall, not an opening cut into it. It starts at 3.9,
    // above the sign board that ends at 3.75.
    box(shape, [0, 3.9, 0.04], [1.8, 2.2, 0.08], 'green', { without: ['back'] });
    box(shape, [0, 3.9, 0.07], [0.08, 2.2, 0.08], 'trim', { without: ['back'] });
    // The beam sticks out 1.2 from the gable, above the wall top of 6.4. The rope hangs from it at
    // z 1 and runs slightly into the iron block, whose top is at 6.55.
    box(shape, [0, 8, 0.6], [0.22, 0.28, 1.2], 'timberDark');
    rod(shape, [0, 8, 1], [0, 6.5, 1], 0.025, 4, 'rubber');
    box(shape, [0, 6.3, 1], [0.16, 0.25, 0.16], 'iron');
    box(shape, [0, 3.15, 0.12], [4, 0.6, 0.14], 'green', { without: ['back'] });
    lettering(shape, [0, 3.28, 0.21], 'ROPE AND SAIL', 0.34, 'trim');
  });
  // Each entry is x, y, z and edge length. A crate of 0.8 centred 0.55 from the wall leaves 0.15
  // free behind it.
  crates(shape, [
    [-2.6, 0, front + 0.55, 0.8],
    [2.5, 0, front + 0.5, 0.7],
  ]);
};

/** A pointed hull, its bow towards +Z. */
function boat(shape: Shape, at: Vector3Tuple, length: number, paint: 'white' | 'blue'): void {
  // Cross-sections from stern to bow: position as a share of the length, half width at the rim,
  // and rim height. Only the position scales with the length, so a longer boat is no wider or
  // higher. The last half width of 0.02 draws the bow to a point.
  const stations = [
    [-0.5, 0.62, 0.75],
    [-0.1, 0.75, 0.7],
    [0.25, 0.6, 0.78],
    [0.5, 0.02, 0.95],
  ] as const;
  shape.within({ at }, () => {
    for (let i = 1; i < stations.length; i++) {
      // Joins each section to the one before it. The loop starts at 1, so both entries exist and
      // the zero defaults only satisfy the type of an indexed read.
      const [[z0, w0, h0] = [0, 0, 0], [z1, w1, h1] = [0, 0, 0]] = [stations[i - 1], stations[i]];
      for (const side of [1, -1]) {
        // The bottom is 35% as wide as the rim and lies flat at 0 until the last section, where
        // the factor of 4 lifts the forefoot to 0.95 * 0.48, about 0.46.
        const hull: Vector3Tuple[] = [
          [side * w0, h0, z0 * length],
          [side * w0 * 0.35, 0, z0 * length],
          [side * w1 * 0.35, h1 * 0.12 * (i === 3 ? 4 : 0), z1 * length],
          [side * w1, h1, z1 * length],
        ];
        // Mirroring a side also reverses the winding of its corners, so one of the two is turned
        // round to keep both facing outwards.
        shape.face(side < 0 ? hull : hull.toReversed(), lit(paint, 0, 1, 0.7, 1));
        // The inside falls 0.25 from the rim to the centre line, a shallow V that hides the hollow
        // hull below.
        const inner: Vector3Tuple[] = [
          [side * w0, h0, z0 * length],
          [side * w1, h1, z1 * length],
          [0, h1 - 0.25, z1 * length],
          [0, h0 - 0.25, z0 * length],
        ];
        shape.face(side < 0 ? inner : inner.toReversed(), 'timber');
      }
    }
    // The loop draws no end faces, so this board stands across the stern.
    box(shape, [0, 0, -0.5 * length], [0.9, 0.74, 0.08], 'timberDark');
  });
}

/** White and blue boards, with a boat in the doorway. */
export const boathouse: DrawModel = (shape) => {
  const [w, h, d] = [8.4, 3.8, 8.6];
  const z = -0.9;
  metalHall(shape, [0, 0, z], [w, h, d], 'mist', {
    ridge: 'z',
    rise: 3,
    front: [
      {
        outline: [
          [-2, 0],
          [2, 0],
          [2, 3],
          [-2, 3],
        ],
        // Draws in the frame of the opening, where negative z lies behind the wall. The room
        // reaches back 5, well within the hall's depth of 8.6.
        fill(inside) {
          // A dark room with a lit back wall.
          box(inside, [0, 0, -4.95], [4.2, 3.2, 0.1], 'timberDark', { without: ['back'] });
          // Centred at 2.1 with a thickness of 0.2, so the inner faces line up with the doorway
          // edges at 2.
          for (const side of [-1, 1])
            box(inside, [side * 2.1, 0, -2.5], [0.2, 3.1, 4.9], { color: 'timberDark', shade: 0.6 });
          box(inside, [0, 3, -2.5], [4.2, 0.1, 4.9], { color: 'timberDark', shade: 0.5 });
          // Stands slightly in front of the back wall, whose visible face is at -4.9.
          box(inside, [0, 1.9, -4.88], [2, 0.6, 0.05], 'pane7', { without: ['back'] });
        },
      },
      ...[-3, 3].map((x) => window(x, 1.1, 1, 1.3, { panes: [2, 2] })),
    ],
    left: row(3, -2.6, 2.6, (x) => window(x, 1.1, 1.1, 1.3, { panes: [2, 2] })),
    right: row(3, -2.6, 2.6, (x) => window(x, 1.1, 1.1, 1.3, { panes: [2, 2] })),
    back: row(2, -1.8, 1.8, (x) => window(x, 1.1, 1.1, 1.3, { panes: [2, 2] })),
    plinth: 'stoneDark',
  });
  gableRoof(shape, [0, h, z], [w, 3, d], 'z', 'blue', { eaves: 0.45, verge: 0.5, courses: 4 });
  const front = z + d / 2;
  for (const side of [-1, 1]) {
    box(shape, [side * 2.9, 0, front + 0.12], [1.5, 3, 0.1], 'blue', { without: ['back'] });
    box(shape, [side * 2.9, 1.4, front + 0.18], [1.5, 0.14, 0.04], 'white', { without: ['back'] });
  }
  lettering(shape, [0, 3.5, front + 0.1], 'BOATS', 0.6, 'blue');
  // With the wall at z 3.4 the hull runs from 0.6 to 5, so the bow reaches 1.6 out of the doorway.
  boat(shape, [0, 0.35, front - 0.6], 4.4, 'white');
  // The blocks are 0.4 high and the hull starts at 0.35, so it settles into them. The front block
  // is at z 3.9, where the flat bottom ends and the keel begins to rise.
  for (const at of [front - 1.6, front + 0.5]) box(shape, [0, 0, at], [1.6, 0.4, 0.25], 'timberDark');
};

/** A harbour office with a glazed lookout on the roof. */
export const harbourOffice: DrawModel = (shape) => {
  const house = plan(5, 7, -0.9, -0.6);
  const rows = { size: [1.1, 1.5], foot: 0.95, panes: [2, 2], frame: 'red' } as const;
  // No right side is given, because the outside stairs and a separately drawn door take that wall.
  walls(shape, house, 0, 6.2, 'white', {
    front: [
      door(-1.6, 1.2, 2.3, 'red', { step: 0.05 }),
      window(1.2, 0.95, 1.8, 1.5, { panes: [3, 2], frame: 'red' }),
      ...row(3, -1.65, 1.65, (x) => window(x, 4.05, 1.1, 1.5, { panes: [2, 2], frame: 'red' })),
    ],
    left: { ...rows, columns: 2, rows: 2 },
    back: { ...rows, columns: 2, rows: 2 },
    plinth: 'stoneDark',
  });
  stringCourse(shape, house, 3.2, 'red', 0.06);
  cornice(shape, house, 6, 'white', 0.25, 0.3);
  deck(shape, house, 6.3, 'timberGrey');
  railing(shape, [-0.9, 6.3, 2.7], 5, 0.9, 'iron', 0.75);
  // Smaller than the house, which leaves 1.8 of open deck in front and 0.7 at either side. Its
  // walls stand on the deck at 6.3 and end at 9, where the hip roof starts.
  const room = plan(3.6, 3.8, -0.9, -0.8);
  walls(shape, room, 6.3, 2.7, 'white', {
    front: { columns: 2, rows: 1, size: [1.6, 1.4], foot: 0.9, frame: 'red', sill: false },
    left: { columns: 2, rows: 1, size: [1.6, 1.4], foot: 0.9, frame: 'red', sill: false },
    right: { columns: 2, rows: 1, size: [1.6, 1.4], foot: 0.9, frame: 'red', sill: false },
    back: { columns: 2, rows: 1, size: [1.6, 1.4], foot: 0.9, frame: 'red', sill: false },
  });
  hipRoof(shape, [-0.9, 9, -0.8], [3.6, 1.1, 3.8], 'red', { eaves: 0.4, courses: 1 });
  antenna(shape, [-0.9, 10.2, -0.8], 3.2, 'white');
  // After the quarter turn the flight climbs towards negative z, from 2.6 to -2. It rises from 0.1
  // to 3.3, which is the height and the near edge of the landing below.
  shape.within({ at: [1.62, 0, 2.6], yaw: Math.PI / 2 }, () =>
    steelStairs(shape, [0, 0.1, 0], [4.6, 3.2, 1.9], 'white', 'red'),
  );
  landing(shape, [2.57, 3.3, -2.95], [1.9, 1.9], 'red');
  // Filled directly, 0.17 outside the wall plane at x 1.6, and level with the landing.
  shape.within({ at: [1.77, 3.3, -2.95], yaw: Math.PI / 2 }, () =>
    door(0, 1, 2.15, 'red', { step: 0 }).fill(shape, 'white'),
  );
  lettering(shape, [-0.9, 3.33, 2.96], 'HARBOUR', 0.42, 'red');
};

/** A fish market with open stalls under a lean-to roof. */
export const fishHall: DrawModel = (shape) => {
  const [w, h, d] = [12.6, 4, 5.6];
  const z = -1.7;
  volume(shape, [0, 0, z], [w, h, d], 'white', {
    ridge: 'x',
    rise: 1.8,
    front: [
      gate(0, 2.8, 3, 'teal', 5),
      ...[-4.3, 4.3].map((x) => window(x, 1, 2.8, 1.8, { panes: [4, 2], frame: 'teal' })),
    ],
    left: [window(0, 1.2, 2, 1.5, { panes: [3, 2], frame: 'teal' })],
    right: [window(0, 1.2, 2, 1.5, { panes: [3, 2], frame: 'teal' })],
    back: row(4, -4.5, 4.5, (x) => window(x, 1.2, 1.6, 1.5, { panes: [2, 2], frame: 'teal' })),
    plinth: 'stoneDark',
  });
  gableRoof(shape, [0, h, z], [w, 1.8, d], 'x', 'copper', { eaves: 0.2, verge: 0.3, courses: 4 });
  const front = z + d / 2;
  // The centre is half the depth of 3.4 in front of the wall, so the roof's back edge meets it.
  // The posts stand 0.2 inside the front edge and end at 3.05, the height the roof is set at.
  leanRoof(shape, [0, 3.05, front + 1.7], [w, 0.7, 3.4], 'copper', { eaves: 0.2, verge: 0.3 });
  repeat(5, -6, 6, (x) => {
    box(shape, [x, 0, front + 3.2], [0.24, 3.05, 0.24], 'teal', { without: ['top', 'bottom'] });
    box(shape, [x, 2.6, front + 3.2], [0.9, 0.16, 0.2], 'teal');
  });
  for (const x of [-4.5, 4.5]) {
    box(shape, [x, 0, front + 1.9], [2.2, 0.75, 1.2], 'steel', { top: 'white' });
    // Trays 0.425 apart lie on the counter top at 0.75. Odd indexes are denim, so each stall
    // begins and ends with rose.
    repeat(5, x - 0.85, x + 0.85, (at, i) =>
      box(shape, [at, 0.75, front + 1.9], [0.2, 0.1, 0.8], i % 2 ? 'denim' : 'rose', { without: ['bottom'] }),
    );
  }
  box(shape, [0, 3.05, front + 3.5], [4.4, 0.8, 0.12], 'teal');
  lettering(shape, [0, 3.22, front + 3.58], 'FISH', 0.48, 'trim');
};
