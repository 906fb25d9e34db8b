// Boards on the outer walls of the open houses, below the terrace.
import type { Openings } from '../../openBuilding/buildingStyle.ts';
import { HALF, SLAB, STOREY } from '../../openBuilding/dimensions.ts';
import type { HouseFrame } from '../../openBuilding/houseFrame.ts';
import type { Opening } from '../../openBuilding/walls.ts';
import { type WallSide, wallSide } from './wallSides.ts';

const SIDES = ['front', 'back', 'left', 'right'] as const;
const TOP = STOREY - SLAB;
/** Nine boards reach the head of doors and windows. */
const BOARD = 2.3 / 9;
/**
 * Taken from the lower edge of each board, not added between boards.
 */
const JOINT = 0.018;
/**
 * Holds the panels off the wall, whose surface they would otherwise share.
 */
const THICKNESS = 0.02;
/** Openings are framed by this much, so boards may end there. */
const FRAME = 0.05;

/**
 * The right wall never has openings, and Openings has no entry for it.
 */
const openingsOf = (openings: Openings, side: WallSide): readonly Opening[] =>
  side === 'right' ? [] : openings[side];

function board(
  { kit, yaw, ground, at }: HouseFrame,
  side: WallSide,
  [from, to]: readonly [number, number],
  [low, high]: readonly [number, number],
  color: number,
): void {
  const { turn, place } = wallSide(side);
  kit.shape('panel', {
    ...at(...place((from + to) / 2, HALF + THICKNESS)),
    y: ground + (low + high) / 2,
    sx: to - from,
    sy: high - low,
    yaw: yaw + turn,
    color,
  });
}

/** Level boards in changing shades, with dark joints between them. */
export function weatherboards(
  frame: HouseFrame,
  openings: Openings,
  colors: readonly number[],
  joint: number,
): void {
  for (const side of SIDES) {
    for (let n = 0; n * BOARD < TOP; n++) {
      // The topmost board is cut off at TOP, so it may be narrower than the others.
      const [low, high] = [n * BOARD, Math.min((n + 1) * BOARD, TOP)];
      // An opening cuts a board only if they overlap by more than FRAME. A door head at 2.3 leaves
      // the tenth board, which starts there, whole; the gate's head at 2.55 cuts it.
      const cuts = openingsOf(openings, side).filter(
        ({ sill, head }) => low < head - FRAME && high > sill + FRAME,
      );
      // Piece number `part` runs from the end of the previous opening to the start of the next, so
      // openings must be listed in ascending order. A window from -2.65 to -0.85 and a door from
      // 0.5 to 2.5 leave three pieces.
      const starts = [-HALF, ...cuts.map(({ at, width }) => at + width / 2)];
      starts.forEach((from, part) => {
        const next = cuts[part];
        const to = next ? next.at - next.width / 2 : HALF;
        board(frame, side, [from, to], [low, low + JOINT], joint);
        board(frame, side, [from, to], [low + JOINT, high], colors[(n * 2 + part) % colors.length] ?? 0);
      });
    }
  }
}

/** Upright boards in two alternating colours. */
export function uprightBoards(
  frame: HouseFrame,
  openings: Openings,
  colors: readonly [number, number],
  count = 17,
): void {
  const width = (2 * HALF) / count;
  const joints = Array.from({ length: count + 1 }, (_, n) => n * width - HALF);
  for (const side of SIDES) {
    const cuts = openingsOf(openings, side);
    // Adding the openings' edges to the joints means no strip lies partly in an opening. The
    // numeric sort then makes neighbours in the list the two sides of one strip.
    const edges = [...joints, ...cuts.flatMap(({ at, width: w }) => [at - w / 2, at + w / 2])];
    edges.sort((a, b) => a - b);
    edges.slice(1).forEach((to, n) => {
      const from = edges[n] ?? to;
      const middle = (from + to) / 2;
      // The colour comes from the regular grid, not from the strip's number, so a board split by
      // an opening keeps one colour.
      const color = colors[Math.floor((middle + HALF) / width) % 2 === 0 ? 0 : 1];
      const opening = cuts.find(({ at, width: w }) => Math.abs(middle - at) < w / 2);
      // Without an opening, both values are TOP: the first call draws the full height and the
      // second nothing. A door's sill of 0 leaves only the piece above it.
      const { sill, head } = opening ?? { sill: TOP, head: TOP };
      if (sill > 0) board(frame, side, [from, to], [0, sill], color);
      if (head < TOP) board(frame, side, [from, to], [head, TOP], color);
    });
  }
}
