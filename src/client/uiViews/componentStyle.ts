// The tones, sizes and spacing that all views of a component tree share.
import { number } from '#content/definitions/ui/uiResolution.ts';
import { clamp } from '#core/math.ts';

const MAX_SPACING_PX = 48;

export const TONE_COLORS: ReadonlyMap<unknown, string> = new Map([
  ['gold', '#eac56b'],
  ['muted', '#94a1ae'],
  ['danger', '#ff9a8a'],
  ['success', '#8fd18a'],
]);

/** Canvas font sizes in pixels. */
export const FONT_SIZES: ReadonlyMap<unknown, number> = new Map([
  ['large', 26],
  ['small', 14],
]);

/** A gap or padding in pixels. */
export const spacing = (value: unknown): number => clamp(number(value), 0, MAX_SPACING_PX);
