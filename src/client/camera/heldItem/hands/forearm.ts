// Forearm and sleeve meshes, from the wrist along +z; x is across the wrist.
import { V } from '#core/vector.ts';
import { PartBuilder } from '#scene/partBuilder.ts';
import type { BufferGeometry } from '#scene/three.ts';
import { WHITE } from './hand.ts';
import { limb } from './limb.ts';

/** Per section, in millimetres: the distance from the wrist, the half width and the half thickness. */
type Profile = readonly (readonly [along: number, across: number, thick: number])[];

/** Every arm continues as the upper arm until it has left the screen. */
const BARE_ARM: Profile = [
  [-16, 22, 17],
  [0, 31, 25],
  [28, 32, 27],
  [75, 39, 35],
  [140, 48, 45],
  [200, 51, 49],
  [270, 49, 48],
  [800, 54, 54],
];

/** The zigzag makes folds. */
const UPPER_SLEEVE: Profile = [
  [250, 59, 58],
  [300, 64, 61],
  [345, 60, 60],
  [410, 66, 65],
  [810, 68, 68],
];

const SLEEVES = {
  long: {
    cuff: [
      [26, 35, 30],
      [22, 39, 34],
      [28, 42, 37],
      [60, 45, 41],
      [66, 41, 37],
    ],
    cloth: [
      [62, 41, 37],
      [78, 51, 46],
      [108, 54, 52],
      [128, 51, 50],
      [165, 59, 56],
      [215, 61, 60],
      ...UPPER_SLEEVE,
    ],
  },
  /** Rolled up to the elbow. */
  short: {
    cuff: [
      [168, 51, 49],
      [165, 58, 56],
      [175, 63, 61],
      [205, 64, 62],
      [215, 57, 55],
    ],
    cloth: [[208, 57, 55], ...UPPER_SLEEVE],
  },
} as const satisfies Record<string, Record<'cuff' | 'cloth', Profile>>;

export type SleeveLength = keyof typeof SLEEVES;

/** Vertex colours, which the sleeve's own colour multiplies. */
const TINT = { cloth: WHITE, cuff: 0xc4c4c4 };
const ACROSS = new V(1, 0, 0);

function loft(profile: Profile, scale: number): BufferGeometry {
  const unit = 0.001 * scale;
  const sections = profile.map(([along, across, thick]) => ({
    at: new V(0, 0, along * unit),
    across: across * unit,
    thick: thick * unit,
  }));
  return limb(sections, ACROSS);
}

export const forearm = (scale: number): BufferGeometry =>
  new PartBuilder().add(loft(BARE_ARM, scale), WHITE).build().geometry;

/** For a gun in an editor, where the whole arm is in view: it ends at the elbow. */
export const forearmToElbow = (scale: number): BufferGeometry =>
  new PartBuilder().add(loft(BARE_ARM.slice(0, -1), scale), WHITE).build().geometry;

export function sleeve(length: SleeveLength, scale: number): BufferGeometry {
  const { cuff, cloth } = SLEEVES[length];
  return new PartBuilder().add(loft(cuff, scale), TINT.cuff).add(loft(cloth, scale), TINT.cloth).build()
    .geometry;
}
