import { Color } from '#scene/three.ts';
import { PALETTE_COLUMNS } from '#scene/windowLight.ts';
import { encodePng } from '../png.ts';
import { COLORS, type ColorName, colorColumn } from './colors.ts';

const COLUMN_PIXELS = 8;
/** Gradient steps from a colour's deepest shadow to the full colour. */
const STEPS = 32;

/**
 * The palette UV of a colour: shade 1 is the full colour, 0 its deepest shadow. Shade is interpolated across a face,
 * which bakes in ambient occlusion.
 */
export function paletteUv(name: ColorName, shade: number): readonly [u: number, v: number] {
  const level = Math.min(1, Math.max(0, shade));
  return [(colorColumn(name).column + 0.5) / PALETTE_COLUMNS, (0.5 + (1 - level) * (STEPS - 1)) / STEPS];
}

/** The colour at a palette UV, in linear light. */
export const paletteColor = (u: number, v: number): Color =>
  shaded(COLORS[Math.floor(u * PALETTE_COLUMNS)]?.hex ?? 0, (v * STEPS - 0.5) / (STEPS - 1));

/** A colour in linear light; `shadow` is 0 for the full colour, 1 for its deepest shadow. */
function shaded(hex: number, shadow: number): Color {
  const { r, g, b } = new Color(hex);
  const light = 1 - 0.62 * shadow;
  return new Color().fromArray([r * light * (1 - 0.06 * shadow), g * light, b * light * (1 + 0.14 * shadow)]);
}

/** One image for all kits, so that whole streets share two materials and need few draw calls. */
export function paletteImage(): Uint8Array {
  const width = PALETTE_COLUMNS * COLUMN_PIXELS;
  const pixels = new Uint8Array(width * STEPS * 3);
  COLORS.forEach(({ hex }, column) => {
    for (let step = 0; step < STEPS; step++) {
      // Shaded in linear light, stored as sRGB, as glTF demands of a base colour texture.
      const bytes = shaded(hex, step / (STEPS - 1))
        .convertLinearToSRGB()
        .toArray()
        .map((part) => Math.round(Math.min(1, part) * 255));
      for (let x = 0; x < COLUMN_PIXELS; x++) {
        pixels.set(bytes, (step * width + column * COLUMN_PIXELS + x) * 3);
      }
    }
  });
  return encodePng(width, STEPS, pixels);
}
