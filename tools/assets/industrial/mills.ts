/*
 * Draws three mills and workshops, and supplies the barrel-roof curve that halls.ts also uses.
 * Each model gives its walls a roof profile and then lays a roof with the same dimensions on top,
 * so the two must be changed together. Pilasters, signs and vents follow. Some of their positions
 * derive from the bays and move with them, while others are literal coordinates that stay put when
 * a size changes.
 */
import { coolingUnit } from '../buildings/details.ts';
import { volume } from '../buildings/facade.ts';
import { lettering } from '../buildings/lettering.ts';
import { door, gate, row, window } from '../buildings/openings.ts';
import { cornice, parapet, plan, stringCourse } from '../buildings/plan.ts';
import { vent } from '../buildings/roofEquipment.ts';
import { profileRoof } from '../buildings/roofs.ts';
import { walls } from '../buildings/storeys.ts';
import type { Point2 } from '../geometry/outline.ts';
import { box, lathe, repeat } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import { pipe } from './plantParts.ts';
import { sawtooth, sawtoothRoof } from './sheetMetal.ts';

/** A mill with a four-bay sawtooth roof. */
export const weavingMill: DrawModel = (shape) => {
  const [w, h, d, rise] = [18, 4.8, 9, 2.3];
  // A bay is 18 / 4 = 4.5 wide. The gate is centred in the first at -6.75, and the three windows
  // run from -2.25 to 6.75, one in the middle of each remaining bay.
  const run = w / 4;
  const big = { panes: [4, 3], frame: 'white' } as const;
  volume(shape, [0, 0, 0], [w, h, d], 'brick', {
    ridge: 'z',
    rise: sawtooth(w, 4, rise),
    front: [
      gate(-w / 2 + run / 2, 3.2, 3.6, 'blue', 6),
      ...row(3, -w / 2 + run * 1.5, w / 2 - run / 2, (x) => window(x, 1.1, 2.8, 2.7, big)),
    ],
    back: row(4, -6.7, 6.7, (x) => window(x, 1.4, 2.2, 2, { panes: [3, 2] })),
    left: row(2, -2.2, 2.2, (x) => window(x, 1.1, 2.4, 2.6, { panes: [3, 2] })),
    right: row(2, -2.2, 2.2, (x) => window(x, 1.1, 2.4, 2.6, { panes: [3, 2] })),
    plinth: 'stoneDark',
  });
  // Four bays have five boundaries, hence `<=`: the pilasters stand at -9, -4.5, 0, 4.5 and 9.
  for (let i = 0; i <= 4; i++)
    box(shape, [-w / 2 + i * run, 0, d / 2 + 0.08], [0.5, h + 0.15, 0.3], 'brickDark', { without: ['back'] });
  sawtoothRoof(shape, [0, h, 0], [w, rise, d], 4, 'shingle');
  box(shape, [run, 4.1, d / 2 + 0.16], [8.9, 0.62, 0.32], 'blue', { without: ['back'] });
  lettering(shape, [run, 4.24, d / 2 + 0.34], 'NORTH MILL', 0.36, 'trim');
  for (const x of [-3.4, 5.6]) vent(shape, [x, h + 1, -2], 1.6, 0.28);
};

/** A workshop with a two-bay sawtooth roof, beside an office tower. */
export const toolWorks: DrawModel = (shape) => {
  const [h, d, rise] = [4.4, 8.4, 2];
  // Openings count from the centre of the volume at x 2.2, so `0.1 - 2.2` puts the gate at 0.1 in
  // the model.
  volume(shape, [2.2, 0, 0], [9, h, d], 'clay', {
    ridge: 'z',
    rise: sawtooth(9, 2, rise),
    front: [gate(0.1 - 2.2, 3.4, 3.4, 'red', 6), window(2.3, 1, 3, 2.4, { panes: [4, 2], frame: 'iron' })],
    right: row(2, -2, 2, (x) => window(x, 1, 2.4, 2.2, { panes: [3, 2], frame: 'iron' })),
    back: row(2, -2, 2, (x) => window(x, 1, 2.4, 2.2, { panes: [3, 2], frame: 'iron' })),
    plinth: 'stoneDark',
  });
  sawtoothRoof(shape, [2.2, h, 0], [9, rise, d], 2, 'slate');
  // Centre -4.5 plus half of 4.4 puts the tower's right side at -2.3, exactly where the workshop
  // begins; its front is at 1.3 + 3.1 = 4.4.
  const tower = plan(4.4, 6.2, -4.5, 1.3);
  const rows = { columns: 2, rows: 3, size: [1.1, 1.7], foot: 0.7, panes: [2, 2], frame: 'iron' } as const;
  walls(shape, tower, 0, 10.2, 'cream', {
    front: [
      door(0, 1.5, 2.4, 'red', { leaves: 2, step: 0.05 }),
      ...[4.1, 7.4].flatMap((y) =>
        row(2, -1.05, 1.05, (x) => window(x, y, 1.1, 1.7, { panes: [2, 2], frame: 'iron', sill: 'clay' })),
      ),
    ],
    left: rows,
    back: rows,
    plinth: 'stoneDark',
  });
  box(shape, [-4.5, 2.65, 4.7], [2.4, 0.14, 0.6], 'red', { without: ['back'] });
  stringCourse(shape, tower, 3.4, 'clay');
  cornice(shape, tower, 9.9, 'clay', 0.25, 0.4);
  parapet(shape, tower, 10.3, 0.5, 'cream', { coping: 'clay' });
  shape.within({ at: [-4.5, 7.1, 4.42] }, () => {
    box(shape, [0, 2.2, 0.05], [4.2, 0.56, 0.1], 'red', { without: ['back'] });
    lettering(shape, [0, 2.31, 0.12], 'TOOLS', 0.34, 'trim');
  });
  coolingUnit(shape, [-4.5, 10.3, 0], 1.5);
  pipe(
    shape,
    [
      [-1.8, 3.7, -4.4],
      [5.8, 3.7, -4.4],
      [5.8, 0.2, -4.4],
    ],
    0.14,
    'steel',
  );
};

