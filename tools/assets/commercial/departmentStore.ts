/*
 * Builds a department store around one five-sided plan whose front right corner is cut off. The
 * ground floor gets shop windows and an entrance in the cut; above it, the walls are visited one
 * by one and receive plain window rows or recessed glazing, depending on the side they face.
 * Cornice and parapet close the top at 14.4, and the corner tower stands on that level, with its
 * parts measured from its own centre.
 */
import { awning, coolingUnit } from '../buildings/details.ts';
import { wall } from '../buildings/facade.ts';
import { glassGrid } from '../buildings/glass.ts';
import { around, cornice, parapet, stringCourse } from '../buildings/plan.ts';
import { stairHouse } from '../buildings/roofEquipment.ts';
import { entrance, shopWindow, signBand } from '../buildings/shopfront.ts';
import { sideOf, walls, windowRows } from '../buildings/storeys.ts';
import type { Point2 } from '../geometry/outline.ts';
import { circle } from '../geometry/outline.ts';
import { lit } from '../geometry/shape.ts';
import { box, lathe, rod } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import { clock } from './clock.ts';
import { clothes } from './goods.ts';
import { rear } from './rear.ts';

/** Large windows between pillars; the chamfered corner carries a dome with a clock. */
export const departmentStore: DrawModel = (shape) => {
  const [left, right, front, back, cut] = [-6, 6, 3.7, -5.5, 2.4];
  const house: readonly Point2[] = [
    [left, back],
    [right, back],
    [right, front - cut],
    [right - cut, front],
    [left, front],
  ];
  walls(shape, house, 0, 4.3, 'stone', {
    front: [-3.1, 0, 3.1].map((x) =>
      shopWindow(x, 0.45, 2.7, 2.75, { goods: clothes, panes: 1, frame: 'iron' }),
    ),
    corner: [entrance(0, 2.2, 3.2, 'purple', { leaves: 2, head: 2.4, frame: 'iron' })],
    right: [shopWindow(1, 0.45, 2.9, 2.75, { goods: clothes, panes: 1, frame: 'iron' })],
    back: [entrance(3, 1.6, 2.4, 'slate', { leaves: 2, recess: 0.2 })],
    plinth: 'stoneDark',
  });
  // The cut shortens the front to x -6 to 3.6, so its middle is -1.2. Wall openings count from
  // that middle, but signs and awnings need it added: the awnings land at -4.3, -1.2 and 1.9,
  // above the shop windows.
  const middle = (left + right - cut) / 2;
  signBand(shape, [middle, 3.4, front], [9.2, 0.7], 'FASHION HOUSE', 'purple', 'yellow');
  for (const x of [-3.1, 0, 3.1])
    awning(shape, [middle + x, 3.3, front], [2.8, 0.45, 0.9], ['purple', 'purple']);
  around(shape, house, 4.3, (width, facing) => {
    const side = sideOf(facing);
    if (side === 'back' || side === 'left')
      return windowRows(shape, width, 9.6, 'cream', {
        columns: 4,
        rows: 3,
        size: [1.2, 1.7],
        foot: 0.9,
        flush: true,
      });
    glassGrid(shape, width, 9.6, {
      columns: side === 'corner' ? 2 : side === 'front' ? 6 : 4,
      rows: 3,
      depth: 0.35,
      posts: { width: 0.14, back: 0.22, paint: 'plum' },
      bands: { height: 0.85, back: 0.16, paint: 'cream' },
      corner: 0.8,
    });
    // The front pillars at ±1.55 fall midway between the shop windows below. Back and left have
    // already returned, so the last case is the right wall.
    const pillars = side === 'corner' ? [] : side === 'front' ? [-1.55, 1.55] : [0];
    for (const x of pillars)
      box(shape, [x, 0, -0.17], [0.75, 9.6, 0.34], lit('stone', 0, 9.6, 0.9), {
        without: ['back', 'top', 'bottom'],
      });
  });
  // Piers fill the corners between the recessed windows: square ones where a plain wall begins, else round ones.
  const [pier, skew] = [0.3, 0.3 * Math.tan(Math.PI / 8)];
  // The skew makes a round pier touch both walls of a 135 degree corner. With radius 0.3 it is 0.3
  // × tan 22.5° = 0.124, which puts the first centre at x 3.476, z 3.4.
  for (const [x, z] of [
    [right - cut - skew, front - pier],
    [right - pier, front - cut - skew],
  ] as const)
    rod(shape, [x, 4.3, z], [x, 13.9, z], pier, 8, 'plum');
  const square = [2 * pier, 9.6, 2 * pier] as const;
  // The omitted faces lie flush in the plain left and back walls, where they would share a plane
  // with them.
  box(shape, [left + pier, 4.3, front - pier], square, 'plum', { without: ['left', 'top', 'bottom'] });
  box(shape, [right - pier, 4.3, back + pier], square, 'plum', { without: ['back', 'top', 'bottom'] });
  stringCourse(shape, house, 4.3, 'trim', 0.2);
  cornice(shape, house, 13.7, 'trim', 0.45, 0.7);
  parapet(shape, house, 14.4, 0.7, 'stone');
  // The corner tower: a drum with clocks, a copper dome, a flag.
  const [x, y, z] = [right - 1.9, 14.4, front - 1.9];
  const drum = circle(1.75, 8, 0.5).map(([a, b]): Point2 => [x + a, z + b]);
  around(shape, drum, y, (width, facing) => {
    wall(shape, width, 2.8, 'cream');
    // The range takes in 0 and a quarter turn with some slack, so clocks go on the drum faces
    // turned to the front, to the right or between them.
    if (facing > -0.1 && facing < 1.7) shape.within({ at: [0, 1.6, 0] }, () => clock(shape, 0.5));
  });
  cornice(shape, drum, y + 2.7, 'trim', 0.25, 0.35);
  // Pairs are radius and height, starting where the drum's cornice ends: 2.7 + 0.35 = 3.05.
  lathe(
    shape,
    [x, y + 3.05, z],
    [
      [1.75, 0],
      [1.6, 0.8],
      [1.05, 1.6],
      [0.25, 2],
      [0.2, 2.5],
      [0, 2.9],
    ],
    10,
    'copper',
  );
  // The pole starts below the dome's tip at y + 5.95, so no gap shows.
  rod(shape, [x, y + 5.6, z], [x, y + 8.4, z], 0.05, 4, 'trim');
  box(shape, [x + 0.75, y + 7.4, z], [1.4, 0.85, 0.04], 'purple');
  stairHouse(shape, [-3.5, 14.4, -2.8], 'cream');
  coolingUnit(shape, [0.5, 14.4, -3.4], 1.6);
  rear(shape, [0, 0, back], 12, 13.6, 3);
};
