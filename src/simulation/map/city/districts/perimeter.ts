import type { Kit } from '../../kit.ts';
import type { Side } from '../../mapRecord.ts';
import type { CityBlock } from '../cityLayout.ts';
import { type FrontageBuilding, fillFrontage } from '../frontage.ts';
import type { RandomSource } from '../pick.ts';

interface PerimeterOptions {
  set: readonly string[];
  /** The models of the east and west rows; `set` when missing. */
  sideSet?: readonly string[];
  setback?: number;
  maxDepth?: number;
  minGap?: number;
}

/** A row of shorter length is left out (metres). */
const SHORTEST_ROW = 6;

/** Rows of buildings along every street of a block; the east and west rows fit between the other two. */
export function perimeter(
  kit: Kit,
  block: CityBlock,
  rng: RandomSource,
  { set, sideSet = set, setback = 1, maxDepth = 14, minGap = 1.5 }: PerimeterOptions,
): FrontageBuilding[] {
  const placed: FrontageBuilding[] = [];
  /** Fills the row along a street and answers how much of the block's depth it leaves to the side rows. */
  const longRow = (side: Side): number => {
    if (block.side[side] !== 'road') return 0;
    const row = fillFrontage(kit, block, side, rng, { set, setback, maxDepth, minGap });
    placed.push(...row);
    return Math.max(0, ...row.map(({ d }) => d)) + setback + minGap;
  };
  const from = longRow('n');
  const to = block.z1 - block.z0 - longRow('s');
  for (const side of ['e', 'w'] as const) {
    if (block.side[side] !== 'road' || to - from < SHORTEST_ROW) continue;
    const depth = Math.min(maxDepth, (block.x1 - block.x0) / 2 - 2);
    placed.push(
      ...fillFrontage(kit, block, side, rng, { set: sideSet, from, to, setback, minGap, maxDepth: depth }),
    );
  }
  return placed;
}

/** Spots before every n-th building. */
export function frontSpots(kit: Kit, placed: readonly FrontageBuilding[], every = 2): void {
  for (const { fx, fz } of everyNth(placed, every)) kit.spot({ x: fx, z: fz });
}

/** Anchors under a district's name before every n-th building. */
export function frontAnchors(kit: Kit, name: string, placed: readonly FrontageBuilding[], every = 1): void {
  for (const { fx, fz } of everyNth(placed, every)) kit.anchor(name, { x: fx, z: fz });
}

const everyNth = <Item>(list: readonly Item[], n: number): Item[] =>
  list.filter((_, index) => index % n === 0);
