// The rig of one character.
import type { V, Vector3Tuple } from '#core/vector.ts';
import { Bone, Object3D } from '#scene/three.ts';
import { type Build, jointShift } from '../figure/build.ts';
import { bindPositionOf, JOINTS, type Joint, parentOf, type Side } from '../figure/joints.ts';
import type { Limb } from '../motion/twoBoneIK.ts';
import { BodySkeleton, updateOnlyWhileVisible } from './bodySkeleton.ts';

export type Bones = Readonly<Record<Joint, Bone>>;

function bindPositionIn(build: Build, joint: Joint): Vector3Tuple {
  const [x, y, z] = bindPositionOf(joint);
  return [x + jointShift(build, joint), y, z];
}

/** The limbs of one side of the body. */
export interface RigSide {
  /** 1 on the left, −1 on the right. */
  readonly out: 1 | -1;
  readonly shoulder: Bone;
  /** The shoulder's rest position. */
  readonly shoulderRestPosition: V;
  readonly arm: Limb;
  readonly palm: Bone;
  readonly fingers: Bone;
  readonly leg: Limb;
  readonly foot: Bone;
  readonly toes: Bone;
}

export interface Rig {
  /** Parent of skeleton and mesh: unscaled metres, feet at 0, front +Z. */
  readonly figure: Object3D;
  readonly bones: Bones;
  readonly left: RigSide;
  readonly right: RigSide;
  readonly skeleton: BodySkeleton;
}

function sideOf(bones: Bones, side: Side): RigSide {
  const palm = bones[`Palm${side}`];
  const foot = bones[`Foot${side}`];
  const limb = (upper: Bone, lower: Bone, middle: Bone, tip: Bone, bends: 1 | -1): Limb => ({
    upper,
    lower,
    middle,
    bends,
    upperLength: lower.position.length(),
    lowerLength: tip.position.length(),
  });
  return {
    out: side === 'L' ? 1 : -1,
    shoulder: bones[`Shoulder${side}`],
    shoulderRestPosition: bones[`Shoulder${side}`].position.clone(),
    arm: limb(bones[`UpperArm${side}`], bones[`LowerArm${side}`], bones[`Elbow${side}`], palm, -1),
    leg: limb(bones[`UpperLeg${side}`], bones[`LowerLeg${side}`], bones[`Knee${side}`], foot, 1),
    palm,
    fingers: bones[`Fingers${side}`],
    foot,
    toes: bones[`Toes${side}`],
  };
}

function createBones(figure: Object3D): Bones {
  const bones = {} as Record<Joint, Bone>;
  for (const name of JOINTS) {
    const parent = parentOf(name);
    bones[name] = Object.assign(new Bone(), { name });
    (parent ? bones[parent] : figure).add(bones[name]);
  }
  return bones;
}

/** Creates a rig in the proportions of a build, from new bones or from those of a loaded stock character. */
export function createRig(build: Build, figure = new Object3D(), bones = createBones(figure)): Rig {
  for (const joint of JOINTS) {
    const parent = parentOf(joint);
    const [x, y, z] = bindPositionIn(build, joint);
    const [px, py, pz] = parent ? bindPositionIn(build, parent) : [0, 0, 0];
    bones[joint].position.set(x - px, y - py, z - pz);
  }
  updateOnlyWhileVisible(bones.Body);
  return {
    figure,
    bones,
    left: sideOf(bones, 'L'),
    right: sideOf(bones, 'R'),
    skeleton: new BodySkeleton(
      JOINTS.map((joint) => bones[joint]),
      JOINTS.map((joint) => bindPositionIn(build, joint)),
    ),
  };
}
