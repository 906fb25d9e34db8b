// Features that follow a building's plan outline (x, z): string courses, cornices and parapets.
import type { Vector3Tuple } from '#core/vector.ts';
import { counterClockwise, inset, type Point2, rectangle, triangulate } from '../geometry/outline.ts';
import { colorOf, type Paint, type Shape } from '../geometry/shape.ts';

/** A rectangular plan centred on (x, z). */
export const plan = (width: number, depth: number, x = 0, z = 0): readonly Point2[] =>
  rectangle(x - width / 2, z - depth / 2, x + width / 2, z + depth / 2);

/**
 * Calls `draw` for each wall of a plan, in that wall's local space: bottom centre at the origin, facing +Z. `facing` is
 * the wall's yaw: 0 for the front, π/2 for the right side.
 */
export function around(
  shape: Shape,
  outline: readonly Point2[],
  y: number,
  draw: (width: number, facing: number) => void,
): void {
  const ring = counterClockwise(outline);
  ring.forEach(([ax, az], i) => {
    const [bx, bz] = ring[(i + 1) % ring.length] ?? [ax, az];
    const facing = Math.atan2(bz - az, ax - bx);
    shape.within({ at: [(ax + bx) / 2, y, (az + bz) / 2], yaw: facing }, () =>
      draw(Math.hypot(bx - ax, bz - az), facing),
    );
  });
}

/** Sweeps a profile of (out, up) points, from bottom to top, around a plan. Undersides are darkened automatically. */
export function moulding(
  shape: Shape,
  outline: readonly Point2[],
  y: number,
  profile: readonly Point2[],
  paint: Paint,
): void {
  const ring = counterClockwise(outline);
  const color = colorOf(paint);
  profile.slice(1).forEach(([out1, up1], k) => {
    const [out0, up0] = profile[k] ?? [0, 0];
    const [low, high] = [inset(ring, -out0), inset(ring, -out1)];
    const overhang = Math.max(0, out1 - out0) / Math.hypot(out1 - out0, up1 - up0);
    const of = overhang > 0.1 ? { color, shade: 1 - 0.6 * overhang } : paint;
    ring.forEach((_, i) => {
      const next = (i + 1) % ring.length;
      const [a, b, c, d] = [low[next], low[i], high[i], high[next]];
      if (!a || !b || !c || !d) return;
      shape.face(
        [
          [a[0], y + up0, a[1]],
          [b[0], y + up0, b[1]],
          [c[0], y + up1, c[1]],
          [d[0], y + up1, d[1]],
        ],
        of,
      );
    });
  });
}

/** A narrow stone band between two storeys, centred at height y. */
export const stringCourse = (
  shape: Shape,
  outline: readonly Point2[],
  y: number,
  paint: Paint,
  out = 0.12,
): void => moulding(shape, outline, y, pairs(0, -0.1, out, -0.06, out, 0.08, 0, 0.12), paint);

/** The moulding under a roof's edge; its top is `height` above y. */
export const cornice = (
  shape: Shape,
  outline: readonly Point2[],
  y: number,
  paint: Paint,
  out = 0.38,
  height = 0.6,
): void =>
  moulding(
    shape,
    outline,
    y,
    pairs(0, 0, out * 0.3, height * 0.15, out * 0.3, height * 0.4, out, height * 0.7, out, height, 0, height),
    paint,
  );

const pairs = (...numbers: readonly number[]): readonly Point2[] =>
  Array.from({ length: numbers.length / 2 }, (_, i) => [numbers[i * 2] ?? 0, numbers[i * 2 + 1] ?? 0]);

/** An upward-facing polygon that fills a plan. */
export function deck(shape: Shape, outline: readonly Point2[], y: number, paint: Paint): void {
  const { points, order } = triangulate(counterClockwise(outline));
  shape.triangles(
    points.map(([x, z]): Vector3Tuple => [x, y, z]),
    order.map(([a, b, c]) => [a, c, b]),
    paint,
  );
}

/** The underside of an overhang: a deck that faces down. */
export function soffit(shape: Shape, outline: readonly Point2[], y: number, paint: Paint): void {
  shape.within({ at: [0, y, 0], scale: [1, -1, 1] }, () => deck(shape, outline, 0, paint));
}

interface ParapetOptions {
  readonly coping?: Paint;
  readonly deck?: Paint;
  readonly thickness?: number;
}

/** A flat roof of any plan, behind a low wall with a coping. */
export function parapet(
  shape: Shape,
  outline: readonly Point2[],
  y: number,
  height: number,
  paint: Paint,
  { coping = 'stone', deck: floor = 'gravel', thickness = 0.25 }: ParapetOptions = {},
): void {
  const lip = 0.06;
  const top = height + 0.12;
  moulding(
    shape,
    outline,
    y,
    [
      [0, 0],
      [0, height],
    ],
    paint,
  );
  moulding(
    shape,
    outline,
    y,
    [
      [0, height],
      [lip, height],
      [lip, top],
      [-thickness, top],
    ],
    coping,
  );
  moulding(
    shape,
    outline,
    y,
    [
      [-thickness, top],
      [-thickness, 0],
    ],
    { color: colorOf(paint), shade: 0.7 },
  );
  deck(shape, inset(counterClockwise(outline), thickness), y + 0.02, { color: colorOf(floor), shade: 0.85 });
}
