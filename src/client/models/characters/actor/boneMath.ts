// World-space operations on the bones of any skeleton. They read current world matrices, and leave them current.
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Matrix4, type Object3D, Quaternion } from '#scene/three.ts';

const inverse = new Matrix4();
const rotation = new Quaternion();
const parentRotation = new Quaternion();
const unused = new V();
const from = new V();
const to = new V();

export const positionOf = ({ matrixWorld }: Object3D, out: V): V => out.setFromMatrixPosition(matrixWorld);

export function rotationOf({ matrixWorld }: Object3D, out: Quaternion): Quaternion {
  matrixWorld.decompose(unused, out, unused);
  return out.normalize();
}

/** A bone's position in the frame of `space`. */
export const localPosition = (bone: Object3D, space: Object3D, out: V): V =>
  positionOf(bone, out).applyMatrix4(inverse.copy(space.matrixWorld).invert());

/** A bone's rotation relative to `space`. */
export const relativeRotation = (bone: Object3D, space: Object3D, out: Quaternion): Quaternion =>
  rotationOf(bone, out).premultiply(rotationOf(space, parentRotation).invert());

export function positionBone(bone: Object3D, target: V): void {
  bone.position.copy(target);
  if (bone.parent) bone.position.applyMatrix4(inverse.copy(bone.parent.matrixWorld).invert());
  bone.updateWorldMatrix(false, true);
}

export function worldRotation(bone: Object3D, target: Quaternion): void {
  bone.quaternion.copy(target);
  if (bone.parent) bone.quaternion.premultiply(rotationOf(bone.parent, parentRotation).invert());
  bone.updateWorldMatrix(false, true);
}

const ownRotation = new Quaternion();

/** Turns a bone by a world-space rotation. */
export const turnBone = (bone: Object3D, turn: Quaternion): void =>
  worldRotation(bone, rotationOf(bone, ownRotation).premultiply(turn));

/** Turns `bone` the shortest way, so that the direction to `tip` points at `target`. */
export function aimBone(bone: Object3D | undefined, tip: Object3D | undefined, target: V): void {
  if (!bone || !tip) return;
  positionOf(bone, to);
  positionOf(tip, from).sub(to);
  to.subVectors(target, to);
  if (from.lengthSq() === 0 || to.lengthSq() === 0) return;
  turnBone(bone, rotation.setFromUnitVectors(from.normalize(), to.normalize()));
}

/** Shoulder, elbow and wrist, or hip, knee and ankle. */
export interface LimbBones {
  readonly upper: Object3D | undefined;
  readonly lower: Object3D | undefined;
  readonly end: Object3D | undefined;
  /** The stock rig's elbow or knee helper, which bends half as far as `lower`. */
  readonly helper?: Object3D | undefined;
}

/** Metres short of a fully straight or fully folded limb, where the bend plane is undefined. */
const REACH_MARGIN = 0.001;

const origin = new V();
const middle = new V();
const direction = new V();
const bend = new V();
const goal = new V();

/** Two-bone IK: moves the limb's end to `target`, with its middle joint towards `hint` (the pole vector). */
export function limb({ upper, lower, end, helper }: LimbBones, target: V, hint: V): void {
  if (!upper || !lower || !end) return;
  const upperLength = positionOf(lower, middle).distanceTo(positionOf(upper, origin));
  const lowerLength = positionOf(end, goal).distanceTo(middle);
  const reach = direction.subVectors(target, origin).length();
  if (reach === 0 || upperLength === 0 || lowerLength === 0) return;
  direction.divideScalar(reach);
  const shortest = Math.abs(upperLength - lowerLength) + REACH_MARGIN;
  const distance = clamp(reach, shortest, Math.max(shortest, upperLength + lowerLength - REACH_MARGIN));
  const along = (upperLength ** 2 - lowerLength ** 2 + distance ** 2) / (2 * distance);
  bend.subVectors(hint, origin).projectOnPlane(direction);
  if (bend.lengthSq() < 1e-8) bend.set(0, 0, 1).projectOnPlane(direction);
  bend.setLength(Math.sqrt(Math.max(0, upperLength ** 2 - along ** 2)));
  aimBone(upper, lower, goal.copy(origin).addScaledVector(direction, along).add(bend));
  aimBone(lower, end, goal.copy(origin).addScaledVector(direction, distance));
  helper?.quaternion.identity().slerp(lower.quaternion, 0.5);
}
