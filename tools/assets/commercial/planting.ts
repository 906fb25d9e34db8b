/*
 * Builds a trough and fills it with a row of overlapping shrubs of random height.
 */
import type { Vector3Tuple } from '#core/vector.ts';
import type { Shape } from '../geometry/shape.ts';
import { box } from '../geometry/solids.ts';
import { lump } from './goods.ts';

/** A terrace planter with shrubs, running along x. */
export function hedge(
  shape: Shape,
  [x, y, z]: Vector3Tuple,
  length: number,
  trough: 'white' | 'timber' = 'white',
): void {
  box(shape, [x, y, z], [length, 0.45, 0.6], trough, { without: ['bottom'] });
  // A length of 5 gives round(5.56) = 6 shrubs, centred 0.83 apart and 0.875 wide; a very short
  // trough still gets one.
  const count = Math.max(1, Math.round(length / 0.9));
  for (let i = 0; i < count; i++) {
    const at = x + length * ((i + 0.5) / count - 0.5);
    const high = 0.5 + shape.random() * 0.5;
    // Neighbours overlap, so they differ in depth.
    const [paint, deep] = i % 2 ? (['leaf', 0.67] as const) : (['leafDeep', 0.66] as const);
    lump(shape, [at, y + 0.42, z], [(length / count) * 1.05, high, deep], paint, true);
  }
}
