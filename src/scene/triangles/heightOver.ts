/** Twice the area of a triangle's ground projection (m²) below which it counts as upright. */
const VERTICAL_EPSILON = 1e-12;
/** Edge tolerance, so that no gap opens between two triangles that share one. */
const EDGE_EPSILON = 1e-8;

/**
 * The height at which the vertical line through (x, z) meets a triangle; NaN when it passes it by or runs along
 * it. `corners` holds nine numbers a triangle.
 */
export function heightOver(
  corners: Float32Array | Float64Array,
  triangle: number,
  x: number,
  z: number,
): number {
  const at = triangle * 9;
  const cx = corners[at + 6] ?? 0;
  const cz = corners[at + 8] ?? 0;
  const ax = (corners[at] ?? 0) - cx;
  const az = (corners[at + 2] ?? 0) - cz;
  const bx = (corners[at + 3] ?? 0) - cx;
  const bz = (corners[at + 5] ?? 0) - cz;
  const area = ax * bz - az * bx;
  if (Math.abs(area) < VERTICAL_EPSILON) return NaN;
  const px = x - cx;
  const pz = z - cz;
  const u = (px * bz - pz * bx) / area;
  const v = (ax * pz - az * px) / area;
  if (u < -EDGE_EPSILON || v < -EDGE_EPSILON || u + v > 1 + EDGE_EPSILON) return NaN;
  return u * (corners[at + 1] ?? 0) + v * (corners[at + 4] ?? 0) + (1 - u - v) * (corners[at + 7] ?? 0);
}
