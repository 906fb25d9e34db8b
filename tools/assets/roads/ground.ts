// Flat parts of a road tile. Characters stand on the ground beneath the tile, so heights stay within a few centimetres.
// Markings are cut into the surface rather than laid on it, which avoids z-fighting.
import type { Vector3Tuple } from '#core/vector.ts';
import { type Point2, triangulate } from '../geometry/outline.ts';
import type { Paint, Shape } from '../geometry/shape.ts';

/** Metres from a tile's centre to its edge. */
export const HALF = 8;
/** Metres from a road's centre line to its kerb. */
export const KERB = 5.4;
export const KERB_WIDTH = 0.22;
export const RISE = 0.03;

/** An upward-facing polygon, with holes for other parts to fill. */
export function flat(
  shape: Shape,
  outline: readonly Point2[],
  height: number,
  paint: Paint,
  holes: readonly (readonly Point2[])[] = [],
): void {
  const { points, order } = triangulate(outline, holes);
  shape.triangles(
    points.map(([x, z]): Vector3Tuple => [x, height, z]),
    order.map(([a, b, c]) => [a, c, b]),
    paint,
  );
}

/**
 * Offsets a polyline to the left of its direction, seen from above with north up. The ends are offset along the tile's
 * edge, so that they meet the next tile.
 */
export function offsetPath(path: readonly Point2[], by: number): readonly Point2[] {
  return path.map((point, i) => {
    const before = path[i - 1];
    const after = path[i + 1];
    if (!before || !after) {
      const [dx, dz] = before ? direction(before, point) : direction(point, after ?? point);
      return Math.abs(dx) > Math.abs(dz)
        ? [point[0], point[1] - Math.sign(dx) * by]
        : [point[0] + Math.sign(dz) * by, point[1]];
    }
    const [ax, az] = direction(before, point);
    const [bx, bz] = direction(point, after);
    const stretch = by / (1 + ax * bx + az * bz);
    return [point[0] + (az + bz) * stretch, point[1] - (ax + bx) * stretch];
  });
}

function direction([ax, az]: Point2, [bx, bz]: Point2): Point2 {
  const length = Math.hypot(bx - ax, bz - az) || 1;
  return [(bx - ax) / length, (bz - az) / length];
}

/** A strip between two offsets of a path. */
export function strip(
  shape: Shape,
  path: readonly Point2[],
  [from, y0]: Point2,
  [to, y1]: Point2,
  paint: Paint | ((i: number) => Paint | undefined),
): void {
  const [right, left] = [offsetPath(path, from), offsetPath(path, to)];
  for (let i = 1; i < path.length; i++) {
    const [a = [0, 0], b = a, c = a, d = a] = [right[i - 1], right[i], left[i], left[i - 1]];
    const painted = typeof paint === 'function' ? paint(i - 1) : paint;
    if (!painted) continue;
    shape.face(
      [
        [a[0], y0, a[1]],
        [b[0], y0, b[1]],
        [c[0], y1, c[1]],
        [d[0], y1, d[1]],
      ],
      painted,
    );
  }
}

/** The kerb of a pavement that lies to the left of the path. */
export function kerb(shape: Shape, path: readonly Point2[]): void {
  strip(shape, path, [0, 0], [0.03, RISE], { color: 'kerb', shade: 0.7 });
  strip(shape, path, [0.03, RISE], [KERB_WIDTH, RISE], 'kerb');
}

/** A pavement behind a kerb; the points of `border` close its outline. */
export function pavement(
  shape: Shape,
  path: readonly Point2[],
  border: readonly Point2[],
  paint: Paint = 'paving',
): void {
  kerb(shape, path);
  flat(shape, [...offsetPath(path, KERB_WIDTH), ...border], RISE, paint);
}

/** A circular arc; angles are in quarter turns from +X towards +Z. */
export const arc = (
  x: number,
  z: number,
  radius: number,
  from: number,
  to: number,
  steps: number,
): readonly Point2[] =>
  Array.from({ length: steps + 1 }, (_, i) => {
    const angle = ((from + ((to - from) * i) / steps) * Math.PI) / 2;
    return [x + Math.cos(angle) * radius, z + Math.sin(angle) * radius];
  });
