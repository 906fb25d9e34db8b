import { Color } from '#scene/three.ts';

const color = new Color();

/** Scales the brightness of a 0xRRGGBB colour, in linear light. */
export const darker = (hex: number, factor = 0.6): number =>
  color.setHex(hex).multiplyScalar(factor).getHex();
