// Bends the skeleton into a posture.
import { V } from '#core/vector.ts';
import { type Bone, Euler, Quaternion } from '#scene/three.ts';
import { ANKLE } from './feet.ts';
import type { Task } from './gunHands.ts';
import { bend, frame, hang, reach } from './limbs.ts';
import type { Posture, PostureSide } from './posture.ts';
import type { Rig, RigSide } from './rig.ts';

/** Metres: the height of the pelvis of a straight body. */
const PELVIS = 1;
/** A leg on the ground is never quite straight. */
const STRETCHED = 0.9985;
/** A second: how fast a body rises again that a long step has let down. */
const RISES = 9;

/** Metres that a shoulder moves for its arm. */
const SHRUG = 0.07;

const angles = new Euler();
const turn = new Quaternion();
const swung = new Quaternion();
const joint = frame();
const end = new Quaternion();
const target = new V();
const hint = new V();

/** What the ground says of a foot. */
export interface Step {
  /** Radians by which it points to the left of where the body faces. */
  readonly heading: number;
  /** Bears weight: the hips stay within its reach. */
  readonly isOnGround: boolean;
  /** The share by which the toes stay level when the heel comes up. */
  readonly toes: number;
}

export class BodyPose {
  readonly #rig: Rig;
  readonly #pelvis = frame();
  readonly #chest = frame();
  readonly #spine: readonly Bone[];
  /** Metres by which the pelvis is lower than the posture has it. */
  #down = 0;

  constructor(rig: Rig) {
    this.#rig = rig;
    this.#spine = [rig.bones.Hips, rig.bones.Abdomen, rig.bones.Torso];
  }

  /** Bends everything but the arms, whose tasks can depend on where the shoulders come to. */
  apply(posture: Posture, left: Step, right: Step, dt: number): void {
    const { bones } = this.#rig;
    const { position, quaternion } = bones.Body;
    position.set(posture.x, PELVIS + posture.y, posture.z);
    quaternion.setFromEuler(angles.set(posture.pitch, posture.yaw, posture.roll, 'YXZ'));
    const tooHigh = Math.max(
      this.#tooHigh(posture.left, this.#rig.left, left),
      this.#tooHigh(posture.right, this.#rig.right, right),
    );
    this.#down = Math.max(this.#down * Math.exp(-RISES * dt), tooHigh);
    position.y -= this.#down;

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

  /** Writes where a shoulder is, in the space of the figure. */
  shoulder({ shoulderPlace }: RigSide, out: V): V {
    const { position, rotation } = this.#chest;
    return out.copy(shoulderPlace).applyQuaternion(rotation).add(position);
  }

  bendArm(posture: PostureSide, side: RigSide, task: Task): void {
    const { out, shoulder, shoulderPlace, arm, palm, fingers } = side;
    shoulder.position.copy(shoulderPlace);
    angles.set(-posture.lift, -out * posture.inward, out * posture.spread, 'XZY');
    arm.upper.quaternion.setFromEuler(angles);
    const elbow = Math.max(0, posture.elbow);
    bend(arm, elbow);
    palm.quaternion.setFromEuler(angles.set(posture.wrist, 0, 0, 'XYZ'));
    fingers.quaternion.setFromEuler(angles.set(0, 0, -out * posture.fist, 'XYZ'));

    const share = Math.min(1, posture.task);
    if (share < 0.01) return;
    hang(this.#chest, shoulder, joint);
    this.#stretch(side, task.position, share);
    hint.copy(task.hint).applyQuaternion(this.#chest.rotation).add(this.#chest.position);
    swung.copy(arm.upper.quaternion);
    const bentElbow = reach(arm, joint, task.position, hint);
    if (share < 1) {
      arm.upper.quaternion.slerpQuaternions(swung, arm.upper.quaternion, share);
      bend(arm, elbow + (bentElbow - elbow) * share);
    }
    end.copy(joint.rotation).multiply(arm.upper.quaternion).multiply(arm.lower.quaternion).invert();
    palm.quaternion.slerp(turn.copy(end).multiply(task.rotation), share);
  }

  /** Brings a shoulder closer to what its arm doesn't reach. */
  #stretch({ shoulder, arm }: RigSide, hand: V, share: number): void {
    target.copy(hand).sub(joint.position);
    const far = target.length();
    const missing = far - (arm.upperLength + arm.lowerLength) * 0.98;
    if (missing <= 0) return;
    target.multiplyScalar((share * Math.min(missing, SHRUG)) / far);
    joint.position.add(target);
    shoulder.position.add(target.applyQuaternion(turn.copy(this.#chest.rotation).invert()));
  }

  /** Metres by which the pelvis is too high for a leg that bears it to reach the ground. */
  #tooHigh({ footX, footY, footZ }: PostureSide, { leg }: RigSide, { isOnGround }: Step): number {
    if (!isOnGround) return 0;
    const { position, quaternion } = this.#rig.bones.Body;
    const far = (leg.upperLength + leg.lowerLength) * STRETCHED;
    target.copy(leg.upper.position).applyQuaternion(quaternion).add(position);
    const x = footX - target.x;
    const z = footZ - target.z;
    return target.y - footY - ANKLE - Math.sqrt(Math.max(0.05, far * far - x * x - z * z));
  }

  #bendLeg(posture: PostureSide, knees: number, { out, leg, foot, toes }: RigSide, step: Step): void {
    hang(this.#pelvis, leg.upper, joint);
    target.set(posture.footX, posture.footY + ANKLE, posture.footZ);
    const knee = step.heading * 0.7 + out * knees;
    // Knees point to where the pelvis faces, and down when it lies.
    hint.set(Math.sin(knee), 0, Math.cos(knee)).applyQuaternion(this.#pelvis.rotation);
    hint.add(joint.position).lerp(target, 0.25);
    reach(leg, joint, target, hint);
    end.copy(joint.rotation).multiply(leg.upper.quaternion).multiply(leg.lower.quaternion).invert();
    foot.quaternion.setFromEuler(angles.set(posture.point, step.heading, 0, 'YXZ')).premultiply(end);
    const bent = Math.min(1.1, Math.max(0, posture.point) * step.toes);
    toes.quaternion.setFromEuler(angles.set(-bent, 0, 0, 'XYZ'));
  }
}
