/*
 * Checks which bones suggestHumanoidBones picks from a list of names. The first table compares the
 * whole mapping, overrides included. The second feeds the naming styles of several skeletons
 * through it and asks jointsWithoutBone whether a joint was left without a bone of its own.
 */
import { expect, test } from 'vitest';
import { jointsWithoutBone, suggestHumanoidBones } from './humanoidBones.ts';

test.each<[string, names: string[], overrides: Record<string, unknown>, expected: object]>([
  [
    'aliases in order, ignoring case and punctuation',
    ['mixamorig:Spine', 'mixamorig:Spine1', 'mixamorig:Spine2', 'mixamorig:LeftArm', 'Bip01_R_Forearm'],
    {},
    {
      Abdomen: 'mixamorig:Spine',
      Torso: 'mixamorig:Spine2',
      UpperArmL: 'mixamorig:LeftArm',
      LowerArmR: 'Bip01_R_Forearm',
    },
  ],
  ['the later of two similar names', ['head', 'HEAD'], {}, { Head: 'HEAD' }],
  [
    'only overrides that exist',
    ['Head', 'Neck', 'skull'],
    { Head: 'skull', Neck: 'throat' },
    { Head: 'skull', Neck: 'Neck' },
  ],
  [
    'the foot where there is no ankle end',
    ['bone_l_foot', 'FootR', 'LowerLegR_end'],
    {},
    { FootL: 'bone_l_foot', LowerLegL_end: 'bone_l_foot', FootR: 'FootR', LowerLegR_end: 'LowerLegR_end' },
  ],
])('maps %s', (_name, names, overrides, expected) => {
  // A joint too many fails as well. In the first case Spine1 goes unused, because the torso's row
  // of aliases names Spine2 before it.
  expect(suggestHumanoidBones(names, overrides)).toEqual(expected);
});

/**
 * Puts each side in place of the star: sides l and r with "hand_* foot_*" give hand_l, foot_l,
 * hand_r, foot_r.
 */
const limbs = (sides: readonly string[], names: string) =>
  sides.flatMap((side) => names.split(' ').map((name) => name.replace('*', side)));

test.each<[string, string[]]>([
  [
    'pelvis, spine_01, thigh_l',
    [
      ...'root pelvis spine_01 spine_02 spine_03 neck_01 head'.split(' '),
      ...limbs(['l', 'r'], 'clavicle_* upperarm_* lowerarm_* hand_* thigh_* calf_* foot_* ball_*'),
    ],
  ],
  [
    'spine, spine.001, shin.L',
    [
      ...'spine spine.001 spine.002 spine.003 spine.004 spine.005 spine.006'.split(' '),
      ...limbs(['L', 'R'], 'pelvis.* shoulder.* upper_arm.* forearm.* hand.* thigh.* shin.* foot.* toe.*'),
    ],
  ],
  [
    'LeftUpLeg',
    [
      ...'Hips Spine Spine1 Spine2 Neck Head'.split(' '),
      ...limbs(['Left', 'Right'], '*Shoulder *Arm *ForeArm *Hand *UpLeg *Leg *Foot *ToeBase'),
    ],
  ],
  [
    'leftUpperLeg',
    [
      ...'hips spine chest upperChest neck head'.split(' '),
      ...limbs(['left', 'right'], '*Shoulder *UpperArm *LowerArm *Hand *UpperLeg *LowerLeg *Foot *Toes'),
    ],
  ],
  [
    'hips and chest without a neck',
    [
      ...'root hips spine chest head'.split(' '),
      ...limbs(['l', 'r'], 'upperarm.* lowerarm.* wrist.* hand.* upperleg.* lowerleg.* foot.* toes.*'),
    ],
  ],
])('maps every joint of a skeleton with %s', (_, names) => {
  // An empty list also means that no two joints share a bone. With spine, spine.001 and so on, the
  // hips take spine, the abdomen spine.001 and the torso spine.003. The last skeleton passes
  // because a missing neck is allowed where there is a head.
  expect(jointsWithoutBone(suggestHumanoidBones(names))).toEqual([]);
});
