// The humanoid skeleton in bind pose (upright, arms hanging): metres, feet at 0, front +Z, the character's left +X.
import type { Vector3Tuple } from '#core/vector.ts';

const MIDDLE = ['Body', 'Hips', 'Abdomen', 'Torso', 'Neck', 'Head'] as const;
const LEFT = [
  'ShoulderL',
  'UpperArmL',
  'ElbowL',
  'LowerArmL',
  'PalmL',
  'FingersL',
  'UpperLegL',
  'KneeL',
  'LowerLegL',
  'FootL',
  'ToesL',
] as const;
const RIGHT = [
  'ShoulderR',
  'UpperArmR',
  'ElbowR',
  'LowerArmR',
  'PalmR',
  'FingersR',
  'UpperLegR',
  'KneeR',
  'LowerLegR',
  'FootR',
  'ToesR',
] as const;

/**
 * `Body` is the root and parents legs and waist; `Hips` is the waist. Elbows and knees are helper bones that bend half
 * as far as the lower limb.
 */
export const JOINTS = [...MIDDLE, ...LEFT, ...RIGHT] as const;
export type Joint = (typeof JOINTS)[number];
export type Side = 'L' | 'R';

type Row = readonly [parent: Joint | undefined, position: Vector3Tuple];

/** Parent and bind position of each joint; the right side mirrors the left. */
const rows = {
  Body: [undefined, [0, 1, 0]],
  Hips: ['Body', [0, 1.06, -0.005]],
  Abdomen: ['Hips', [0, 1.17, -0.005]],
  Torso: ['Abdomen', [0, 1.3, -0.01]],
  Neck: ['Torso', [0, 1.54, -0.02]],
  Head: ['Neck', [0, 1.625, 0]],
  ShoulderL: ['Torso', [0.195, 1.475, -0.014]],
  UpperArmL: ['ShoulderL', [0.195, 1.475, -0.014]],
  ElbowL: ['UpperArmL', [0.195, 1.19, -0.014]],
  LowerArmL: ['UpperArmL', [0.195, 1.19, -0.014]],
  PalmL: ['LowerArmL', [0.195, 0.935, -0.014]],
  FingersL: ['PalmL', [0.195, 0.837, -0.014]],
  UpperLegL: ['Body', [0.1, 0.98, 0]],
  KneeL: ['UpperLegL', [0.1, 0.53, 0]],
  LowerLegL: ['UpperLegL', [0.1, 0.53, 0]],
  FootL: ['LowerLegL', [0.1, 0.095, 0]],
  ToesL: ['FootL', [0.1, 0.025, 0.135]],
} as const satisfies Record<(typeof MIDDLE)[number] | (typeof LEFT)[number], Row>;

const isRight = (joint: string): boolean => joint.endsWith('R');
const mirrored = (joint: Joint): Joint => joint.replace(/L$/, 'R') as Joint;

function rowOf(joint: Joint): Row {
  if (!isRight(joint)) return rows[joint as keyof typeof rows];
  const [parent, [x, y, z]] = rows[joint.replace(/R$/, 'L') as keyof typeof rows] as Row;
  return [parent && mirrored(parent), [-x, y, z]];
}

export const parentOf = (joint: Joint): Joint | undefined => rowOf(joint)[0];
export const bindPositionOf = (joint: Joint): Vector3Tuple => rowOf(joint)[1];
