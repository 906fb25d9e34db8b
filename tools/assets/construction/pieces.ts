import { FENCES } from './fences.ts';
import { FLOORS } from './floors.ts';
import { FURNITURE } from './furniture.ts';
import { PARTS } from './parts.ts';
import type { Piece } from './piece.ts';
import { WALLS } from './walls.ts';

/** The building kit, in library order. Saved maps name its pieces `construction:<key>`, so never rename one. */
export const PIECES: Readonly<Record<string, Piece>> = {
  ...WALLS,
  ...FLOORS,
  ...FENCES,
  ...PARTS,
  ...FURNITURE,
};
