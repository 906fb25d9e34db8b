import type { Vector3Tuple } from '#core/vector.ts';
import { Vector3 } from '#scene/three.ts';
import { type Blob3D, blobFaces } from '../geometry/blob.ts';
import { lit, type Shape } from '../geometry/shape.ts';
import { rod, tube } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import type { ColorName } from '../palette/colors.ts';

export interface Leaves {
  readonly low: ColorName;
  readonly middle: ColorName;
  readonly high: ColorName;
}

/**
 * A tree crown with baked shading: upward faces are light, downward ones dark. Normals are blended towards a sphere, so
 * that the crown shades as one soft volume.
 */
export function crown(shape: Shape, blobs: readonly Blob3D[], leaves: Leaves): void {
  const bottom = Math.min(...blobs.map(({ at, size }) => at[1] - size[1]));
  const top = Math.max(...blobs.map(({ at, size }) => at[1] + size[1]));
  const center = new Vector3(0, bottom + (top - bottom) * 0.35, 0);
  for (const { blob, corners } of blobFaces(blobs, 0.08, shape.random)) {
    const points = corners.map((corner) => new Vector3(...corner));
    const [a = center, b = center, c = center] = points;
    const flat = b.clone().sub(a).cross(c.clone().sub(a)).normalize();
    const middle = (a.y + b.y + c.y) / 3;
    const height = (middle - bottom) / (top - bottom);
    const tone = flat.y * 0.55 + height * 0.6 + (shape.random() - 0.5) * 0.2;
    const color = tone > 0.72 ? leaves.high : tone > 0.05 ? leaves.middle : leaves.low;
    const normals = points.map((point) => {
      const round = point
        .clone()
        .sub(new Vector3(...blob.at))
        .normalize();
      return point
        .clone()
        .sub(center)
        .normalize()
        .add(round)
        .addScaledVector(flat, 1.1)
        .normalize()
        .toArray();
    });
    const shade = (_x: number, y: number) =>
      0.7 + 0.2 * ((y - bottom) / (top - bottom)) + 0.14 * ((y - blob.at[1]) / blob.size[1]);
    shape.face(corners, { color, shade }, normals);
  }
}

/** A ring of blobs around the trunk, at varying heights. */
const ring = (
  count: number,
  radius: number,
  height: number,
  size: Vector3Tuple,
  turn: number,
): readonly Blob3D[] =>
  Array.from({ length: count }, (_, i) => {
    const angle = ((i + turn) * 2 * Math.PI) / count;
    return {
      at: [Math.sin(angle) * radius, height + ((i % 3) - 1) * 0.16, Math.cos(angle) * radius],
      size,
      detail: 1,
    };
  });

export const GREEN: Leaves = { low: 'leafDeep', middle: 'leaf', high: 'leafLight' };
const YOUNG: Leaves = { low: 'leaf', middle: 'leafYoung', high: 'leafPale' };

const large: DrawModel = (shape) => {
  const bark = lit('bark', 0, 4, 0.75, 1);
  const trunk: readonly Vector3Tuple[] = [
    [0.04, 0, 0],
    [0, 0.35, 0],
    [0.02, 1.6, 0.03],
    [-0.04, 2.8, 0],
    [0.05, 4.2, -0.05],
  ];
  tube(shape, trunk, (part) => 0.34 - 0.4 * Math.min(part, 0.25) - 0.12 * part, 6, bark);
  for (const end of [
    [1.2, 3.6, 0.5],
    [-1.1, 3.5, 0.7],
    [0.1, 3.7, -1.2],
  ] as const) {
    rod(shape, [-0.03, 2.3, 0], end, [0.13, 0.06], 4, bark);
  }
  crown(
    shape,
    [
      { at: [0, 4.75, 0], size: [1.75, 1.6, 1.75], detail: 1 },
      ...ring(4, 1.3, 4.0, [1.3, 1.05, 1.3], 0.2),
      ...ring(3, 0.85, 5.65, [1.15, 1.0, 1.15], 0.65),
      { at: [0.1, 6.5, -0.1], size: [1.05, 0.95, 1.05], detail: 1 },
    ],
    GREEN,
  );
};

const small: DrawModel = (shape) => {
  const trunk: readonly Vector3Tuple[] = [
    [0.03, 0, 0],
    [0, 0.3, 0],
    [0.06, 1.6, 0.02],
    [-0.02, 3.1, 0],
  ];
  tube(shape, trunk, (part) => 0.15 - 0.07 * part, 5, lit('barkPale', 0, 3.1, 0.8, 1));
  crown(
    shape,
    [
      // High enough for people to walk under the smallest ones.
      ...ring(3, 0.48, 3.25, [0.95, 0.9, 0.95], 0.35),
      { at: [0.05, 4.3, 0.05], size: [0.95, 1.15, 0.95], detail: 1 },
    ],
    YOUNG,
  );
};

/** The city's trees have crowns above the camera that follows a tank: lower ones would fill its view. */
const tall: DrawModel = (shape) => {
  const bark = lit('bark', 0, 7, 0.75, 1);
  const trunk: readonly Vector3Tuple[] = [
    [0.04, 0, 0],
    [0, 0.35, 0],
    [0.02, 3, 0.03],
    [-0.04, 5.8, 0],
    [0.05, 8.5, -0.05],
  ];
  tube(shape, trunk, (part) => 0.34 - 0.4 * Math.min(part, 0.25) - 0.12 * part, 6, bark);
  for (const end of [
    [1.2, 7.7, 0.5],
    [-1.1, 7.6, 0.7],
    [0.1, 7.8, -1.2],
  ] as const) {
    rod(shape, [-0.03, 5.4, 0], end, [0.13, 0.06], 4, bark);
  }
  crown(
    shape,
    [
      { at: [0, 9.1, 0], size: [1.75, 1.9, 1.75], detail: 1 },
      ...ring(4, 1.3, 8.2, [1.3, 1.15, 1.3], 0.2),
      ...ring(3, 0.85, 10.1, [1.15, 1.2, 1.15], 0.65),
      { at: [0.1, 11.2, -0.1], size: [1.05, 1.15, 1.05], detail: 1 },
    ],
    GREEN,
  );
};

const slender: DrawModel = (shape) => {
  const trunk: readonly Vector3Tuple[] = [
    [0.03, 0, 0],
    [0, 0.3, 0],
    [0.06, 3.6, 0.02],
    [-0.02, 7.7, 0],
  ];
  const bark = lit('barkPale', 0, 7, 0.8, 1);
  tube(shape, trunk, (part) => 0.3 - 0.5 * Math.min(part, 0.3) - 0.07 * part, 5, bark);
  for (const end of [
    [0.45, 7.4, 0.5],
    [-0.65, 7.4, 0.15],
    [0.2, 7.4, -0.6],
  ] as const) {
    rod(shape, [0.01, 5.9, 0], end, [0.07, 0.04], 4, bark);
  }
  crown(
    shape,
    [
      ...ring(3, 0.48, 8.1, [0.95, 1.25, 0.95], 0.35),
      { at: [0.05, 9.7, 0.05], size: [0.95, 1.7, 0.95], detail: 1 },
    ],
    YOUNG,
  );
};

export const TREES: Readonly<Record<string, DrawModel>> = {
  'tree-large': large,
  'tree-small': small,
  'tree-tall': tall,
  'tree-slender': slender,
};
