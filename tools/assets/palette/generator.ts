/*
 * Maps the palette's output path to the function that draws it.
 */
import type { AssetGenerator } from '../generator.ts';
import { paletteImage } from './image.ts';

export default { 'models/palette.png': paletteImage } satisfies AssetGenerator;
