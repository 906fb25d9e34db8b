/*
 * Draws the fence, planter and path models, collected in GARDEN by name. The paths first list the
 * outlines of their stones; ground then fills the surface around them, with these outlines as
 * holes, and fills the stones in a second pass. Surface and stones thus share one height without
 * overlapping, which would make them flicker. Path segments leave half a joint at either end, so
 * two laid end to end show a full one.
 */
import type { Vector3Tuple } from '#core/vector.ts';
import type { Blob3D } from '../geometry/blob.ts';
import { type Point2, rectangle, triangulate } from '../geometry/outline.ts';
import { lit, type Paint, type Shape } from '../geometry/shape.ts';
import { box, lathe } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import type { ColorName } from '../palette/colors.ts';
import { crown } from './trees.ts';

/** A picket fence segment; adjacent segments share their posts. */
const fence: DrawModel = (shape) => {
  const [half, boards] = [1, 7];
  const step = (half * 2) / boards;
  for (let i = 0; i < boards; i++) {
    // Half of the 0.024 gap lies at either edge. Board 0 spans -0.988 to about -0.726, and the gap
    // continues into the next segment.
    const [a, b] = [-half + i * step + 0.012, -half + (i + 1) * step - 0.012];
    const outline: readonly Point2[] = [
      [a, 0.1],
      [b, 0.1],
      [b, 1.02],
      [(a + b) / 2, 1.13],
      [a, 1.02],
    ];
    const shade = i % 2 === 0 ? 0 : 0.07;
    for (const side of [1, -1]) {
      // Negating x also reverses the winding, so the second face looks backwards. Mirrored, board
      // 0 lands on board 6, which has the same shade, as both are even.
      const corners = outline.map(([x, y]): Vector3Tuple => [x * side, y, side * 0.001]);
      shape.face(corners, lit('timber', 0.1, 1.1, 0.74 - shade, 0.98 - shade));
    }
  }
  // The rails end at z -0.002, just behind the back faces of the boards. Their end faces are left
  // out because the next segment's rails meet them there.
  for (const y of [0.3, 0.78]) {
    box(shape, [0, y, -0.027], [half * 2, 0.09, 0.05], 'timberDark', {
      without: ['left', 'right'],
    });
  }
  box(shape, [0, 0, -0.04], [0.12, 1.2, 0.12], 'timberDark', { top: 'timber' });
};

const planter: DrawModel = (shape) => {
  const size = 1.15;
  box(shape, [0, 0, 0], [size, 0.5, size], lit('stone', 0, 0.5, 0.72, 1), { bevel: 0.07, top: 'soil' });
  const bush: readonly Blob3D[] = [
    { at: [-0.08, 0.78, 0], size: [0.46, 0.42, 0.46], detail: 1 },
    { at: [0.26, 0.68, 0.2], size: [0.28, 0.26, 0.28], detail: 0 },
  ];
  crown(shape, bush, { low: 'leafDeep', middle: 'leaf', high: 'leafLight' });
  const flowers: readonly [number, number, ColorName][] = [
    [-0.38, 0.38, 'red'],
    [0.02, 0.44, 'yellow'],
    [0.42, -0.1, 'red'],
    [0.3, -0.42, 'yellow'],
    [-0.42, -0.36, 'red'],
  ];
  // The flowers start at 0.48, slightly below the box top at 0.5, so their lower tips stick in the
  // soil.
  for (const [x, z, color] of flowers) {
    lathe(
      shape,
      [x, 0.48, z],
      [
        [0, 0],
        [0.13, 0.12],
        [0, 0.2],
      ],
      5,
      color,
      { facets: true },
    );
  }
};

/** Characters stand on the ground beneath a path, so it lies barely above the grass. */
const SURFACE = 0.03;

