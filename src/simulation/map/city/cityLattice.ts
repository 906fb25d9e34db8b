import type { CityMapDefinition } from '../mapDefinition.ts';
import type { Side } from '../mapRecord.ts';

/** The four directions of the lattice with their tile steps; x grows to the east and z to the south. */
export const DIRS = [
  { side: 'n', di: 0, dj: -1 },
  { side: 'e', di: 1, dj: 0 },
  { side: 's', di: 0, dj: 1 },
  { side: 'w', di: -1, dj: 0 },
] as const satisfies readonly { side: Side; di: number; dj: number }[];

/** Block coordinates, possibly outside the layout, and their letter. */
interface LatticeBlock {
  readonly bi: number;
  readonly bj: number;
  readonly ch: string;
}

/** What a tile belongs to. */
export type CityTile =
  { readonly kind: 'block'; readonly block: LatticeBlock } | { readonly kind: 'road' | 'sea' | 'edge' };

const SEA = '~';
const CLOSED = '#';
const ROAD_TILE: CityTile = { kind: 'road' };
export const SEA_TILE: CityTile = { kind: 'sea' };
export const EDGE_TILE: CityTile = { kind: 'edge' };

export const isLand = (ch: string): boolean => ch !== SEA && ch !== CLOSED;

/**
 * Maps layout letters to tiles. Along each axis the lattice repeats one road line and the tiles of one block, and ends
 * with a road line.
 */
export class CityLattice {
  /** Layout size in blocks. */
  readonly cols: number;
  readonly rows: number;
  /** Tiles from one road line to the next. */
  readonly period: number;
  readonly #layout: readonly string[];
  readonly #merging: readonly string[] | string;

  constructor({ layout, blockTiles, mergeSame = '' }: CityMapDefinition) {
    this.cols = Math.max(...layout.map((row) => row.length));
    this.rows = layout.length;
    this.period = blockTiles + 1;
    this.#layout = layout;
    this.#merging = mergeSame;
  }

  /** The letter at block coordinates. Outside the layout, sea continues as sea and land as closed land. */
  letterAt(bi: number, bj: number): string {
    if (bj >= this.rows) return SEA;
    if (bj >= 0 && bi >= 0 && bi < this.cols) return this.#layout[bj]?.[bi] ?? SEA;
    const row = this.#layout[Math.max(bj, 0)];
    return row?.[Math.min(Math.max(bi, 0), this.cols - 1)] === SEA ? SEA : CLOSED;
  }

  /** Whether two letters join into one area without a road between them. */
  merges(a: string, b: string): boolean {
    return a === b && this.#merging.includes(a);
  }

  /** The blocks that a tile touches, row by row: one inside a block, two on a road line, four on a crossing. */
  blocksOf(ti: number, tj: number): LatticeBlock[] {
    const blocks: LatticeBlock[] = [];
    for (const bj of this.#touched(tj)) {
      for (const bi of this.#touched(ti)) blocks.push({ bi, bj, ch: this.letterAt(bi, bj) });
    }
    return blocks;
  }

  tileKind(ti: number, tj: number): CityTile {
    const touched = this.blocksOf(ti, tj);
    const land = touched.filter(({ ch }) => isLand(ch));
    const block = land[0];
    const atSea = touched.some(({ ch }) => ch === SEA);
    if (!block) return atSea ? SEA_TILE : EDGE_TILE;
    // A coastal block extends to the water, and merged blocks absorb the road line between them.
    const absorbed = land.length === touched.length && touched.every(({ ch }) => this.merges(block.ch, ch));
    return touched.length === 1 || atSea || absorbed ? { kind: 'block', block } : ROAD_TILE;
  }

  #touched(t: number): number[] {
    const block = Math.floor(t / this.period);
    return t % this.period === 0 ? [block - 1, block] : [block];
  }
}
