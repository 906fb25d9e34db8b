// Moves the skeleton of a person as the simulation has them.
import { clamp, lerp, wrapAngle } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { type Bone, Euler, type Object3D, Quaternion } from '#scene/three.ts';
import type { Person } from '#simulation/characters/person.ts';
import { ANKLE, ankleOf, Feet, type Foot, type Standing } from './feet.ts';
import { bend, type Frame, follow, frame, type Limb, reach } from './limbs.ts';
import { onFoot } from './onFoot.ts';
import { type Posture, type SideOf, straight, straighten, Transition } from './posture.ts';
import type { Bones, Rig } from './rig.ts';

const PELVIS = 1;
const SIDES = ['L', 'R'] as const;
/** Metres up and down a stair over which the body glides while the feet climb. */
const GLIDE = 0.4;
/** A second. */
const GLIDES = 9;

const angles = new Euler();
const body = frame();
const chest = frame();
const joint = frame();
const spare = frame();
const end = frame();
const target = new V();
const hint = new V();
const turn = new Quaternion();
const ankle = { ahead: 0, up: 0 };

function limbOf(bones: Bones, upper: Bone, lower: Bone, middle: Bone, tip: Bone, bends: 1 | -1): Limb {
  void bones;
  return {
    upper,
    lower,
    middle,
    upperLength: lower.position.length(),
    lowerLength: tip.position.length(),
    bends,
  };
}

export class Movement {
  readonly #rig: Rig;
  readonly #arms: Record<SideOf, Limb>;
  readonly #legs: Record<SideOf, Limb>;
  readonly feet = new Feet();
  readonly #posture = straight();
  readonly #transition = new Transition();
  readonly #standing: Standing = { x: 0, y: 0, z: 0, heading: 0, crouch: 0 };
  #person: Person | undefined;
  /** The height of the ground as the body feels it. */
  #floor = 0;
  #aside = 0;

  constructor(rig: Rig) {
    this.#rig = rig;
    const { bones } = rig;
    const arm = (side: SideOf): Limb =>
      limbOf(
        bones,
        bones[`UpperArm${side}`],
        bones[`LowerArm${side}`],
        bones[`Elbow${side}`],
        bones[`Palm${side}`],
        -1,
      );
    const leg = (side: SideOf): Limb =>
      limbOf(
        bones,
        bones[`UpperLeg${side}`],
        bones[`LowerLeg${side}`],
        bones[`Knee${side}`],
        bones[`Foot${side}`],
        1,
      );
    this.#arms = { L: arm('L'), R: arm('R') };
    this.#legs = { L: leg('L'), R: leg('R') };
  }

