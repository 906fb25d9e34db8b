import { Color } from '#scene/three.ts';

const color = new Color();

/** 0xRRGGBB with less light. */
export const darker = (hex: number, share = 0.6): number => color.setHex(hex).multiplyScalar(share).getHex();
