/*
 * Builds a hotel from a stone ground floor up to 4.2 and five brick storeys of 3.1 above it. Both
 * stand on one plan, and the cornice and parapet follow the same outline. The fire escape is drawn
 * by a helper that repeats a landing and a stair for each storey, so its storey height has to
 * match that of the window rows. Canopy, sign and roof equipment are then placed at fixed heights
 * on the finished body.
 */
import type { Vector3Tuple } from '#core/vector.ts';
import { plate } from '../buildings/glass.ts';
import { lettering } from '../buildings/lettering.ts';
import { cornice, parapet, plan, stringCourse } from '../buildings/plan.ts';
import { roofTank, stairHouse } from '../buildings/roofEquipment.ts';
import { entrance, shopWindow } from '../buildings/shopfront.ts';
import { walls } from '../buildings/storeys.ts';
import type { Shape } from '../geometry/shape.ts';
import { beam, box, repeat } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import { tables } from './goods.ts';
import { rear } from './rear.ts';

/** Iron landings in front of the windows, joined by steep stairs. */
function fireEscape(shape: Shape, at: Vector3Tuple, width: number, storeys: number, storey: number): void {
  shape.within({ at }, () => {
    for (let i = 0; i < storeys; i++) {
      const y = i * storey;
      // The landing reaches 0.9 out from the wall, and its hidden back is left out.
      box(shape, [0, y, 0.45], [width, 0.08, 0.9], 'iron', { without: ['back'] });
      // The rails are single-sided quads: their backs face the wall.
      for (const rail of [0.5, 0.95])
        plate(shape, [-width / 2, y + rail], [width / 2, y + rail + 0.06], 0.88, 'iron');
      repeat(4, -width / 2 + 0.03, width / 2 - 0.03, (x) =>
        plate(shape, [x - 0.025, y], [x + 0.025, y + 0.95], 0.87, 'iron'),
      );
      // The lowest landing has no stair, since a stair leads down from its landing to the one
      // below.
      if (i === 0) continue;
      // Alternates the direction so that the stairs zigzag: odd landings are reached by climbing
      // to the right, even ones to the left.
      const lean = i % 2 ? 1 : -1;
      // Two side beams at z 0.3 and 0.7, exactly the edges of the treads between them.
      for (const z of [0.3, 0.7])
        beam(
          shape,
          [-lean * width * 0.36, y - storey + 0.08, z],
          [lean * width * 0.3, y, z],
          [0.06, 0.1],
          'iron',
          {
            without: ['top', 'bottom'],
          },
        );
      for (let step = 1; step < 6; step++) {
        const part = step / 6;
        // Places the tread on the line of the beams, whose run is 0.36 + 0.3 = 0.66 of the width.
        // Halfway up, with width 3.4 and lean 1, x is -0.1 and the tread lies 1.55 below the
        // landing.
        box(
          shape,
          [lean * width * (part * 0.66 - 0.36), y - storey * (1 - part), 0.5],
          [0.2, 0.04, 0.4],
          'iron',
          {
            without: ['back', 'left', 'right', 'bottom'],
          },
        );
      }
    }
  });
}

/** Five dark brick storeys with a fire escape and a roof tank. */
export const hotel: DrawModel = (shape) => {
  const front = 3.7;
  const house = plan(9.4, 9, 0, front - 4.5);
  walls(shape, house, 0, 4.2, 'stone', {
    front: [
      shopWindow(-3, 0.6, 2.6, 2.6, { goods: tables, frame: 'iron', panes: 2 }),
      entrance(0, 2.2, 3.2, 'yellow', { leaves: 2, frame: 'iron', head: 2.3 }),
      shopWindow(3, 0.6, 2.6, 2.6, { goods: tables, frame: 'iron', panes: 2 }),
    ],
    left: { columns: 2, rows: 1, size: [1.5, 1.6], foot: 1.3 },
    right: { columns: 2, rows: 1, size: [1.5, 1.6], foot: 1.3 },
    back: [entrance(-2, 1.1, 2.2, 'slate', { recess: 0.2 })],
    plinth: 'stoneDark',
  });
  // The lit entrance canopy.
  shape.within({ at: [0, 3.3, front] }, () => {
    box(shape, [0, 0, 0.65], [3.4, 0.42, 1.3], 'yellow', { without: ['back', 'bottom'], top: 'iron' });
    // Fills the open underside with a lit pane, its corners ordered to face down.
    shape.face(
      [
        [-1.7, 0, 0],
        [1.7, 0, 0],
        [1.7, 0, 1.3],
        [-1.7, 0, 1.3],
      ],
      'pane7',
    );
    lettering(shape, [0, 0.09, 1.31], 'HOTEL', 0.25, 'iron');
  });
  // Shared by the four walls: 5 rows in a height of 15.5 give storeys of 3.1.
  const rows = { rows: 5, size: [1.05, 1.7], foot: 0.8, panes: [1, 2], lintel: 'stone' } as const;
  walls(shape, house, 4.2, 15.5, 'brickDark', {
    front: { ...rows, columns: 4 },
    left: { ...rows, columns: 2, flush: true },
    right: { ...rows, columns: 2, flush: true },
    back: { ...rows, columns: 3, flush: true },
  });
  stringCourse(shape, house, 4.2, 'stone', 0.16);
  // The floor line of the top storey: 4.2 + 4 × 3.1.
  stringCourse(shape, house, 16.6, 'stone');
  cornice(shape, house, 19.4, 'stone', 0.36, 0.8);
  parapet(shape, house, 20.2, 0.6, 'brickDark');
  // Landings run from 7.4, just above the second brick storey's floor, up to 19.8.
  fireEscape(shape, [1.05, 7.4, front], 3.4, 5, 3.1);
  shape.within({ at: [-4.1, 7, front] }, () => {
    box(shape, [0, 0, 0.65], [0.24, 7.4, 1], 'navy', { without: ['back'] });
    // The letters sit 0.01 outside the sign's sides, readable from left and right.
    for (const side of [1, -1])
      shape.within({ at: [side * 0.13, 0, 0.65], yaw: (side * Math.PI) / 2 }, () =>
        lettering(shape, [0, 0.35, 0], 'HOTEL', 0.9, 'yellow', { upright: true }),
      );
  });
  roofTank(shape, [2.4, 20.2, -2.4], 1.4, 1.7);
  stairHouse(shape, [-2.4, 20.2, -2.4], 'brick');
  // Takes the width of the house, the height where the cornice begins and the x of the back
  // entrance.
  rear(shape, [0, 0, front - 9], 9.4, 19.4, -2);
};
