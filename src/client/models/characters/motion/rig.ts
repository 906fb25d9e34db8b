// The moving skeleton of one person.
import { Bone, Matrix4, Object3D, Skeleton } from '#scene/three.ts';
import { type Build, jointShift } from '../figure/build.ts';
import { JOINTS, type Joint, parentOf, placeOf, type Side } from '../figure/joints.ts';
import type { Limb } from './limbs.ts';

export type Bones = Readonly<Record<Joint, Bone>>;

/** Where the joints of each build were when its skin was made over them; everybody of that build shares it. */
const atRest = new Map<Build, Matrix4[]>();

function restOf(build: Build): Matrix4[] {
  let rest = atRest.get(build);
  if (!rest) {
    rest = JOINTS.map((joint) => {
      const [x, y, z] = placeIn(build, joint);
      return new Matrix4().makeTranslation(-x, -y, -z);
    });
    atRest.set(build, rest);
  }
  return rest;
}

function placeIn(build: Build, joint: Joint): readonly [x: number, y: number, z: number] {
  const [x, y, z] = placeOf(joint);
  return [x + jointShift(build, joint), y, z];
}

export interface Rig {
  /** Holds the skeleton and the skin: standard metres, feet at 0, front +Z. */
  readonly figure: Object3D;
  readonly bones: Bones;
  readonly skeleton: Skeleton;
  readonly arms: Readonly<Record<Side, Limb>>;
  readonly legs: Readonly<Record<Side, Limb>>;
}

/** Arms bend to the front, legs to the back. */
function limbs(bones: Bones): Pick<Rig, 'arms' | 'legs'> {
  const limb = (upper: Bone, lower: Bone, middle: Bone, tip: Bone, bends: 1 | -1): Limb => ({
    ...{ upper, lower, middle, bends },
    upperLength: lower.position.length(),
    lowerLength: tip.position.length(),
  });
  const arm = (side: Side): Limb =>
    limb(bones[`UpperArm${side}`], bones[`LowerArm${side}`], bones[`Elbow${side}`], bones[`Palm${side}`], -1);
  const leg = (side: Side): Limb =>
    limb(bones[`UpperLeg${side}`], bones[`LowerLeg${side}`], bones[`Knee${side}`], bones[`Foot${side}`], 1);
  return { arms: { L: arm('L'), R: arm('R') }, legs: { L: leg('L'), R: leg('R') } };
}

export function createRig(build: Build): Rig {
  const figure = new Object3D();
  const made = new Map<Joint, Bone>();
  for (const joint of JOINTS) {
    const bone = new Bone();
    bone.name = joint;
    const parent = parentOf(joint);
    const [x, y, z] = placeIn(build, joint);
    const [px, py, pz] = parent ? placeIn(build, parent) : [0, 0, 0];
    bone.position.set(x - px, y - py, z - pz);
    ((parent && made.get(parent)) ?? figure).add(bone);
    made.set(joint, bone);
  }
  const bones = Object.fromEntries(made) as Record<Joint, Bone>;
  return {
    figure,
    bones,
    ...limbs(bones),
    skeleton: new Skeleton([...made.values()], restOf(build)),
  };
}
