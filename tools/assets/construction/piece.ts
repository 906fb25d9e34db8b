// The building kit. Its pieces fit one another on a grid of 3 m with storeys of 3 m: a wall of 2.8 m on a floor of 0.2 m.
import type { ModelBox } from '#content/packages/assetTable.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { type Paint, Shape } from '../geometry/shape.ts';
import { type BoxOptions, box } from '../geometry/solids.ts';

/** Neighbours overlap by this on each side, so that no light and nobody falls through the joint. */
export const OVERLAP = 0.001;
/** Placing leaves a gap of 1 cm below a thing. Pieces reach down through it, so that no light shines in. */
const REACH_BELOW = 0.01;

/** An axis-aligned box: the centre of its base, then width, height and depth. */
export type SolidBox = readonly [at: Vector3Tuple, size: Vector3Tuple];

export interface Piece {
  readonly label: string;
  readonly category: 'Structure' | 'Parts' | 'Furniture';
  /** The space that it takes on the grid; eaves and sills may reach beyond it. */
  readonly size: Vector3Tuple;
  /** Recommended placement step in metres. */
  readonly snap: number;
  /** See `ModelBox`. */
  readonly slope?: readonly number[];
  /** "footprint" by default. */
  readonly collision?: 'wheel';
  readonly draw: (piece: PieceBuilder) => void;
}

/** Draws a piece, and collects the boxes in which it is solid. */
export class PieceBuilder {
  readonly shape: Shape;
  readonly solids: SolidBox[] = [];

  constructor(shape: Shape) {
    this.shape = shape;
  }

  /** A box that is drawn and solid. */
  part(at: Vector3Tuple, size: Vector3Tuple, paint: Paint, options?: BoxOptions): void {
    box(this.shape, at, size, paint, options);
    this.solid(at, size);
  }

  /** The collision of what is drawn in another way. */
  solid(at: Vector3Tuple, size: Vector3Tuple): void {
    const [width, height, depth] = size;
    this.solids.push([at, [width + 2 * OVERLAP, height, depth + 2 * OVERLAP]]);
  }
}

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
