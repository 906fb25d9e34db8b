import type { OrientedRect } from '#core/orientedRect.ts';
import { Color, LinearSRGBColorSpace } from './three.ts';

/** Converts authored light intensities to renderer units. */
export const LIGHT_UNITS = Math.PI;
/** The same for point and spot lights: street lamps and the lights of world objects. */
export const LAMP_UNITS = 0.55 * Math.PI;
/** No distance decay: lamps light evenly and fade out at their range. */
export const LAMP_DECAY = 0;

/** A box up to the outer faces of a room's walls and the top of its ceiling, all of them about 25 cm thick. */
export interface LampRoom {
  readonly rect: OrientedRect;
  readonly minY: number;
  readonly maxY: number;
}

/**
 * Sets a light's colour. Light colours are linear and skip the sRGB conversion of material colours. Numbers are
 * 0xRRGGBB; strings are CSS colours.
 */
export function lightColor(value: Color | number | string, target: Color = new Color()): Color {
  if (value instanceof Color) return target.copy(value);
  if (typeof value === 'number') return target.setHex(value, LinearSRGBColorSpace);
  return target.setStyle(String(value), LinearSRGBColorSpace);
}