/** The profile of a barrel roof. */
export const bow = (width: number, rise: number, parts = 6): readonly Point2[] =>
  Array.from({ length: parts - 1 }, (_, i): Point2 => {
    // `t` runs between -1 and 1 without reaching either: 8 parts give seven points from -0.75 to
    // 0.75. An even count includes 0, where the height equals `rise`; callers place vents and a
    // skylight by that peak.
    const t = ((i + 1) / parts) * 2 - 1;
    // 0.92 and 0.28 work together: at the edge the root is about 0.283, so the subtraction brings
    // the curve down to nearly 0 at the wall top. For width 16, rise 2.6 and t 0.5 the point is
    // about [4, 2.19].
    return [(t * width) / 2, rise * Math.sqrt(1 - t * t * 0.92) - rise * 0.28 * Math.pow(Math.abs(t), 3)];
  });

/** Three barrel-roofed halls in a row. */
export const cannery: DrawModel = (shape) => {
  const [nave, h, d, rise] = [5.4, 4.4, 8.8, 1.7];
  const line = bow(nave, rise);
  // The halls are exactly one width apart and share their side planes, so windows go only into the
  // left side of the first and the right side of the last.
  for (const [i, x] of [-nave, 0, nave].entries()) {
    const color = i === 1 ? 'cream' : 'mint';
    volume(shape, [x, 0, 0], [nave, h, d], color, {
      ridge: 'z',
      rise: line,
      front:
        i === 1 ? [gate(0, 3.2, 3.4, 'red', 6)] : [window(0, 1, 3.2, 2.1, { panes: [4, 2], frame: 'white' })],
      back: [window(0, 1, 3, 2, { panes: [3, 2] })],
      left: i === 0 ? row(3, -2.7, 2.7, (z) => window(z, 1.2, 1.6, 1.8, { panes: [2, 2] })) : [],
      right: i === 2 ? row(3, -2.7, 2.7, (z) => window(z, 1.2, 1.6, 1.8, { panes: [2, 2] })) : [],
      plinth: 'stoneDark',
    });
    const profile: readonly Point2[] = [[-nave / 2, 0], ...line, [nave / 2, 0]];
    profileRoof(shape, [x, h, 0], profile, d, 'z', i === 1 ? 'tile' : 'copper', {
      eaves: 0.02,
      verge: 0.3,
      thickness: 0.14,
      courses: 1,
    });
    vent(shape, [x, h + rise, -1.5], 1.1, 0.26);
  }
  for (const x of [-nave * 1.5, -nave / 2, nave / 2, nave * 1.5])
    box(shape, [x, 0, d / 2 + 0.08], [0.4, h, 0.24], 'white', { without: ['back'] });
  box(shape, [0, 4.6, d / 2 + 0.1], [4.4, 0.8, 0.2], 'red', { without: ['back'] });
  lettering(shape, [0, 4.78, d / 2 + 0.22], 'CANNERY', 0.44, 'trim');
  // A fish emblem.
  for (const x of [-nave, nave])
    shape.within({ at: [x, 4.35, d / 2 + 0.05], scale: x < 0 ? [-1, 1, 1] : 1 }, () => {
      // The nose is at x 0.95. The left hall's frame mirrors X, so both fish point away from the
      // gate in the middle.
      shape.face(
        [
          [-0.9, 0.42, 0],
          [-0.2, 0, 0],
          [0.6, 0.1, 0],
          [0.95, 0.42, 0],
          [0.6, 0.74, 0],
          [-0.2, 0.84, 0],
        ],
        'red',
      );
      shape.face(
        [
          [-1.35, 0, 0],
          [-0.75, 0.42, 0],
          [-1.35, 0.84, 0],
        ],
        'red',
      );
    });
  repeat(2, -4.6, 4.6, (x) =>
    lathe(
      shape,
      [x, 0, d / 2 + 0.35],
      [
        [0.3, 0],
        [0.36, 0.4],
        [0.3, 0.85],
        [0, 0.85],
      ],
      8,
      'timber',
    ),
  );
};
