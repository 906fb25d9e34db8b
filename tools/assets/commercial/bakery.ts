/*
 * Draws a bakery as three stacked wall sections on one outline, then adds trim, a parapet and
 * things on the roof. Each section starts where the one below ends: 0 + 4.1, 4.1 + 3.1 = 7.2, and
 * 7.2 + 3.1 = 10.3. Heights are absolute, so a change to one storey has to be carried through to
 * all that stands above it.
 */
import { awning, chimney } from '../buildings/details.ts';
import { row, window } from '../buildings/openings.ts';
import { cornice, parapet, plan, stringCourse } from '../buildings/plan.ts';
import { stairHouse } from '../buildings/roofEquipment.ts';
import { entrance, shopWindow, signBand } from '../buildings/shopfront.ts';
import { walls } from '../buildings/storeys.ts';
import { box, repeat } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import { bread } from './goods.ts';
import { rear } from './rear.ts';

/** Three brick storeys with arched windows over a bakery. */
export const bakery: DrawModel = (shape) => {
  // Puts the front wall at z 4.1 and the back wall at -5.1; the depths of the trim and of `rear`
  // below rely on these.
  const house = plan(9, 9.2, 0, -0.5);
  walls(shape, house, 0, 4.1, 'brickDark', {
    front: [shopWindow(-1.25, 0.55, 5.4, 2.55, { goods: bread, panes: 3 }), entrance(2.95, 1.5, 3.1, 'red')],
    left: { columns: 3, rows: 1, size: [1, 0.8], foot: 2.3, flush: true },
    right: { columns: 3, rows: 1, size: [1, 0.8], foot: 2.3, flush: true },
    back: [entrance(2, 1.1, 2.2, 'slate', { recess: 0.2 })],
    plinth: 'stoneDark',
  });
  // Each pilaster starts on the wall plane, 4.18 - 0.08 = 4.1, so its back face would never be
  // seen and is left out.
  for (const side of [-1, 1])
    box(shape, [side * 4.25, 0, 4.18], [0.42, 4.1, 0.16], 'stone', { without: ['back', 'top'] });
  signBand(shape, [0, 3.2, 4.1], [8.1, 0.7], 'BAKERY', 'red');
  awning(shape, [-1.25, 3.15, 4.2], [5.6, 0.55, 1], ['red', 'white']);
  // Shared by both upper storeys, so that their side and back windows line up.
  const side = { columns: 2, rows: 1, size: [0.9, 1.5], foot: 0.9 } as const;
  const back = { columns: 3, rows: 1, size: [1, 1.5], foot: 0.9, flush: true } as const;
  walls(shape, house, 4.1, 3.1, 'brick', {
    front: { columns: 3, rows: 1, size: [1.15, 1.75], foot: 0.8, panes: [2, 2] },
    back,
    left: side,
    right: side,
  });
  walls(shape, house, 7.2, 3.1, 'brick', {
    front: row(3, -3, 3, (x) => window(x, 0.8, 1.15, 1.75, { panes: [2, 2], arched: true, sill: 'stone' })),
    back,
    left: side,
    right: side,
  });
  stringCourse(shape, house, 4.1, 'stone');
  cornice(shape, house, 10.2, 'stone');
  // Nine brackets over 8.2 m stand 1.025 m apart, tucked up against the cornice.
  repeat(9, -4.1, 4.1, (x) =>
    box(shape, [x, 10.15, 4.22], [0.18, 0.34, 0.24], 'stone', { without: ['back', 'top'] }),
  );
  parapet(shape, house, 10.8, 0.6, 'brick');
  stairHouse(shape, [-2, 10.8, -2.4], 'cream');
  chimney(shape, [3, 10.8, -3.4], 1.7, 'brickDark');
  rear(shape, [0, 0, -5.1], 9, 10.2, 2);
};
