// Applies a posture to the skeleton.
import { V } from '#core/vector.ts';
import { type Bone, Euler, Quaternion } from '#scene/three.ts';
import {
  bend,
  type JointTransform,
  jointOrigin,
  newJointTransform,
  solveTwoBoneIK,
} from '../motion/twoBoneIK.ts';
import { ANKLE_HEIGHT } from './feet.ts';
import type { HandTarget } from './gunHands.ts';
import type { Posture, PostureSide } from './posture.ts';
import type { Rig, RigSide } from './rig.ts';

/** Metres, standing upright. */
const PELVIS_HEIGHT = 1;
/** Fraction of its full length: a planted leg is never quite straight. */
const MAX_LEG_EXTENSION = 0.9985;
/** Exponential rate at which the pelvis rises again after a long step lowered it. */
const PELVIS_RECOVERY_PER_SECOND = 9;
/** m/s and metres: on stairs and slopes, a foot that is out of reach hangs in the air instead. */
const PELVIS_DROP_SPEED = 1.5;
const MAX_PELVIS_DROP = 0.15;

/** Metres that a shoulder may move to extend the arm's reach. */
const MAX_SHOULDER_SHIFT = 0.07;

const angles = new Euler();
const scratchRotation = new Quaternion();
const fkRotation = new Quaternion();
const joint = newJointTransform();
const end = new Quaternion();
const target = new V();
const hint = new V();

/** A foot's contact with the ground. */
export interface FootContact {
  /** Radians to the left of the body's facing. */
  readonly heading: number;
  /** The foot is planted: the hips stay within the leg's reach. */
  readonly isOnGround: boolean;
  /** 0 to 1: how far the toes stay flat when the heel lifts. */
  readonly toes: number;
}

export class BodyPose {
  readonly #rig: Rig;
  readonly #pelvis = newJointTransform();
  readonly #chest = newJointTransform();
  readonly #spine: readonly Bone[];
  /** Metres by which the pelvis is lowered below the posture's height. */
  #pelvisDrop = 0;

  constructor(rig: Rig) {
    this.#rig = rig;
    this.#spine = [rig.bones.Hips, rig.bones.Abdomen, rig.bones.Torso];
  }

