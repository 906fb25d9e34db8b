// Where a door's leaf stands and what it meets: shared by the doors of the world, by navigation and by the
// tools that fit imported doors.
import type { OrientedRect } from '#core/orientedRect.ts';
import type { DoorProperties } from './doors.ts';

/** A closed leaf: the centre, [width, height, depth] in metres, and the heading of its thickness. */
export interface DoorLeaf {
  readonly position: readonly [number, number, number];
  readonly size: readonly [number, number, number];
  readonly yaw: number;
}

export interface DoorPose {
  x: number;
  z: number;
  yaw: number;
}

/** The leaf turned about its hinge by a fraction (0 closed, 1 open) of an angle in radians. */
export function doorPanelPose(
  { position: [x, , z], size: [width], yaw }: DoorLeaf,
  { hinge, hingeDepth = 0 }: Pick<DoorProperties, 'hinge' | 'hingeDepth'>,
  fraction: number,
  angle: number,
): DoorPose {
  const side = hinge === 'right' ? width / 2 : -width / 2;
  const turned = yaw + angle * fraction;
  // The width runs along (cos, −sin) of the heading and the thickness along (sin, cos).
  return {
    x: x + side * (Math.cos(yaw) - Math.cos(turned)) + hingeDepth * (Math.sin(yaw) - Math.sin(turned)),
    z: z - side * (Math.sin(yaw) - Math.sin(turned)) + hingeDepth * (Math.cos(yaw) - Math.cos(turned)),
    yaw: turned,
  };
}

interface Point {
  readonly x: number;
  /** The height of the feet. */
  readonly y: number;
  readonly z: number;
}

/** A body may touch a leaf's top and bottom by so much, in metres, without being stopped. */
const HEIGHT_SLACK = 0.02;
const STILL = 1e-8;

/**
 * How far along the way from `a` to `b`, 0 to 1, an upright body first meets a leaf that stands from minY to
 * maxY; nothing when it passes. The body is a square in the leaf's own frame.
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
  const way = { first: 0, last: 1 };
  const passes =
    !meets(way, ax * rect.ux + az * rect.uz, dx * rect.ux + dz * rect.uz, -halfLength, halfLength) ||
    !meets(way, -ax * rect.uz + az * rect.ux, -dx * rect.uz + dz * rect.ux, -halfWidth, halfWidth) ||
    !meets(way, a.y, b.y - a.y, minY - height + HEIGHT_SLACK, maxY - HEIGHT_SLACK);
  return passes ? undefined : way.first;
}

/** Narrows a way to the part that lies between lo and hi; answers whether any is left. */
function meets(
  way: { first: number; last: number },
  from: number,
  move: number,
  lo: number,
  hi: number,
): boolean {
  if (Math.abs(move) < STILL) return from >= lo && from <= hi;
  const enter = (move > 0 ? lo - from : hi - from) / move;
  const leave = (move > 0 ? hi - from : lo - from) / move;
  if (enter > way.first) way.first = enter;
  if (leave < way.last) way.last = leave;
  return way.first <= way.last;
}

/** Rectangles that overlap by less than this, in metres, only touch. */
const TOUCH = 0.001;

export function rectanglesOverlap(a: OrientedRect, b: OrientedRect): boolean {
  const dx = b.cx - a.cx;
  const dz = b.cz - a.cz;
  // Of the two headings: how much of one rectangle's length and width falls on an axis of the other.
  const along = Math.abs(a.ux * b.ux + a.uz * b.uz);
  const across = Math.abs(a.ux * b.uz - a.uz * b.ux);
  const apart = (axisX: number, axisZ: number, reach: number): boolean =>
    Math.abs(dx * axisX + dz * axisZ) >= reach - TOUCH;
  return !(
    apart(a.ux, a.uz, a.halfLen + b.halfLen * along + b.halfWid * across) ||
    apart(-a.uz, a.ux, a.halfWid + b.halfWid * along + b.halfLen * across) ||
    apart(b.ux, b.uz, b.halfLen + a.halfLen * along + a.halfWid * across) ||
    apart(-b.uz, b.ux, b.halfWid + a.halfWid * along + a.halfLen * across)
  );
}
