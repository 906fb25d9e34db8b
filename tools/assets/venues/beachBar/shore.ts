// Cover on the beach: an upturned boat, sandbags and driftwood.
import type { Vector3Tuple } from '#core/vector.ts';
import type { Point2 } from '../../geometry/outline.ts';
import { lit, type Paint, type Shape } from '../../geometry/shape.ts';
import { beam, box, lathe, repeat, rod, tube } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import type { ColorName } from '../../palette/colors.ts';

/** Along the hull, from stern to bow: where, half the width at the gunwale, and the height of the keel. */
const STATIONS = [
  [-1.65, 0.56, 0.9],
  [-0.9, 0.76, 0.98],
  [0, 0.82, 1],
  [0.8, 0.66, 0.98],
  [1.4, 0.34, 0.88],
  [1.75, 0.03, 0.6],
] as const;
/** From the gunwale up to the keel: parts of the width and of the height. */
const STRAKES = [
  [1, 0],
  [0.98, 0.3],
  [0.86, 0.58],
  [0.58, 0.84],
  [0, 1],
] as const;
const HULL: readonly ColorName[] = ['white', 'white', 'blue', 'red'];

/** A point of the hull; `side` is 1, -1 or 0 for the middle plane. */
function hullPoint(station: number, strake: number, side: number): Vector3Tuple {
  const [x, half, height] = STATIONS[station] ?? [0, 0, 0];
  const [out, up] = STRAKES[strake] ?? [0, 0];
  return [x, up * height, side * out * half];
}

/** One side of the hull, with its half of the stern. */
function hullSide(shape: Shape, side: 1 | -1): void {
  HULL.forEach((color, strake) => {
    const face = (corners: readonly Vector3Tuple[], paint: Paint) =>
      shape.face(side > 0 ? corners : corners.toReversed(), paint);
    for (let station = 0; station < STATIONS.length - 1; station++) {
      const corners = [
        hullPoint(station, strake, side),
        hullPoint(station + 1, strake, side),
        hullPoint(station + 1, strake + 1, side),
        hullPoint(station, strake + 1, side),
      ];
      face(corners, { color, shade: 0.8 + 0.05 * strake });
    }
    const stern = [
      hullPoint(0, strake, side),
      hullPoint(0, strake + 1, side),
      hullPoint(0, strake + 1, 0),
      hullPoint(0, strake, 0),
    ];
    face(stern, 'timber');
  });
}

/** It lies keel up, its oars beside it. */
export const upturnedBoat: DrawModel = (shape) => {
  hullSide(shape, 1);
  hullSide(shape, -1);
  STATIONS.slice(1).forEach(([x1, half1, y1], n) => {
    const [x0, half0, y0] = STATIONS[n] ?? [0, 0, 0];
    beam(shape, [x0, y0, 0], [x1, y1, 0], [0.1, 0.08], 'timberDark');
    for (const side of [1, -1])
      beam(shape, [x0, 0.05, side * half0], [x1, 0.05, side * half1], [0.1, 0.09], 'timberDark');
  });
  for (const [z, tilt] of [
    [0.98, 0.04],
    [1.1, -0.05],
  ] as const) {
    rod(shape, [-1.2, 0.05, z], [0.9, 0.05, z + tilt], 0.03, 5, 'timber');
    box(shape, [1.15, 0.03, z + tilt], [0.55, 0.04, 0.16], 'yellow');
  }
};

/** A filled bag with flat sides, 1 m in each direction. */
const BAG: readonly Point2[] = [
  [0.5, 0],
  [0.54, 0.45],
  [0.49, 0.88],
  [0, 1],
];

/** Breast-high, in five layers, bent towards -Z. */
export const sandbags: DrawModel = (shape) => {
  const [layers, height, width, radius] = [5, 0.21, 0.62, 3.2];
  for (let layer = 0; layer < layers; layer++) {
    const bags = layer % 2 === 0 ? 4 : 3;
    const half = ((bags - 1) * width) / 2 / radius;
    repeat(bags, -half, half, (angle, n) => {
      const at: Vector3Tuple = [Math.sin(angle) * radius, layer * height, (Math.cos(angle) - 1) * radius];
      const yaw = angle + 0.07 * Math.sin(n * 5 + layer * 2);
      const bright = 0.82 + shape.random() * 0.18;
      shape.within({ at, yaw, scale: [width * 1.24, height * 1.16, 0.54] }, () =>
        shape.within({ yaw: Math.PI / 8 }, () =>
          lathe(shape, [0, 0, 0], BAG, 8, lit('sand', 0, 0.8, 0.5, bright)),
        ),
      );
    });
  }
};

/** A bleached trunk along a path, with sawn or broken ends. */
function trunk(
  shape: Shape,
  path: readonly Vector3Tuple[],
  [thick, thin]: readonly [thick: number, thin: number],
): void {
  const radius = (part: number) => thick + (thin - thick) * part;
  tube(shape, path, radius, 7, 'timberGrey');
  const ends = [
    { at: path[0], from: path[1], size: thick },
    { at: path.at(-1), from: path.at(-2), size: thin },
  ];
  for (const { at, from, size } of ends) {
    if (!at || !from) continue;
    const tip = (axis: 0 | 1 | 2) => at[axis] + (at[axis] - from[axis]) * 0.1;
    rod(shape, at, [tip(0), tip(1), tip(2)], [size, 0], 7, 'barkPale');
  }
}

/** Trunks that the sea left behind, breast-high, one with its roots. */
export const driftwood: DrawModel = (shape) => {
  trunk(
    shape,
    [
      [-1.45, 0.38, 0.3],
      [-0.5, 0.3, 0.24],
      [0.5, 0.28, 0.36],
      [1.4, 0.2, 0.3],
    ],
    [0.38, 0.2],
  );
  trunk(
    shape,
    [
      [1.5, 0.3, -0.3],
      [0.3, 0.3, -0.38],
      [-1.2, 0.24, -0.28],
    ],
    [0.33, 0.24],
  );
  trunk(
    shape,
    [
      [1.3, 0.78, 0],
      [0.2, 0.8, 0.04],
      [-0.7, 0.82, -0.05],
      [-1.4, 0.9, 0.02],
    ],
    [0.3, 0.2],
  );
  const roots = 7;
  for (let n = 0; n < roots; n++) {
    const angle = (n * 2 * Math.PI) / roots + 0.3;
    const [up, side] = [Math.sin(angle), Math.cos(angle)];
    const reach = 0.55 + 0.15 * (n % 3);
    const tip: Vector3Tuple = [-1.75, Math.max(0.03, 0.38 + up * reach), 0.3 + side * reach];
    rod(shape, [-1.35, 0.38 + up * 0.2, 0.3 + side * 0.2], tip, [0.13, 0.02], 5, 'timberGrey');
  }
  rod(shape, [0.5, 0.95, 0.05], [0.85, 1.35, 0.3], [0.07, 0.015], 5, 'timberGrey');
};
