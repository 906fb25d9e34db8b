import type { Bounds } from '#core/bounds.ts';
import { ownValue } from '#core/plainData.ts';
import type { CityBlockDefinition, CityMapDefinition } from '../mapDefinition.ts';
import type { LayoutBlock, RoadTile, Side } from '../mapRecord.ts';
import { RegionGrid } from '../regionGrid.ts';
import { CityLattice, type CityTile, DIRS, EDGE_TILE, isLand, SEA_TILE } from './cityLattice.ts';

/** A rectangle of ground in metres; north is the low-z side. */
export interface Area {
  readonly x0: number;
  readonly x1: number;
  readonly z0: number;
  readonly z1: number;
}

/** What borders one side of a block; a merged side continues into the same district. */
type BlockSide = 'road' | 'sea' | 'edge' | 'merge';

/** One land block. Its area includes its shore and half of each road line shared with a merged block. */
export interface CityBlock extends Area, LayoutBlock {
  readonly bi: number;
  readonly bj: number;
  readonly ch: string;
  readonly def: CityBlockDefinition;
  readonly side: Readonly<Record<Side, BlockSide>>;
}

export interface CityLayout {
  /** Tile size in metres, tiles from one road line to the next, tiles per block side. */
  readonly T: number;
  readonly P: number;
  readonly B: number;
  readonly rows: number;
  readonly cols: number;
  readonly blocks: readonly CityBlock[];
  readonly roads: readonly RoadTile[];
  readonly grid: RegionGrid;
  readonly tileAt: (ti: number, tj: number) => CityTile;
  /** The centre of a tile column and of a tile row. */
  readonly tileX: (ti: number) => number;
  readonly tileZ: (tj: number) => number;
  readonly edge: {
    /** Where the lattice ends and the closed ring begins. */
    readonly inner: { readonly minX: number; readonly maxX: number; readonly minZ: number };
    readonly ti0: number;
    readonly ti1: number;
    readonly tj0: number;
    /** Tile columns and rows of the lattice. */
    readonly nT: number;
    readonly mT: number;
  };
  readonly bounds: Bounds;
}

/** Expands a layout of letters into tiles: land blocks, the roads between them and the region grid. */
export function buildLayout(MAP: CityMapDefinition): CityLayout {
  const { tile: T, blockTiles: B, edgeTiles: E } = MAP;
  const lattice = new CityLattice(MAP);
  const { cols, rows, period: P } = lattice;
  const S = Math.ceil(MAP.seaMargin / T);
  const nT = cols * P + 1;
  const mT = rows * P + 1;
  const ox = (-nT * T) / 2;
  const oz = (-mT * T) / 2;
  const [ti0, ti1] = [-E, nT - 1 + E];
  const [tj0, tj1] = [-E, mT - 1 + S];

  const across = ti1 - ti0 + 1;
  const tiles: CityTile[] = [];
  for (let tj = tj0; tj <= tj1; tj++) {
    for (let ti = ti0; ti <= ti1; ti++) tiles.push(lattice.tileKind(ti, tj));
  }
  const tileAt = (ti: number, tj: number): CityTile => {
    const inside = ti >= ti0 && ti <= ti1 && tj >= tj0;
    return (inside && tiles[(tj - tj0) * across + ti - ti0]) || (tj > 0 ? SEA_TILE : EDGE_TILE);
  };
  const tileX = (ti: number) => ox + (ti + 0.5) * T;
  const tileZ = (tj: number) => oz + (tj + 0.5) * T;

  const roads: RoadTile[] = [];
  for (let tj = tj0; tj <= tj1; tj++) {
    for (let ti = ti0; ti <= ti1; ti++) {
      if (tileAt(ti, tj).kind !== 'road') continue;
      const conn = bySide(({ di, dj }) => tileAt(ti + di, tj + dj).kind === 'road');
      const near = lattice.blocksOf(ti, tj).flatMap(({ ch }) => (isLand(ch) ? ch : []));
      roads.push({ ti, tj, x: tileX(ti), z: tileZ(tj), conn, near });
    }
  }

  const blocks: CityBlock[] = [];
  for (let bj = 0; bj < rows; bj++) {
    for (let bi = 0; bi < cols; bi++) {
      const ch = lattice.letterAt(bi, bj);
      if (!isLand(ch)) continue;
      const def = blockDefinition(MAP, ch);
      const side = bySide((dir) => pastSide(lattice, tileAt, B, bi, bj, dir));
      const x = ox + (bi * P + 1) * T;
      const z = oz + (bj * P + 1) * T;
      const grow = (which: Side) => (side[which] === 'sea' ? T : side[which] === 'merge' ? T / 2 : 0);
      const [x0, x1] = [x - grow('w'), x + B * T + grow('e')];
      const [z0, z1] = [z - grow('n'), z + B * T + grow('s')];
      const [cx, cz] = [(x0 + x1) / 2, (z0 + z1) / 2];
      blocks.push({ bi, bj, ch, def, name: def.name, x0, x1, z0, z1, cx, cz, side });
    }
  }
  if (blocks.length === 0) throw new Error('MAP.layout has no block of land');

  return {
    T,
    P,
    B,
    rows,
    cols,
    blocks,
    roads,
    grid: regionGrid(MAP, tiles, across, ox - E * T, oz - E * T),
    tileAt,
    tileX,
    tileZ,
    edge: {
      inner: { minX: ox, maxX: ox + nT * T, minZ: oz },
      ti0,
      ti1,
      tj0,
      nT,
      mT,
    },
    bounds: {
      minX: ox - E * T,
      maxX: ox + (nT + E) * T,
      minZ: oz - E * T,
      maxZ: oz + (mT + S) * T,
    },
  };
}

