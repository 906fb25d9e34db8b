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

/** One image for all kits, so that whole streets share two materials and need few draw calls. */
export function paletteImage(): Uint8Array {
  const width = PALETTE_COLUMNS * COLUMN_PIXELS;
  const pixels = new Uint8Array(width * STEPS * 3);
  const color = new Color();
  COLORS.forEach(({ hex }, column) => {
    color.setHex(hex);
    for (let step = 0; step < STEPS; step++) {
      const shadow = step / (STEPS - 1);
      const light = 1 - 0.62 * shadow;
      const tinted = [
        color.r * light * (1 - 0.06 * shadow),
        color.g * light,
        color.b * light * (1 + 0.14 * shadow),
      ];
      // Shaded in linear light, stored as sRGB, as glTF demands of a base colour texture.
      const bytes = new Color()
        .fromArray(tinted)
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
