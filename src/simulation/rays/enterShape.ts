// Ray intersections with a map's primitive shapes. A ray that starts inside a shape hits it at distance 0.
import type { OrientedRect } from '#core/orientedRect.ts';
import type { V } from '#core/vector.ts';
import type { CircleCollider } from '../map/mapRecord.ts';

/** A smaller direction component counts as parallel to the slab. */
const PARALLEL_EPSILON = 1e-9;

/** Floats per packed box: centre (x, z), length axis (x, z), half length, half width, bottom and top. */
export const FLOATS_PER_BOX = 8;

const own = new Float64Array(FLOATS_PER_BOX);

/** Metres along a unit direction to an upright oriented box; Infinity on a miss. */
export function rayBox(
  { cx, cz, ux, uz, halfLen, halfWid }: OrientedRect,
  minY: number,
  maxY: number,
  origin: V,
  direction: V,
): number {
  own[0] = cx;
  own[1] = cz;
  own[2] = ux;
  own[3] = uz;
  own[4] = halfLen;
  own[5] = halfWid;
  own[6] = minY;
  own[7] = maxY;
  return enterSides(own, 0, origin, direction);
}

/** Slab test against the packed box at offset `at`. Passing the numbers as arguments would box each one. */
export function enterSides(boxes: Float32Array | Float64Array, at: number, origin: V, direction: V): number {
  const ux = boxes[at + 2] ?? 0;
  const uz = boxes[at + 3] ?? 0;
  const halfLen = boxes[at + 4] ?? 0;
  const halfWid = boxes[at + 5] ?? 0;
  const dx = origin.x - (boxes[at] ?? 0);
  const dz = origin.z - (boxes[at + 1] ?? 0);
  const alongStep = direction.x * ux + direction.z * uz;
  const acrossStep = direction.z * ux - direction.x * uz;
  // Early out without a division: most boxes lie beside the ray.
  const beside = Math.abs(dx * direction.z - dz * direction.x);
  if (beside > halfLen * Math.abs(acrossStep) + halfWid * Math.abs(alongStep)) return Infinity;

  let enter = 0;
  let leave = Infinity;
  // Unrolled per axis, because a loop would allocate.
  const along = dx * ux + dz * uz;
  if (Math.abs(alongStep) < PARALLEL_EPSILON) {
    if (Math.abs(along) > halfLen) return Infinity;
  } else {
    const middle = -along / alongStep;
    const half = halfLen / Math.abs(alongStep);
    enter = Math.max(enter, middle - half);
    leave = Math.min(leave, middle + half);
    if (enter > leave) return Infinity;
  }
  const across = dz * ux - dx * uz;
  if (Math.abs(acrossStep) < PARALLEL_EPSILON) {
    if (Math.abs(across) > halfWid) return Infinity;
  } else {
    const middle = -across / acrossStep;
    const half = halfWid / Math.abs(acrossStep);
    enter = Math.max(enter, middle - half);
    leave = Math.min(leave, middle + half);
    if (enter > leave) return Infinity;
  }
  const { y } = origin;
  const minY = boxes[at + 6] ?? 0;
  const maxY = boxes[at + 7] ?? 0;
  if (Math.abs(direction.y) < PARALLEL_EPSILON) return y < minY || y > maxY ? Infinity : enter;
  const bottom = (minY - y) / direction.y;
  const top = (maxY - y) / direction.y;
  enter = Math.max(enter, Math.min(bottom, top));
  return enter > Math.min(leave, Math.max(bottom, top)) ? Infinity : enter;
}

/** Metres along a unit direction to a post, an uncapped vertical cylinder; Infinity on a miss. */
export function rayPost({ x, z, r, top }: CircleCollider, origin: V, direction: V): number {
  const dx = origin.x - x;
  const dz = origin.z - z;
  const flat = direction.x * direction.x + direction.z * direction.z;
  if (flat < PARALLEL_EPSILON) return Infinity;
  const b = dx * direction.x + dz * direction.z;
  const c = dx * dx + dz * dz - r * r;
  const root = b * b - flat * c;
  if (root < 0) return Infinity;
  let enter = (-b - Math.sqrt(root)) / flat;
  if (enter < 0) {
    if (c > 0) return Infinity;
    enter = 0;
  }
  return origin.y + direction.y * enter < top ? enter : Infinity;
}
