// Floors, stairs, a ramp and a roof. Stairs and ramp rise from the front (+Z) to the back; the roof falls to the front.
import type { Vector3Tuple } from '#core/vector.ts';
import { leanRoof } from '../buildings/roofs.ts';
import { type Point2, rectangle } from '../geometry/outline.ts';
import { lit, type Paint } from '../geometry/shape.ts';
import { box, extrude, prism, repeat } from '../geometry/solids.ts';
import { OVERLAP, type Piece, type PieceBuilder } from './piece.ts';
import { FLOOR_THICKNESS, STOREY } from './walls.ts';

/** Floorboards on a frame, with a white ceiling below. */
function floor(piece: PieceBuilder, width: number, depth: number): void {
  const { shape } = piece;
  const [wide, deep] = [width + 2 * OVERLAP, depth + 2 * OVERLAP];
  box(shape, [0, 0, 0], [wide, 0.03, deep], 'white');
  box(shape, [0, 0.03, 0], [wide, 0.14, deep], 'timberDark', { top: { color: 'timberDark', shade: 0.4 } });
  const boards = Math.round(depth / 0.3);
  const board = depth / boards;
  repeat(boards, (board - depth) / 2, (depth - board) / 2, (z) => {
    const paint = { color: 'timber', shade: 0.86 + shape.random() * 0.14 } as const;
    box(shape, [0, 0.17, z], [width, 0.03, board - 0.012], paint, { without: ['bottom'] });
  });
  piece.solid([0, 0, 0], [width, FLOOR_THICKNESS, depth]);
}

/** Draws a side profile, as points (distance from the front, height), between two places along x. */
function sideways(
  { shape }: PieceBuilder,
  profile: readonly Point2[],
  depth: number,
  [x0, x1]: Point2,
  paint: Paint,
): void {
  // Turned so that the outline's first axis runs from the front to the back.
  shape.within({ at: [0, 0, depth / 2], yaw: Math.PI / 2 }, () => extrude(shape, profile, x0, x1, paint));
}

const STAIRS = { width: 1.5, run: 4.5, steps: 15 };

function stairs(piece: PieceBuilder): void {
  const { width, run, steps } = STAIRS;
  const tread = run / steps;
  const rise = STOREY / steps;
  for (let i = 0; i < steps; i++) {
    const z = run / 2 - (i + 0.5) * tread;
    const top = (i + 1) * rise;
    const paint = { color: 'timber', shade: 0.88 + (i % 2) * 0.1 } as const;
    box(piece.shape, [0, top - 0.05, z + 0.015], [width - 0.1, 0.05, tread + 0.03], paint, { bevel: 0.008 });
    box(piece.shape, [0, top - rise, z + tread / 2 - 0.02], [width - 0.1, rise - 0.05, 0.02], 'trim');
    const under = Math.max(0, top - 0.45);
    piece.solid([0, under, z], [width, top - under, tread]);
  }
  const stringer: readonly Point2[] = [
    [0, 0],
    [0.35, 0],
    [run, STOREY - 0.4],
    [run, STOREY],
    [run - 0.06, STOREY],
    [0, 0.23],
  ];
  for (const side of [-1, 1]) {
    const outer = (side * width) / 2;
    const inner = outer - side * 0.06;
    const between: Point2 = [Math.min(outer, inner), Math.max(outer, inner)];
    sideways(piece, stringer, run, between, lit('timberDark', 0, STOREY, 0.85, 1));
  }
}

/** People walk on steps as low as these, so that they seem to walk on the slope. */
const RAMP = { width: 3, rise: 1.5, run: 4.5, steps: 30 };

function ramp(piece: PieceBuilder): void {
  const { width, rise, run, steps } = RAMP;
  const profile: readonly Point2[] = [
    [0, 0],
    [run, 0],
    [run, rise],
    [0, 0.02],
  ];
  const half = width / 2;
  sideways(piece, profile, run, [0.1 - OVERLAP - half, half - 0.1 + OVERLAP], 'timber');
  for (const [x0, x1] of [
    [-half - 0.001, -half + 0.1],
    [half - 0.1, half + 0.001],
  ] as const) {
    const edge: readonly Point2[] = [
      [0, 0],
      [run, 0],
      [run, rise + 0.012],
      [0, 0.032],
    ];
    sideways(piece, edge, run, [x0, x1], 'timberDark');
  }
  for (let i = 0; i < steps; i++) {
    const depth = run / steps;
    piece.solid([0, 0, run / 2 - (i + 0.5) * depth], [width, (rise * (i + 0.5)) / steps, depth]);
  }
}