  /** Poses everything but the arms, whose IK targets can depend on the resulting shoulder positions. */
  apply(posture: Posture, left: FootContact, right: FootContact, dt: number): void {
    const { bones } = this.#rig;
    const { position, quaternion } = bones.Body;
    position.set(posture.x, PELVIS_HEIGHT + posture.y, posture.z);
    quaternion.setFromEuler(angles.set(posture.pitch, posture.yaw, posture.roll, 'YXZ'));
    const requiredDrop = Math.max(
      this.#requiredDrop(posture.left, this.#rig.left, left),
      this.#requiredDrop(posture.right, this.#rig.right, right),
    );
    const lowered = Math.min(requiredDrop, this.#pelvisDrop + PELVIS_DROP_SPEED * dt, MAX_PELVIS_DROP);
    this.#pelvisDrop = Math.max(this.#pelvisDrop * Math.exp(-PELVIS_RECOVERY_PER_SECOND * dt), lowered);
    position.y -= this.#pelvisDrop;

    const pelvis = this.#pelvis;
    const chest = this.#chest;
    pelvis.position.copy(position);
    pelvis.rotation.copy(quaternion);
    chest.position.copy(position);
    chest.rotation.copy(quaternion);
    angles.set(posture.bend / 3, posture.twist / 3, posture.tilt / 3, 'YXZ');
    for (const bone of this.#spine) {
      bone.quaternion.setFromEuler(angles);
      chest.position.add(target.copy(bone.position).applyQuaternion(chest.rotation));
      chest.rotation.multiply(bone.quaternion);
    }
    angles.set(posture.nod / 2, posture.turn / 2, posture.cock / 2, 'YXZ');
    bones.Neck.quaternion.setFromEuler(angles);
    bones.Head.quaternion.copy(bones.Neck.quaternion);
    this.#bendLeg(posture.left, posture.knees, this.#rig.left, left);
    this.#bendLeg(posture.right, posture.knees, this.#rig.right, right);
  }

  /** Writes the shoulder's position in figure space to `out`. */
  shoulder({ shoulderRestPosition }: RigSide, out: V): V {
    const { position, rotation } = this.#chest;
    return out.copy(shoulderRestPosition).applyQuaternion(rotation).add(position);
  }

  bendArm(posture: PostureSide, side: RigSide, handTarget: HandTarget): void {
    const { out, shoulder, shoulderRestPosition, arm, palm, fingers } = side;
    shoulder.position.copy(shoulderRestPosition);
    angles.set(-posture.lift, -out * posture.inward, out * posture.spread, 'XZY');
    arm.upper.quaternion.setFromEuler(angles);
    const elbow = Math.max(0, posture.elbow);
    bend(arm, elbow);
    palm.quaternion.setFromEuler(angles.set(posture.wrist, 0, 0, 'XYZ'));
    fingers.quaternion.setFromEuler(angles.set(0, 0, -out * posture.fist, 'XYZ'));

    const weight = Math.min(1, posture.ikWeight);
    if (weight < 0.01) return;
    jointOrigin(this.#chest, shoulder, joint);
    this.#stretch(side, handTarget.position, weight);
    hint.copy(handTarget.hint).applyQuaternion(this.#chest.rotation).add(this.#chest.position);
    fkRotation.copy(arm.upper.quaternion);
    const bentElbow = solveTwoBoneIK(arm, joint, handTarget.position, hint);
    if (weight < 1) {
      arm.upper.quaternion.slerp(fkRotation, 1 - weight);
      bend(arm, elbow + (bentElbow - elbow) * weight);
    }
    end.copy(joint.rotation).multiply(arm.upper.quaternion).multiply(arm.lower.quaternion).invert();
    palm.quaternion.slerp(scratchRotation.copy(end).multiply(handTarget.rotation), weight);
  }

  /** Writes the wrist's transform in figure space to `out`. */
  wrist({ shoulder, arm: { upper, lower }, palm }: RigSide, out: JointTransform): JointTransform {
    const { position, rotation } = jointOrigin(this.#chest, shoulder, out);
    rotation.multiply(upper.quaternion);
    position.add(target.copy(lower.position).applyQuaternion(rotation));
    rotation.multiply(lower.quaternion);
    position.add(target.copy(palm.position).applyQuaternion(rotation));
    rotation.multiply(palm.quaternion);
    return out;
  }

  /** Moves the shoulder towards a target that is out of the arm's reach. */
  #stretch({ shoulder, arm }: RigSide, hand: V, weight: number): void {
    target.copy(hand).sub(joint.position);
    const distance = target.length();
    const missing = distance - (arm.upperLength + arm.lowerLength) * 0.98;
    if (missing <= 0) return;
    target.multiplyScalar((weight * Math.min(missing, MAX_SHOULDER_SHIFT)) / distance);
    joint.position.add(target);
    shoulder.position.add(target.applyQuaternion(scratchRotation.copy(this.#chest.rotation).invert()));
  }

  /** Metres that the pelvis must drop for a planted leg to reach the ground. */
  #requiredDrop({ footX, footY, footZ }: PostureSide, { leg }: RigSide, { isOnGround }: FootContact): number {
    if (!isOnGround) return 0;
    const { position, quaternion } = this.#rig.bones.Body;
    const distance = (leg.upperLength + leg.lowerLength) * MAX_LEG_EXTENSION;
    target.copy(leg.upper.position).applyQuaternion(quaternion).add(position);
    const x = footX - target.x;
    const z = footZ - target.z;
    return target.y - footY - ANKLE_HEIGHT - Math.sqrt(Math.max(0.05, distance * distance - x * x - z * z));
  }

  #bendLeg(posture: PostureSide, knees: number, { out, leg, foot, toes }: RigSide, step: FootContact): void {
    jointOrigin(this.#pelvis, leg.upper, joint);
    target.set(posture.footX, posture.footY + ANKLE_HEIGHT, posture.footZ);
    const knee = step.heading * 0.7 + out * knees;
    // Knees point where the pelvis faces, so downwards when prone.
    hint.set(Math.sin(knee), 0, Math.cos(knee)).applyQuaternion(this.#pelvis.rotation);
    hint.add(joint.position).lerp(target, 0.25);
    solveTwoBoneIK(leg, joint, target, hint);
    end.copy(joint.rotation).multiply(leg.upper.quaternion).multiply(leg.lower.quaternion).invert();
    foot.quaternion.setFromEuler(angles.set(posture.point, step.heading, 0, 'YXZ')).premultiply(end);
    const bent = Math.min(1.1, Math.max(0, posture.point) * step.toes);
    toes.quaternion.setFromEuler(angles.set(-bent, 0, 0, 'XYZ'));
  }
}
