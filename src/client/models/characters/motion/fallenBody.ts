// A body that nobody holds up any more: its skeleton follows eleven points that fall by themselves.
import { V } from '#core/vector.ts';
import { Matrix4, type Object3D, Quaternion } from '#scene/three.ts';
import { frame, hang, reach } from './limbs.ts';
import type { Bones, Rig, RigSide } from './rig.ts';

const POINTS = [
  ...['head', 'neck', 'pelvis', 'shL', 'shR', 'handL', 'handR'],
  ...['hipL', 'hipR', 'footL', 'footR'],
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
/** Metres from the joint of the head up to its middle. */
const HEAD = 0.14;

/** Where the points of a body are, in the space of a parent. */
export function bodyPoints({ figure, bones }: Rig, parent: Object3D): Record<BodyPoint, V> {
  figure.updateWorldMatrix(true, true);
  parent.updateWorldMatrix(true, false);
  const joints = jointOf(bones);
  const points = {} as Record<BodyPoint, V>;
  for (const name of POINTS as readonly BodyPoint[]) {
    const point = new V(0, name === 'head' ? HEAD : 0, 0).applyMatrix4(joints[name].matrixWorld);
    points[name] = parent.worldToLocal(point);
  }
  return points;
}

const place = Object.fromEntries(POINTS.map((name) => [name, new V()])) as Record<BodyPoint, V>;
const pelvis = frame();
const chest = frame();
const joint = frame();
const across = new V();
const up = new V();
const front = new V();
const shoulders = new V();
const hint = new V();
const axes = new Matrix4();
const turn = new Quaternion();
const UP = new V(0, 1, 0);

/** Bends the skeleton so that it lies as the points do, which are in the space that the figure hangs in. */
export function lieAs(rig: Rig, points: BodyPoints): void {
  const { figure, bones, left, right } = rig;
  figure.position.set(0, 0, 0);
  figure.quaternion.identity();
  for (const name of POINTS as readonly BodyPoint[])
    place[name].copy(points[name]).divideScalar(figure.scale.x);

  up.copy(place.neck).sub(place.pelvis).normalize();
  front.crossVectors(across.copy(place.hipL).sub(place.hipR), up);
  // Points that lie on top of each other say nothing of how a body lies.
  if (up.lengthSq() < 0.5 || front.lengthSq() < 1e-6) return;
  front.normalize();
  across.crossVectors(up, front);
  pelvis.rotation.setFromRotationMatrix(axes.makeBasis(across, up, front));
  pelvis.position.copy(place.pelvis);
  bones.Body.position.copy(pelvis.position);
  bones.Body.quaternion.copy(pelvis.rotation);

  shoulders.copy(place.shL).sub(place.shR);
  const twist = Math.atan2(-shoulders.dot(front), shoulders.dot(across));
  turn.setFromAxisAngle(UP, twist / 3);
  chest.position.copy(pelvis.position);
  chest.rotation.copy(pelvis.rotation);
  for (const bone of [bones.Hips, bones.Abdomen, bones.Torso]) {
    bone.quaternion.copy(turn);
    chest.position.add(hint.copy(bone.position).applyQuaternion(chest.rotation));
    chest.rotation.multiply(turn);
  }
  hang(chest, bones.Neck, joint);
  hint.copy(place.head).sub(joint.position).normalize();
  if (hint.lengthSq() > 0.5) {
    hint.applyQuaternion(turn.copy(joint.rotation).invert());
    // Half of it in the neck, half in the head.
    turn.setFromUnitVectors(UP, hint).slerp(STRAIGHT, 0.5);
    bones.Neck.quaternion.copy(turn);
    bones.Head.quaternion.copy(turn);
  }

  lay(left, place.handL, place.footL);
  lay(right, place.handR, place.footR);
}

/** Stretches an arm and a leg to where they lie. */
function lay({ out, shoulder, arm, palm, leg, foot, toes }: RigSide, hand: V, ankle: V): void {
  hang(chest, shoulder, joint);
  hint
    .set(out * 0.3, -0.25, -0.2)
    .applyQuaternion(chest.rotation)
    .add(joint.position);
  reach(arm, joint, hand, hint);
  hang(pelvis, leg.upper, joint);
  hint
    .set(out * 0.12, -0.3, 0.4)
    .applyQuaternion(pelvis.rotation)
    .add(joint.position);
  reach(leg, joint, ankle, hint);
  foot.quaternion.copy(POINTED);
  toes.quaternion.identity();
  palm.quaternion.identity();
}

const STRAIGHT = new Quaternion();
/** Feet that carry nothing hang a little. */
const POINTED = new Quaternion().setFromAxisAngle(new V(1, 0, 0), 0.5);
