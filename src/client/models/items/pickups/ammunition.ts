// Ammunition pickups are open boxes; the rounds' shape and colour show the calibre.
import { clamp } from '#core/math.ts';
import { BRASS, BRIGHT } from '../../meshBuilder/colors.ts';
import { ItemMeshBuilder } from '../../meshBuilder/itemMeshBuilder.ts';
import { block } from '../../meshBuilder/solids.ts';

/** Lathe profiles of an upright round: y, radius, y, radius, … as fractions of its height and its spacing. */
interface Round {
  readonly case: readonly number[];
  readonly tip: readonly number[];
  /** Columns and rows of rounds per inventory cell. */
  readonly rows: readonly [number, number];
  /** Millimetres that it protrudes from the box. */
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

/** Millimetres per inventory cell. */
const CELL_WIDTH = 100;
const CELL_DEPTH = 70;
const TOP = 35;

/** Maximum cells per axis: of the box, and for which more rounds are added. */
const MAX_BOX_CELLS = 6;
const MAX_FILLED_CELLS = 2;

function box(width: number, depth: number, color: number): ItemMeshBuilder {
  return new ItemMeshBuilder()
    .add(block(width, 70, depth, 4), CARTON)
    .add(block(width - 10, 2, depth - 10, 0), INSIDE, 0, 35)
    .add(block(width + 0.8, 18, depth + 0.8, 3), color, 0, -8);
}

/** `color` is the ammunition's colour; `size` is in inventory cells. */
export function ammunition(
  id: string | undefined,
  color: number,
  size: readonly [number, number],
): ItemMeshBuilder {
  if (id === 'rocket') return rocket(color);
  const round = ROUNDS.get(id ?? '') ?? PISTOL;
  const [wide, deep] = [clamp(size[0], 1, MAX_BOX_CELLS), clamp(size[1], 1, MAX_BOX_CELLS)];
  const carton = box(wide * CELL_WIDTH, deep * CELL_DEPTH, color);
  const [columns, rows] = [
    round.rows[0] * Math.min(wide, MAX_FILLED_CELLS),
    round.rows[1] * Math.min(deep, MAX_FILLED_CELLS),
  ];
  const spacing = [(wide * CELL_WIDTH - 10) / columns, (deep * CELL_DEPTH - 10) / rows] as const;
  const radius = Math.min(...spacing);
  const profile = (parts: readonly number[]) =>
    parts.map((part, i) => (i % 2 === 0 ? TOP + part * round.height : part * radius));
  const isShell = round === SHELL;
  for (let column = 0; column < columns; column++) {
    for (let row = 0; row < rows; row++) {
      const x = (column + 0.5 - columns / 2) * spacing[0];
      const z = (row + 0.5 - rows / 2) * spacing[1];
      carton.upright(isShell ? color : BRASS, profile(round.case), 6, x, z);
      carton.upright(isShell ? BRASS : color, profile(round.tip), 6, x, z);
    }
  }
  return carton;
}

/** One rocket in its carrying cradle. */
const rocket = (color: number): ItemMeshBuilder =>
  new ItemMeshBuilder()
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
