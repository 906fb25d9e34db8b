// Boards, beams, panels and wheels: loose parts to weld and hinge together.
import type { Point2 } from '../geometry/outline.ts';
import type { Paint, Shape } from '../geometry/shape.ts';
import { box, extrude, lathe, repeat, rod } from '../geometry/solids.ts';
import type { Piece, PieceBuilder } from './piece.ts';

const loose = (label: string, size: Piece['size'], draw: Piece['draw']): Piece => ({
  label,
  category: 'Parts',
  size,
  snap: 0.25,
  draw,
});

/**
 * The same `size` goes to the grid and to the drawn, solid box, so the two cannot differ.
 */
const timber = (label: string, size: Piece['size'], paint: Paint, bevel: number): Piece =>
  loose(label, size, (piece) => piece.part([0, 0, 0], size, paint, { bevel }));

/** An I-section along x. */
function steelBeam(piece: PieceBuilder): void {
  const size = [3, 0.2, 0.16] as const;
  // `half` and `web` are measured from the middle, so the web is 0.024 thick; `flange` is the full
  // thickness.
  const [half, web, flange] = [size[2] / 2, 0.012, 0.022];
  const side: readonly Point2[] = [
    [-half, 0],
    [half, 0],
    [half, flange],
    [web, flange],
    [web, size[1] - flange],
    [half, size[1] - flange],
    [half, size[1]],
    [-half, size[1]],
    [-half, size[1] - flange],
    [-web, size[1] - flange],
    [-web, flange],
    [-half, flange],
  ];
  // The outline lies across the beam and is extruded along its third axis; the quarter turn lays
  // that length along x.
  piece.shape.within({ yaw: Math.PI / 2 }, () =>
    extrude(piece.shape, side, -size[0] / 2, size[0] / 2, 'red'),
  );
  // Solid as a full box, the hollows beside the web included.
  piece.solid([0, 0, 0], [...size]);
}

function woodenPanel(piece: PieceBuilder, [width, height, depth]: Piece['size']): void {
  const { shape } = piece;
  box(shape, [0, 0, 0], [width, height - 0.012, depth], 'timberDark');
  // Rounded so that whole boards fill the depth: 1.5 m gives 6 boards of 0.25. The depth must be
  // at least 0.125, or the count is 0 and the division below fails.
  const boards = Math.round(depth / 0.25);
  const board = depth / boards;
  // Each board is 12 mm narrower than its share, so that the dark base shows as a groove between
  // them.
  repeat(boards, (board - depth) / 2, (depth - board) / 2, (z) =>
    box(shape, [0, height - 0.012, z], [width, 0.012, board - 0.012], {
      color: 'timber',
      shade: 0.84 + shape.random() * 0.16,
    }),
  );
  piece.solid([0, 0, 0], [width, height, depth]);
}

function steelPanel(piece: PieceBuilder): void {
  const { shape } = piece;
  box(shape, [0, 0, 0], [1.5, 0.05, 1.5], 'steel', { bevel: 0.012 });
  for (const x of [-0.66, 0.66]) {
    for (const z of [-0.66, 0.66]) {
      // Bolt heads stand 12 mm above the plate and are not solid. The profile has no underside, as
      // it rests on the steel.
      lathe(
        shape,
        [x, 0.05, z],
        [
          [0.03, 0],
          [0.022, 0.012],
          [0, 0.012],
        ],
        6,
        'iron',
      );
    }
  }
  piece.solid([0, 0, 0], [1.5, 0.05, 1.5]);
}

/** Draws around an axle along x; the lathe's axis points to +X. */
function onAxle(shape: Shape, radius: number, draw: () => void): void {
  // Raised by the radius, so that the wheel stands on y = 0 as its solids do.
  shape.within({ at: [0, radius, 0], roll: -Math.PI / 2 }, draw);
}

/** A disc across x, in three boxes. */
function solidDisc(piece: PieceBuilder, radius: number, width: number): void {
  // Half the depth and half the height of each box, as shares of the radius. The corners lie close
  // to the circle, as 0.38² + 0.92² ≈ 0.99. For a radius of 0.36 the first box goes from y = 0.029
  // to 0.691.
  for (const [half, rise] of [
    [0.38, 0.92],
    [0.71, 0.71],
    [0.92, 0.38],
  ] as const) {
    piece.solid([0, radius * (1 - rise), 0], [width, 2 * radius * rise, 2 * radius * half]);
  }
}

