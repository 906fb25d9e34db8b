/*
 * Joins objects by welds, hinges and ropes, and keeps the store's joint records in step with the
 * physics engine. Joining validates the settings, converts them into the engine's terms and
 * records the result under a new id; listing and removal work from those records. The engine part
 * takes bare bodies, so it also serves bodies without an object record. Anchors are in each body's
 * local space and the axis is in the first body's.
 */
import type { JointData } from '@dimforge/rapier3d-compat';
import { JOINT_TYPES, type JointSettings, type JointType } from '#content/documents/assembly.ts';
import { isVector3Tuple, isWithin } from '#core/checks.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import type { Engine, ImpulseJoint, RigidBody } from '../../physics/engine.ts';
import { balanceHub, removeJoint as removeEngineJoint } from '../../physics/jointHubs.ts';
import { ignoreOverlaps } from '../../physics/overlappingParts.ts';
import type { PhysicsState } from '../../physics/physicsState.ts';
import type { ObjectHandle, ObjectRecord } from '../state/objectRecord.ts';
import type { ObjectStore } from '../state/objectStore.ts';
import { bodyOf } from '../state/pose.ts';

/** Includes the construction tools' joints. */
export const MAX_JOINTS = 512;
/** Metres by which a saved rope may have been stretched. */
const MAX_STRETCH = 0.05;

/** The public description of a joint. */
export interface JointInfo extends JointSettings {
  readonly id: number;
  readonly from: ObjectHandle;
  readonly to: ObjectHandle;
}

const isJointType = (value: unknown): value is JointType =>
  (JOINT_TYPES as readonly unknown[]).includes(value);
/**
 * The bound applies to each coordinate, and the check is also used for the axis.
 */
const isAnchor = (value: unknown): value is Vector3Tuple => isVector3Tuple(value, -10_000, 10_000);

/** Joins two objects in their current poses. */
export function joinObjects(
  objects: ObjectStore,
  from: ObjectRecord,
  to: ObjectRecord,
  given: Partial<JointSettings> = {},
): number {
  const { joints, world } = objects;
  const { physics } = world;
  const first = bodyOf(from);
  const second = bodyOf(to);
  if (from === to || !physics || !first || !second) {
    throw new Error('A joint needs two different physical objects');
  }
  // Both kinds of joints count towards one limit.
  if (joints.size + physics.constructionJoints.size >= MAX_JOINTS) throw new Error('Joint limit reached');

  const { type = 'weld', anchorA = [0, 0, 0], axis = [0, 1, 0], length = 3 } = given;
  // By default both anchors mark the same point in the world. A malformed anchorA is not
  // converted; it yields false, which the check below refuses.
  const anchorB = given.anchorB ?? (isAnchor(anchorA) && toLocalSpace(second, first, anchorA));
  if (!isAnchor(anchorA) || !isAnchor(anchorB) || !isAnchor(axis)) {
    throw new Error('Invalid joint anchor or axis');
  }
  // The axis must have a direction even for welds and ropes, which do not use it.
  if (!isJointType(type) || !isWithin(length, 0.01, 1000) || Math.hypot(...axis) < 0.001) {
    throw new Error('Invalid joint settings');
  }
  const settings: JointSettings = {
    type,
    length,
    anchorA: [...anchorA],
    anchorB: [...anchorB],
    axis: [...axis],
  };
  const joint = createJoint(physics, first, second, settings);
  const id = objects.nextJoint++;
  // Keeps the length that was asked for, even if createJoint gave the engine a longer one.
  joints.set(id, { joint, from, to, ...settings });
  return id;
}

