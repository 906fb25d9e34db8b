// The tops of loose things, on which others can be placed. The game's static rays pass them, since they move.
import { PROPS, type PropDefinition } from '#content/stock/props.ts';
import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import { Box3, Matrix4, Quaternion, Ray } from '#scene/three.ts';
import { solidPartsOf } from '#simulation/objects/physics/solidEntry.ts';
import { orientation, sync } from '#simulation/objects/state/pose.ts';

/** The least upward component of a top's normal. */
const MIN_LEVEL = 0.9;

interface LooseThing {
  /** From its middle. Only valid until the next thing. */
  readonly pose: Matrix4;
  /** Metres from its middle to its furthest corner. */
  readonly reach: number;
  /** Its solid parts, about its middle. */
  solids(): Box3[];
}

const sharedPose = new Matrix4();
const middle = new V();
const rotation = new Quaternion();
const ONE = new V(1, 1, 1);
const toThing = new Matrix4();
const localRay = new Ray();
const normal = new V();

/** Where the ray first hits a loose thing, if that is on a top and within `range` metres. */
export function looseTop(world: World, ray: Ray, range: number): V | undefined {
  let nearest = range;
  let top: V | undefined;
  for (const { pose, reach, solids } of looseThings(world)) {
    if (ray.distanceSqToPoint(middle.setFromMatrixPosition(pose)) > reach * reach) continue;
    localRay.copy(ray).applyMatrix4(toThing.copy(pose).invert());
    for (const solid of solids()) {
      const hit = localRay.intersectBox(solid, new V());
      const distance = hit?.distanceTo(localRay.origin) ?? Infinity;
      if (!hit || distance >= nearest) continue;
      nearest = distance;
      top = normalAt(hit, solid).transformDirection(pose).y > MIN_LEVEL ? hit.applyMatrix4(pose) : undefined;
    }
  }
  return top;
}

/** The normal of the face of the box that the point lies on. */
function normalAt(point: V, { min, max }: Box3): V {
  const toMin = point.clone().sub(min).toArray();
  const toMax = max.clone().sub(point).toArray();
  const depths = [...toMin, ...toMax].map(Math.abs);
  const face = depths.indexOf(Math.min(...depths));
  return normal.set(0, 0, 0).setComponent(face % 3, face < 3 ? -1 : 1);
}

function* looseThings({ objects, physics, remote }: World): Generator<LooseThing> {
  for (const record of objects.moving) sync(record);
  for (const { definition, position, rotation: angles } of objects.placed.values()) {
    if (definition.physics.mode !== 'dynamic') continue;
    yield {
      pose: sharedPose.compose(middle.fromArray(position), orientation(angles, rotation), ONE),
      reach: Math.hypot(...definition.size) / 2,
      solids: () =>
        solidPartsOf(definition).map(({ x, z, width, depth, low, high }) => {
          const y = (low + high - definition.size[1]) / 2;
          return new Box3().setFromCenterAndSize(new V(x, y, z), new V(width, high - low, depth));
        }),
    };
  }
  if (remote) {
    for (const { type, matrix } of remote.props()) yield looseProp(PROPS[type], matrix);
    return;
  }
  for (const { def, body } of physics?.props ?? []) {
    yield looseProp(
      def,
      sharedPose.compose(middle.copy(body.translation()), rotation.copy(body.rotation()), ONE),
    );
  }
}

function looseProp(definition: PropDefinition | undefined, pose: Matrix4): LooseThing {
  const { shape, size, radius = 0, height = 0 } = definition ?? {};
  // Within the round top of a cylinder. Cones and balls have no top.
  const inner = shape === 'cylinder' ? radius * Math.SQRT2 : 0;
  const [width, tall, depth] = size ?? [inner, height, inner];
  return {
    pose,
    reach: Math.hypot(width, tall, depth) / 2,
    solids: () => [new Box3().setFromCenterAndSize(new V(), new V(width, tall, depth))],
  };
}
