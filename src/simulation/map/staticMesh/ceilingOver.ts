import { heightOver } from '#scene/triangles/heightOver.ts';
import type { Ceiling } from '../staticMeshes.ts';
import { HEADROOM_OFFSET, STEP_EPSILON } from './capsuleQueries.ts';
import type { SolidTriangles } from './solidTriangles.ts';

/** Where the height above a body is measured, in radii from its centre. */
export const HEADROOM_PROBES = [
  [0, 0],
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
] as const;

const found: number[] = [];

/** The lowest ceiling over a body. Walls don't count, since they push it aside. */
export function ceilingOver(
  triangles: SolidTriangles,
  x: number,
  z: number,
  y: number,
  height: number,
  radius: number,
  step: number,
): Ceiling | undefined {
  const from = y + HEADROOM_OFFSET;
  const stepTop = y + step + STEP_EPSILON;
  let lowest = y + height;
  let nearest = -1;
  const count = candidates(triangles, x, z, from, lowest, radius, stepTop);
  for (const [side, ahead] of count > 0 ? HEADROOM_PROBES : []) {
    const px = x + side * radius;
    const pz = z + ahead * radius;
    const base = floorBelow(triangles, count, px, pz, from, stepTop);
    for (let n = 0; n < count; n++) {
      const triangle = found[n] ?? 0;
      const at = heightOver(triangles.tree.corners, triangle, px, pz);
      if (!(at > base && at < lowest)) continue;
      lowest = at;
      nearest = triangle;
    }
  }
  if (nearest < 0) return undefined;
  const { normal } = triangles.row(nearest);
  const slope = Math.hypot(normal.x, normal.z) * -Math.sign(normal.y) || 1;
  return { height: lowest - y, x: normal.x / slope, z: normal.z / slope };
}

/** Collects floors and ceilings in `found`. Returns 0 if all are floors that can be stepped onto. */
function candidates(
  triangles: SolidTriangles,
  x: number,
  z: number,
  from: number,
  to: number,
  radius: number,
  stepTop: number,
): number {
  const near = triangles.near(x, z, radius, from, to, found);
  let count = 0;
  let isLow = true;
  for (let n = 0; n < near; n++) {
    const triangle = found[n] ?? 0;
    if (triangles.isWall(triangle)) continue;
    found[count++] = triangle;
    isLow &&= triangles.isFloor(triangle) && triangles.maxY(triangle) <= stepTop;
  }
  return isLow ? 0 : count;
}

/** The highest floor that can be stepped onto: what is below it is no ceiling. */
function floorBelow(
  triangles: SolidTriangles,
  count: number,
  x: number,
  z: number,
  from: number,
  stepTop: number,
): number {
  let highest = from;
  for (let n = 0; n < count; n++) {
    const triangle = found[n] ?? 0;
    if (!triangles.isFloor(triangle)) continue;
    const at = heightOver(triangles.tree.corners, triangle, x, z);
    if (at > highest && at <= stepTop) highest = at;
  }
  return highest + STEP_EPSILON;
}
