import { Color } from '#scene/three.ts';
import { PALETTE_COLUMNS } from '#scene/windowLight.ts';
import { encodePng } from '../png.ts';
import { COLORS, type ColorName, colorColumn } from './colors.ts';

const COLUMN_PIXELS = 8;
/** Steps from a colour's deep shadow to the colour itself. */
const STEPS = 32;

/**
 * The texture position of a colour: 1 is the colour, 0 its deep shadow. A face whose corners differ in shade
 * gets an even run between them, which stands for the light that corners and undersides miss.
 */
export function palettePosition(name: ColorName, shade: number): readonly [u: number, v: number] {
  const level = Math.min(1, Math.max(0, shade));
  return [(colorColumn(name).column + 0.5) / PALETTE_COLUMNS, (0.5 + (1 - level) * (STEPS - 1)) / STEPS];
}

/** One image for the models of all kits: whole streets share two materials and draw in few calls. */
export function paletteImage(): Uint8Array {
  const width = PALETTE_COLUMNS * COLUMN_PIXELS;
  const pixels = new Uint8Array(width * STEPS * 3);
  const color = new Color();
  COLORS.forEach(({ hex }, column) => {
    // The game reads the image without decoding it, so it holds amounts of light.
    color.setHex(hex);
    for (let step = 0; step < STEPS; step++) {
      const shadow = step / (STEPS - 1);
      const light = 1 - 0.62 * shadow;
      const tinted = [
        color.r * light * (1 - 0.06 * shadow),
        color.g * light,
        color.b * light * (1 + 0.14 * shadow),
      ];
      const bytes = tinted.map((part) => Math.round(Math.min(1, part) * 255));
      for (let x = 0; x < COLUMN_PIXELS; x++) {
        pixels.set(bytes, (step * width + column * COLUMN_PIXELS + x) * 3);
      }
    }
  });
  return encodePng(width, STEPS, pixels);
}
