// The tops of loose things, vehicles and boats, on which loose things can be placed. The game's static rays pass them,
// since they move.
import { assetCollision } from '#content/documents/creatorProps.ts';
import { PROPS } from '#content/stock/props.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { drawnProps, propSize } from '#game/world/queries/looseGround.ts';
import type { World } from '#game/world/world.ts';
import { Box3, Matrix4, Quaternion, Ray } from '#scene/three.ts';
import { solidPartsOf } from '#simulation/objects/physics/solidEntry.ts';
import { orientation, sync } from '#simulation/objects/state/pose.ts';
import { MIN_LEVEL } from './groundTilt.ts';

/** Metres. Clients know a thing's place less exactly than the server. */
export const SAME_PLACE = 0.05;

interface LooseThing {
  /** From its middle. Only valid until the next thing. */
  readonly pose: Matrix4;
  /** Its solid parts, about its middle. */
  solids(): Box3[];
}

const sharedPose = new Matrix4();
const middle = new V();
const rotation = new Quaternion();
const ONE = new V(1, 1, 1);
const UP = new V(0, 1, 0);
const toThing = new Matrix4();
const localRay = new Ray();
const normal = new V();

/** Metres above a thing's top at which a point is in whatever stands on it. */
const CONTACT = 0.05;

/**
 * Where to put what is aimed at a loose or frozen thing within `range` metres: there if that is on a top, or else on top of
 * the stack. Undefined if nothing is hit. The ray passes the thing at `moved`.
 */
export function looseTop(world: World, ray: Ray, range: number, moved?: V): V | undefined {
  const aimed = firstHit(world, ray, range, moved);
  if (!aimed || aimed.isTop) return aimed?.point;
  // Above the edges of what lies askew.
  return topOfStack(world, aimed.middle.setY(aimed.maxY), moved);
}

/** The top of what is stacked at a point. */
function topOfStack(world: World, point: V, moved?: V): V {
  const above = point.clone().addScaledVector(UP, CONTACT);
  for (const { pose, solids } of looseThings(world, new Ray(above, UP), moved)) {
    const local = above.clone().applyMatrix4(toThing.copy(pose).invert());
    const solid = solids().find((box) => box.containsPoint(local));
    if (solid) return topOfStack(world, point.setY(solid.applyMatrix4(pose).max.y), moved);
  }
  return point;
}

interface LooseHit {
  readonly point: V;
  /** Whether the point is on a top on which things stand. */
  readonly isTop: boolean;
  /** The middle of the thing. */
  readonly middle: V;
  /** The highest point of the part that was hit. */
  readonly maxY: number;
}

function firstHit(world: World, ray: Ray, range: number, moved?: V): LooseHit | undefined {
  let nearest = range;
  let first: LooseHit | undefined;
  for (const { pose, solids } of looseThings(world, ray, moved)) {
    localRay.copy(ray).applyMatrix4(toThing.copy(pose).invert());
    for (const solid of solids()) {
      const hit = localRay.intersectBox(solid, new V());
      const distance = hit?.distanceTo(localRay.origin) ?? Infinity;
      if (!hit || distance >= nearest) continue;
      nearest = distance;
      first = {
        isTop: normalAt(hit, solid).transformDirection(pose).y > MIN_LEVEL,
        point: hit.applyMatrix4(pose),
        middle: middle.clone(),
        maxY: solid.applyMatrix4(pose).max.y,
      };
    }
  }
  return first;
}

/** Whether the ray hits the loose thing whose middle is at `place`, within `range` metres. */
export function hitsLooseThing(world: World, ray: Ray, range: number, place: V): boolean {
  for (const { pose, solids } of looseThings(world, ray)) {
    if (middle.distanceTo(place) >= SAME_PLACE) continue;
    localRay.copy(ray).applyMatrix4(toThing.copy(pose).invert());
    const hits = solids().map((solid) => localRay.intersectBox(solid, new V()));
    if (hits.some((hit) => hit && hit.distanceTo(localRay.origin) < range)) return true;
  }
  return false;
}

/** The normal of the face of the box that the point lies on. */
function normalAt(point: V, { min, max }: Box3): V {
  const toMin = point.clone().sub(min).toArray();
  const toMax = max.clone().sub(point).toArray();
  const depths = [...toMin, ...toMax].map(Math.abs);
  const face = depths.indexOf(Math.min(...depths));
  return normal.set(0, 0, 0).setComponent(face % 3, face < 3 ? -1 : 1);
}

/** Those whose surrounding sphere the ray meets. */
function* looseThings(world: World, ray: Ray, moved?: V): Generator<LooseThing> {
  const { boats, vehicles, objects } = world;
  const isNear = ([width, height, depth]: Vector3Tuple): boolean =>
    ray.distanceSqToPoint(middle) < (width * width + height * height + depth * depth) / 4 &&
    !(moved && middle.distanceTo(moved) < SAME_PLACE);

  // Without these, what is put on a large deck would end up under the hull, and what is aimed at a car behind it.
  for (const craft of [...boats, ...vehicles]) {
    const { hitBoxes = [] } = 'type' in craft ? craft.type : craft.def;
    middle.copy(craft.pos);
    yield {
      pose: craft.group.matrixWorld,
      solids: () =>
        hitBoxes.map(({ x, y, z, w, h, l }) =>
          new Box3().setFromCenterAndSize(new V(x, y, z), new V(w, h, l)),
        ),
    };
  }

  for (const record of objects.moving) sync(record);
  for (const { definition, position, rotation: angles } of objects.placed.values()) {
    middle.fromArray(position);
    if (definition.physics.mode !== 'dynamic' || !isNear(definition.size)) continue;
    // A wheel has no top: things would roll off it.
    if (assetCollision(definition) === 'wheel') continue;
    yield {
      pose: sharedPose.compose(middle, orientation(angles, rotation), ONE),
      solids: () =>
        solidPartsOf(definition).map(({ x, z, width, depth, low, high }) => {
          const y = (low + high - definition.size[1]) / 2;
          return new Box3().setFromCenterAndSize(new V(x, y, z), new V(width, high - low, depth));
        }),
    };
  }

  for (const { type, matrix } of drawnProps(world)) {
    const size = propSize(PROPS[type]);
    middle.setFromMatrixPosition(matrix);
    if (!isNear(size)) continue;
    yield {
      pose: matrix,
      solids: () => [new Box3().setFromCenterAndSize(new V(), new V(...size))],
    };
  }
}
