// Door leaf pose and intersection tests, shared by world doors, navigation and the door import tools.
import type { OrientedRect } from '#core/orientedRect.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { DoorProperties } from './doors.ts';

/** A closed leaf: centre, [width, height, depth] in metres, and the yaw of its depth axis. */
export interface DoorLeaf {
  readonly position: Vector3Tuple;
  readonly size: Vector3Tuple;
  readonly yaw: number;
}

export interface DoorPose {
  x: number;
  z: number;
  yaw: number;
}

/** The pose of the leaf rotated about its hinge by a fraction (0 closed, 1 open) of an angle in radians. */
export function doorPanelPose(
  { position: [x, , z], size: [width], yaw }: DoorLeaf,
  { hinge, hingeDepth = 0 }: Pick<DoorProperties, 'hinge' | 'hingeDepth'>,
  fraction: number,
  angle: number,
): DoorPose {
  const side = hinge === 'right' ? width / 2 : -width / 2;
  const openYaw = yaw + angle * fraction;
  // The width axis is (cos, −sin) of the yaw, the depth axis (sin, cos).
  return {
    x: x + side * (Math.cos(yaw) - Math.cos(openYaw)) + hingeDepth * (Math.sin(yaw) - Math.sin(openYaw)),
    z: z - side * (Math.sin(yaw) - Math.sin(openYaw)) + hingeDepth * (Math.cos(yaw) - Math.cos(openYaw)),
    yaw: openYaw,
  };
}

interface Point {
  readonly x: number;
  /** The height of the feet. */
  readonly y: number;
  readonly z: number;
}

/** Vertical overlap with a leaf's top or bottom, in metres, that doesn't block a body. */
const HEIGHT_TOLERANCE = 0.02;
const PARALLEL_EPSILON = 1e-8;

/**
 * Sweeps an upright body from `a` to `b` against a leaf spanning minY to maxY (slab test). Returns the fraction of
 * first contact, 0 to 1, or undefined on a miss. The body is a square in the leaf's local space.
 */
export function passageHit(
  rect: OrientedRect,
  minY: number,
  maxY: number,
  a: Point,
  b: Point,
  radius = 0,
  height = 1.8,
): number | undefined {
  const ax = a.x - rect.cx;
  const az = a.z - rect.cz;
  const dx = b.x - a.x;
  const dz = b.z - a.z;
  const halfLength = rect.halfLen + radius;
  const halfWidth = rect.halfWid + radius;
  const interval = { first: 0, last: 1 };
  const passes =
    !clipToSlab(
      interval,
      ax * rect.ux + az * rect.uz,
      dx * rect.ux + dz * rect.uz,
      -halfLength,
      halfLength,
    ) ||
    !clipToSlab(
      interval,
      -ax * rect.uz + az * rect.ux,
      -dx * rect.uz + dz * rect.ux,
      -halfWidth,
      halfWidth,
    ) ||
    !clipToSlab(interval, a.y, b.y - a.y, minY - height + HEIGHT_TOLERANCE, maxY - HEIGHT_TOLERANCE);
  return passes ? undefined : interval.first;
}

/** Clips the interval to the slab between lo and hi; returns whether any of it remains. */
function clipToSlab(
  interval: { first: number; last: number },
  from: number,
  move: number,
  lo: number,
  hi: number,
): boolean {
  if (Math.abs(move) < PARALLEL_EPSILON) return from >= lo && from <= hi;
  const enter = (move > 0 ? lo - from : hi - from) / move;
  const leave = (move > 0 ? hi - from : lo - from) / move;
  if (enter > interval.first) interval.first = enter;
  if (leave < interval.last) interval.last = leave;
  return interval.first <= interval.last;
}

/** Overlap in metres below which rectangles count as merely touching. */
const OVERLAP_TOLERANCE = 0.001;

export function rectanglesOverlap(a: OrientedRect, b: OrientedRect): boolean {
  const dx = b.cx - a.cx;
  const dz = b.cz - a.cz;
  // Separating axis test. |cos| and |sin| of the relative rotation project one rectangle onto the other's axes.
  const along = Math.abs(a.ux * b.ux + a.uz * b.uz);
  const across = Math.abs(a.ux * b.uz - a.uz * b.ux);
  const separatedOn = (axisX: number, axisZ: number, reach: number): boolean =>
    Math.abs(dx * axisX + dz * axisZ) >= reach - OVERLAP_TOLERANCE;
  return !(
    separatedOn(a.ux, a.uz, a.halfLen + b.halfLen * along + b.halfWid * across) ||
    separatedOn(-a.uz, a.ux, a.halfWid + b.halfWid * along + b.halfLen * across) ||
    separatedOn(b.ux, b.uz, b.halfLen + a.halfLen * along + a.halfWid * across) ||
    separatedOn(-b.uz, b.ux, b.halfWid + a.halfWid * along + a.halfLen * across)
  );
}
