import type { ModelBox } from '#content/packages/assetTable.ts';
import { Shape } from '../geometry/shape.ts';
import { type Piece, PieceBuilder } from './piece.ts';

/** Placing leaves a gap of 1 cm below a thing. Pieces reach down through it, so that no light shines in. */
const REACH_BELOW = 0.01;

/** Where a piece is solid, and where its model stands in its box on the grid. */
export function boxOf({ size, slope, draw }: Piece): ModelBox {
  const piece = new PieceBuilder(new Shape());
  draw(piece);
  return {
    size,
    offset: [0, REACH_BELOW, 0],
    ...(slope && { slope }),
    footprint: piece.solids.map(([[x, y, z], [width, height, depth]]) => ({
      x0: toMillimetres(x - width / 2),
      x1: toMillimetres(x + width / 2),
      z0: toMillimetres(z - depth / 2),
      z1: toMillimetres(z + depth / 2),
      ranges: [[toMillimetres(y), toMillimetres(y + height)]],
    })),
  };
}

const toMillimetres = (metres: number): number => Math.round(metres * 1000) / 1000;
