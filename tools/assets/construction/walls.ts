// Plastered walls in a timber frame. The front, with its shutters, faces +Z.
import type { Vector3Tuple } from '#core/vector.ts';
import { type Point2, rectangle, triangulate } from '../geometry/outline.ts';
import { lit, type Shape } from '../geometry/shape.ts';
import { box, extrude, prism, repeat } from '../geometry/solids.ts';
import { OVERLAP, type Piece, type PieceBuilder } from './piece.ts';

export const STOREY = 3;
export const FLOOR_THICKNESS = 0.2;
export const WALL_HEIGHT = STOREY - FLOOR_THICKNESS;
const DEPTH = 0.2;
/** The timber frame's boards, which the plaster lies behind. */
const RAIL = 0.14;
const PLASTER_DEPTH = 0.17;
const STUD = 0.09;
const CASING = 0.11;
const CASING_DEPTH = 0.24;

interface Hole {
  readonly width: number;
  readonly bottom: number;
  readonly top: number;
}

const upright = (width: number, bottom: number, top: number): readonly Point2[] =>
  rectangle(-width / 2, bottom, width / 2, top);

/** The plaster between the rails. The casing covers the edges of its hole. */
function plaster(shape: Shape, width: number, height: number, hole?: Hole): void {
  const [half, low, high] = [width / 2 + OVERLAP, RAIL, height - RAIL];
  const opening = hole && upright(hole.width, Math.max(low, hole.bottom), hole.top);
  const isDoorway = hole?.bottom === 0;
  // A doorway is a notch in the outline: right of it, up to the lintel, back down on the left.
  const [a, b, c, d] = opening ?? [];
  const outline: readonly Point2[] =
    isDoorway && a && b && c && d
      ? [[-half, low], a, d, c, b, [half, low], [half, high], [-half, high]]
      : upright(2 * half, low, high);
  const { points, order } = triangulate(outline, opening && !isDoorway ? [opening] : []);
  const paint = lit('cream', 0, height, 0.84, 1);
  for (const side of [1, -1]) {
    shape.within({ scale: [1, 1, side] }, () =>
      shape.triangles(
        points.map(([x, y]): Vector3Tuple => [x, y, PLASTER_DEPTH / 2]),
        order,
        paint,
      ),
    );
    const stud: Vector3Tuple = [side * (half - STUD / 2), low, 0];
    box(shape, stud, [STUD, high - low, DEPTH], 'timberDark', { without: ['top', 'bottom'] });
  }
}

const rail = (shape: Shape, x: number, y: number, width: number) =>
  box(shape, [x, y, 0], [width + 2 * OVERLAP, RAIL, DEPTH], 'timberDark', { bevel: 0.008 });

/**
 * The timber below a wall, up to `top`. It lies within the floor, or closes the gap to the wall below where there is no
 * floor between them.
 */
function foot(piece: PieceBuilder, x: number, width: number, top: number, depth = DEPTH): void {
  const half = width / 2 + OVERLAP;
  const outline = rectangle(x - half, -depth / 2, x + half, depth / 2);
  // A little lower than the ceiling, where it would flicker.
  const bottom = -FLOOR_THICKNESS - 0.005;
  prism(piece.shape, outline, bottom, top, 'timberDark', { bevel: 0.008, bottom: true });
  piece.solid([x, -FLOOR_THICKNESS, 0], [width, FLOOR_THICKNESS, depth]);
}

function plainWall(piece: PieceBuilder, width: number): void {
  plaster(piece.shape, width, WALL_HEIGHT);
  foot(piece, 0, width, RAIL);
  rail(piece.shape, 0, WALL_HEIGHT - RAIL, width);
  piece.solid([0, 0, 0], [width, WALL_HEIGHT, DEPTH]);
}

function wallWithHole(piece: PieceBuilder, hole: Hole): void {
  const { shape } = piece;
  const { width, bottom, top } = hole;
  const pier = (STOREY - width) / 2;
  plaster(shape, STOREY, WALL_HEIGHT, hole);
  rail(shape, 0, WALL_HEIGHT - RAIL, STOREY);
  if (bottom > 0) {
    foot(piece, 0, STOREY, RAIL);
    piece.solid([0, 0, 0], [width, bottom, DEPTH]);
  }
  // The threshold is a little lower than the floor.
  else foot(piece, 0, width, -0.004);
  piece.solid([0, top, 0], [width, WALL_HEIGHT - top, DEPTH]);
  for (const side of [-1, 1]) {
    const x = (side * (width + pier)) / 2;
    if (bottom === 0) foot(piece, x, pier, RAIL);
    piece.solid([x, 0, 0], [pier, WALL_HEIGHT, DEPTH]);
    const jamb: Vector3Tuple = [(side * (width + CASING)) / 2, bottom, 0];
    box(shape, jamb, [CASING, top - bottom, CASING_DEPTH], 'trim', { bevel: 0.008 });
  }
  box(shape, [0, top, 0], [width + 2 * CASING, CASING, CASING_DEPTH], 'trim', { bevel: 0.008 });
}

function windowSill({ shape }: PieceBuilder, { width, bottom }: Hole): void {
  const size: Vector3Tuple = [width + 2 * CASING + 0.1, 0.06, 0.34];
  box(shape, [0, bottom - 0.06, 0], size, 'trim', { bevel: 0.01 });
}