/** Rises from the front to the back of its box. */
function wedge(): readonly number[] {
  const corner = (x: number, y: number, z: number) => [x / 2, y / 2, z / 2];
  const [a, b, c, d] = [corner(-1, -1, 1), corner(1, -1, 1), corner(1, -1, -1), corner(-1, -1, -1)];
  const [e, f] = [corner(-1, 1, -1), corner(1, 1, -1)];
  return [a, b, f, a, f, e, c, d, e, c, e, f, d, a, e, b, c, f, a, d, c, a, c, b].flat();
}

/** Half a gable roof: the ridge lies above the back edge, and the eaves hang over the front one. */
function roof(piece: PieceBuilder): void {
  const rise = STOREY / 2;
  const thickness = 0.16;
  const eaves = 0.45;
  const options = { eaves, verge: OVERLAP, courses: 6 };
  const edge = { color: 'trim', shade: 0.5 } as const;
  leanRoof(piece.shape, [0, 0, 0], [STOREY, rise, STOREY], 'tile', { ...options, thickness, edge });
  const rafter: readonly Point2[] = [
    [0.1, -0.05],
    [STOREY, rise - 0.1],
    [STOREY, rise],
    [0.1, 0.05],
  ];
  const edgeOfPiece = STOREY / 2 + OVERLAP;
  sideways(piece, rafter, STOREY, [-edgeOfPiece, 0.1 - edgeOfPiece], 'timberDark');
  sideways(piece, rafter, STOREY, [edgeOfPiece - 0.1, edgeOfPiece], 'timberDark');
  const fall = eaves / 2;
  const front = STOREY / 2 + eaves;
  const fascia = rectangle(-STOREY / 2 - 0.25, front - 0.001, STOREY / 2 + 0.25, front + 0.024);
  // Its underside is seen from below, though it lies lower than the piece's base.
  prism(piece.shape, fascia, -fall - 0.02, thickness - fall - 0.01, 'trim', { bottom: true });
  // What hangs over a gable wall disappears in the next piece of a longer roof.
  const [verge, inside] = [0.25, 0.01];
  for (const side of [-1, 1]) {
    const at: Vector3Tuple = [(side * (STOREY + verge)) / 2, inside, 0];
    leanRoof(piece.shape, at, [verge, rise, STOREY], 'tile', {
      ...options,
      thickness: thickness - 2 * inside,
    });
  }
  const ridge = { color: 'tile', shade: 0.86 } as const;
  box(piece.shape, [0, rise + thickness - 0.05, 0.05 - STOREY / 2], [STOREY + 0.52, 0.12, 0.12], ridge);
  const strips = 10;
  const depth = STOREY / strips;
  for (let i = -1; i < strips; i++) {
    const z = STOREY / 2 - (i + 0.5) * depth;
    piece.solid([0, (rise * (i + 0.5)) / strips, z], [STOREY, thickness + 0.03, depth]);
  }
}

const floorPiece = (label: string, width: number, depth: number): Piece => ({
  label,
  category: 'Structure',
  size: [width, FLOOR_THICKNESS, depth],
  snap: Math.min(width, depth) === STOREY ? STOREY : 0.75,
  draw: (piece) => floor(piece, width, depth),
});

export const FLOORS = {
  floor: floorPiece('Floor', 3, 3),
  'floor-narrow': floorPiece('Narrow floor', 3, 1.5),
  'floor-small': floorPiece('Small floor', 1.5, 1.5),
  stairs: {
    label: 'Stairs',
    category: 'Structure',
    size: [STAIRS.width, STOREY, STAIRS.run],
    snap: 0.75,
    draw: stairs,
  },
  ramp: {
    label: 'Ramp',
    category: 'Structure',
    size: [RAMP.width, RAMP.rise, RAMP.run],
    snap: 0.75,
    slope: wedge(),
    draw: ramp,
  },
  roof: { label: 'Roof', category: 'Structure', size: [3, 1.5, 3], snap: STOREY, draw: roof },
} satisfies Record<string, Piece>;
