/*
 * Draws shipping containers from boxes and exports them as a table of named models. One shared
 * function builds the body, frame, ribbed sides and door end in the paint it is given. Two models
 * only choose a paint and a word, while the third calls the function first and then adds a
 * panelled unit at the back.
 */
import { lettering } from '../buildings/lettering.ts';
import type { Shape } from '../geometry/shape.ts';
import { lit } from '../geometry/shape.ts';
import { box, repeat } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import type { ColorName } from '../palette/colors.ts';
import { seams } from './sheetMetal.ts';

const CONTAINER = { width: 2.44, height: 2.59, length: 6.06 } as const;

/** A shipping container: corner posts, corrugated sides, doors at the front. */
export function container(shape: Shape, paint: ColorName, word = '', letters: ColorName = 'trim'): void {
  const { width, height, length } = CONTAINER;
  const [half, end, wall] = [width / 2, length / 2, 0.07];
  // The body is inset by 0.07 on each side, 2.30 across inside a width of 2.44, which leaves room
  // for the frame and ribs to stand proud of it.
  box(
    shape,
    [0, 0.12, 0],
    [width - wall * 2, height - 0.18, length - wall * 2],
    lit(paint, 0, height, 0.8, 1),
  );
  for (const x of [-1, 1])
    for (const z of [-1, 1])
      box(shape, [x * (half - 0.08), 0, z * (end - 0.08)], [0.16, height, 0.16], paint, {
        without: ['bottom'],
      });
  for (const y of [0, height - 0.14])
    for (const side of [-1, 1]) {
      box(shape, [side * (half - 0.05), y, 0], [0.1, 0.14, length - 0.3], paint, {
        without: ['front', 'back'],
      });
      box(shape, [0, y, side * (end - 0.05)], [width - 0.3, 0.14, 0.1], paint, {
        without: ['left', 'right'],
      });
    }
  for (const side of [-1, 1])
    shape.within({ at: [side * (half - wall), 0.14, 0], yaw: (side * Math.PI) / 2 }, () => {
      seams(shape, length - 0.4, () => height - 0.28, paint);
      // At 0.075 from the recessed wall the letters sit 0.005 outside the frame's outer face,
      // which is 0.07 away.
      if (word) lettering(shape, [0, 1.25, 0.075], word, 0.62, letters);
    });
  shape.within({ at: [0, 0, end - wall] }, () => {
    box(shape, [0, 0.14, 0.01], [0.05, height - 0.28, 0.03], 'iron', { without: ['back', 'top', 'bottom'] });
    repeat(4, -0.8, 0.8, (x) =>
      box(shape, [x, 0.14, 0.03], [0.05, height - 0.28, 0.05], 'steel', {
        without: ['back', 'top', 'bottom'],
      }),
    );
    for (const x of [-0.55, 0.55])
      box(shape, [x, 1.05, 0.05], [0.42, 0.07, 0.04], 'steel', { without: ['back'] });
  });
}

const cooled: DrawModel = (shape) => {
  container(shape, 'white', 'GLACIER', 'blue');
  const end = -CONTAINER.length / 2;
  // Turned by half a circle, local +Z points out of the back. The frame starts 0.07 inside the
  // end, and the layers reach z 0.03, 0.06 and 0.07, so the outermost slats finish flush with the
  // container's length.
  shape.within({ at: [0, 0, end + 0.07], yaw: Math.PI }, () => {
    box(shape, [0, 0.2, 0.015], [2.1, 2.2, 0.03], 'steel', { without: ['back'] });
    box(shape, [0, 1.3, 0.04], [1.5, 0.85, 0.04], 'slateDark', { without: ['back'] });
    repeat(3, 1.4, 1.95, (y) => box(shape, [0, y, 0.06], [1.4, 0.08, 0.02], 'steel', { without: ['back'] }));
  });
};

export const CONTAINERS: Readonly<Record<string, DrawModel>> = {
  'shipping-container-a': (shape) => container(shape, 'tile', 'EMBER LINE'),
  'shipping-container-b': (shape) => container(shape, 'denim', 'TIDEWAY'),
  'shipping-container-c': cooled,
};
