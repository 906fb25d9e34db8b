import { expect, test } from 'vitest';
import { suggestHumanoidBones } from './humanoidBones.ts';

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
  expect(suggestHumanoidBones(names, overrides)).toEqual(expected);
});
