// What the construction tools act on: world objects and physics props.
import type { PropDefinition } from '#content/stock/props.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import { Quaternion } from '#scene/three.ts';
import { indexProp } from '#simulation/objects/physics/frozenProps.ts';
import type { ObjectRecord } from '#simulation/objects/state/objectRecord.ts';
import { bodyOf, orientation, quaternionToEuler } from '#simulation/objects/state/pose.ts';
import type { RigidBody } from '#simulation/physics/engine.ts';
import { joinedBodies } from '#simulation/physics/joinedBodies.ts';
import type { PropRecord } from '#simulation/physics/physicsState.ts';

/** Has either `object` or `prop`. */
export interface ConstructionTarget {
  readonly object?: ObjectRecord;
  readonly prop?: PropRecord;
  /** Undefined for an object without physics, such as a trigger volume. */
  readonly body: RigidBody | undefined;
  /** The owning participant's id. */
  readonly owner: string | number | undefined;
  readonly label: string;
}

export interface PickedTarget extends ConstructionTarget {
  /** Where the picking ray hit it. */
  readonly point: V;
}

export interface Pose {
  readonly position: V;
  readonly rotation: Quaternion;
}

/** Resolves a rigid body's user data, or `{ object }`, to a target. */
export function targetOf({ objects, physics }: World, data: unknown): ConstructionTarget | undefined {
  const { object } = (data ?? {}) as { readonly object?: ObjectRecord };
  if (object && objects.has(object.handle)) {
    return { object, body: bodyOf(object), owner: object.owner ?? undefined, label: object.definition.label };
  }
  const prop = data as PropRecord;
  if (!physics?.props.includes(prop)) return undefined;
  return { prop, body: prop.body, owner: prop.sandboxOwner, label: prop.type };
}

/** The target that the body belongs to, and those that are joined to it. */
export function joinedTargets(world: World, body: RigidBody | undefined): ConstructionTarget[] {
  if (!world.physics || !body) return [];
  return joinedBodies(world.physics, body).flatMap((part) => targetOf(world, part.userData) ?? []);
}

/** Whether the target still exists. Accessing a removed body crashes the physics engine, so check this first. */
export function isLive({ objects }: World, { object, prop, body }: ConstructionTarget): boolean {
  return (object ? objects.has(object.handle) : prop?.removed === false) && (body?.isValid() ?? true);
}

/** A door's pose is that of its closed leaf, so that moving an open door doesn't shift its frame. */
export function poseOf({ object, body }: Pick<ConstructionTarget, 'object' | 'body'>): Pose {
  if (body && !object?.door) {
    return { position: new V().copy(body.translation()), rotation: new Quaternion().copy(body.rotation()) };
  }
  return {
    position: new V(...(object?.position ?? [])),
    rotation: orientation(object?.rotation ?? [0, 0, 0]),
  };
}

export function applyPose(world: World, { object, prop }: ConstructionTarget, pose: Pose): void {
  if (object) {
    const rotation = quaternionToEuler(pose.rotation, [0, 0, 0]);
    world.objects.transform(object.handle, { position: pose.position.toArray(), rotation });
  } else if (prop) {
    prop.body.setTranslation(pose.position, true);
    prop.body.setRotation(pose.rotation, true);
    indexProp(world, prop);
    world.physics?.syncProp(prop);
  }
}

/** The size of the preview box of a target that is moved while it is frozen, in metres. Props hang in the middle of theirs. */
export const previewSize = (target: ConstructionTarget | undefined): Vector3Tuple => [
  ...(target?.object?.definition.size ?? ([1, 1, 1] as const)),
];

const UP = new V(0, 1, 0);
/** The cosine of the angle by which a thing may lean and still count as level. Beaches are steep. */
const MIN_LEVEL = Math.cos(Math.PI / 6);

/** The direction, in its own frame, that is up for a thing that is turned like this. */
function ownUp(rotation: Quaternion): V {
  const up = UP.clone().applyQuaternion(rotation.clone().invert());
  const nearestAxis = up.clone().round();
  return nearestAxis.length() === 1 && nearestAxis.dot(up) > MIN_LEVEL ? nearestAxis : up;
}

/** From the middle of a preview box that is turned like this down to its lowest point, or to the slope that it lies on. */
export function halfHeight([width, height, depth]: Vector3Tuple, rotation: Quaternion): number {
  const { x, y, z } = ownUp(rotation);
  return (Math.abs(x) * width + Math.abs(y) * height + Math.abs(z) * depth) / 2;
}

/** By how many radians a thing leans that counts as level. */
export const leanOf = (rotation: Quaternion): number => ownUp(rotation).applyQuaternion(rotation).angleTo(UP);

/** Levels a thing that only leans, whichever of its sides is up. */
export function straighten(rotation: Quaternion): void {
  const up = ownUp(rotation).applyQuaternion(rotation);
  rotation.premultiply(new Quaternion().setFromUnitVectors(up, UP));
}

/** The size of the preview box of a held target. */
export function heldSize(target: ConstructionTarget | undefined): Vector3Tuple {
  if (!target?.prop) return previewSize(target);
  const { size, radius = 0.5, height = 2 * radius }: PropDefinition = target.prop.def;
  return size ? [...size] : [2 * radius, height, 2 * radius];
}

/** Whether the target can't be made loose. Doors have a reason of their own. */
export const isAlwaysFixed = ({ object }: ConstructionTarget): boolean =>
  !!object && !object.door && object.definition.physics.mode !== 'dynamic' && !object.released;

const ZERO = Object.freeze({ x: 0, y: 0, z: 0 });

export function stopBody(body: RigidBody): void {
  body.setLinvel(ZERO, true);
  body.setAngvel(ZERO, true);
}
