// Everything that clothes and kit show on a body, by the names that items use.
import * as headwear from './headwear.ts';
import * as kit from './kit.ts';
import type { Piece } from './piece.ts';
import * as tops from './tops.ts';

export const GEAR: ReadonlyMap<string, Piece> = new Map<string, Piece>([
  ...Object.entries(headwear),
  ...Object.entries(tops),
  ...Object.entries(kit),
]);

/** What leaves no room for hair above it. */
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
