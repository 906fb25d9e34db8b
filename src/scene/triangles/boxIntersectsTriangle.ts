import type { OrientedRect } from '#core/orientedRect.ts';

/** Tolerance, so that touching shapes intersect despite rounding. */
const TOUCH_TOLERANCE = 1 + 1e-9;

/**
 * Separating axis test. Whether a triangle intersects the box that stands on a ground rectangle from `minY` to `maxY`. Touching counts. Two
 * such shapes are apart exactly when their projections on one of thirteen lines are: the box's three axes, the
 * triangle's normal, and whatever stands across an axis and an edge.
 */
export function boxIntersectsTriangle(
  rect: OrientedRect,
  minY: number,
  maxY: number,
  corners: Float32Array,
  triangle: number,
): boolean {
  const { cx, cz, ux, uz, halfLen, halfWid } = rect;
  const midY = (minY + maxY) / 2;
  const halfY = (maxY - minY) / 2;
  // The corners as the box sees them: across, up, along.
  const at = triangle * 9;
  const ax = across(at);
  const ay = (corners[at + 1] ?? 0) - midY;
  const az = along(at);
  const bx = across(at + 3);
  const by = (corners[at + 4] ?? 0) - midY;
  const bz = along(at + 3);
  const px = across(at + 6);
  const py = (corners[at + 7] ?? 0) - midY;
  const pz = along(at + 6);

  if (Math.min(ax, bx, px) > halfWid || Math.max(ax, bx, px) < -halfWid) return false;
  if (Math.min(ay, by, py) > halfY || Math.max(ay, by, py) < -halfY) return false;
  if (Math.min(az, bz, pz) > halfLen || Math.max(az, bz, pz) < -halfLen) return false;
  if (edgeParts(bx - ax, by - ay, bz - az)) return false;
  if (edgeParts(px - bx, py - by, pz - bz)) return false;
  if (edgeParts(ax - px, ay - py, az - pz)) return false;
  const ex = bx - ax;
  const ey = by - ay;
  const ez = bz - az;
  const fx = px - ax;
  const fy = py - ay;
  const fz = pz - az;
  return !parts(ey * fz - ez * fy, ez * fx - ex * fz, ex * fy - ey * fx);

  function across(corner: number): number {
    return ((corners[corner + 2] ?? 0) - cz) * ux - ((corners[corner] ?? 0) - cx) * uz;
  }
  function along(corner: number): number {
    return ((corners[corner] ?? 0) - cx) * ux + ((corners[corner + 2] ?? 0) - cz) * uz;
  }
  function edgeParts(x: number, y: number, z: number): boolean {
    return parts(0, z, -y) || parts(-z, 0, x) || parts(y, -x, 0);
  }
  /** Whether the shadows on the line along (x, y, z) are apart. */
  function parts(x: number, y: number, z: number): boolean {
    const a = ax * x + ay * y + az * z;
    const b = bx * x + by * y + bz * z;
    const c = px * x + py * y + pz * z;
    const reach = (halfWid * Math.abs(x) + halfY * Math.abs(y) + halfLen * Math.abs(z)) * TOUCH_TOLERANCE;
    return Math.min(a, b, c) > reach || Math.max(a, b, c) < -reach;
  }
}
