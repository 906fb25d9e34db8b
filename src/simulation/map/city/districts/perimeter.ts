import type { Kit } from '../../kit.ts';
import type { Side } from '../../mapRecord.ts';
import type { CityBlock } from '../cityLayout.ts';
import { type FrontageBuilding, fillFrontage } from '../frontage.ts';
import type { RandomSource } from '../pick.ts';

interface PerimeterOptions {
  set: readonly string[];
  /** The models of the east and west rows; defaults to `set`. */
  sideSet?: readonly string[];
  setback?: number;
  maxDepth?: number;
  minGap?: number;
}

/** Shorter rows are skipped. */
const MIN_ROW_METRES = 6;

/** Rows of buildings along every street of a block; the east and west rows fit between the other two. */
export function perimeter(
  kit: Kit,
  block: CityBlock,
  rng: RandomSource,
  { set, sideSet = set, setback = 1, maxDepth = 14, minGap = 1.5 }: PerimeterOptions,
): FrontageBuilding[] {
  const placed: FrontageBuilding[] = [];
  /** Fills the row along a street; returns the depth it takes from the side rows. */
  const longRow = (side: Side): number => {
    if (block.side[side] !== 'road') return 0;
    const row = fillFrontage(kit, block, side, rng, { set, setback, maxDepth, minGap });
    placed.push(...row);
    return Math.max(0, ...row.map(({ d }) => d)) + setback + minGap;
  };
  const from = longRow('n');
  const to = block.z1 - block.z0 - longRow('s');
  for (const side of ['e', 'w'] as const) {
    if (block.side[side] !== 'road' || to - from < MIN_ROW_METRES) continue;
    const depth = Math.min(maxDepth, (block.x1 - block.x0) / 2 - 2);
    placed.push(
      ...fillFrontage(kit, block, side, rng, { set: sideSet, from, to, setback, minGap, maxDepth: depth }),
    );
  }
  return placed;
}

/** Adds a spot in front of every n-th building. */
export function frontSpots(kit: Kit, placed: readonly FrontageBuilding[], every = 2): void {
  for (const { fx, fz } of everyNth(placed, every)) kit.spot({ x: fx, z: fz });
}

/** Adds a district anchor in front of every n-th building. */
export function frontAnchors(kit: Kit, name: string, placed: readonly FrontageBuilding[], every = 1): void {
  for (const { fx, fz } of everyNth(placed, every)) kit.anchor(name, { x: fx, z: fz });
}

const everyNth = <Item>(list: readonly Item[], n: number): Item[] =>
  list.filter((_, index) => index % n === 0);
