/*
 * Draws crates at given positions, each from two boxes.
 */
import type { Shape } from '../geometry/shape.ts';
import { box } from '../geometry/solids.ts';

/** Cubic wooden crates with a dark band. */
export function crates(
  shape: Shape,
  positions: readonly (readonly [x: number, y: number, z: number, size: number])[],
): void {
  for (const [x, y, z, size] of positions) {
    box(shape, [x, y, z], [size, size, size], 'timber', { without: ['bottom'] });
    // A crate of size 1 gets its band from 0.42 to 0.58, centred on its height and 0.025 proud on
    // each side.
    box(shape, [x, y + size * 0.42, z], [size + 0.05, size * 0.16, size + 0.05], 'timberDark', {
      without: ['top', 'bottom'],
    });
  }
}
