import { Color, LinearSRGBColorSpace } from './three.ts';

/** Every authored light intensity is multiplied by it when a light is created or updated. */
export const LIGHT_UNITS = Math.PI;
/** The same for point and spot lights: street lamps and the lights of world objects. */
export const LAMP_UNITS = 0.55 * Math.PI;
/** Lamps give an even glow that ends at their range. */
export const LAMP_DECAY = 0;

/**
 * Sets a light's colour. Light colours are amounts of light and skip the conversion that colours of materials
 * go through; numbers are 0xRRGGBB, texts are colours of a style sheet.
 */
export function lightColor(value: Color | number | string, target: Color = new Color()): Color {
  if (value instanceof Color) return target.copy(value);
  if (typeof value === 'number') return target.setHex(value, LinearSRGBColorSpace);
  return target.setStyle(String(value), LinearSRGBColorSpace);
}
