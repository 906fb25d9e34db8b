/*
 * Draws an eight-sided corner tower and, as a separate call, a pointed roof for it. The walls are
 * visited face by face, and those that would lie within the adjoining building are skipped. The
 * caller must place the roof at the tower's top and choose a matching radius, as the two share
 * nothing.
 */
import type { Vector3Tuple } from '#core/vector.ts';
import { around, cornice, stringCourse } from '../buildings/plan.ts';
import { sideOf, type WindowRows, windowRows } from '../buildings/storeys.ts';
import { circle } from '../geometry/outline.ts';
import type { Paint, Shape } from '../geometry/shape.ts';
import { lathe } from '../geometry/solids.ts';

interface TurretStyle {
  readonly radius: number;
  readonly height: number;
  readonly storeys: number;
  readonly paint: Paint;
  readonly windows: Pick<WindowRows, 'size' | 'foot' | 'panes'>;
  /** At the building's right front corner instead of the left. */
  readonly right?: boolean;
}

/** An octagonal corner tower; faces inside the building are omitted. */
export function turret(
  shape: Shape,
  [x, y, z]: Vector3Tuple,
  { radius, height, storeys, paint, windows, right = false }: TurretStyle,
): void {
  const outline = circle(radius, 8, 0.5).map(([a, b]) => [x + a, z + b] as const);
  const inside = [right ? 'left' : 'right', 'back'];
  around(shape, outline, y, (width, facing) => {
    const side = sideOf(facing);
    const turned = right ? -facing : facing;
    // Besides the two straight inner sides, this drops the diagonal between them, which faces
    // 3π/4, about 2.36. Negating the angle picks its mirror image for a right-hand turret.
    const hidden = inside.includes(side) || (turned > 2 && turned < 3);
    if (!hidden) windowRows(shape, width, height, paint, { columns: 1, rows: storeys, ...windows });
  });
  if (y > 0) stringCourse(shape, outline, y, 'stone');
  cornice(shape, outline, y + height - 0.3, 'stone', 0.24, 0.4);
}

/** A turret's pointed roof with a finial. */
export function spire(
  shape: Shape,
  [x, y, z]: Vector3Tuple,
  radius: number,
  height: number,
  paint: Paint,
): void {
  // A straight cone would keep 70% of the radius at 30% height; 62% gives a slightly hollow curve.
  lathe(
    shape,
    [x, y, z],
    [
      [radius, 0],
      [radius * 0.62, height * 0.3],
      [0, height],
    ],
    8,
    paint,
    { facets: true },
  );
  // Starts 0.15 below the tip so that it encloses the point.
  lathe(
    shape,
    [x, y + height - 0.15, z],
    [
      [0.05, 0],
      [0.05, 0.3],
      [0.16, 0.42],
      [0, 0.58],
    ],
    6,
    'yellow',
  );
}
