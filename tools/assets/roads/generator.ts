/*
 * Joins tiles and furniture into the kit `roads`; furniture wins if names repeat.
 */
import { modelKit } from '../modelKit.ts';
import { FURNITURE } from './furniture.ts';
import { TILES } from './tiles.ts';

export default modelKit('roads', { ...TILES, ...FURNITURE });
