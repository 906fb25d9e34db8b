/*
 * Draws a two-storey house with a mansard roof and sets a round tower into its front left corner.
 * The tower is built separately, in two sections and a spire, and shares only the `corner`
 * position and `size` with itself, not the house outline. Its sections join at 3.9, the same
 * height as the house storeys, so those numbers have to change together.
 */
import { awning, chimney } from '../buildings/details.ts';
import { dormer, mansard } from '../buildings/mansard.ts';
import { row, window } from '../buildings/openings.ts';
import { cornice, plan, stringCourse } from '../buildings/plan.ts';
import { entrance, shopWindow, signBand } from '../buildings/shopfront.ts';
import { walls } from '../buildings/storeys.ts';
import type { DrawModel } from '../modelKit.ts';
import { tables } from './goods.ts';
import { rear } from './rear.ts';
import { spire, turret } from './turret.ts';

/** A plastered corner house with a round tower and a steep roof over a cafe. */
export const cafe: DrawModel = (shape) => {
  const house = plan(10, 8.6, 0.3, -0.6);
  // Lies 0.5 inside the left and front walls. With a radius of 1.75 the tower stands out 1.25 from
  // both.
  const corner = [-4.2, 0, 3.2] as const;
  walls(shape, house, 0, 3.9, 'cream', {
    front: [
      entrance(-1.5, 1.6, 3, 'teal', { leaves: 2 }),
      shopWindow(2.2, 0.5, 4.4, 2.5, { goods: tables, frame: 'teal', panes: 3 }),
    ],
    right: { columns: 2, rows: 1, size: [1.6, 1.7], foot: 1 },
    back: [entrance(-2, 1.1, 2.2, 'slate', { recess: 0.2 })],
    plinth: 'stoneDark',
  });
  signBand(shape, [1.4, 3.1, 3.7], [7, 0.66], 'CAFE', 'teal');
  awning(shape, [2.2, 3.05, 3.8], [4.8, 0.5, 1.1], ['teal', 'white']);
  // The row starts at x -1.6 because the tower covers the front up to -4.2 + 1.75 = -2.45.
  walls(shape, house, 3.9, 3.1, 'cream', {
    front: row(3, -1.6, 4, (x) => window(x, 0.75, 1.1, 1.7, { shutters: 'teal' })),
    right: { columns: 3, rows: 1, size: [1, 1.6], foot: 0.75 },
    left: { columns: 2, rows: 1, size: [1, 1.6], foot: 0.75, margin: 1.2 },
    back: { columns: 4, rows: 1, size: [1, 1.6], foot: 0.75, flush: true },
  });
  stringCourse(shape, house, 3.9, 'stone');
  cornice(shape, house, 6.7, 'trim', 0.34, 0.4);
  mansard(shape, house, 7.1, 2.5, 'shingle');
  for (const x of [-0.7, 3]) dormer(shape, [x, 7.35, 3.78], [1.4, 1.6, 1.1], 'shingle');
  chimney(shape, [4, 8.6, -2], 2.2, 'brick');
  const size = { radius: 1.75, paint: 'cream' } as const;
  turret(shape, corner, { ...size, height: 3.9, storeys: 1, windows: { size: [0.95, 2.2], foot: 0.7 } });
  turret(shape, [corner[0], 3.9, corner[2]], {
    ...size,
    height: 5.4,
    storeys: 2,
    windows: { size: [0.85, 1.6], foot: 0.7, panes: [1, 2] },
  });
  // The tower ends at 3.9 + 5.4 = 9.3, just below the spire, which overhangs it by 0.35 all round.
  spire(shape, [corner[0], 9.35, corner[2]], 2.1, 3.6, 'shingle');
  // The last argument repeats the x of the back entrance, so the two have to move together.
  rear(shape, [0.3, 0, -4.9], 10, 6.8, -2);
};
