// Furniture and cover of the pavilion on the square.
import type { DrawModel } from '../modelKit.ts';

export const PAVILION: Readonly<Record<string, DrawModel>> = {};
