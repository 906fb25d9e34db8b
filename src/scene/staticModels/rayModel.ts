import { clamp } from '#core/math.ts';
import { triHit } from '../triangles/triHit.ts';
import type { ModelRayGrid } from './staticModel.ts';

const MAX_CELLS = 4096;
const MAX_STAMP = 0xffffffff;
/** A smaller direction component counts as parallel to the cell boundaries. */
const PARALLEL_EPSILON = 1e-9;

/**
 * The distance along a ray, in the model's own space, to its first triangle within `tMax`; Infinity without one.
 * A grid handles one raycast at a time.
 */
export function rayModel(
  grid: ModelRayGrid,
  ox: number,
  oy: number,
  oz: number,
  dx: number,
  dy: number,
  dz: number,
  tMax: number,
): number {
  const { box } = grid;
  let t0 = 0;
  let t1 = tMax;
  // Written out for each axis: a loop over lists would allocate.
  if (Math.abs(dx) < PARALLEL_EPSILON) {
    if (ox < box.minX || ox > box.maxX) return Infinity;
  } else {
    const near = ((dx > 0 ? box.minX : box.maxX) - ox) / dx;
    const far = ((dx > 0 ? box.maxX : box.minX) - ox) / dx;
    if (near > t0) t0 = near;
    if (far < t1) t1 = far;
  }
  if (Math.abs(dy) < PARALLEL_EPSILON) {
    if (oy < box.minY || oy > box.maxY) return Infinity;
  } else {
    const near = ((dy > 0 ? box.minY : box.maxY) - oy) / dy;
    const far = ((dy > 0 ? box.maxY : box.minY) - oy) / dy;
    if (near > t0) t0 = near;
    if (far < t1) t1 = far;
  }
  if (Math.abs(dz) < PARALLEL_EPSILON) {
    if (oz < box.minZ || oz > box.maxZ) return Infinity;
  } else {
    const near = ((dz > 0 ? box.minZ : box.maxZ) - oz) / dz;
    const far = ((dz > 0 ? box.maxZ : box.minZ) - oz) / dz;
    if (near > t0) t0 = near;
    if (far < t1) t1 = far;
  }
  if (t0 > t1) return Infinity;

  const { x0, z0, cell, nx, nz, cells, tris, heights, seen } = grid;
  grid.stamp++;
  if (grid.stamp >= MAX_STAMP) {
    seen.fill(0);
    grid.stamp = 1;
  }
  const { stamp } = grid;
  const inX = ox + dx * t0 - x0;
  const inZ = oz + dz * t0 - z0;
  let i = clamp(Math.floor(inX / cell), 0, nx - 1);
  let j = clamp(Math.floor(inZ / cell), 0, nz - 1);
  const stepI = dx > 0 ? 1 : -1;
  const stepJ = dz > 0 ? 1 : -1;
  const perI = Math.abs(dx) < PARALLEL_EPSILON ? Infinity : cell / Math.abs(dx);
  const perJ = Math.abs(dz) < PARALLEL_EPSILON ? Infinity : cell / Math.abs(dz);
  let nextI = perI === Infinity ? Infinity : t0 + ((i + (stepI > 0 ? 1 : 0)) * cell - inX) / dx;
  let nextJ = perJ === Infinity ? Infinity : t0 + ((j + (stepJ > 0 ? 1 : 0)) * cell - inZ) / dz;

  let best = Infinity;
  let entered = t0;
  for (let visited = 0; visited < MAX_CELLS; visited++) {
    const next = Math.min(nextI, nextJ);
    const left = Math.min(next, t1);
    const enterY = oy + dy * entered;
    const leaveY = oy + dy * left;
    const low = Math.min(enterY, leaveY);
    const high = Math.max(enterY, leaveY);
    const numbers = cells[j * nx + i];
    for (let n = 0; numbers && n < numbers.length; n++) {
      const number = numbers[n] ?? 0;
      // A triangle above or below the ray here may still be met in another cell.
      if ((heights[number * 2] ?? 0) > high || (heights[number * 2 + 1] ?? 0) < low) continue;
      if (seen[number] === stamp) continue;
      seen[number] = stamp;
      const t = triHit(tris, number * 9, ox, oy, oz, dx, dy, dz);
      if (t < best && t <= tMax) best = t;
    }
    if (best <= next || next > t1) break;
    entered = next;
    if (nextI < nextJ) {
      i += stepI;
      nextI += perI;
      if (i < 0 || i >= nx) break;
    } else {
      j += stepJ;
      nextJ += perJ;
      if (j < 0 || j >= nz) break;
    }
  }
  return best;
}