/** Joins two bodies in their current poses. They only go on colliding if a rope joins them that is long enough. */
export function createJoint(
  physics: Pick<PhysicsState, 'R' | 'rw' | 'swinging'>,
  first: RigidBody,
  second: RigidBody,
  settings: JointSettings,
): ImpulseJoint {
  const { R, rw, swinging } = physics;
  if (settings.type !== 'rope') ignoreOverlaps(physics, first, second);
  const distance = anchorDistance(first, second, settings);
  // A rope of 0.96 across a distance of 1 counts as slack and is built with length 1. One of 2
  // across 3 does not: it keeps its length, pulls the bodies together and switches off their
  // contacts.
  const isSlack = settings.type === 'rope' && distance < settings.length + MAX_STRETCH;
  // A rope that is too short would press together what touches, which would tremble for ever.
  const length = isSlack ? Math.max(settings.length, distance) : settings.length;
  const data = jointData(R, first, second, { ...settings, length });
  const joint = rw.createImpulseJoint(data, first, second, true);
  joint.setContactsEnabled(isSlack);
  // Hinges and ropes leave the bodies room to move, unlike welds, so they are tracked here.
  if (settings.type !== 'weld') swinging.add(joint);
  if (settings.type !== 'rope') for (const body of [first, second]) balanceHub(physics, body);
  return joint;
}

/**
 * Measured in the first body's space, which leaves distances unchanged.
 */
const anchorDistance = (first: RigidBody, second: RigidBody, { anchorA, anchorB }: JointSettings): number =>
  new V(...toLocalSpace(first, second, anchorB)).distanceTo(new V(...anchorA));

/** Transforms a point from `other`'s local space to `body`'s. */
const toLocalSpace = (body: RigidBody, other: RigidBody, point: Vector3Tuple): Vector3Tuple =>
  new V(...point)
    .applyQuaternion(rotation(other))
    .add(other.translation() as V)
    .sub(body.translation() as V)
    .applyQuaternion(rotation(body).invert())
    .toArray();

const rotation = (body: RigidBody): Quaternion => new Quaternion().copy(body.rotation());

function jointData(
  { JointData }: Engine,
  first: RigidBody,
  second: RigidBody,
  { type, anchorA, anchorB, axis, length }: JointSettings,
): JointData {
  const a = new V(...anchorA);
  const b = new V(...anchorB);
  if (type === 'rope') return JointData.rope(length, a, b);
  // The first body's rotation in the second's frame, which the joint preserves except about a hinge's axis.
  const relativeRotation = rotation(second).invert().multiply(rotation(first));
  // The first frame is unrotated and the second carries the relative rotation, so the two already
  // coincide and the weld does not turn the bodies as it takes hold.
  if (type === 'weld') return JointData.fixed(a, new Quaternion(), b, relativeRotation);
  const hingeAxis = new V(...axis).normalize();
  // The same world direction, expressed once in each body's space.
  return JointData.revoluteWithAxes(a, b, hingeAxis, hingeAxis.clone().applyQuaternion(relativeRotation));
}

/**
 * Throws for an id that is unknown or already removed. Without physics, only the record is
 * deleted.
 */
export function removeJoint({ joints, world: { physics } }: ObjectStore, id: number): void {
  const record = joints.get(id);
  if (!record) throw new Error('Unknown joint');
  if (physics) removeEngineJoint(physics, record.joint);
  joints.delete(id);
}

/** Removes all of an object's joints. */
export function removeJointsOf(objects: ObjectStore, record: ObjectRecord): void {
  // Deleting the current entry while iterating over a Map is well defined, so no copy is needed.
  for (const [id, { from, to }] of objects.joints) {
    if (from === record || to === record) removeJoint(objects, id);
  }
}

/**
 * Copies the vectors, so callers cannot change the stored settings through the list.
 */
export const jointList = ({ joints }: ObjectStore): JointInfo[] =>
  Array.from(joints, ([id, { from, to, type, anchorA, anchorB, axis, length }]) => ({
    id,
    from: from.handle,
    to: to.handle,
    type,
    length,
    anchorA: [...anchorA],
    anchorB: [...anchorB],
    axis: [...axis],
  }));
