// Maps the bone names of common humanoid skeletons to semantic joints. It does not retarget animation.

/** The joints of a generic humanoid. Only the neck may be missing. */
export const HUMANOID_JOINTS = Object.freeze([
  ...(['Hips', 'Abdomen', 'Torso', 'Neck', 'Head'] as const),
  ...(['UpperArmL', 'LowerArmL', 'PalmL', 'UpperArmR', 'LowerArmR', 'PalmR'] as const),
  ...(['UpperLegL', 'LowerLegL', 'FootL', 'UpperLegR', 'LowerLegR', 'FootR'] as const),
] as const);
export type HumanoidJoint = (typeof HUMANOID_JOINTS)[number];

/** `Body` is the root that moves the whole skeleton; the two ends are the ankles. */
type SemanticJoint = HumanoidJoint | 'Body' | 'LowerLegL_end' | 'LowerLegR_end';

type Aliases = readonly [joint: SemanticJoint, ...aliases: string[]];

/** The joint, and what rigs call it; the last words stand before the side, as in "thigh_l", or after it, as in "LeftUpLeg". */
const LIMB_WORDS = [
  ['UpperArm', 'upperarm', 'UpperArm', 'Arm'],
  ['LowerArm', 'forearm', 'Forearm', 'ForeArm'],
  ['Palm', 'hand', 'Hand', 'Hand', 'Fist'],
  ['UpperLeg', 'thigh', 'Thigh', 'UpLeg'],
  ['LowerLeg', 'calf', 'Calf', 'Leg', 'Shin'],
  ['Foot', 'foot', 'Foot', 'Foot'],
] as const;

const limbAliases = (side: 'L' | 'R', sideWord: string): Aliases[] =>
  LIMB_WORDS.map(([joint, short, biped, rigWord, ...others]) => [
    `${joint}${side}`,
    `bone_${side.toLowerCase()}_${short}`,
    `ValveBiped.Bip01_${side}_${biped}`,
    `mixamorig${sideWord}${rigWord}`,
    `Bip01 ${side} ${biped}`,
    ...[biped, ...others].map((word) => `${word}_${side}`),
    ...[joint, rigWord].map((word) => `${sideWord}${word}`),
  ]);

/**
 * Each row is tried in order, starting with the joint's own name. A bone serves one joint only, so that a skeleton whose
 * whole back is called spine, spine.001 and so on finds its hips in the first.
 */
const ALIASES: readonly Aliases[] = [
  ['Body', 'DummyRoot', 'Bone', 'Root'],
  [
    'Hips',
    'bone_pelvis',
    'ValveBiped.Bip01_Pelvis',
    'mixamorigHips',
    'Bip01 Pelvis',
    ...['Pelvis', 'Hip', 'Spine'],
  ],
  [
    'Abdomen',
    'bone_a_spine',
    'ValveBiped.Bip01_Spine',
    'mixamorigSpine',
    'Bip01 Spine',
    ...['spine_01', 'Spine', 'spine.001'],
  ],
  [
    'Torso',
    'bone_ribcage',
    'ValveBiped.Bip01_Spine2',
    'ValveBiped.Bip01_Spine1',
    'mixamorigSpine2',
    'mixamorigSpine1',
    'Bip01 Spine2',
    ...['UpperChest', 'Chest', 'spine_05', 'spine_04', 'spine_03', 'spine_02', 'Spine2', 'Spine1'],
    ...['spine.003', 'spine.002', 'spine.001'],
  ],
  ['Neck', 'bone_neck', 'ValveBiped.Bip01_Neck1', 'mixamorigNeck', 'Bip01 Neck', ...['neck_01', 'spine.004']],
  ['Head', 'bone_head', 'ValveBiped.Bip01_Head1', 'mixamorigHead', 'Bip01 Head', 'spine.006'],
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
  const taken = new Set<string | undefined>([undefined]);
  for (const aliases of ALIASES) {
    const [joint] = aliases;
    map(
      joint,
      aliases.map((alias) => index.get(normalise(alias))).find((name) => !taken.has(name)),
    );
    taken.add(bones[joint]);
  }
  map('LowerLegL_end', exact('LowerLegL_end') ?? bones.FootL);
  map('LowerLegR_end', exact('LowerLegR_end') ?? bones.FootR);
  return bones;
}

/** The joints that lack a bone of their own. A skeleton may do without a neck: its head then turns on the torso. */
export function jointsWithoutBone(bones: Readonly<Partial<Record<HumanoidJoint, unknown>>>): HumanoidJoint[] {
  const taken = new Set<unknown>([undefined]);
  return HUMANOID_JOINTS.filter((joint) => {
    const bone = bones[joint];
    if (joint === 'Neck' && bone === undefined && bones.Head !== undefined) return false;
    if (taken.has(bone)) return true;
    taken.add(bone);
    return false;
  });
}