  /** @param group where the body is placed, turned to where it faces */
  update(dt: number, person: Person, time: number, group: Object3D): void {
    this.#person = person;
    const { state } = person;
    const posture = straighten(this.#posture);
    const isOnFoot = state === 'ground' || state === 'deck';
    if (isOnFoot) this.#walk(posture, dt, person, time, group);
    else this.feet.release();
    this.#transition.apply(posture, state, dt);
    this.#pose(posture);
  }

  #walk(posture: Posture, dt: number, person: Person, time: number, group: Object3D): void {
    const { feet } = this;
    const standing = this.#standing;
    const { x, y, z } = group.position;
    const heading = person.yaw + Math.PI;
    const { velocityX, velocityZ, speed } = feet;
    const way = speed > 0.3 ? wrapAngle(Math.atan2(velocityX, velocityZ) - heading) : 0;
    const backwards = Math.abs(way) > Math.PI * 0.55;
    const aside = clamp(backwards ? wrapAngle(way + Math.PI) : way, -1, 1) * 0.55;
    this.#aside += (aside - this.#aside) * (1 - Math.exp(-10 * dt));
    if (Math.abs(y - this.#floor) > GLIDE) this.#floor = y;
    this.#floor += (y - this.#floor) * (1 - Math.exp(-GLIDES * dt));
    standing.x = x;
    standing.y = y;
    standing.z = z;
    standing.heading = heading + this.#aside;
    standing.crouch = person.crouch;
    feet.update(dt, standing, this.#ground);
    posture.y += this.#floor - y;
    onFoot(
      posture,
      { feet, aside: this.#aside, forwards: backwards ? -0.4 : Math.cos(way), crouch: person.crouch },
      time + person.activityK,
    );
    this.#place(posture, 'L', feet.left, standing, heading);
    this.#place(posture, 'R', feet.right, standing, heading);
  }

  readonly #ground = (x: number, z: number): number => {
    const person = this.#person;
    const { y } = this.#standing;
    if (person?.state !== 'ground') return y;
    const height = person.world.groundHeight(x, z, person.pos.y);
    return Math.abs(height - y) < 0.6 ? height : y;
  };

  /** From the world into the space of the figure. */
  #place(posture: Posture, side: SideOf, foot: Foot, { x, y, z }: Standing, heading: number): void {
    ankleOf(foot, ankle);
    const ahead = ankle.ahead;
    const dx = foot.x + Math.sin(foot.heading) * ahead - x;
    const dz = foot.z + Math.cos(foot.heading) * ahead - z;
    const cos = Math.cos(heading);
    const sin = Math.sin(heading);
    posture[`foot${side}x`] = dx * cos - dz * sin;
    posture[`foot${side}y`] = foot.y - y + ankle.up - ANKLE;
    posture[`foot${side}z`] = dx * sin + dz * cos;
    posture[`foot${side}p`] = foot.pitch;
  }

  #pose(posture: Posture): void {
    const { bones } = this.#rig;
    this.#lower(posture);
    bones.Body.position.set(posture.x, PELVIS + posture.y, posture.z);
    bones.Body.quaternion.setFromEuler(angles.set(posture.pitch, posture.yaw, posture.roll, 'YXZ'));
    body.position.copy(bones.Body.position);
    body.rotation.copy(bones.Body.quaternion);
    const spine = [bones.Hips, bones.Abdomen, bones.Torso];
    chest.position.copy(body.position);
    chest.rotation.copy(body.rotation);
    for (const bone of spine) {
      bone.quaternion.setFromEuler(angles.set(posture.bend / 3, posture.twist / 3, posture.tilt / 3, 'YXZ'));
      follow(chest, bone, spare);
      chest.position.copy(spare.position);
      chest.rotation.copy(spare.rotation);
    }
    for (const bone of [bones.Neck, bones.Head]) {
      bone.quaternion.setFromEuler(angles.set(posture.nod / 2, posture.turn / 2, posture.cock / 2, 'YXZ'));
    }
    for (const side of SIDES) {
      this.#poseLeg(posture, side);
      this.#poseArm(posture, side);
    }
  }

  /** Lets the pelvis down until both legs reach their feet. */
  #lower(posture: Posture): void {
    let down = 0;
    for (const side of SIDES) {
      if (this.feet[side === 'L' ? 'left' : 'right'].step >= 0) continue;
      const { upperLength, lowerLength } = this.#legs[side];
      const far = (upperLength + lowerLength) * 0.9985;
      const hip = side === 'L' ? 0.1 : -0.1;
      const dx = posture[`foot${side}x`] - posture.x - hip * Math.cos(posture.yaw);
      const dz = posture[`foot${side}z`] - posture.z + hip * Math.sin(posture.yaw);
      const room = Math.sqrt(Math.max(0.05, far * far - dx * dx - dz * dz));
      const height = PELVIS - 0.02 + posture.y - (posture[`foot${side}y`] + ANKLE);
      down = Math.max(down, height - room);
    }
    posture.y -= down;
  }

  #poseLeg(posture: Posture, side: SideOf): void {
    const limb = this.#legs[side];
    const { bones } = this.#rig;
    joint.position.copy(limb.upper.position).applyQuaternion(body.rotation).add(body.position);
    joint.rotation.copy(body.rotation);
    const out = side === 'L' ? 1 : -1;
    const foot = this.feet[side === 'L' ? 'left' : 'right'];
    const heading = wrapAngle(foot.heading - this.#standing.heading) + this.#aside;
    target.set(posture[`foot${side}x`], posture[`foot${side}y`] + ANKLE, posture[`foot${side}z`]);
    const knee = heading * 0.7 + out * posture.knees;
    hint
      .copy(joint.position)
      .lerp(target, 0.5)
      .add(spare.position.set(Math.sin(knee), 0, Math.cos(knee)));
    reach(limb, joint, target, hint);
    follow(joint, limb.upper, end);
    end.rotation.copy(joint.rotation).multiply(limb.upper.quaternion).multiply(limb.lower.quaternion);
    const pitch = posture[`foot${side}p`];
    bones[`Foot${side}`].quaternion
      .setFromEuler(angles.set(pitch, heading, 0, 'YXZ'))
      .premultiply(turn.copy(end.rotation).invert());
    const toes = Math.max(0, pitch) * (foot.step < 0 ? 1 : 0.4);
    bones[`Toes${side}`].quaternion.setFromEuler(angles.set(-Math.min(0.95, toes), 0, 0, 'XYZ'));
  }

  #poseArm(posture: Posture, side: SideOf): void {
    const limb = this.#arms[side];
    const out = side === 'L' ? 1 : -1;
    limb.upper.quaternion.setFromEuler(
      angles.set(
        -posture[`lift${side}`],
        -out * posture[`inward${side}`],
        out * posture[`spread${side}`],
        'XZY',
      ),
    );
    bend(limb, Math.max(0, posture[`elbow${side}`]));
    const { bones } = this.#rig;
    const fist = posture[`fist${side}`];
    bones[`Fingers${side}`].quaternion.setFromEuler(angles.set(0, 0, -out * fist, 'XYZ'));
  }
}

void lerp;

export type { Frame };
