// Bends the skeleton into a posture.

import { V } from '#core/vector.ts';
import { type Bone, Euler, Quaternion } from '#scene/three.ts';
import type { Side } from '../figure/joints.ts';
import { ANKLE } from './feet.ts';
import type { Task } from './gunHands.ts';
import { bend, type Frame, frame, type Limb, reach } from './limbs.ts';
import type { Posture } from './posture.ts';
import type { Bones, Rig } from './rig.ts';

/** Metres: the height of the pelvis of a straight body. */
const PELVIS = 1;
const SIDES = ['L', 'R'] as const;
/** A leg on the ground is never quite straight. */
const STRETCHED = 0.9985;
/** A second: how fast a body rises again that a long step has let down. */
const RISES = 9;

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
  readonly #bones: Bones;
  readonly #arms: Readonly<Record<Side, Limb>>;
  readonly #legs: Readonly<Record<Side, Limb>>;
  readonly #pelvis = frame();
  readonly #chest = frame();
  readonly #spine: readonly Bone[];
  /** Metres by which the pelvis is lower than the posture has it. */
  #down = 0;

  constructor({ bones, arms, legs }: Rig) {
    this.#bones = bones;
    this.#arms = arms;
    this.#legs = legs;
    this.#spine = [bones.Hips, bones.Abdomen, bones.Torso];
  }

  /** Bends everything but the arms, whose tasks can depend on where the shoulders come to. */
  apply(posture: Posture, steps: Readonly<Record<Side, Step>>, dt: number): void {
    const { Body, Neck, Head } = this.#bones;
    Body.position.set(posture.x, PELVIS + posture.y, posture.z);
    Body.quaternion.setFromEuler(angles.set(posture.pitch, posture.yaw, posture.roll, 'YXZ'));
    this.#down = Math.max(this.#down * Math.exp(-RISES * dt), this.#tooHigh(posture, steps));
    Body.position.y -= this.#down;
    const pelvis = this.#pelvis;
    const chest = this.#chest;
    pelvis.position.copy(Body.position);
    pelvis.rotation.copy(Body.quaternion);
    chest.position.copy(Body.position);
    chest.rotation.copy(Body.quaternion);
    angles.set(posture.bend / 3, posture.twist / 3, posture.tilt / 3, 'YXZ');
    for (const bone of this.#spine) {
      bone.quaternion.setFromEuler(angles);
      chest.position.add(target.copy(bone.position).applyQuaternion(chest.rotation));
      chest.rotation.multiply(bone.quaternion);
    }
    angles.set(posture.nod / 2, posture.turn / 2, posture.cock / 2, 'YXZ');
    Neck.quaternion.setFromEuler(angles);
    Head.quaternion.copy(Neck.quaternion);
    for (const side of SIDES) this.#bendLeg(posture, side, steps[side]);
  }

  /** Writes where a shoulder is, in the space of the figure. */
  shoulder(side: Side, out: V): V {
    return out.copy(this.#hang(this.#chest, this.#bones[`Shoulder${side}`], joint).position);
  }

  bendArm(posture: Posture, side: Side, task: Task): void {
    const limb = this.#arms[side];
    const out = side === 'L' ? 1 : -1;
    angles.set(
      -posture[`lift${side}`],
      -out * posture[`inward${side}`],
      out * posture[`spread${side}`],
      'XZY',
    );
    limb.upper.quaternion.setFromEuler(angles);
    const elbow = Math.max(0, posture[`elbow${side}`]);
    bend(limb, elbow);
    const palm = this.#bones[`Palm${side}`];
    palm.quaternion.setFromEuler(angles.set(posture[`wrist${side}`], 0, 0, 'XYZ'));
    this.#bones[`Fingers${side}`].quaternion.setFromEuler(
      angles.set(0, 0, -out * posture[`fist${side}`], 'XYZ'),
    );

    const share = posture[`task${side}`];
    if (share < 0.01) return;
    this.#hang(this.#chest, this.#bones[`Shoulder${side}`], joint);
    hint.copy(task.hint).applyQuaternion(this.#chest.rotation).add(this.#chest.position);
    swung.copy(limb.upper.quaternion);
    const bentElbow = reach(limb, joint, task.position, hint);
    if (share < 1) {
      limb.upper.quaternion.slerpQuaternions(swung, limb.upper.quaternion, share);
      bend(limb, elbow + (bentElbow - elbow) * share);
    }
    end.copy(joint.rotation).multiply(limb.upper.quaternion).multiply(limb.lower.quaternion).invert();
    palm.quaternion.slerp(turn.copy(end).multiply(task.rotation), Math.min(1, share));
  }

  /** Where something hangs from a part of the body, and how that part is turned. */
  #hang(parent: Frame, bone: Bone, out: Frame): Frame {
    out.position.copy(bone.position).applyQuaternion(parent.rotation).add(parent.position);
    out.rotation.copy(parent.rotation);
    return out;
  }

  /** Metres by which the pelvis is too high for the legs that bear it to reach the ground. */
  #tooHigh(posture: Posture, steps: Readonly<Record<Side, Step>>): number {
    const { Body } = this.#bones;
    let most = 0;
    for (const side of SIDES) {
      if (!steps[side].isOnGround) continue;
      const { upper, upperLength, lowerLength } = this.#legs[side];
      const far = (upperLength + lowerLength) * STRETCHED;
      target.copy(upper.position).applyQuaternion(Body.quaternion).add(Body.position);
      const x = posture[`foot${side}x`] - target.x;
      const z = posture[`foot${side}z`] - target.z;
      const room = Math.sqrt(Math.max(0.05, far * far - x * x - z * z));
      most = Math.max(most, target.y - posture[`foot${side}y`] - ANKLE - room);
    }
    return most;
  }

  #bendLeg(posture: Posture, side: Side, { heading, toes }: Step): void {
    const limb = this.#legs[side];
    this.#hang(this.#pelvis, limb.upper, joint);
    target.set(posture[`foot${side}x`], posture[`foot${side}y`] + ANKLE, posture[`foot${side}z`]);
    const knee = heading * 0.7 + (side === 'L' ? 1 : -1) * posture.knees;
    // Knees point to where the pelvis faces, and down when it lies.
    hint.set(Math.sin(knee), 0, Math.cos(knee)).applyQuaternion(this.#pelvis.rotation);
    hint.add(joint.position).lerp(target, 0.25);
    reach(limb, joint, target, hint);
    end.copy(joint.rotation).multiply(limb.upper.quaternion).multiply(limb.lower.quaternion).invert();
    const pitch = posture[`foot${side}p`];
    this.#bones[`Foot${side}`].quaternion.setFromEuler(angles.set(pitch, heading, 0, 'YXZ')).premultiply(end);
    const bent = Math.min(1.1, Math.max(0, pitch) * toes);
    this.#bones[`Toes${side}`].quaternion.setFromEuler(angles.set(-bent, 0, 0, 'XYZ'));
  }
}
