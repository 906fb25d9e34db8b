// One character's copy of a loaded model: placed in the model frame, with its own clips.
import { isGenericHumanoid } from '#content/characters/characterModels.ts';
import { V } from '#core/vector.ts';
import { Bone, Group, type Object3D, Quaternion } from '#scene/three.ts';
import { AnimationController } from '../clips/animationController.ts';
import { ClipPose } from '../clips/clipPose.ts';
import { GEAR_BONES, type GearBone } from '../gear/fittedGear.ts';
import { type CharacterBones, characterBones } from '../library/characterBones.ts';
import type { CharacterInstance } from '../library/characterTemplate.ts';
import { type LimbBones, localPosition, relativeRotation } from './boneMath.ts';

export interface ActorSide {
  /** 1 on the left (+X), −1 on the right. */
  readonly out: 1 | -1;
  readonly arm: LimbBones;
  readonly leg: LimbBones;
  readonly foot: Object3D | undefined;
}

/** The height of a stock character's shoulders in metres. */
const STOCK_SHOULDERS = 1.47;

interface BoneReference {
  readonly position: V;
  readonly rotation: Quaternion;
}

export interface Actor extends CharacterInstance {
  /** The model frame: metres, feet at 0, front +Z. It holds the scene, the gear and the held item. */
  readonly visual: Group;
  readonly controller: AnimationController;
  readonly bones: CharacterBones;
  readonly left: ActorSide;
  readonly right: ActorSide;
  /** The bone that bends the upper body without moving the legs. */
  readonly waist: Object3D | undefined;
  /** Transforms in the model frame at the first idle frame. */
  readonly references: Readonly<Record<GearBone, BoneReference>>;
  /** As a factor of a stock character's, measured at the shoulders. */
  readonly size: number;
  /** The mixer's last output. */
  readonly animatedPose: ClipPose;
}

export function createActor(instance: CharacterInstance): Actor {
  const { scene, def, clips } = instance;
  const wrapper = new Group().add(scene);
  wrapper.scale.setScalar(def.scale ?? 1);
  wrapper.position.y = def.floorOffset ?? 0;
  wrapper.rotation.set(def.pitch ?? 0, def.yaw ?? 0, def.roll ?? 0);
  const visual = new Group().add(wrapper);
  const controller = new AnimationController(scene, clips, def);
  const bones = characterBones(scene, def);
  visual.updateMatrixWorld(true);

  if (isGenericHumanoid(def) && bones.Hips) {
    // Some files have their people beside the origin.
    const { x, z } = localPosition(bones.Hips, visual, new V());
    wrapper.position.set(-x, wrapper.position.y, -z);
    visual.updateMatrixWorld(true);
  }

  const reference = (bone: Object3D = visual): BoneReference => ({
    position: localPosition(bone, visual, new V()),
    rotation: relativeRotation(bone, visual, new Quaternion()),
  });
  const references = Object.fromEntries(GEAR_BONES.map((name) => [name, reference(bones[name])])) as Record<
    GearBone,
    BoneReference
  >;
  const posed = Object.values(bones).filter(
    (node): node is Object3D => node instanceof Bone || node === bones.Body,
  );
  const legsHangFromHips = isGenericHumanoid(def) && bones.Hips?.getObjectById(bones.UpperLegL?.id ?? -1);
  return {
    ...instance,
    visual,
    controller,
    bones,
    left: sideOf(bones, 'L'),
    right: sideOf(bones, 'R'),
    waist: legsHangFromHips ? bones.Abdomen : bones.Hips,
    references,
    size: references.UpperArmR.position.y / STOCK_SHOULDERS,
    animatedPose: new ClipPose(posed),
  };
}

function sideOf(bones: CharacterBones, side: 'L' | 'R'): ActorSide {
  const limb = (upper: string, lower: string, end: string, helper: string): LimbBones => ({
    upper: bones[upper + side],
    lower: bones[lower + side],
    end: bones[end],
    helper: bones[helper + side],
  });
  return {
    out: side === 'L' ? 1 : -1,
    arm: limb('UpperArm', 'LowerArm', `Palm${side}`, 'Elbow'),
    leg: limb('UpperLeg', 'LowerLeg', `LowerLeg${side}_end`, 'Knee'),
    foot: bones[`Foot${side}`],
  };
}

/** A point of the model frame, in world space. */
export const point = ({ visual }: Actor, x: number, y: number, z: number, out: V): V =>
  out.set(x, y, z).applyMatrix4(visual.matrixWorld);
