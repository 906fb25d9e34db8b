// Maps the bone names of common humanoid skeletons to semantic joints. It does not retarget animation.

/** The joints that a generic humanoid must have. */
export const HUMANOID_JOINTS = Object.freeze([
  ...(['Hips', 'Abdomen', 'Torso', 'Neck', 'Head'] as const),
  ...(['UpperArmL', 'LowerArmL', 'PalmL', 'UpperArmR', 'LowerArmR', 'PalmR'] as const),
  ...(['UpperLegL', 'LowerLegL', 'FootL', 'UpperLegR', 'LowerLegR', 'FootR'] as const),
] as const);
export type HumanoidJoint = (typeof HUMANOID_JOINTS)[number];

/** `Body` is the root that moves the whole skeleton; the two ends are the ankles. */
type SemanticJoint = HumanoidJoint | 'Body' | 'LowerLegL_end' | 'LowerLegR_end';

type Aliases = readonly [joint: SemanticJoint, ...aliases: string[]];

const LIMB_WORDS = [
  ['UpperArm', 'upperarm', 'UpperArm', 'Arm'],
  ['LowerArm', 'forearm', 'Forearm', 'ForeArm'],
  ['Palm', 'hand', 'Hand', 'Hand'],
  ['UpperLeg', 'thigh', 'Thigh', 'UpLeg'],
  ['LowerLeg', 'calf', 'Calf', 'Leg'],
  ['Foot', 'foot', 'Foot', 'Foot'],
] as const;

const limbAliases = (side: 'L' | 'R', sideWord: string): Aliases[] =>
  LIMB_WORDS.map(([joint, short, biped, rigWord]) => [
    `${joint}${side}`,
    `bone_${side.toLowerCase()}_${short}`,
    `ValveBiped.Bip01_${side}_${biped}`,
    `mixamorig${sideWord}${rigWord}`,
    `Bip01 ${side} ${biped}`,
  ]);

/** Each row is tried in order, starting with the joint's own name. */
const ALIASES: readonly Aliases[] = [
  ['Body', 'DummyRoot', 'Bone', 'Root'],
  ['Hips', 'bone_pelvis', 'ValveBiped.Bip01_Pelvis', 'mixamorigHips', 'Bip01 Pelvis'],
  ['Abdomen', 'bone_a_spine', 'ValveBiped.Bip01_Spine', 'mixamorigSpine', 'Bip01 Spine'],
  [
    'Torso',
    'bone_ribcage',
    'ValveBiped.Bip01_Spine2',
    'ValveBiped.Bip01_Spine1',
    'mixamorigSpine2',
    'mixamorigSpine1',
    'Bip01 Spine2',
  ],
  ['Neck', 'bone_neck', 'ValveBiped.Bip01_Neck1', 'mixamorigNeck', 'Bip01 Neck'],
  ['Head', 'bone_head', 'ValveBiped.Bip01_Head1', 'mixamorigHead', 'Bip01 Head'],
  ...limbAliases('L', 'Left'),
  ...limbAliases('R', 'Right'),
];

const normalise = (name: string): string => name.toLowerCase().replace(/[^a-z0-9]/g, '');

/** Returns the bone name of each joint that could be mapped. An override counts only if it is one of `names`. */
export function suggestHumanoidBones(
  names: readonly string[],
  overrides: Readonly<Record<string, unknown>> = {},
): Partial<Record<SemanticJoint, string>> {
  const index = new Map(names.map((name) => [normalise(name), name]));
  const exact = (wanted: unknown) => names.find((name) => name === wanted);
  const bones: Partial<Record<SemanticJoint, string>> = {};
  const map = (joint: SemanticJoint, suggestion: string | undefined): void => {
    const name = exact(overrides[joint]) ?? suggestion;
    if (name !== undefined) bones[joint] = name;
  };
  for (const aliases of ALIASES) {
    map(aliases[0], aliases.map((alias) => index.get(normalise(alias))).find(Boolean));
  }
  map('LowerLegL_end', exact('LowerLegL_end') ?? bones.FootL);
  map('LowerLegR_end', exact('LowerLegR_end') ?? bones.FootR);
  return bones;
}
