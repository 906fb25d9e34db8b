/*
 * Draws a ground floor over the full plot, then an upper floor on its right half and a terrace on
 * the left. The parapet's deck at 3.7 is the floor for both, and upper parts start slightly above
 * it. Depths are mostly given relative to `front`, while heights are absolute, so moving the deck
 * means moving the upper walls, roof, pergola and furniture with it.
 */
import { awning, chimney, railing } from '../buildings/details.ts';
import { hipRoof } from '../buildings/hipRoof.ts';
import { row, window } from '../buildings/openings.ts';
import { cornice, parapet, plan } from '../buildings/plan.ts';
import { entrance, shopWindow, signBand } from '../buildings/shopfront.ts';
import { walls } from '../buildings/storeys.ts';
import { box, repeat } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import { lump, tables } from './goods.ts';
import { rear } from './rear.ts';

/** A low L-shaped building; half of its upper floor is a terrace with a pergola. */
export const bistro: DrawModel = (shape) => {
  const front = 3.7;
  const ground = plan(11, 8.8, 0, front - 4.4);
  walls(shape, ground, 0, 3.7, 'clay', {
    front: [
      shopWindow(-2.6, 0.5, 4.6, 2.4, { goods: tables, panes: 4, transom: 0.55, frame: 'timberDark' }),
      entrance(0.75, 1.5, 2.9, 'orange', { frame: 'timberDark' }),
      shopWindow(3.4, 0.5, 2.8, 2.4, { goods: tables, panes: 2, transom: 0.55, frame: 'timberDark' }),
    ],
    left: { columns: 2, rows: 1, size: [1.5, 1.5], foot: 1.1 },
    right: { columns: 2, rows: 1, size: [1.5, 1.5], foot: 1.1 },
    back: [entrance(2, 1.1, 2.2, 'slate', { recess: 0.2 })],
    plinth: 'stoneDark',
  });
  signBand(shape, [0.75, 3, front], [3, 0.62], 'BISTRO', 'timberDark', 'yellow');
  awning(shape, [-2.9, 3, front], [4.2, 0.5, 1.2], ['orange', 'cream']);
  awning(shape, [3.9, 3, front], [3, 0.5, 1.2], ['orange', 'cream']);
  parapet(shape, ground, 3.7, 0.35, 'clay', { coping: 'trim', deck: 'tile' });
  // A little behind the parapet, which goes all the way round.
  const upper = plan(4.96, 8.76, 3, front - 4.4);
  // The upper walls span x 0.52 to 5.48, just inside the ground floor's 5.5, and start 0.02 above
  // its top, so no faces share a plane.
  walls(shape, upper, 3.72, 3.2, 'cream', {
    front: row(2, -1.2, 1.2, (x) => window(x, 0.95, 1.1, 1.5, { shutters: 'orange' })),
    left: { columns: 3, rows: 1, size: [1.2, 1.9], foot: 0.45, frame: 'timberDark', sill: false },
    right: { columns: 3, rows: 1, size: [1, 1.5], foot: 0.9 },
    back: { columns: 2, rows: 1, size: [1, 1.5], foot: 0.9, flush: true },
  });
  cornice(shape, upper, 6.6, 'trim', 0.2, 0.35);
  // Sits on the wall top, 3.72 + 3.2 = 6.92, and is 0.04 wider and deeper than the walls.
  hipRoof(shape, [3, 6.92, front - 4.4], [5, 1.9, 8.8], 'tile', { courses: 4 });
  chimney(shape, [4, 7.4, -2.4], 2.1);
  // The terrace: street-side railing, pergola and tables.
  railing(shape, [-2.5, 4.15, front - 0.15], 5.7, 0.75, 'iron', 0.8);
  // The posts end at 6.42, just inside the beams that start at 6.4. That hides their tops, so
  // those faces are omitted.
  for (const x of [-5.1, 0.2])
    for (const z of [front - 0.5, front - 4.4])
      box(shape, [x, 3.72, z], [0.16, 2.7, 0.16], 'timberDark', { without: ['top', 'bottom'] });
  for (const z of [front - 0.5, front - 4.4]) box(shape, [-2.45, 6.4, z], [6.2, 0.2, 0.14], 'timberDark');
  // The slats rest on the beams, whose top is 6.4 + 0.2 = 6.6. Each is 5 m long and runs past both
  // beams.
  repeat(7, -5, 0.1, (x) => box(shape, [x, 6.6, front - 2.45], [0.12, 0.16, 5], 'timber'));
  for (const x of [-3.8, -1.3]) {
    // The leg ends at 3.74 + 0.7 = 4.44, where the table top begins.
    box(shape, [x, 3.74, front - 2.4], [0.1, 0.7, 0.1], 'iron', { without: ['top', 'bottom'] });
    box(shape, [x, 4.44, front - 2.4], [1, 0.06, 1], 'white');
  }
  for (const [x, z] of [
    [-4.9, -4.2],
    [-2.4, -4.2],
  ] as const) {
    box(shape, [x, 3.72, z], [1.4, 0.5, 0.6], 'timber');
    // The greenery starts 0.02 below the rim of its box, so no gap shows between them.
    lump(shape, [x, 4.2, z], [1.4, 0.75, 0.6], 'leaf', true);
  }
  rear(shape, [0, 0, front - 8.8], 11, 3.7, 2);
};
