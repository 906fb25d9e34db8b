import type { Vector3Tuple } from '#core/vector.ts';
import { paneOf, plate } from '../buildings/glass.ts';
import type { Shape } from '../geometry/shape.ts';
import { box } from '../geometry/solids.ts';

/**
 * The back of a shop: windows, door lamp, drainpipe and air conditioner. `at` is the bottom centre of the back
 * wall; `door` is the door's x as seen from outside.
 */
export function rear(shape: Shape, at: Vector3Tuple, width: number, height: number, door: number): void {
  shape.within({ at, yaw: Math.PI }, () => {
    const free = door > 0 ? -1 : 1;
    for (const x of [free * width * 0.12, free * width * 0.34]) {
      plate(shape, [x - 0.6, 1.3], [x + 0.6, 2.5], 0.02, 'trim');
      plate(shape, [x - 0.52, 1.38], [x + 0.52, 2.42], 0.09, paneOf(shape, 1.3, 2.5));
      plate(shape, [x - 0.52, 1.88], [x + 0.52, 1.94], 0.12, 'trim');
    }
    box(shape, [door, 2.5, 0.12], [0.5, 0.14, 0.24], 'pane7', { without: ['back'], top: 'iron' });
    box(shape, [-free * (width / 2 - 0.3), 0, 0.085], [0.14, height, 0.17], 'stoneDark', {
      without: ['back', 'top', 'bottom'],
    });
    box(shape, [free * width * 0.23, 2.9, 0.25], [0.9, 0.65, 0.5], 'steel', { without: ['back'] });
    plate(shape, [free * width * 0.23 - 0.28, 2.97], [free * width * 0.23 + 0.28, 3.47], 0.52, 'iron');
  });
}
