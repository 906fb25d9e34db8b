// A house of two storeys made of the building kit, on the ground around the origin.
import { doorFromObject } from '#content/documents/doorFromObject.ts';
import type { MapObject } from '#content/documents/mapDocument.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { PIECES } from '../tools/assets/construction/pieces.ts';

/** A piece, the middle of its base, and quarter turns to the left. */
export type PlacedPiece = readonly [piece: string, base: Vector3Tuple, turns?: number];

const FLOOR = 0.2;
const STOREY = 3;
const ROOF = 2 * STOREY;

const POSTS = [-1.5, 4.5].flatMap((x) => [-1.5, 4.5].map((z) => [x, z] as const));

/** The pieces stand on a grid of 3 m. The front door faces +Z. */
export const HOUSE: readonly PlacedPiece[] = [
  ...[0, 3].flatMap((x) => [0, 3].map((z): PlacedPiece => ['floor', [x, 0, z]])),
  ['wall-window', [0, FLOOR, 4.5]],
  ['wall-door', [3, FLOOR, 4.5]],
  ['wall', [0, FLOOR, -1.5], 2],
  ['wall-window', [3, FLOOR, -1.5], 2],
  ['wall', [-1.5, FLOOR, 0], 3],
  ['wall-wide-window', [-1.5, FLOOR, 3], 3],
  ['wall-window', [4.5, FLOOR, 0], 1],
  ['wall', [4.5, FLOOR, 3], 1],
  ['stairs', [-0.75, FLOOR, 0.75]],

  ...[0, 3].map((z): PlacedPiece => ['floor', [3, STOREY, z]]),
  ...[0, 3].map((z): PlacedPiece => ['floor-narrow', [0.75, STOREY, z], 1]),
  ['floor-small', [-0.75, STOREY, 3.75]],
  ['railing', [0, STOREY + FLOOR, 1.5], 1],
  ['wall-window', [0, STOREY + FLOOR, 4.5]],
  ['wall-window', [3, STOREY + FLOOR, 4.5]],
  ['wall', [0, STOREY + FLOOR, -1.5], 2],
  ['wall-window', [3, STOREY + FLOOR, -1.5], 2],
  ['wall-window', [-1.5, STOREY + FLOOR, 0], 3],
  ['wall', [-1.5, STOREY + FLOOR, 3], 3],
  ['wall', [4.5, STOREY + FLOOR, 0], 1],
  ['wall-wide-window', [4.5, STOREY + FLOOR, 3], 1],
  ...[FLOOR, STOREY + FLOOR].flatMap((y) => POSTS.map(([x, z]): PlacedPiece => ['post', [x, y, z]])),

  ...[0, 3].flatMap((x): PlacedPiece[] => [
    ['roof', [x, ROOF, 0], 2],
    ['roof', [x, ROOF, 3]],
  ]),
  ...[-1.5, 4.5].flatMap((x): PlacedPiece[] => [
    ['gable', [x, ROOF, 0], 3],
    ['gable', [x, ROOF, 3], 1],
  ]),

  ['table', [3.2, FLOOR, 0.4]],
  ['chair', [2.7, FLOOR, -0.3]],
  ['chair', [3.6, FLOOR, 1.2], 2],
  ['shelf', [0.9, FLOOR, -1.2]],
  ['lamp-table', [3.7, FLOOR + 0.75, 0.4]],
  ['bed', [3.8, STOREY + FLOOR, -0.3]],
  ['lamp-floor', [2.8, STOREY + FLOOR, -1]],
  ['lamp-wall', [4.1, 1.9, 4.73]],
  ['fence', [0, 0, 9]],
  ['fence', [6, 0, 9]],
  ['ramp', [9, 0, 3]],
];

/** The pieces as objects of a map whose ground has the given height. */
export const mapPieces = (pieces: readonly PlacedPiece[], ground = 0): MapObject[] =>
  pieces.map(([name, [x, y, z], turns = 0], n) => {
    const { size = [1, 1, 1], label = name } = PIECES[name] ?? {};
    return {
      id: `piece-${n}`,
      type: 'prop',
      label,
      asset: `construction:${name}`,
      position: [x, ground + y + size[1] / 2, z],
      size: [...size],
      yaw: (turns * Math.PI) / 2,
      color: 0xffffff,
    };
  });

/** Where a house stands: turned to the left by `yaw` radians, with its own origin at x, z. */
export interface Plot {
  readonly x: number;
  readonly z: number;
  readonly yaw: number;
}

/** Where a point of the house is in the world. */
export const onPlot = ({ x, z, yaw }: Plot, point: Vector3Tuple): V =>
  new V(...point).applyAxisAngle(new V(0, 1, 0), yaw).add(new V(x, 0, z));

/** The objects of a house on each plot, with the kit's door in its front doorway. */
export const housesWithDoors = (plots: readonly Plot[]): MapObject[] =>
  plots.flatMap((plot, n) =>
    mapPieces([...HOUSE, ['door', [3, FLOOR, 4.5]]]).map((piece) => {
      const { id, position, yaw, ...object } =
        piece.asset === 'construction:door' ? doorFromObject(piece) : piece;
      return {
        ...object,
        id: `house-${n}-${id}`,
        position: onPlot(plot, position).toArray(),
        yaw: yaw + plot.yaw,
      };
    }),
  );
