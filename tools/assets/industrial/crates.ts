import type { Shape } from '../shape.ts';
import { box } from '../solids.ts';

/** Wooden boxes with a dark band, as cubes of the size given. */
export function crates(
  shape: Shape,
  places: readonly (readonly [x: number, y: number, z: number, size: number])[],
): void {
  for (const [x, y, z, size] of places) {
    box(shape, [x, y, z], [size, size, size], 'timber', { without: ['bottom'] });
    box(shape, [x, y + size * 0.42, z], [size + 0.05, size * 0.16, size + 0.05], 'timberDark', {
      without: ['top', 'bottom'],
    });
  }
}
