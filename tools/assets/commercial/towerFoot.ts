/*
 * Builds the ground-level parts that towers share: a lobby storey with shop windows round a
 * central entrance, and a projecting canopy with lettering. The two are called separately, and the
 * caller must give the canopy the z of the same front wall.
 */
import { lettering } from '../buildings/lettering.ts';
import { entrance, shopWindow } from '../buildings/shopfront.ts';
import { walls } from '../buildings/storeys.ts';
import type { Point2 } from '../geometry/outline.ts';
import type { Paint, Shape } from '../geometry/shape.ts';
import { box } from '../geometry/solids.ts';
import { lobby, seats, tables } from './goods.ts';

/** A tower's entrance canopy with its name; `z` is the front wall. */
export function porch(shape: Shape, y: number, z: number, width: number, word: string, paint: Paint): void {
  shape.within({ at: [0, y, z] }, () => {
    box(shape, [0, 0, 0.5], [width, 0.45, 1], paint, { without: ['back', 'bottom'] });
    // Replaces the omitted bottom of the box, so the underside can have its own paint.
    shape.face(
      [
        [-width / 2, 0, 0],
        [width / 2, 0, 0],
        [width / 2, 0, 1],
        [-width / 2, 0, 1],
      ],
      'pane7',
    );
    lettering(shape, [0, 0.09, 1.02], word, 0.27, 'trim');
  });
}

/** The tall glazed lobby of a tower. */
export function hall(
  shape: Shape,
  outline: readonly Point2[],
  width: number,
  height: number,
  paint: Paint,
  accent: 'green' | 'blue' | 'orange' | 'purple' | 'red',
): void {
  // Splits the front around the entrance. A width of 12 gives windows 3.6 wide centred at 3.65,
  // covering 1.85 to 5.45. The width must exceed 4.8 for any window to remain, and the height 3.8
  // for a positive transom.
  const side = (width - 3.4) / 2 - 0.7;
  const at = 1.7 + side / 2 + 0.15;
  const window = { frame: 'steel', panes: 2, transom: height - 3.8 } as const;
  const lounge = [shopWindow(0, 0.3, 7, height - 1.1, { ...window, panes: 3, goods: seats })];
  walls(shape, outline, 0, height, paint, {
    front: [
      shopWindow(-at, 0.3, side, height - 1.1, { ...window, goods: lobby }),
      entrance(0, 2.8, height - 0.8, accent, { leaves: 2, frame: accent, head: 2.6, recess: 0.9 }),
      shopWindow(at, 0.3, side, height - 1.1, { ...window, goods: tables }),
    ],
    left: lounge,
    right: lounge,
    back: [entrance(3, 1.2, 2.3, 'slate', { recess: 0.2 })],
    plinth: 'stoneDark',
  });
}
