// Poses the skeleton from the eleven points of a ragdoll.
import { V } from '#core/vector.ts';
import { Matrix4, type Object3D, Quaternion } from '#scene/three.ts';
import type { Bones, Rig, RigSide } from '../animation/rig.ts';
import { jointOrigin, newJointTransform, solveTwoBoneIK } from './twoBoneIK.ts';

const POINTS = [
  'head',
  'neck',
  'pelvis',
  'shL',
  'shR',
  'handL',
  'handR',
  'hipL',
  'hipR',
  'footL',
  'footR',
] as const;
export type BodyPoint = 'head' | 'neck' | 'pelvis' | `${'sh' | 'hand' | 'hip' | 'foot'}${'L' | 'R'}`;
export type BodyPoints = Readonly<Record<BodyPoint, V>>;

const jointOf = (bones: Bones): Readonly<Record<BodyPoint, Object3D>> => ({
  head: bones.Head,
  neck: bones.Neck,
  pelvis: bones.Body,
  shL: bones.UpperArmL,
  shR: bones.UpperArmR,
  handL: bones.PalmL,
  handR: bones.PalmR,
  hipL: bones.UpperLegL,
  hipR: bones.UpperLegR,
  footL: bones.FootL,
  footR: bones.FootR,
});
/** Metres from the head joint up to the centre of the head. */
const HEAD_CENTER_OFFSET = 0.14;

/** The current ragdoll point positions, in the space of `parent`. */
export function bodyPoints({ figure, bones }: Rig, parent: Object3D): Record<BodyPoint, V> {
  figure.updateWorldMatrix(true, true);
  parent.updateWorldMatrix(true, false);
  const joints = jointOf(bones);
  const points = {} as Record<BodyPoint, V>;
  for (const name of POINTS as readonly BodyPoint[]) {
    const point = new V(0, name === 'head' ? HEAD_CENTER_OFFSET : 0, 0).applyMatrix4(
      joints[name].matrixWorld,
    );
    points[name] = parent.worldToLocal(point);
  }
  return points;
}

const localPoints = Object.fromEntries(POINTS.map((name) => [name, new V()])) as Record<BodyPoint, V>;
const pelvis = newJointTransform();
const chest = newJointTransform();
const joint = newJointTransform();
const across = new V();
const up = new V();
const front = new V();
const shoulders = new V();
const hint = new V();
const axes = new Matrix4();
const boneRotation = new Quaternion();
const UP = new V(0, 1, 0);

/** Poses the skeleton to match the points, which are in the space of the figure's parent. */
export function applyRagdollPose(rig: Rig, points: BodyPoints): void {
  const { figure, bones, left, right } = rig;
  figure.position.set(0, 0, 0);
  figure.quaternion.identity();
  for (const name of POINTS as readonly BodyPoint[])
    localPoints[name].copy(points[name]).divideScalar(figure.scale.x);

  up.copy(localPoints.neck).sub(localPoints.pelvis).normalize();
  front.crossVectors(across.copy(localPoints.hipL).sub(localPoints.hipR), up);
  // Coincident points define no orientation.
  if (up.lengthSq() < 0.5 || front.lengthSq() < 1e-6) return;
  front.normalize();
  across.crossVectors(up, front);
  pelvis.rotation.setFromRotationMatrix(axes.makeBasis(across, up, front));
  pelvis.position.copy(localPoints.pelvis);
  bones.Body.position.copy(pelvis.position);
  bones.Body.quaternion.copy(pelvis.rotation);

  shoulders.copy(localPoints.shL).sub(localPoints.shR);
  const twist = Math.atan2(-shoulders.dot(front), shoulders.dot(across));
  boneRotation.setFromAxisAngle(UP, twist / 3);
  chest.position.copy(pelvis.position);
  chest.rotation.copy(pelvis.rotation);
  for (const bone of [bones.Hips, bones.Abdomen, bones.Torso]) {
    bone.quaternion.copy(boneRotation);
    chest.position.add(hint.copy(bone.position).applyQuaternion(chest.rotation));
    chest.rotation.multiply(boneRotation);
  }
  jointOrigin(chest, bones.Neck, joint);
  hint.copy(localPoints.head).sub(joint.position).normalize();
  if (hint.lengthSq() > 0.5) {
    hint.applyQuaternion(boneRotation.copy(joint.rotation).invert());
    // Half of the rotation goes to the neck, half to the head.
    boneRotation.setFromUnitVectors(UP, hint).slerp(IDENTITY, 0.5);
    bones.Neck.quaternion.copy(boneRotation);
    bones.Head.quaternion.copy(boneRotation);
  }

  poseLimbs(left, localPoints.handL, localPoints.footL);
  poseLimbs(right, localPoints.handR, localPoints.footR);
}

/** Solves an arm and a leg to their ragdoll points. */
function poseLimbs({ out, shoulder, arm, palm, leg, foot, toes }: RigSide, hand: V, ankle: V): void {
  jointOrigin(chest, shoulder, joint);
  hint
    .set(out * 0.3, -0.25, -0.2)
    .applyQuaternion(chest.rotation)
    .add(joint.position);
  solveTwoBoneIK(arm, joint, hand, hint);
  jointOrigin(pelvis, leg.upper, joint);
  hint
    .set(out * 0.12, -0.3, 0.4)
    .applyQuaternion(pelvis.rotation)
    .add(joint.position);
  solveTwoBoneIK(leg, joint, ankle, hint);
  foot.quaternion.copy(POINTED);
  toes.quaternion.identity();
  palm.quaternion.identity();
}

const IDENTITY = new Quaternion();
/** Unloaded feet droop a little. */
const POINTED = new Quaternion().setFromAxisAngle(new V(1, 0, 0), 0.5);
