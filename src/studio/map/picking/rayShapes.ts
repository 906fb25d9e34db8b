// Exact ray tests against the shapes of a map document, which need no meshes.
import type { Shared, WaterRegion } from '#content/documents/mapDocument.ts';
import { gridBounds, type TerrainGrid } from '#content/documents/terrainGrid.ts';
import type { Box } from '#game/sandbox/workflow/transformPreview.ts';
import { Box3, Ray, Vector3 } from '#scene/three.ts';
import { terrainHeight } from '#simulation/map/document/documentTerrain.ts';

export interface RayHit {
  readonly distance: number;
  /** In world space. */
  readonly normal: Vector3;
}

const UP = Object.freeze(new Vector3(0, 1, 0)) as Vector3;
const MIN_MARCH_METRES = 0.05;
const BISECTION_STEPS = 40;
const SLOPE_PROBE_METRES = 1e-4;

const local = new Ray();
const bounds = new Box3();
const point = new Vector3();

/** Where a ray enters an upright box. A ray that starts inside misses it. */
export function rayBox(ray: Ray, { position, size, yaw }: Box): RayHit | undefined {
  point.set(position[0], position[1], position[2]);
  if (ray.distanceSqToPoint(point) > (size[0] ** 2 + size[1] ** 2 + size[2] ** 2) / 4) return undefined;
  local.origin.subVectors(ray.origin, point).applyAxisAngle(UP, -yaw);
  local.direction.copy(ray.direction).applyAxisAngle(UP, -yaw);
  bounds.max.set(size[0] / 2, size[1] / 2, size[2] / 2);
  bounds.min.copy(bounds.max).negate();
  if (bounds.containsPoint(local.origin) || !local.intersectBox(bounds, point)) return undefined;
  const gaps = [0, 1, 2].map((axis) => bounds.max.getComponent(axis) - Math.abs(point.getComponent(axis)));
  const face = gaps.indexOf(Math.min(...gaps));
  const normal = new Vector3().setComponent(face, Math.sign(point.getComponent(face)));
  return { distance: point.distanceTo(local.origin), normal: normal.applyAxisAngle(UP, yaw) };
}

/** The distance to the horizontal plane at a height. */
export function rayLevel({ origin, direction }: Ray, height: number): number | undefined {
  const distance = (height - origin.y) / direction.y;
  return distance >= 0 && Number.isFinite(distance) ? distance : undefined;
}

export function rayWater(ray: Ray, { x, z, width, depth, level }: WaterRegion): RayHit | undefined {
  const distance = rayLevel(ray, level);
  if (distance === undefined) return undefined;
  ray.at(distance, point);
  const isInside = Math.abs(point.x - x) <= width / 2 && Math.abs(point.z - z) <= depth / 2;
  return isInside ? { distance, normal: UP } : undefined;
}

/** Where a ray passes from above the terrain to below it: marched by quarter cells, then bisected. */
export function rayTerrain(ray: Ray, shared: Shared<TerrainGrid>, range: number): RayHit | undefined {
  const grid = shared as TerrainGrid;
  const { minX, maxX, minZ, maxZ } = gridBounds(grid);
  const clearance = (distance: number): number =>
    ray.at(distance, point).y - terrainHeight(grid, point.x, point.z);
  const step = Math.max(MIN_MARCH_METRES, grid.cell / 4);
  let wasAbove = clearance(0) >= 0;
  for (let near = 0; near < range; near += step) {
    const far = Math.min(range, near + step);
    const isAbove = clearance(far) >= 0;
    if (wasAbove && !isAbove) {
      const distance = bisect(clearance, near, far);
      const { x, z } = ray.at(distance, point);
      if (x >= minX && x <= maxX && z >= minZ && z <= maxZ)
        return { distance, normal: slopeNormal(grid, x, z) };
    }
    wasAbove = isAbove;
  }
  return undefined;
}

function bisect(clearance: (distance: number) => number, above: number, below: number): number {
  let [near, far] = [above, below];
  for (let step = 0; step < BISECTION_STEPS; step++) {
    const middle = (near + far) / 2;
    if (clearance(middle) >= 0) near = middle;
    else far = middle;
  }
  return near;
}

function slopeNormal(grid: TerrainGrid, x: number, z: number): Vector3 {
  const height = terrainHeight(grid, x, z);
  return new Vector3(
    height - terrainHeight(grid, x + SLOPE_PROBE_METRES, z),
    SLOPE_PROBE_METRES,
    height - terrainHeight(grid, x, z + SLOPE_PROBE_METRES),
  ).normalize();
}
