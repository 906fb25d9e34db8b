// Ammunition lies in open boxes: what it is for is read from the rounds, and from their colour.
import { clamp } from '#core/math.ts';
import { BRASS, BRIGHT } from '../colors.ts';
import { block } from '../solids.ts';
import { Workpiece } from '../workpiece.ts';

/** A round standing on its base, as high as 1: y, radius, y, radius, … in parts of its height and its room. */
interface Round {
  readonly case: readonly number[];
  readonly tip: readonly number[];
  /** So many stand side by side in a cell of the inventory's grid, and behind one another. */
  readonly rows: readonly [number, number];
  /** Millimetres that it stands out of its box. */
  readonly height: number;
}

const PISTOL: Round = {
  case: [0, 0.42, 0.55, 0.42],
  tip: [0.55, 0.4, 0.85, 0.3, 1, 0],
  rows: [5, 3],
  height: 17,
};
const RIFLE: Round = {
  case: [0, 0.42, 0.35, 0.42, 0.45, 0.26],
  tip: [0.45, 0.25, 0.7, 0.2, 1, 0],
  rows: [5, 3],
  height: 20,
};
const SHELL: Round = {
  case: [0, 0.46, 0.75, 0.46],
  tip: [0.7, 0.44, 1, 0.44, 1, 0],
  rows: [4, 2],
  height: 17,
};
const HEAVY: Round = { ...RIFLE, rows: [3, 2], height: 20 };

const MAGNUM: Round = { ...PISTOL, tip: [0.55, 0.4, 0.88, 0.34, 0.88, 0], rows: [4, 2] };

const ROUNDS: ReadonlyMap<string, Round> = new Map([
  ['ammo38', MAGNUM],
  ['ammo357', MAGNUM],
  ['ammo556', RIFLE],
  ['ammo762', RIFLE],
  ['ammo50', HEAVY],
  ['ammo12g', SHELL],
]);

const CARTON = 0x5a5c50;
const INSIDE = 0x26272a;

/** Millimetres a cell of the grid. */
const WIDE = 100;
const DEEP = 70;
const TOP = 35;

/** Cells of the largest box, to either side, and of the largest that is full to the rim. */
const LARGEST = 6;
const FULL = 2;

function box(width: number, depth: number, color: number): Workpiece {
  return new Workpiece()
    .add(block(width, 70, depth, 4), CARTON)
    .add(block(width - 10, 2, depth - 10, 0), INSIDE, 0, 35)
    .add(block(width + 0.8, 18, depth + 0.8, 3), color, 0, -8);
}

/** The colour is that of the ammunition; `size` are its cells in a grid. */
export function ammunition(
  id: string | undefined,
  color: number,
  size: readonly [number, number],
): Workpiece {
  if (id === 'rocket') return rocket(color);
  const round = ROUNDS.get(id ?? '') ?? PISTOL;
  const [wide, deep] = [clamp(size[0], 1, LARGEST), clamp(size[1], 1, LARGEST)];
  const carton = box(wide * WIDE, deep * DEEP, color);
  const [columns, rows] = [round.rows[0] * Math.min(wide, FULL), round.rows[1] * Math.min(deep, FULL)];
  const room = [(wide * WIDE - 10) / columns, (deep * DEEP - 10) / rows] as const;
  const radius = Math.min(...room);
  const profile = (parts: readonly number[]) =>
    parts.map((part, i) => (i % 2 === 0 ? TOP + part * round.height : part * radius));
  const isShell = round === SHELL;
  for (let column = 0; column < columns; column++) {
    for (let row = 0; row < rows; row++) {
      const x = (column + 0.5 - columns / 2) * room[0];
      const z = (row + 0.5 - rows / 2) * room[1];
      carton.upright(isShell ? color : BRASS, profile(round.case), 6, x, z);
      carton.upright(isShell ? BRASS : color, profile(round.tip), 6, x, z);
    }
  }
  return carton;
}

/** One rocket, in the cradle that it is carried in. */
const rocket = (color: number): Workpiece =>
  new Workpiece()
    .add(block(300, 18, 70, 4), 0x8a6a45, 0, -26)
    .add(block(24, 34, 70, 3), 0x75573a, -90, -10)
    .add(block(24, 34, 70, 3), 0x75573a, 70, -10)
    .across(
      color,
      0,
      16,
      [
        ...[-150, 0, -146, 6, -110, 23, -60, 33, -52, 33, -20, 17],
        ...[90, 16, 110, 20, 148, 20, 150, 17, 150, 0],
      ],
      10,
    )
    .across(BRIGHT, 0, 16, [-150, 0, -148, 5, -132, 11, -130, 0], 8);
