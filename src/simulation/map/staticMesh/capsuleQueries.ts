// Collision queries of an upright capsule, with its feet at (x, y, z), against static triangles.
import { V, type Vector3Like } from '#core/vector.ts';
import { type AxisContact, findAxisContact } from '#scene/triangles/axisContact.ts';
import { heightOver } from '#scene/triangles/heightOver.ts';
import type { WallContact } from '../staticMeshes.ts';
import type { SolidTriangles } from './solidTriangles.ts';

/** Floors closer than this are merged (metres). */
const FLOOR_MERGE_DISTANCE = 0.005;
/** Shallower penetration is not a contact (metres). */
const CONTACT_EPSILON = 0.0001;
/** The headroom test starts this far above the feet (metres). */
export const HEADROOM_OFFSET = 0.05;
/** Rounding tolerance on the maximum step height (metres). */
export const STEP_EPSILON = 0.001;
/** Metres below the head where walls always count: else a lying body could step through any wall of small triangles. */
const MIN_WALL_HEIGHT = 0.05;
/** Metres by which a body may overlap a wall where it steps up, so that its height doesn't change with rounding errors. */
const SUPPORT_OVERLAP = 0.02;
const RING = Array.from({ length: 8 }, (_, point) => [
  Math.cos((point * Math.PI) / 4),
  Math.sin((point * Math.PI) / 4),
]);

const UP: Vector3Like = { x: 0, y: 1, z: 0 };

/** Scratch buffer for BVH results; queries are not reentrant. */
const found: number[] = [];
const contact: AxisContact = { distance: 0, axisY: 0, x: 0, y: 0, z: 0 };

/** The floor heights at a point, lowest first. */
export function floorsAt(triangles: SolidTriangles, x: number, z: number): number[] {
  const count = triangles.near(x, z, 0, -Infinity, Infinity, found);
  const { corners } = triangles.tree;
  const heights: number[] = [];
  for (let n = 0; n < count; n++) {
    const triangle = found[n] ?? 0;
    if (!triangles.isFloor(triangle)) continue;
    const y = heightOver(corners, triangle, x, z);
    if (!Number.isNaN(y)) heights.push(y);
  }
  if (heights.length < 2) return heights;
  heights.sort((a, b) => a - b);
  return heights.filter((y, n) => n === 0 || y - (heights[n - 1] ?? 0) > FLOOR_MERGE_DISTANCE);
}

/** Calls `visit` for each wall that the capsule touches, until it returns true. The contact is reused between calls. */
export function eachWall(
  triangles: SolidTriangles,
  { x, y, z }: Vector3Like,
  height: number,
  radius: number,
  step: number,
  visit: (triangle: number, contact: AxisContact) => boolean,
): boolean {
  const { corners } = triangles.tree;
  const low = y + radius;
  const high = y + Math.max(radius, height - radius);
  const stepTop = y + Math.min(step, height - MIN_WALL_HEIGHT);
  const count = triangles.near(x, z, radius, stepTop, y + height, found);
  for (let n = 0; n < count; n++) {
    const triangle = found[n] ?? 0;
    if (
      !triangles.isWall(triangle) ||
      triangles.maxY(triangle) <= stepTop ||
      triangles.minY(triangle) >= y + height
    ) {
      continue;
    }
    findAxisContact(corners, triangle, x, z, low, high, contact);
    if (contact.distance < radius - CONTACT_EPSILON && visit(triangle, contact)) return true;
  }
  return false;
}

const STOP = (): boolean => true;

export function wallContacts(
  triangles: SolidTriangles,
  p: V,
  height: number,
  radius: number,
  step: number,
): WallContact[] {
  const touched: { sourceIndex: number; contact: WallContact }[] = [];
  eachWall(triangles, p, height, radius, step, (triangle, { distance, axisY, x, y, z }) => {
    const pair: [V, V] = [new V(p.x, axisY, p.z), new V(x, y, z)];
    touched.push({
      sourceIndex: triangles.tree.source[triangle] ?? 0,
      contact: { pair, distance, row: triangles.row(triangle) },
    });
    return false;
  });
  // Sort by source order, so that the resolved position doesn't depend on how the BVH was built.
  return touched.sort((a, b) => a.sourceIndex - b.sourceIndex).map((wall) => wall.contact);
}