function shutter(shape: Shape, x: number, { width, bottom, top }: Hole): void {
  const leaf = width / 2 - 0.02;
  box(shape, [x, bottom, 0.115], [leaf, top - bottom, 0.03], lit('teal', bottom, top, 0.86, 1), {
    bevel: 0.006,
  });
  for (const y of [bottom + 0.14, top - 0.24]) {
    box(shape, [x, y, 0.136], [leaf - 0.06, 0.1, 0.02], 'teal', { bevel: 0.006 });
  }
}

/** A door leaf of 1.1 × 2.2 m fits in. */
const DOORWAY: Hole = { width: 1.12, bottom: 0, top: 2.22 };
const WINDOW: Hole = { width: 1.2, bottom: 0.9, top: 2.2 };
const WIDE_WINDOW: Hole = { width: 2.2, bottom: 0.9, top: 2.2 };

/** A right-angled triangle under half a roof; turned round, it fits the other half. */
function gable(piece: PieceBuilder): void {
  const { shape } = piece;
  const rise = STOREY / 2;
  const half = STOREY / 2;
  extrude(
    shape,
    [
      [-half, OVERLAP],
      [half, OVERLAP],
      [half, rise],
    ],
    -PLASTER_DEPTH / 2,
    PLASTER_DEPTH / 2,
    lit('cream', 0, rise, 0.9, 1),
  );
  // Beyond the end of the plaster, which would flicker in the same plane.
  const end = half + 0.005;
  const rail = end + half - 0.28;
  box(shape, [end - rail / 2, 0, 0], [rail, RAIL, DEPTH], 'timberDark', { bevel: 0.008 });
  box(shape, [end - RAIL / 2, RAIL, 0], [RAIL, rise - RAIL - 0.07, DEPTH], 'timberDark');
  const columns = 6;
  const width = STOREY / columns;
  for (let i = 0; i < columns; i++) {
    const height = (rise * (i + 0.5)) / columns;
    piece.solid([(i + 0.5) * width - half, 0, 0], [width, height, DEPTH]);
  }
}

function post(piece: PieceBuilder): void {
  const width = 0.26;
  foot(piece, 0, width, 0, width);
  piece.part([0, 0, 0], [width, WALL_HEIGHT, width], lit('timberDark', 0, WALL_HEIGHT, 0.85, 1), {
    bevel: 0.02,
  });
}

/** A boarded leaf, hinged on the left, with a handle on both faces. It fills the doorway of a wall. */
function door(piece: PieceBuilder): void {
  const { shape } = piece;
  const [width, height] = [1.1, 2.2];
  repeat(5, -0.44, 0.44, (x) =>
    box(shape, [x, 0, 0], [0.212, height, 0.05], lit('teal', 0, height, 0.85, 1), { bevel: 0.006 }),
  );
  box(shape, [0, 0.01, 0], [width, height - 0.02, 0.036], { color: 'teal', shade: 0.4 });
  for (const side of [-1, 1]) {
    const z = side * 0.033;
    for (const y of [0.3, 1.75]) {
      box(shape, [0, y, z], [width - 0.08, 0.14, 0.02], 'teal', { bevel: 0.006 });
      box(shape, [-0.3, y + 0.05, z * 1.4], [0.5, 0.04, 0.012], 'iron');
    }
    box(shape, [0.46, 0.95, z], [0.05, 0.2, 0.016], 'steel');
    box(shape, [0.41, 1.04, side * 0.07], [0.13, 0.026, 0.02], 'steel', { bevel: 0.005 });
    box(shape, [0.465, 1.04, side * 0.052], [0.022, 0.022, 0.04], 'steel');
  }
  piece.solid([0, 0, 0], [width, height, 0.06]);
}

const wall = (label: string, width: number, draw: Piece['draw']): Piece => ({
  label,
  category: 'Structure',
  size: [width, WALL_HEIGHT, DEPTH],
  snap: width / 2,
  draw,
});

export const WALLS = {
  wall: wall('Wall', 3, (piece) => plainWall(piece, 3)),
  'wall-door': wall('Wall with doorway', 3, (piece) => wallWithHole(piece, DOORWAY)),
  'wall-window': wall('Wall with window', 3, (piece) => {
    wallWithHole(piece, WINDOW);
    windowSill(piece, WINDOW);
    for (const side of [-1, 1]) {
      shutter(piece.shape, side * (WINDOW.width * 0.75 + CASING + 0.01), WINDOW);
    }
  }),
  'wall-wide-window': wall('Wall with wide window', 3, (piece) => {
    wallWithHole(piece, WIDE_WINDOW);
    windowSill(piece, WIDE_WINDOW);
  }),
  door: { label: 'Front door leaf', category: 'Structure', size: [1.1, 2.2, 0.16], snap: 0.75, draw: door },
  'wall-narrow': wall('Narrow wall', 1.5, (piece) => plainWall(piece, 1.5)),
  'wall-low': {
    label: 'Low wall',
    category: 'Structure',
    size: [3, 1.1, DEPTH],
    snap: 1.5,
    draw(piece) {
      plaster(piece.shape, 3, 1.16);
      foot(piece, 0, 3, RAIL);
      box(piece.shape, [0, 1.02, 0], [3, 0.08, DEPTH + 0.08], 'trim', { bevel: 0.012 });
      piece.solid([0, 0, 0], [3, 1.1, DEPTH]);
    },
  },
  gable: { label: 'Gable wall', category: 'Structure', size: [3, 1.5, DEPTH], snap: 1.5, draw: gable },
  post: { label: 'Post', category: 'Structure', size: [0.26, WALL_HEIGHT, 0.26], snap: 1.5, draw: post },
} satisfies Record<string, Piece>;
