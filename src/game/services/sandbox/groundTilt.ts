import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import { Quaternion } from '#scene/three.ts';
import { GROUPS } from '#simulation/physics/collisionGroups.ts';

/** Metres above and below a point at which what is under it is looked for. */
const PROBE = 0.25;
/** The least upward component of the normal of what things are put flat on. */
const MIN_LEVEL = 0.7;

const UP = new V(0, 1, 0);
const DOWN = new V(0, -1, 0);

/** The rotation with which an upright thing stands flat on what slopes at the point. */
export function groundTilt({ physics }: World, point: V): Quaternion {
  const tilt = new Quaternion();
  if (!physics) return tilt;
  const { R, rw } = physics;
  const ray = new R.Ray(point.clone().setY(point.y + PROBE), DOWN);
  const hit = rw.castRayAndGetNormal(ray, 2 * PROBE, true, undefined, GROUPS.toolRay);
  return hit && hit.normal.y > MIN_LEVEL ? tilt.setFromUnitVectors(UP, new V().copy(hit.normal)) : tilt;
}
