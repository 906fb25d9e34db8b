import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import { Quaternion } from '#scene/three.ts';
import { waterSurface } from '#simulation/map/waterSurface.ts';
import { GROUPS } from '#simulation/physics/collisionGroups.ts';
import type { SpawnEntry } from '../catalog/spawnEntry.ts';
import { standingOf } from './buildingPieces.ts';

/** Metres above and below a point at which what is under it is looked for. */
const PROBE = 0.25;
/** Metres by which a thing may start above the ground. */
const MAX_GAP = 0.12;
/** The least upward component of the normal of what things are put flat on. */
export const MIN_LEVEL = 0.7;
/** Metres to both sides of a point between which a slope is measured: whole steps of the building kit's ramp. */
const SLOPE_REACH = 0.45;
/** Metres by which a slope that is measured may bend. */
const MAX_BEND = 0.1;

const UP = new V(0, 1, 0);
const DOWN = new V(0, -1, 0);

/** The rotation from upright with which an entry's thing stands at the point: loose things stand flat on a slope. */
export function entryTilt(
  world: World,
  { kind, previewObject, previewAssembly }: SpawnEntry,
  point: V,
): Quaternion {
  const objects = previewAssembly?.parts.map(({ definition }) => definition) ?? [previewObject];
  const isLoose =
    ['object', 'assembly', 'prop'].includes(kind) && objects.every((one) => standingOf(one) === 'free');
  const normal = isLoose && groundNormal(world, point);
  return new Quaternion().setFromUnitVectors(UP, normal && normal.y > MIN_LEVEL ? normal : UP);
}

function groundNormal(world: World, point: V): V {
  const { physics, map } = world;
  if (point.y <= waterSurface(map, point.x, point.z)) return UP;
  if (physics) {
    const { R, rw } = physics;
    const ray = new R.Ray(point.clone().setY(point.y + PROBE), DOWN);
    const hit = rw.castRayAndGetNormal(ray, PROBE + MAX_GAP, true, undefined, GROUPS.toolRay);
    if (hit) return new V().copy(hit.normal);
  }
  // A client's physics lacks what players have built.
  const rise = (x: number, z: number): number => {
    const [before, at, after] = [-1, 0, 1].map((side) =>
      world.landingHeight(point.x + side * x, point.z + side * z, point.y),
    ) as [number, number, number];
    return Math.abs(after + before - 2 * at) < MAX_BEND ? (after - before) / (2 * SLOPE_REACH) : 0;
  };
  return new V(-rise(SLOPE_REACH, 0), 1, -rise(0, SLOPE_REACH)).normalize();
}
