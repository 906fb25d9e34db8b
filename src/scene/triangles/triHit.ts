/** Edge tolerance, so that a ray between two triangles that share one always meets a triangle. */
const EDGE_EPSILON = 1e-9;
/** Below this determinant, the ray is parallel to the triangle. */
const PARALLEL_EPSILON = 1e-12;

/**
 * The distance along a ray to the triangle whose nine numbers begin at `at`, whichever face it shows; Infinity when
 * the ray misses it.
 */
export function triHit(
  corners: Float32Array,
  at: number,
  ox: number,
  oy: number,
  oz: number,
  dx: number,
  dy: number,
  dz: number,
): number {
  const ax = corners[at] ?? 0;
  const ay = corners[at + 1] ?? 0;
  const az = corners[at + 2] ?? 0;
  const ux = (corners[at + 3] ?? 0) - ax;
  const uy = (corners[at + 4] ?? 0) - ay;
  const uz = (corners[at + 5] ?? 0) - az;
  const vx = (corners[at + 6] ?? 0) - ax;
  const vy = (corners[at + 7] ?? 0) - ay;
  const vz = (corners[at + 8] ?? 0) - az;
  const px = dy * vz - dz * vy;
  const py = dz * vx - dx * vz;
  const pz = dx * vy - dy * vx;
  const turn = ux * px + uy * py + uz * pz;
  if (Math.abs(turn) < PARALLEL_EPSILON) return Infinity;
  const scale = 1 / turn;
  const sx = ox - ax;
  const sy = oy - ay;
  const sz = oz - az;
  const u = (sx * px + sy * py + sz * pz) * scale;
  if (u < -EDGE_EPSILON || u > 1 + EDGE_EPSILON) return Infinity;
  const qx = sy * uz - sz * uy;
  const qy = sz * ux - sx * uz;
  const qz = sx * uy - sy * ux;
  const v = (dx * qx + dy * qy + dz * qz) * scale;
  if (v < -EDGE_EPSILON || u + v > 1 + EDGE_EPSILON) return Infinity;
  const distance = (vx * qx + vy * qy + vz * qz) * scale;
  return distance >= 0 ? distance : Infinity;
}
