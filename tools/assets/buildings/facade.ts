// Walls with cut-out openings. A wall faces +Z, with its bottom centre at x 0, y 0.
import type { Vector3Tuple } from '#core/vector.ts';
import { type Point2, triangulate } from '../geometry/outline.ts';
import { lit, type Paint, type Shape } from '../geometry/shape.ts';
import { box } from '../geometry/solids.ts';
import type { Opening } from './openings.ts';

/** A wall's top edge above its height: the rise of a central peak, or a polyline from one side to the other. */
export type Gable = number | readonly Point2[];

interface WallOptions {
  readonly openings?: readonly Opening[] | undefined;
  readonly gable?: Gable | undefined;
}

/** Baked ambient occlusion: walls darken towards the ground. */
const wallPaint = (paint: Paint, height: number): Paint =>
  typeof paint === 'string' ? lit(paint, 0, height, 0.8, 1) : paint;

const reachesGround = ({ outline }: Opening) => outline.some(([, y]) => y < 0.001);

export function wall(
  shape: Shape,
  width: number,
  height: number,
  paint: Paint,
  { openings = [], gable = 0 }: WallOptions = {},
): void {
  const half = width / 2;
  const peak: readonly Point2[] = typeof gable !== 'number' ? gable : gable > 0 ? [[0, gable]] : [];
  const top: readonly Point2[] = [
    [-half, height],
    ...peak.map(([x, y]): Point2 => [x, height + y]),
    [half, height],
  ];
  // Doors are notches in the wall's lower edge, the rest are holes.
  const doors = openings.filter(reachesGround).toSorted((a, b) => leftOf(a) - leftOf(b));
  const outline: readonly Point2[] = [
    [-half, 0],
    ...doors.flatMap((opening) => notch(opening.outline)),
    [half, 0],
    ...top.toReversed(),
  ];
  const painted = wallPaint(paint, Math.max(...top.map(([, y]) => y)));
  const { points, order } = triangulate(
    outline,
    openings.filter((opening) => !reachesGround(opening)).map((opening) => opening.outline.toReversed()),
  );
  shape.triangles(
    points.map(([x, y]): Vector3Tuple => [x, y, 0]),
    order,
    painted,
  );
  for (const opening of openings) opening.fill(shape, painted);
}

const leftOf = ({ outline }: Opening) => Math.min(...outline.map(([x]) => x));

/** An opening's outline from its bottom left over the top to its bottom right. */
function notch(outline: readonly Point2[]): readonly Point2[] {
  const clockwise = outline.toReversed();
  const foot = clockwise.filter(([, y]) => y < 0.001).toSorted(([a], [b]) => a - b)[0];
  const start = foot ? clockwise.indexOf(foot) : 0;
  return [...clockwise.slice(start), ...clockwise.slice(0, start)];
}

export interface VolumeOptions {
  readonly front?: readonly Opening[];
  readonly back?: readonly Opening[];
  readonly left?: readonly Opening[];
  readonly right?: readonly Opening[];
  /** Axis of the ridge; the two walls across it are gabled. */
  readonly ridge?: 'x' | 'z';
  /** The gable's shape; points run from back to front, or from left to right. */
  readonly rise?: Gable;
  /** How much higher the back wall is than the front, for a lean-to roof. */
  readonly lean?: number;
  /** A stone base around the walls, interrupted at doors. */
  readonly plinth?: Paint;
  /** Boards or stones at the corners. */
  readonly corners?: Paint;
}

const PLINTH = { height: 0.4, out: 0.07 } as const;

/** Four walls centred on (x, z), without a top. */
export function volume(
  shape: Shape,
  [x, y, z]: Vector3Tuple,
  [width, height, depth]: Vector3Tuple,
  paint: Paint,
  options: VolumeOptions = {},
): void {
  const { front = [], back = [], left = [], right = [], lean = 0, plinth, corners } = options;
  const ridge = lean > 0 ? 'x' : options.ridge;
  const rise: Gable = lean > 0 ? [[-depth / 2, lean]] : (options.rise ?? 0);
  const mirrored = typeof rise === 'number' ? rise : rise.map(([u, v]): Point2 => [-u, v]).toReversed();
  const sides = [
    { openings: front, yaw: 0, out: depth / 2, width, gable: ridge === 'z' ? rise : 0 },
    { openings: right, yaw: Math.PI / 2, out: width / 2, width: depth, gable: ridge === 'x' ? mirrored : 0 },
    { openings: back, yaw: Math.PI, out: depth / 2, width, gable: ridge === 'z' ? mirrored : 0 },
    { openings: left, yaw: -Math.PI / 2, out: width / 2, width: depth, gable: ridge === 'x' ? rise : 0 },
  ];
  for (const side of sides) {
    const at: Vector3Tuple = [x + Math.sin(side.yaw) * side.out, y, z + Math.cos(side.yaw) * side.out];
    shape.within({ at, yaw: side.yaw }, () => {
      wall(shape, side.width, side.openings === back ? height + lean : height, paint, side);
      if (plinth) drawPlinth(shape, side.width, side.openings, plinth);
    });
  }
  // The underside of a storey that may overhang the one below.
  box(shape, [x, y, z], [width, 0, depth], paint, { without: ['top', 'front', 'back', 'left', 'right'] });
  if (corners) {
    for (const [cx, cz] of [
      [-1, -1],
      [-1, 1],
      [1, -1],
      [1, 1],
    ] as const) {
      const at: Vector3Tuple = [x + cx * (width / 2 - 0.07), y, z + cz * (depth / 2 - 0.07)];
      box(shape, at, [0.2, height, 0.2], corners, {
        without: ['top', 'bottom', cx > 0 ? 'left' : 'right', cz > 0 ? 'back' : 'front'],
      });
    }
  }
}

/** A stone base along a wall, interrupted at doors. */
export function drawPlinth(shape: Shape, width: number, openings: readonly Opening[], paint: Paint): void {
  const doors = openings.filter(reachesGround).toSorted((a, b) => leftOf(a) - leftOf(b));
  let from = -width / 2 - PLINTH.out;
  const strip = (to: number) => {
    if (to > from) {
      const at: Vector3Tuple = [(from + to) / 2, 0, PLINTH.out / 2];
      box(shape, at, [to - from, PLINTH.height, PLINTH.out], paint, { without: ['back', 'bottom'] });
    }
  };
  for (const { outline } of doors) {
    const edges = outline.map(([x]) => x);
    strip(Math.min(...edges) - 0.02);
    from = Math.max(...edges) + 0.02;
  }
  strip(width / 2 + PLINTH.out);
}
