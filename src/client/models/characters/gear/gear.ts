// Registry of gear pieces, keyed by the names that items use.
import * as headwear from './headwear.ts';
import * as kit from './kit.ts';
import type { Piece } from './piece.ts';
import * as tops from './tops.ts';

export const GEAR: ReadonlyMap<string, Piece> = new Map<string, Piece>([
  ...Object.entries(headwear),
  ...Object.entries(tops),
  ...Object.entries(kit),
]);

/** Pieces that hide the hair on top of the head. */
export const HEADWEAR: ReadonlySet<string> = new Set([
  'helmet',
  'officerCap',
  'boonie',
  'beanie',
  'heavyHelmet',
  'cap',
  'policeCap',
  'balaclava',
]);
