// Bone chains that body parts are skinned to.
import type { Chain } from './skinWeights.ts';

export const TRUNK: Chain = {
  of: 'trunk',
  stops: [
    ['Body', 0.98],
    ['Hips', 1.08],
    ['Abdomen', 1.19],
    ['Torso', 1.33],
    ['Torso', 1.53],
    ['Neck', 1.59],
    ['Head', 1.65],
  ],
};
/** Cloth that hangs over the thighs. */
export const SKIRT: Chain = { ...TRUNK, drapes: true };
export const SEAT: Chain = { of: 'trunk', stops: [['Body', 0]] };
export const SKULL: Chain = { of: 'head', stops: [['Head', 0]] };
/** Hair or cloth that hangs from the head over neck and shoulders. */
export const MANE: Chain = {
  of: 'head',
  stops: [
    ['Torso', 1.46],
    ['Neck', 1.56],
    ['Head', 1.66],
  ],
};
export const ARM: Chain = {
  of: 'arm',
  stops: [
    ['PalmL', 0.915],
    ['LowerArmL', 0.95],
    ['LowerArmL', 1.145],
    ['ElbowL', 1.19],
    ['UpperArmL', 1.235],
  ],
};
export const HAND: Chain = {
  of: 'hand',
  stops: [
    ['FingersL', 0.832],
    ['PalmL', 0.842],
  ],
};
export const PALM: Chain = { of: 'hand', stops: [['PalmL', 0]] };
export const LEG: Chain = {
  of: 'leg',
  stops: [
    ['FootL', 0.085],
    ['LowerLegL', 0.11],
    ['LowerLegL', 0.475],
    ['KneeL', 0.53],
    ['UpperLegL', 0.585],
  ],
};
export const FOOT: Chain = {
  of: 'foot',
  along: 'z',
  stops: [
    ['FootL', 0.115],
    ['ToesL', 0.15],
  ],
};
