// The slopes that pitched roofs are made of.
import type { Vector3Tuple } from '#core/vector.ts';
import { colorOf, lit, type Paint, type Shape } from '../geometry/shape.ts';

export interface RoofOptions {
  /** Horizontal overhang at the eaves. */
  readonly eaves?: number;
  /** Overhang at the gable ends. */
  readonly verge?: number;
  readonly thickness?: number;
  /** Paint of the fascia and the underside. */
  readonly edge?: Paint;
  /** Number of overlapping tile rows; 1 for sheet metal. */
  readonly courses?: number;
}

/** A roof is lighter towards its ridge. */
export const slopePaint = (paint: Paint, rise: number): Paint =>
  typeof paint === 'string' ? lit(paint, -0.2, rise, 0.82, 1) : paint;

const between = (a: Vector3Tuple, b: Vector3Tuple, part: number): Vector3Tuple => [
  a[0] + (b[0] - a[0]) * part,
  a[1] + (b[1] - a[1]) * part,
  a[2] + (b[2] - a[2]) * part,
];

const LIP = 0.045;

/** A slope seen from outside: its lower edge from left to right, then its upper edge from right to left. */
export function slope(
  shape: Shape,
  [lowLeft, lowRight, highRight, highLeft]: readonly [Vector3Tuple, Vector3Tuple, Vector3Tuple, Vector3Tuple],
  paint: Paint,
  courses = 5,
): void {
  if (courses <= 1) {
    shape.face([lowLeft, lowRight, highRight, highLeft], paint);
    return;
  }
  const raised = ([x, y, z]: Vector3Tuple): Vector3Tuple => [x, y + LIP, z];
  for (let i = 0; i < courses; i++) {
    const [low, high] = [i / courses, (i + 1) / courses];
    const [a, b] = [between(lowLeft, highLeft, low), between(lowRight, highRight, low)];
    const [c, d] = [between(lowRight, highRight, high), between(lowLeft, highLeft, high)];
    shape.face([raised(a), raised(b), c, d], paint);
    shape.face([a, b, raised(b), raised(a)], { color: colorOf(paint), shade: 0.45 });
    shape.face([a, raised(a), d], paint);
    shape.face([b, c, raised(b)], paint);
  }
}
