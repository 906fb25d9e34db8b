/*
 * Draws four industrial plants, each by a function that adds its parts to the shape it is handed
 * and returns nothing. The usual path is a body of walls with openings first, then a roof set on
 * the wall top, then stacks, tanks, pipes and signs placed in the coordinates of the whole model.
 * Parts don't look each other up: they meet because the same centre, size, ridge and rise are
 * repeated in each call, so moving a body means moving what touches it. The brewery also hands a
 * small drawing callback to its shop window, which fills the space behind the glass.
 */
import { railing } from '../buildings/details.ts';
import { volume } from '../buildings/facade.ts';
import { lettering } from '../buildings/lettering.ts';
import { door, gate, row, window } from '../buildings/openings.ts';
import { cornice, parapet, plan } from '../buildings/plan.ts';
import { gableRoof, leanRoof } from '../buildings/roofs.ts';
import { type Goods, shopWindow } from '../buildings/shopfront.ts';
import { walls } from '../buildings/storeys.ts';
import { lit } from '../geometry/shape.ts';
import { beam, box, lathe, repeat } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import { cagedLadder, pipe, silo, steelStairs } from './plantParts.ts';

/** A tall brick hall with two landmark stacks. */
export const boilerHouse: DrawModel = (shape) => {
  const [w, h, d] = [9, 9, 8.6];
  volume(shape, [-1.6, 0, 0], [w, h, d], 'brickDark', {
    ridge: 'z',
    rise: 2,
    front: [
      ...row(3, -2.9, 2.9, (x) => window(x, 3.4, 1.7, 4.6, { arched: true, panes: [3, 5], frame: 'iron' })),
      gate(0, 3, 3, 'orange', 5),
    ],
    left: row(3, -2.7, 2.7, (x) => window(x, 3.4, 1.5, 4.2, { arched: true, panes: [2, 4], frame: 'iron' })),
    back: row(2, -2, 2, (x) => window(x, 3.4, 1.7, 4.2, { arched: true, panes: [2, 4], frame: 'iron' })),
    plinth: 'stoneDark',
  });
  // The ridge axis and the rise of 2 repeat those given to the volume, because the gable walls end
  // where this roof begins. Changing one alone opens a gap under the slope.
  gableRoof(shape, [-1.6, h, 0], [w, 2, d], 'z', 'slate', { eaves: 0.3, verge: 0.25, courses: 1 });
  // These x values belong to the model, not to the hall, whose centre is -1.6. The front windows
  // stand at -4.5, -1.6 and 1.3, so the piers fall beside and between them.
  for (const x of [-5.9, -3.1, -0.1, 2.7])
    box(shape, [x, 0, d / 2 + 0.1], [0.5, h, 0.26], 'clay', { without: ['back'] });
  // The pump room, a lean-to with a pipe up to the hall.
  volume(shape, [4.9, 0, 0.6], [4, 3.4, 7.2], 'clay', {
    front: [door(-0.8, 1.1, 2.2, 'orange', { step: 0.05 }), window(0.9, 1, 1.2, 1.3, { frame: 'iron' })],
    right: row(2, -1.7, 1.7, (x) => window(x, 1, 1.4, 1.3, { frame: 'iron' })),
    plinth: 'stoneDark',
  });
  // The quarter turn lays the roof's 7.2 along the depth of the pump room and its 4 across the
  // width.
  shape.within({ at: [4.9, 3.4, 0.6], yaw: Math.PI / 2 }, () =>
    leanRoof(shape, [0, 0, 0], [7.2, 1, 4], 'slate', { courses: 1, eaves: 0.15 }),
  );
  for (const [i, x] of [-3.6, 0.4].entries()) {
    // The height where the shaft ends, 19 and then 20.5. The profile below counts from its own
    // base at 8.4, hence the subtractions. The collar goes 0.5 higher, and the last two points
    // turn inwards and down to form a hollow mouth.
    const top = 19 + i * 1.5;
    lathe(
      shape,
      [x, 8.4, -2.2],
      [
        [0.85, 0],
        [0.62, top - 8.4],
        [0.74, top - 8.3],
        [0.74, top - 7.9],
        [0.5, top - 7.9],
        [0.45, top - 9],
      ],
      10,
      lit('steel', 0, 10, 0.8),
    );
    // The band must stay wider than the tapering shaft. On the first stack the shaft is about
    // 0.668 at the band's foot, and the band starts at 0.685.
    lathe(
      shape,
      [x, top - 2.2, -2.2],
      [
        [0.685, 0],
        [0.66, 1.1],
      ],
      10,
      'orange',
    );
  }
  pipe(
    shape,
    [
      [4.2, 3.9, -2.2],
      [4.2, 7.6, -2.2],
      [2.8, 7.6, -2.2],
    ],
    0.24,
    'steel',
  );
};