function ground(
  shape: Shape,
  outline: readonly Point2[],
  paint: Paint,
  holes: readonly (readonly Point2[])[] = [],
): void {
  const { points, order } = triangulate(outline, holes);
  // Using an outline's second coordinate as z turns a counter-clockwise triangle face down: (0,
  // 0), (1, 0), (0, 1) gets a normal along -y. Swapping b and c makes it look up.
  shape.triangles(
    points.map(([x, z]): Vector3Tuple => [x, SURFACE, z]),
    order.map(([a, b, c]) => [a, c, b]),
    paint,
  );
}

/** Flat stones in gravel; segments tile along z. */
const stonePath: DrawModel = (shape) => {
  const [half, length] = [1.2, 4];
  const rows = 4;
  const stones: { outline: readonly Point2[]; shade: number }[] = [];
  for (let row = 0; row < rows; row++) {
    const z0 = -length / 2 + (row * length) / rows;
    const split = row % 2 === 0 ? -0.28 : 0.3;
    for (const [a, b] of [
      [-half + 0.12, split - 0.05],
      [split + 0.05, half - 0.12],
    ] as const) {
      // With shape.random between 0 and 1, a cut is 0.06 to 0.2. Two cuts take at most 0.4 from an
      // edge, and the narrowest stone is 0.73 wide, so the corners cannot cross.
      const cut = () => 0.06 + shape.random() * 0.14;
      const [c, d, e, f] = [cut(), cut(), cut(), cut()];
      const [low, high] = [z0 + 0.06, z0 + length / rows - 0.06];
      stones.push({
        outline: [
          [a + c, low],
          [b - d, low],
          [b, low + d],
          [b, high - e],
          [b - e, high],
          [a + f, high],
          [a, high - f],
          [a, low + c],
        ],
        shade: 0.84 + shape.random() * 0.16,
      });
    }
  }
  ground(
    shape,
    rectangle(-half, -length / 2, half, length / 2),
    { color: 'sand', shade: 0.85 },
    stones.map(({ outline }) => outline),
  );
  for (const { outline, shade } of stones) ground(shape, outline, { color: 'paving', shade });
};

const slabPath: DrawModel = (shape) => {
  const slabs = [-2, -1, 0, 1].map((z) => rectangle(-0.72, z + 0.03, 0.72, z + 0.97));
  ground(shape, rectangle(-0.75, -2, 0.75, 2), 'pavingDark', slabs);
  for (const [i, slab] of slabs.entries())
    ground(shape, slab, { color: 'paving', shade: i % 2 === 0 ? 1 : 0.92 });
};

/** Two tracks of slabs with gravel between, from the street to the house. */
const driveway: DrawModel = (shape) => {
  const [half, length, slabs] = [1.5, 5, 5];
  const tracks: { outline: readonly Point2[]; shade: number }[] = [];
  // Either track covers 0.43 to 1.27 from the middle, which leaves a strip of gravel 0.86 wide
  // between them.
  for (const x of [-0.85, 0.85]) {
    for (let i = 0; i < slabs; i++) {
      const z = -length / 2 + (i * length) / slabs;
      const outline = rectangle(x - 0.42, z + 0.04, x + 0.42, z + length / slabs - 0.04);
      tracks.push({ outline, shade: i % 2 === 0 ? 1 : 0.93 });
    }
  }
  ground(
    shape,
    rectangle(-half, -length / 2, half, length / 2),
    { color: 'gravel', shade: 0.95 },
    tracks.map(({ outline }) => outline),
  );
  for (const { outline, shade } of tracks) ground(shape, outline, { color: 'paving', shade });
};

/**
 * The keys recur in the stock catalogue as suffixes of suburban/, so renaming one calls for the
 * same change there.
 */
export const GARDEN: Readonly<Record<string, DrawModel>> = {
  fence,
  planter,
  'path-stones-long': stonePath,
  'path-long': slabPath,
  // Above the paths that lead across it, or both would flicker.
  'driveway-long': (shape) => shape.within({ at: [0, 0.008, 0] }, () => driveway(shape)),
};
