import type { MutableVector3Tuple, Vector3Tuple } from '#core/vector.ts';

/** Metres per map unit, which is one inch. */
const SCALE = 0.0254;

/** Converts a Source point (inches, Z up) to metres with Y up. */
export const convert = ([x, y, z]: Vector3Tuple): MutableVector3Tuple => [
  SCALE * x,
  SCALE * z,
  0 - SCALE * y,
];

export const toRadians = (degrees: number): number => (degrees * Math.PI) / 180;

/** Rounds to the five decimals that a document stores. Adding 0 turns -0 into 0. */
export const rounded = (value: number): number => Math.round(value * 1e5) / 1e5 + 0;

export const roundedPoint = ([x, y, z]: Vector3Tuple): MutableVector3Tuple => [
  rounded(x),
  rounded(y),
  rounded(z),
];