/** Six grain silos under a gallery, with a conveyor bridge. */
export const grainSilos: DrawModel = (shape) => {
  const radius = 2.05;
  const high = 13;
  // The three centres come out at -0.9, 3.125 and 7.15. That is 4.025 apart, a little under the
  // diameter of 4.1, so neighbours in a row touch.
  for (const z of [-2.1, 2.1])
    repeat(3, -0.9, 7.3 - 2.05 + 1.9, (x) =>
      silo(shape, [x, 0, z], radius, high, 'concrete', { sides: 10, lid: 0.1 }),
    );
  box(shape, [3.1, high, 0], [12, 2.6, 3.6], 'white', { without: ['bottom'] });
  gableRoof(shape, [3.1, high + 2.6, 0], [12, 0.8, 3.6], 'x', 'slate', {
    eaves: 0.2,
    verge: 0.2,
    courses: 1,
  });
  // The gallery is a plain box with no wall to cut, so its windows are filled directly, 0.16 in
  // front of the face at z 1.8.
  shape.within({ at: [3.1, high, 1.8] }, () => {
    for (const opening of row(5, -4.8, 4.8, (x) => window(x, 0.9, 1.3, 0.9, { frame: 'white', sill: false })))
      shape.within({ at: [0, 0, 0.16] }, () => opening.fill(shape, 'white'));
  });
  // The elevator tower.
  const tower = plan(4, 6, -5, 0.6);
  // Both ends of the row are 0, so the windows share one x and the index stacks them instead, with
  // feet at 4.6, 7.5, 10.4 and 13.3. The same list serves three walls.
  const shaft = row(4, 0, 0, (x, i) => window(x, 4.6 + i * 2.9, 1.4, 1.2, { panes: [2, 2], frame: 'iron' }));
  volume(shape, [-5, 0, 0.6], [4, 17.5, 6], 'sand', {
    ridge: 'z',
    rise: 1.4,
    front: [gate(0, 2.8, 3.2, 'yellow', 5), ...shaft],
    back: shaft,
    left: shaft,
    plinth: 'stoneDark',
  });
  cornice(shape, tower, 17.1, 'white', 0.12, 0.3);
  gableRoof(shape, [-5, 17.5, 0.6], [4, 1.4, 6], 'z', 'tile', { eaves: 0.25, verge: 0.25, courses: 1 });
  shape.within({ at: [-5, 0, 3.6] }, () => {
    box(shape, [0, 3.5, 0.4], [3.6, 0.16, 0.8], 'yellow', { without: ['back'] });
    lettering(shape, [0, 15.8, 0.06], 'GRAIN', 0.75, 'brickDark');
  });
  // Starts 0.4 inside the tower, whose right face is at -3, and ends well within the gallery, so
  // neither end shows a gap.
  beam(shape, [-3.4, 13.9, -1.75], [-0.5, 14.4, -1.75], [1.2, 1.4], 'slate');
  cagedLadder(shape, [3.15, 0, 3.5], high);
};

