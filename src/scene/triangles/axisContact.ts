// Closest points between a triangle and a vertical segment: the axis of an upright capsule.
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Triangle } from '#scene/three.ts';
import { heightOver } from './heightOver.ts';

/** Squared metres below which an edge or an axis is a point. */
const DEGENERATE_LENGTH_SQ = 1e-12;

export interface AxisContact {
  distance: number;
  /** The height of the axis's nearest point. */
  axisY: number;
  /** The triangle's nearest point. */
  x: number;
  y: number;
  z: number;
}

const shape = new Triangle();
const end = new V();
const near = new V();

/** Finds the nearest points of the axis at (x, z) from `low` to `high` and a triangle, and writes them into `contact`. */
export function findAxisContact(
  corners: Float32Array,
  triangle: number,
  x: number,
  z: number,
  low: number,
  high: number,
  contact: AxisContact,
): AxisContact {
  const at = triangle * 9;
  const { a, b, c } = shape;
  a.fromArray(corners, at);
  b.fromArray(corners, at + 3);
  c.fromArray(corners, at + 6);
  contact.distance = Infinity;
  shape.closestPointToPoint(end.set(x, low, z), near);
  keepNearest(contact, x, z, low, near.x, near.y, near.z);
  shape.closestPointToPoint(end.set(x, high, z), near);
  keepNearest(contact, x, z, high, near.x, near.y, near.z);
  testEdge(contact, x, z, low, high, a, b);
  testEdge(contact, x, z, low, high, b, c);
  testEdge(contact, x, z, low, high, c, a);
  const y = heightOver(corners, triangle, x, z);
  if (y >= low && y <= high) keepNearest(contact, x, z, y, x, y, z);
  contact.distance = Math.sqrt(contact.distance);
  return contact;
}

/** `distance` holds the square while candidates are compared. */
function keepNearest(
  contact: AxisContact,
  axisX: number,
  axisZ: number,
  axisY: number,
  x: number,
  y: number,
  z: number,
): void {
  const distance = (axisX - x) ** 2 + (axisY - y) ** 2 + (axisZ - z) ** 2;
  if (distance >= contact.distance) return;
  contact.distance = distance;
  contact.axisY = axisY;
  contact.x = x;
  contact.y = y;
  contact.z = z;
}

/** The closest points of two lines with ends, one of them upright. */
function testEdge(
  contact: AxisContact,
  x: number,
  z: number,
  low: number,
  high: number,
  from: V,
  to: V,
): void {
  const height = high - low;
  const vx = to.x - from.x;
  const vy = to.y - from.y;
  const vz = to.z - from.z;
  const wy = low - from.y;
  const axis = height * height;
  const both = height * vy;
  const edge = vx * vx + vy * vy + vz * vz;
  const axisOff = height * wy;
  const edgeOff = vx * (x - from.x) + vy * wy + vz * (z - from.z);
  const span = axis * edge - both * both;
  let s =
    axis >= DEGENERATE_LENGTH_SQ && span > DEGENERATE_LENGTH_SQ
      ? clamp((both * edgeOff - edge * axisOff) / span, 0, 1)
      : 0;
  let t = edge < DEGENERATE_LENGTH_SQ ? 0 : (both * s + edgeOff) / edge;
  if (t < 0 || t > 1) {
    t = clamp(t, 0, 1);
    s = axis < DEGENERATE_LENGTH_SQ ? 0 : clamp((t * both - axisOff) / axis, 0, 1);
  }
  keepNearest(contact, x, z, low + s * height, from.x + t * vx, from.y + t * vy, from.z + t * vz);
}
