import type { Vector3Like } from '#core/vector.ts';
import { collisionGroup, G } from './collisionGroups.ts';
import type { PhysicsState } from './physicsState.ts';

/** Metres above and below a thing in which to look for the ground. */
const RANGE = 200;
const STATIC_RAY = collisionGroup(0xffff, G.STATIC);

/** Whether the map is above a thing, but not below it: it has slipped through, and falls without end. */
export function isUnderGround({ R, rw }: Pick<PhysicsState, 'R' | 'rw'>, { x, y, z }: Vector3Like): boolean {
  const isStaticAlong = (up: number): boolean =>
    rw.castRay(new R.Ray({ x, y, z }, { x: 0, y: up, z: 0 }), RANGE, true, undefined, STATIC_RAY) !== null;
  return isStaticAlong(1) && !isStaticAlong(-1);
}
