// A two-storey house north of the blank map's spawn point. The door and the stairs lie on the line x = 0.
import type { Vector3Tuple } from '#core/vector.ts';

export interface Piece {
  readonly position: Vector3Tuple;
  readonly size: Vector3Tuple;
}

const piece = (position: Vector3Tuple, size: Vector3Tuple): Piece => ({ position, size });

export const UPPER_FLOOR_HEIGHT = 5;
export const DOOR = piece([0, 3.06, -2], [1.4, 2.1, 0.1]);
export const BLOCKS: readonly Piece[] = [
  // The front, with room for the door to swing.
  piece([-1.9, 3.5, -2], [2.2, 3, 0.2]),
  piece([1.9, 3.5, -2], [2.2, 3, 0.2]),
  piece([0, 4.6, -2], [1.6, 0.8, 0.2]),
  // The sides and the back.
  piece([-3, 5, -7], [0.2, 6, 10]),
  piece([3, 5, -7], [0.2, 6, 10]),
  piece([0, 5, -12], [6, 6, 0.2]),
  ...[1, 2, 3, 4].map((step) => piece([0, 2 + 0.3 * step, -4 - step], [2, 0.6 * step, 1])),
  // The upper floor and the roof.
  piece([0, UPPER_FLOOR_HEIGHT - 0.1, -10.25], [6, 0.2, 3.5]),
  piece([0, 8.1, -7], [7, 0.2, 11]),
];