function wheel(piece: PieceBuilder): void {
  const { shape } = piece;
  const [radius, half] = [0.36, 0.12];
  // Open towards the axle. The rim starts at 0.225, a little outside the tyre's inner edge at
  // 0.22, and so covers the opening.
  const tyre: readonly Point2[] = [
    [0.22, -half + 0.01],
    [radius - 0.05, -half],
    [radius, -half + 0.04],
    [radius, half - 0.04],
    [radius - 0.05, half],
    [0.22, half - 0.01],
  ];
  const rim: readonly Point2[] = [
    [0.225, half - 0.02],
    [0.2, half - 0.02],
    [0.18, 0.05],
    [0.07, 0.05],
    [0.06, 0.09],
    [0, 0.09],
  ];
  onAxle(shape, radius, () => {
    lathe(shape, [0, 0, 0], tyre, 20, 'rubber');
    lathe(shape, [0, 0, 0], rim, 16, 'steel');
    // The profile describes one face only; half a turn puts the same dish on the other side.
    shape.within({ pitch: Math.PI }, () => lathe(shape, [0, 0, 0], rim, 16, 'steel'));
    for (let nut = 0; nut < 5; nut++) {
      const angle = (nut * 2 * Math.PI) / 5;
      const [x, z] = [Math.sin(angle) * 0.12, Math.cos(angle) * 0.12];
      // The nuts sit on the flat of the dish, which lies at 0.05 between the radii 0.07 and 0.18.
      for (const side of [-1, 1])
        rod(shape, [x, side * 0.05, z], [x, side * 0.065, z], [0.014, 0.01], 6, 'iron');
    }
  });
  solidDisc(piece, radius, 2 * half);
}

function wagonWheel(piece: PieceBuilder): void {
  const { shape } = piece;
  const [radius, half] = [0.5, 0.05];
  onAxle(shape, radius, () => {
    // The last point repeats the first, which closes the ring: its inner side is seen between the
    // spokes.
    const felloe: readonly Point2[] = [
      [radius - 0.1, -half + 0.012],
      [radius - 0.012, -half + 0.012],
      [radius - 0.012, half - 0.012],
      [radius - 0.1, half - 0.012],
      [radius - 0.1, -half + 0.012],
    ];
    // Has no inner side. The wood reaches 2 mm into it, to 0.488 against 0.486, so that no gap
    // shows.
    const band: readonly Point2[] = [
      [radius - 0.014, -half],
      [radius, -half],
      [radius, half],
      [radius - 0.014, half],
    ];
    lathe(shape, [0, 0, 0], felloe, 20, 'timber');
    lathe(shape, [0, 0, 0], band, 20, 'iron');
    const hub: readonly Point2[] = [
      [0, -0.1],
      [0.06, -0.1],
      [0.09, -0.04],
      [0.09, 0.04],
      [0.06, 0.1],
      [0, 0.1],
    ];
    lathe(shape, [0, 0, 0], hub, 12, 'timberDark');
    for (let spoke = 0; spoke < 10; spoke++) {
      const angle = (spoke * 2 * Math.PI) / 10;
      const at = (reach: number): [number, number, number] => [
        Math.sin(angle) * reach,
        0,
        Math.cos(angle) * reach,
      ];
      // Both ends are buried by 2 cm, in the hub of radius 0.09 and in the wooden ring that starts
      // at 0.4.
      rod(shape, at(0.07), at(radius - 0.08), [0.026, 0.02], 6, 'timber');
    }
  });
  // As wide as the hub is long, though the ring itself is only 0.1 wide.
  solidDisc(piece, radius, 0.2);
}

export const PARTS = {
  board: timber('Board', [3, 0.05, 0.25], 'timber', 0.008),
  'board-short': timber('Short board', [1.5, 0.05, 0.25], 'timber', 0.008),
  beam: timber('Beam', [3, 0.2, 0.2], 'timberDark', 0.008),
  'beam-short': timber('Short beam', [1.5, 0.2, 0.2], 'timberDark', 0.008),
  'beam-steel': loose('Steel beam', [3, 0.2, 0.16], steelBeam),
  panel: loose('Panel', [1.5, 0.06, 1.5], (piece) => woodenPanel(piece, [1.5, 0.06, 1.5])),
  'panel-large': loose('Large panel', [3, 0.06, 1.5], (piece) => woodenPanel(piece, [3, 0.06, 1.5])),
  'panel-steel': loose('Steel panel', [1.5, 0.05, 1.5], steelPanel),
  wheel: { ...loose('Wheel', [0.24, 0.72, 0.72], wheel), collision: 'wheel' },
  'wheel-wagon': { ...loose('Wagon wheel', [0.2, 1, 1], wagonWheel), collision: 'wheel' },
} satisfies Record<string, Piece>;
