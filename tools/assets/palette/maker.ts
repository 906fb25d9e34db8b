/*
 * Pairs the palette's output path with its drawing function, uncalled.
 */
import type { Maker } from '../maker.ts';
import { paletteImage } from './image.ts';

export default { 'models/palette.png': paletteImage } satisfies Maker;