/** Brewing kettles. */
const kettles: Goods = (shape, width) => {
  // Only the spacing follows the width; the radii are fixed. At a width of 4.6 the centres are at
  // 1.15 either side, and below 3.8 the two bodies of radius 0.95 would run into each other.
  for (const side of [-1, 1])
    lathe(
      shape,
      [(side * width) / 4, 0.25, 0.1],
      [
        [0.8, 0],
        [0.95, 0.9],
        [0.75, 1.35],
        [0.22, 1.7],
        [0.18, 2.9],
      ],
      8,
      'clay',
    );
};

/** Copper kettles behind glass, steel tanks beside them. */
export const brewery: DrawModel = (shape) => {
  const [w, d] = [8.6, 8.8];
  const x = -3.4;
  volume(shape, [x, 0, 0], [w, 7.2, d], 'brick', {
    ridge: 'z',
    rise: 2.4,
    front: [
      shopWindow(-1.3, 0.6, 4.6, 4.4, {
        goods: kettles,
        panes: 3,
        transom: 1.4,
        frame: 'iron',
        room: 'roomWarm',
      }),
      door(2.8, 1.5, 2.6, 'yellow', { leaves: 2, step: 0.05 }),
    ],
    left: row(3, -2.7, 2.7, (z) => window(z, 1, 1.5, 3.6, { arched: true, panes: [2, 3], frame: 'iron' })),
    back: row(2, -2, 2, (z) => window(z, 1, 1.5, 3.6, { arched: true, panes: [2, 3], frame: 'iron' })),
    right: [],
    plinth: 'stoneDark',
  });
  gableRoof(shape, [x, 7.2, 0], [w, 2.4, d], 'z', 'tileDark', { eaves: 0.25, verge: 0.3 });
  // The board's back lies on the wall and its face is 0.16 out, so the letters at 0.18 stand just
  // clear of it.
  box(shape, [x, 5.9, d / 2 + 0.08], [6.8, 0.95, 0.16], 'yellow', { without: ['back'] });
  lettering(shape, [x, 6.12, d / 2 + 0.18], 'BREWERY', 0.52, 'brickDark');
  // The base at 8.2 is hidden below the roof, whose ridge is at 9.6. Two radii at the same height
  // make the flat underside of the hood, and the final radius of 0 closes the top.
  lathe(
    shape,
    [x, 8.2, -1.6],
    [
      [0.9, 0],
      [0.9, 1.6],
      [1.2, 1.6],
      [0.9, 2.5],
      [0.25, 3],
      [0.25, 3.6],
      [0, 3.6],
    ],
    10,
    'copper',
    { facets: true },
  );
  for (const [i, z] of [-2.3, 2].entries())
    for (const at of [2.9, 6.1]) {
      // The tank rests on the foot drawn next, which widens to the same radius of 1.45 at the same
      // height of 0.9. Change both together.
      silo(shape, [at, 0.9, z], 1.45, 6 + i * 0.6, 'steel', {
        sides: 10,
        lid: 0.45,
        band: i === 1 ? 'yellow' : undefined,
      });
      lathe(
        shape,
        [at, 0, z],
        [
          [0.9, 0],
          [0.9, 0.3],
          [1.45, 0.9],
        ],
        8,
        'stoneDark',
        { facets: true },
      );
    }
  pipe(
    shape,
    [
      [1, 7.6, 0],
      [6.1, 7.6, 0],
      [6.1, 7.6, 1.2],
    ],
    0.14,
    'copper',
  );
  // A branch that begins on the run above, at x 2.9, so the two must keep the same height and z.
  pipe(
    shape,
    [
      [2.9, 7.6, 0],
      [2.9, 7.6, 1.2],
    ],
    0.14,
    'copper',
  );
};

