// Door leaves: hinged on the left (-X), with the handle on the right, and alike on both faces.
import type { Shape } from '../geometry/shape.ts';
import { beam, box, extrude, repeat } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import type { ColorName } from '../palette/colors.ts';

const WIDTH = 1.1;
const HEIGHT = 2.2;
const THICKNESS = 0.06;
const STILE = 0.14;
/**
 * The opening between the stiles: 1.1 - 0.28 = 0.82.
 */
const INNER = WIDTH - 2 * STILE;

/**
 * Mirrors in z instead of making a half turn, which would put the second handle on the hinge side.
 */
function onBothFaces(shape: Shape, draw: () => void): void {
  for (const side of [1, -1]) shape.within({ scale: [1, 1, side] }, draw);
}

/** Two stiles, rails at the given [bottom, height], hinges and handles. */
function frame(shape: Shape, color: ColorName, rails: readonly (readonly [number, number])[]): void {
  for (const side of [-1, 1]) {
    box(shape, [(side * (WIDTH - STILE)) / 2, 0, 0], [STILE, HEIGHT, THICKNESS], color, { bevel: 0.006 });
  }
  // 0.002 thinner on each face than the stiles, so that the joints show.
  for (const [y, height] of rails) box(shape, [0, y, 0], [INNER, height, THICKNESS - 0.004], color);
  for (const y of [0.25, 1.05, 1.83]) box(shape, [-0.525, y, 0], [0.046, 0.12, THICKNESS + 0.012], 'iron');
  onBothFaces(shape, () => {
    // Plate, spindle and lever overlap in depth: they reach to 0.038, 0.065 and 0.08. The lever
    // points towards the hinges.
    box(shape, [0.48, 0.92, 0.034], [0.05, 0.2, 0.008], 'steel');
    box(shape, [0.48, 1.04, 0.05], [0.022, 0.022, 0.03], 'steel');
    box(shape, [0.425, 1.037, 0.07], [0.14, 0.028, 0.02], 'steel', { bevel: 0.005 });
  });
}

/** A recessed panel with a raised field. */
function panel(shape: Shape, x: number, y: number, width: number, height: number, color: ColorName): void {
  // The sheet spans z = -0.01 to 0.01. The raised fields start on its faces and end at 0.026, just
  // behind the rails at 0.028; their hidden backs are left out.
  box(shape, [x, y, 0], [width, height, 0.02], { color, shade: 0.6 });
  const [left, right, bottom, top] = [
    x - width / 2 + 0.04,
    x + width / 2 - 0.04,
    y + 0.04,
    y + height - 0.04,
  ];
  onBothFaces(shape, () =>
    extrude(
      shape,
      [
        [left, bottom],
        [right, bottom],
        [right, top],
        [left, top],
      ],
      0.01,
      0.026,
      color,
      { bevel: 0.015, bottom: false },
    ),
  );
}

/**
 * Bottom and height of each rail. They leave openings of 0.68 from 0.22 and of 0.98 from 1.08; the
 * doors repeat these numbers, so change them together.
 */
const RAILS = [
  [0, 0.22],
  [0.9, 0.18],
  [2.06, 0.14],
] as const;

function lowerPanels(shape: Shape, color: ColorName): void {
  box(shape, [0, 0.22, 0], [0.1, 0.68, THICKNESS - 0.004], color);
  // 0.36 wide around 0.23: a panel reaches from the middle bar at 0.05 to the stile at 0.41.
  for (const x of [-0.23, 0.23]) panel(shape, x, 0.22, 0.36, 0.68, color);
}

const wood: DrawModel = (shape) => {
  frame(shape, 'timber', RAILS);
  lowerPanels(shape, 'timber');
  box(shape, [0, 1.08, 0], [0.1, 0.98, THICKNESS - 0.004], 'timber');
  for (const x of [-0.23, 0.23]) panel(shape, x, 1.08, 0.36, 0.98, 'timber');
};

const brokenWood: DrawModel = (shape) => {
  frame(shape, 'timber', RAILS);
  lowerPanels(shape, 'timber');
  // Splinters stand on the lock rail and hang from the top rail.
  repeat(8, -0.359, 0.359, (x) => {
    for (const [y, direction] of [
      [1.08, 1],
      [2.06, -1],
    ] as const) {
      // Gives the height of a tip corner, not a length. Two calls give two random heights, hence a
      // slanted tip. Splinters grow towards the stiles, to 0.04 + 0.215 + 0.22 = 0.475 at most, so
      // those from above and below don't meet in the opening of 0.98.
      const length = () => y + direction * (0.04 + Math.abs(x) * 0.6 + shape.random() * 0.22);
      const paint = { color: 'timber', shade: 0.65 + shape.random() * 0.35 } as const;
      extrude(
        shape,
        [
          [x - 0.051, y],
          [x + 0.051, y],
          [x + 0.051, length()],
          [x - 0.051, length()],
        ],
        -0.012,
        0.012,
        paint,
      );
    }
  });
};

const glazed: DrawModel = (shape) => {
  frame(shape, 'teal', RAILS);
  panel(shape, 0, 0.22, INNER, 0.68, 'teal');
  box(shape, [0, 1.08, 0], [INNER, 0.98, 0.01], 'glass');
  box(shape, [0, 1.08, 0], [0.03, 0.98, 0.04], 'trim');
  // 0.036 thick against 0.04 for the upright bar, so that their faces don't coincide where they
  // cross.
  for (const y of [1.39, 1.72]) box(shape, [0, y, 0], [INNER, 0.03, 0.036], 'trim');
};

const steel: DrawModel = (shape) => {
  frame(shape, 'slate', [
    [0, 0.14],
    [2.06, 0.14],
  ]);
  // From here on, a part is thicker than what it covers: 0.04, 0.05, then 0.06 and 0.064. It thus
  // shows on both faces without mirroring.
  box(shape, [0, 0.14, 0], [INNER, 1.92, 0.04], 'denim');
  box(shape, [0, 0.14, 0], [INNER, 0.24, 0.05], 'steel');
  box(shape, [0, 1.45, 0], [0.4, 0.42, 0.06], 'iron', { bevel: 0.008 });
  box(shape, [0, 1.49, 0], [0.32, 0.34, 0.064], 'glass');
  repeat(4, 0.52, 0.76, (y) => box(shape, [0, y, 0], [0.5, 0.035, 0.06], 'slateDark'));
};

const gate: DrawModel = (shape) => {
  repeat(7, -0.49, 0.49, (x) => {
    // The tops form an arch: 1.15 in the middle, 1.15 - 0.45 * 0.24 = 1.042 at the outer pickets.
    const top = 1.15 - 0.45 * x * x;
    extrude(
      shape,
      [
        [x - 0.06, 0],
        [x + 0.06, 0],
        [x + 0.06, top - 0.07],
        [x, top],
        [x - 0.06, top - 0.07],
      ],
      0.01,
      0.035,
      'trim',
    );
  });
  for (const y of [0.16, 0.76]) {
    box(shape, [0, y, -0.015], [WIDTH, 0.09, 0.05], 'white');
    box(shape, [-0.39, y + 0.025, 0.0375], [0.32, 0.04, 0.005], 'iron');
  }
  // Rises from the hinge side; both ends are sunk into the rails.
  beam(shape, [-0.45, 0.22, -0.01], [0.45, 0.79, -0.01], [0.04, 0.08], 'white');
};

export const DOOR_LEAVES: Readonly<Record<string, DrawModel>> = {
  'door-wood': wood,
  'door-wood-broken': brokenWood,
  'door-glazed': glazed,
  'door-steel': steel,
  gate,
};