const bySide = <Value>(value: (dir: (typeof DIRS)[number]) => Value): Record<Side, Value> => ({
  n: value(DIRS[0]),
  e: value(DIRS[1]),
  s: value(DIRS[2]),
  w: value(DIRS[3]),
});

function blockDefinition({ blocks }: CityMapDefinition, ch: string): CityBlockDefinition {
  const definition = ownValue(blocks, ch);
  if (!definition) throw new Error(`MAP.layout uses "${ch}" but MAP.blocks has no entry for it`);
  return definition;
}

function pastSide(
  lattice: CityLattice,
  tileAt: CityLayout['tileAt'],
  B: number,
  bi: number,
  bj: number,
  { di, dj }: (typeof DIRS)[number],
): BlockSide {
  // The tile just past the middle of the side.
  const middle = Math.floor(B / 2);
  const past = (first: number, step: number) => first + (step < 0 ? -1 : step > 0 ? B : middle);
  const { period } = lattice;
  if (tileAt(past(bi * period + 1, di), past(bj * period + 1, dj)).kind === 'road') return 'road';
  const neighbour = lattice.letterAt(bi + di, bj + dj);
  if (neighbour === '~') return 'sea';
  if (neighbour === '#') return 'edge';
  return lattice.merges(lattice.letterAt(bi, bj), neighbour) ? 'merge' : 'road';
}

function regionGrid(
  MAP: CityMapDefinition,
  tiles: readonly CityTile[],
  across: number,
  originX: number,
  originZ: number,
): RegionGrid {
  const names = [...new Set(['sea', 'road', 'edge', ...Object.values(MAP.blocks).map(({ name }) => name)])];
  if (names.length > 256) throw new Error(`A city has at most 256 regions, not ${names.length}`);
  const ids = new Map(names.map((name, id) => [name, id]));
  const idOf = (tile: CityTile) =>
    ids.get(tile.kind === 'block' ? blockDefinition(MAP, tile.block.ch).name : tile.kind) ?? 0;

  const perTile = MAP.tile / MAP.cell;
  const w = across * perTile;
  const h = (tiles.length / across) * perTile;
  const cells = new Uint8Array(w * h);
  tiles.forEach((tile, index) => {
    const first = Math.floor(index / across) * perTile * w + (index % across) * perTile;
    const id = idOf(tile);
    for (let j = 0; j < perTile; j++) cells.fill(id, first + j * w, first + j * w + perTile);
  });
  return new RegionGrid(w, h, MAP.cell, names, cells, originX, originZ);
}
