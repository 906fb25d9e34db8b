// How far obstacles may push a body in one step.
import { V } from '#core/vector.ts';
import type { PushLimit } from '../characterWorld.ts';

/** m/s at which a body slides out of something that it overlaps. */
const SLIDE_SPEED = 3;

const limit = { from: new V(), distance: 0, seconds: 0 };

/** Obstacles may undo a move between two points, and let a body that overlapped them slide out. The result is reused. */
export function pushLimit(from: V, to: V, dt: number): PushLimit {
  const dx = to.x - from.x;
  const dz = to.z - from.z;
  limit.from = from;
  limit.distance = Math.sqrt(dx * dx + dz * dz) + SLIDE_SPEED * dt;
  limit.seconds = dt;
  return limit;
}

/** Limits a push from (x, z), unless it is further than the radius: then the middle of the body was inside a solid. */
export function limitPush(x: number, z: number, to: V, radius: number, { from, distance }: PushLimit): void {
  const pushed = (to.x - x) ** 2 + (to.z - z) ** 2;
  if (pushed === 0 || pushed > radius * radius) return;
  const dx = to.x - from.x;
  const dz = to.z - from.z;
  const away = Math.sqrt(dx * dx + dz * dz);
  if (away <= distance) return;
  to.x = from.x + (dx / away) * distance;
  to.z = from.z + (dz / away) * distance;
}

export const isFar = (from: V, to: V, distance: number): boolean =>
  (to.x - from.x) ** 2 + (to.z - from.z) ** 2 > distance * distance;
