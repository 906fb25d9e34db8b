import { type CharacterDefinition, isGenericHumanoid } from '#content/characters/characterModels.ts';
import { assert } from '#core/checks.ts';
import { type AnimationClip, Bone, type Object3D } from '#scene/three.ts';
import { characterBones, missingHumanoidJoints } from './characterBones.ts';

const STOCK_BONES = [
  'Body',
  'Hips',
  'Abdomen',
  'Torso',
  'Neck',
  'Head',
  'UpperArmL',
  'LowerArmL',
  'PalmL',
  'UpperArmR',
  'LowerArmR',
  'PalmR',
  'UpperLegL',
  'LowerLegL',
  'UpperLegR',
  'LowerLegR',
  'FootL',
  'FootR',
];
const ANKLES = ['LowerLegL_end', 'LowerLegR_end'];

/** Throws if the character can't be placed or animated. */
export function validateCharacter(
  def: CharacterDefinition,
  scene: Object3D,
  clips: readonly AnimationClip[],
): void {
  const { id, scale = 1, floorOffset = 0, pitch = 0, yaw = 0, roll = 0, required = [] } = def;
  // Packages write definitions by hand, and one NaN would spread through the whole skeleton.
  if (![scale, floorOffset, pitch, yaw, roll].every(Number.isFinite) || scale <= 0) {
    throw new Error(
      `Character ${id} needs a positive scale, and numbers for floorOffset, pitch, yaw and roll`,
    );
  }
  const names = clips.map(({ name }) => name);
  const animations = required.filter((key) => !names.includes(def.animations?.[key] ?? ''));
  const missing = [...animations, ...missingBones(def, scene)];
  const found =
    animations.length > 0 ? `the file's animations are: ${names.join(', ') || 'none'}` : undefined;
  assert(missing.length === 0, `Character ${id} is missing ${missing.join(', ')}`, found);
}

function missingBones(def: CharacterDefinition, scene: Object3D): string[] {
  if (isGenericHumanoid(def)) return missingHumanoidJoints(scene, def).map((joint) => `bone:${joint}`);
  const nodes = characterBones(scene);
  return [
    ...STOCK_BONES.filter((name) => !(nodes[name] instanceof Bone)).map((name) => `bone:${name}`),
    ...ANKLES.filter((name) => !nodes[name]).map((name) => `joint:${name}`),
  ];
}
