// Converts a panel-shaped object to a door by fitting an oriented bounding box: the object, or the geometry within it,
// may be rotated.
import { DOOR_DEFAULTS, type DoorProperties } from '#content/definitions/objects/doors.ts';
import { isWithin } from '#core/checks.ts';
import { cloneData } from '#core/plainData.ts';
import { type MutableVector3Tuple, perAxis, type Vector3Tuple } from '#core/vector.ts';
import type { MapObject } from './mapDocument.ts';
import { validateObject } from './objectCheck.ts';
import { roundFloatNoise } from './placement.ts';

/** Minimum horizontal length in metres for an edge to give a candidate heading. */
const MIN_EDGE_LENGTH = 0.05;
const MAX_HEADINGS = 128;
/** Square metres by which a heading must improve on the best one. */
const AREA_EPSILON = 0.00001;
const MIN_THICKNESS = 0.01;

/** Returns the door that replaces an upright panel, with the leaf fitted to the panel's actual size. */
export function doorFromObject(
  object: unknown,
  { hinge = 'left' }: { hinge?: DoorProperties['hinge'] } = {},
): MapObject {
  validateObject(object);
  if (object.type !== 'mesh' && object.type !== 'block' && object.type !== 'prop') {
    throw new Error('Select one model prop, mesh or block panel to convert');
  }
  const [width, height, depth] = object.size;
  if ((hinge !== 'left' && hinge !== 'right') || !isWithin(height, 0.5, 8) || Math.min(width, depth) > 4) {
    throw new Error('Selection is not a supported upright door panel');
  }
  const points = pointsOf(object);
  const yaw = bestHeading(points, headingsOf(object, points));
  const { centre, extent } = boxAlong(points, yaw);
  const size = perAxis((axis) => Math.max(MIN_THICKNESS, roundFloatNoise(extent[axis])));
  if (!isWithin(size[0], 0.3, 12) || size[2] > 0.8) {
    throw new Error('Selection must be a thin door panel, not a whole wall or building');
  }

  const { geometry, properties } = object;
  rotatePoints(points, yaw);
  const positions = points.map((value, at) => (value - (centre[at % 3] ?? 0)) / (size[at % 3] ?? 1));
  rotatePoints(centre, -yaw);
  const door: MapObject = {
    ...cloneData(object),
    type: 'door',
    position: perAxis((axis) => roundFloatNoise(object.position[axis] + centre[axis])),
    size,
    yaw,
    properties: { ...cloneData(properties), hinge, ...DOOR_DEFAULTS },
    ...(object.type === 'prop' && { assetYaw: object.yaw - yaw }),
    ...(geometry && { geometry: { ...cloneData(geometry), positions } }),
  };
  validateObject(door);
  return door;
}

/** Rotates points from world axes into the axes of a heading, in place. A negated heading inverts it. */
function rotatePoints(points: number[], heading: number): void {
  const cos = Math.cos(heading);
  const sin = Math.sin(heading);
  for (let at = 0; at < points.length; at += 3) {
    const x = points[at] ?? 0;
    const z = points[at + 2] ?? 0;
    points[at] = x * cos - z * sin;
    points[at + 2] = x * sin + z * cos;
  }
}

/** The corners of a unit cube. */
const BOX = [-0.5, 0.5].flatMap((x) => [-0.5, 0.5].flatMap((y) => [-0.5, 0.5].flatMap((z) => [x, y, z])));

/** The panel's vertices (or box corners) relative to its position, in world axes. */
function pointsOf({ geometry, size, yaw }: MapObject): number[] {
  const points = (geometry?.positions ?? BOX).map((value, at) => value * (size[at % 3] ?? 1));
  rotatePoints(points, -yaw);
  return points;
}

/** Candidate headings: the object's yaw, then the directions of its edges. */
function headingsOf({ geometry, yaw }: MapObject, points: readonly number[]): Set<number> {
  const headings = new Set([yaw]);
  for (let first = 0; geometry && first < points.length && headings.size < MAX_HEADINGS; first += 9) {
    for (const other of [first + 3, first + 6]) {
      const dx = (points[other] ?? 0) - (points[first] ?? 0);
      const dz = (points[other + 2] ?? 0) - (points[first + 2] ?? 0);
      if (Math.hypot(dx, dz) > MIN_EDGE_LENGTH) headings.add(Number(Math.atan2(-dz, dx).toFixed(5)));
    }
  }
  return headings;
}

/** The heading with the minimum-area bounding rectangle, oriented so that the width is the longer side. */
function bestHeading(points: readonly number[], headings: Iterable<number>): number {
  let best = 0;
  let minArea = Infinity;
  for (const heading of headings) {
    const [width, , depth] = boxAlong(points, heading).extent;
    if (width * depth >= minArea - AREA_EPSILON) continue;
    minArea = width * depth;
    best = depth > width ? heading + Math.PI / 2 : heading;
  }
  return best;
}

/** The bounding box of the points in the axes of a heading. */
function boxAlong(
  points: readonly number[],
  heading: number,
): { centre: MutableVector3Tuple; extent: Vector3Tuple } {
  const cos = Math.cos(heading);
  const sin = Math.sin(heading);
  let [left, low, back] = [Infinity, Infinity, Infinity];
  let [right, high, front] = [-Infinity, -Infinity, -Infinity];
  for (let at = 0; at < points.length; at += 3) {
    const east = points[at] ?? 0;
    const south = points[at + 2] ?? 0;
    const x = east * cos - south * sin;
    const y = points[at + 1] ?? 0;
    const z = east * sin + south * cos;
    if (x < left) left = x;
    if (x > right) right = x;
    if (y < low) low = y;
    if (y > high) high = y;
    if (z < back) back = z;
    if (z > front) front = z;
  }
  return {
    centre: [(left + right) / 2, (low + high) / 2, (back + front) / 2],
    extent: [right - left, high - low, front - back],
  };
}