export function fits(
  triangles: SolidTriangles,
  x: number,
  z: number,
  y: number,
  height: number,
  radius: number,
  step: number,
): boolean {
  return (
    !eachWall(triangles, { x, y, z }, height, radius, step, STOP) &&
    hasHeadroom(triangles, x, z, y, height, radius, step)
  );
}

/** Tests upward from the centre and from four points around it. Floors within step height are ignored. */
export function hasHeadroom(
  triangles: SolidTriangles,
  x: number,
  z: number,
  y: number,
  height: number,
  radius: number,
  step: number,
): boolean {
  const { corners } = triangles.tree;
  const from = y + HEADROOM_OFFSET;
  const to = y + height;
  const count = triangles.near(x, z, radius, from, to, found);
  const blocks = (triangle: number, px: number, pz: number): boolean => {
    const at = heightOver(corners, triangle, px, pz);
    // By the height at the probe, not the triangle's highest corner: a long ramp is not its own ceiling.
    const isStep = triangles.isFloor(triangle) && at <= y + step + STEP_EPSILON;
    return at >= from && at < to && !isStep;
  };
  for (let n = 0; n < count; n++) {
    const triangle = found[n] ?? 0;
    if (
      blocks(triangle, x, z) ||
      blocks(triangle, x + radius, z) ||
      blocks(triangle, x - radius, z) ||
      blocks(triangle, x, z + radius) ||
      blocks(triangle, x, z - radius)
    ) {
      return false;
    }
  }
  return true;
}

/** The normal of the floor at a point, among the triangles in `found`; upwards if it is no mesh. */
function normalUnder(triangles: SolidTriangles, count: number, x: number, y: number, z: number): Vector3Like {
  for (let n = 0; n < count; n++) {
    const triangle = found[n] ?? 0;
    const height = heightOver(triangles.tree.corners, triangle, x, z);
    if (triangles.isFloor(triangle) && Math.abs(height - y) < CONTACT_EPSILON)
      return triangles.row(triangle).normal;
  }
  return UP;
}

/** How far the lowest point of a unit sphere that rests on a slope is above the slope at a point on its circumference. */
const baseOver = ({ x, y, z }: Vector3Like, cos: number, sin: number): number =>
  (x * cos + z * sin + 1 - y) / y;

/** The highest floor around the capsule that it can step onto from `fromY`; its current height if there is none. */
export function supportHeight(
  triangles: SolidTriangles,
  { x, y, z }: V,
  height: number,
  radius: number,
  step: number,
  fromY: number,
): number {
  const top = fromY + step + STEP_EPSILON;
  const count = triangles.near(x, z, radius, -Infinity, Infinity, found);
  const { corners } = triangles.tree;
  const ground = normalUnder(triangles, count, x, y, z);
  const floors = new Set<number>();
  for (let n = 0; n < count; n++) {
    const triangle = found[n] ?? 0;
    if (!triangles.isFloor(triangle)) continue;
    for (const [cos = 0, sin = 0] of RING) {
      const edge = heightOver(corners, triangle, x + radius * cos, z + radius * sin);
      if (Number.isNaN(edge)) continue;
      // The round base rests on a slope below the edge's height, also where the slope ends before the edge.
      const sink = Math.min(baseOver(triangles.row(triangle).normal, cos, sin), baseOver(ground, cos, sin));
      const floor = edge + Math.min(0, radius * sink);
      if (floor > y + CONTACT_EPSILON && floor <= top) floors.add(floor);
    }
  }
  const reached = [...floors]
    .sort((a, b) => b - a)
    .find((floor) => {
      const rise = Math.max(0, floor - fromY);
      return (
        hasHeadroom(triangles, x, z, fromY, height + rise, 0, step + rise) &&
        fits(triangles, x, z, floor, height, radius - SUPPORT_OVERLAP, step)
      );
    });
  return reached ?? y;
}