/** Distillation columns, a spherical gas tank and pipes on a steel rack. */
export const refinery: DrawModel = (shape) => {
  walls(shape, plan(3.2, 5, -5.6, 1.4), 0, 3.4, 'white', {
    front: [door(0.75, 1.1, 2.2, 'teal', { step: 0.05 }), window(-0.7, 1, 1.2, 1.3, { frame: 'iron' })],
    left: row(2, -1.2, 1.2, (x) => window(x, 1, 1.2, 1.3, { frame: 'iron' })),
    plinth: 'stoneDark',
  });
  parapet(shape, plan(3.2, 5, -5.6, 1.4), 3.4, 0.3, 'white', { coping: 'teal' });
  // The rack: three storeys of steel around the columns.
  const [x0, x1, z0, z1] = [-2.2, 4.2, -4, 3];
  // Six posts, of which the one at x -2.2 moves from z 3 to 0.6.
  for (const x of [x0, 1, x1])
    for (const z of [z0, z1]) {
      // The foot of the stairs is open to the street.
      const at = x === x0 && z === z1 ? z1 - 2.4 : z;
      box(shape, [x, 0, at], [0.27, 9, 0.27], 'teal', { without: ['bottom'] });
    }
  for (const y of [3, 6, 8.8]) {
    // The stairs come up through the lowest deck.
    const front = y === 3 ? z1 - 1.4 : z1 + 0.2;
    // The back edge stays at -4.2 while the front varies. The lowest deck ends at 1.6, giving a
    // depth of 5.8 about z -1.3; the upper two end at 3.2, giving 7.4 about -0.5.
    box(shape, [1, y, (z0 - 0.2 + front) / 2], [6.8, 0.16, front - z0 + 0.2], 'iron');
    railing(shape, [1, y + 0.16, z1 + 0.3], 6.8, 0.9, 'yellow', 1.7);
  }
  // Fills the lowest deck's missing strip from x 2 on. The stairs start at -2.4 and run 4.4, so
  // they arrive exactly at this slab's edge.
  box(shape, [3.2, 3, z1 - 0.6], [2.4, 0.16, 1.6], 'iron');
  steelStairs(shape, [-2.4, 0.1, z1 - 1.4], [4.4, 3, 1.3]);
  for (const [x, z, radius, top, band] of [
    [-0.6, -2, 0.9, 15.5, 'red'],
    [2.6, -2.2, 1.1, 12.5, 'teal'],
    [0.9, 0.6, 0.7, 11, 'red'],
  ] as const) {
    silo(shape, [x, 0.1, z], radius, top, 'steel', { sides: 10, lid: 0.7 });
    // One ring at a fixed height and one 2 below the top, each 8% wider than its column so that it
    // shows outside it.
    for (const y of [7, top - 2])
      lathe(
        shape,
        [x, y, z],
        [
          [radius * 1.08, 0],
          [radius * 1.08, 0.5],
        ],
        10,
        band,
      );
  }
  lathe(
    shape,
    [6, 1.2, -1.2],
    [
      [0, 0],
      [1.1, 0.35],
      [1.75, 1.15],
      [1.9, 2],
      [1.75, 2.85],
      [1.1, 3.65],
      [0, 4],
    ],
    10,
    'white',
  );
  // The legs end at 2.6, inside the curve of the tank, so their top faces would never be seen.
  for (const x of [4.9, 7.1])
    for (const z of [-2.3, -0.1])
      box(shape, [x, 0, z], [0.2, 2.6, 0.2], 'iron', { without: ['bottom', 'top'] });
  pipe(
    shape,
    [
      [6, 5.2, -1.2],
      [6, 7.6, -1.2],
      [3.4, 7.6, -1.2],
    ],
    0.13,
    'steel',
  );
  pipe(
    shape,
    [
      [-5.6, 3.6, 0],
      [-5.6, 5, 0],
      [4.6, 5, 0],
      [4.6, 1, 0],
    ],
    0.16,
    'yellow',
  );
  // Runs 0.6 lower than the yellow pipe. Both come down at x 4.6, just beyond the deck edge at
  // 4.4.
  pipe(
    shape,
    [
      [-5, 3.6, 2.4],
      [-5, 4.4, 2.4],
      [4.6, 4.4, 2.4],
      [4.6, 0.3, 2.4],
    ],
    0.16,
    'red',
  );
};
