/*
 * Turns each entry of PIECES into a model by running its draw function; the collected solids go
 * unused here.
 */
import { modelKit, withUnderside } from '../modelKit.ts';
import { PieceBuilder } from './piece.ts';
import { PIECES } from './pieces.ts';

export default modelKit(
  'construction',
  Object.fromEntries(
    Object.entries(PIECES).map(([name, { draw }]) => [
      name,
      withUnderside((shape) => draw(new PieceBuilder(shape))),
    ]),
  ),
);
