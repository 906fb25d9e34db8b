import { HALF } from '../../openBuilding/dimensions.ts';
import { WALL } from '../../openBuilding/walls.ts';

/** As seen from the front. */
export type WallSide = 'front' | 'back' | 'left' | 'right';
type Place = readonly [across: number, along: number];

/** How far a model that faces the front turns to face out of each wall, in radians. */
const TURNS = { front: 0, back: Math.PI, left: -Math.PI / 2, right: Math.PI / 2 } as const;

/** The inner surfaces of the walls. */
export const INNER = HALF - WALL;

/** What is needed to put things at a wall: `u` runs along it, as for its openings, and `out` from the middle of the house. */
export function wallSide(side: WallSide) {
  const runsAlongZ = side === 'left' || side === 'right';
  const sign = side === 'front' || side === 'right' ? 1 : -1;
  return {
    turn: TURNS[side],
    place: (u: number, out: number): Place => (runsAlongZ ? [sign * out, u] : [u, sign * out]),
    size: (length: number, thickness: number): readonly [w: number, d: number] =>
      runsAlongZ ? [thickness, length] : [length, thickness],
  };
}
