// What stands on the pavement around the café.
import type { Vector3Tuple } from '#core/vector.ts';
import { plate } from '../../buildings/glass.ts';
import { lettering } from '../../buildings/lettering.ts';
import { type Blob3D, blobFaces } from '../../geometry/blob.ts';
import type { Point2 } from '../../geometry/outline.ts';
import { lit, type Shape } from '../../geometry/shape.ts';
import { box, lathe, repeat } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import type { ColorName } from '../../palette/colors.ts';

const COVERS: readonly ColorName[] = [
  'red',
  'yellow',
  'white',
  'blue',
  'pink',
  'orange',
  'teal',
  'cream',
  'navy',
];

/** Magazines in rows, facing +Z. */
function magazines(shape: Shape, [x, y, z]: Vector3Tuple, width: number, rows: number, first: number): void {
  // Rounding down leaves each cover, 0.22 wide, a slot of at least 0.27 or so: a width of 1.6
  // gives 5 magazines, 1.2 gives 4.
  const count = Math.floor(width / 0.27);
  for (let row = 0; row < rows; row++) {
    const base = y + row * 0.36;
    // The ledge reaches from 0.03 below `base` to 0.06 above it and stands 0.03 in front of the
    // covers, so it hides their lower edges, which start at `base + 0.02`.
    box(shape, [x, base - 0.03, z + 0.03], [width, 0.09, 0.06], 'rubber', { without: ['back'] });
    repeat(count, x - width / 2 + 0.13, x + width / 2 - 0.13, (at, n) => {
      // Steps of 2 through nine colours don't repeat within nine magazines, and 4 per row shifts
      // the row above. With `first` 1, row 0 takes indices 1, 3, 5, 7, 0 and row 1 starts at 5.
      // `first` must not be negative, or the remainder can be negative too and the cover falls
      // back to white.
      const color = COVERS[(first + row * 4 + n * 2) % COVERS.length] ?? 'white';
      plate(shape, [at - 0.11, base + 0.02], [at + 0.11, base + 0.31], z + 0.03, color);
      // The title bar lies 0.004 in front of the cover; in the same plane the two would flicker.
      plate(shape, [at - 0.08, base + 0.22], [at + 0.08, base + 0.28], z + 0.034, 'rubber');
    });
  }
}

/** A newspaper kiosk, with its hatch at the front and magazines all around. */
export const kiosk: DrawModel = (shape) => {
  const [width, depth, height] = [1.9, 1.4, 2.35];
  box(shape, [0, 0, 0], [width + 0.06, 0.14, depth + 0.06], 'rubber');
  box(shape, [0, 0.14, 0], [width, height - 0.14, depth], lit('navy', 0, height, 0.7, 1), {
    without: ['top'],
  });
  plate(shape, [-0.62, 1.12], [0.62, 1.95], depth / 2 + 0.006, 'room');
  for (const x of [-0.66, 0.66]) box(shape, [x, 1.08, depth / 2], [0.07, 0.92, 0.08], 'trim');
  // The shelf's top is at 1.08, where the piles of papers below start. Its back edge is sunk 0.05
  // into the wall.
  box(shape, [0, 1.02, depth / 2 + 0.12], [1.5, 0.06, 0.34], 'timber');
  for (const [x, color] of [
    [-0.45, 'white'],
    [0, 'cream'],
    [0.42, 'mist'],
  ] as const)
    box(shape, [x, 1.08, depth / 2 + 0.13], [0.3, 0.07 + Math.abs(x) * 0.1, 0.24], color);
  // Only two rows fit under the shelf: the upper covers end at 0.95, the shelf begins at 1.02.
  magazines(shape, [0, 0.28, depth / 2], 1.6, 2, 1);
  // `out` is the distance from the centre to the wall that the turn faces, `length` the run of
  // that wall. Adding 12 keeps the first colour positive for the negative yaw: `Math.round(-4.71)
  // + 12` is 7.
  for (const [yaw, out, length] of [
    [Math.PI / 2, width / 2, depth],
    [-Math.PI / 2, width / 2, depth],
    [Math.PI, depth / 2, width],
  ] as const)
    shape.within({ yaw }, () => magazines(shape, [0, 0.5, out], length - 0.2, 4, Math.round(yaw * 3) + 12));
  const roof: readonly Point2[] = [
    [1.62, height],
    [1.66, height + 0.3],
    [1.2, height + 0.42],
    [0.3, height + 0.75],
    [0, height + 0.8],
  ];
  const soffit: readonly Point2[] = [
    [0, height],
    [1.62, height],
  ];
  // The scale has to stay outside the turn. The four-sided roof is first turned so that its sides
  // run along the walls, then flattened along Z; the other way round it would be squeezed along a
  // diagonal into a rhombus.
  shape.within({ scale: [1, 1, 0.78] }, () =>
    shape.within({ yaw: Math.PI / 4 }, () => {
      lathe(shape, [0, 0, 0], roof, 4, 'copper', { facets: true });
      lathe(shape, [0, 0, 0], soffit, 4, { color: 'trim', shade: 0.7 }, { facets: true });
    }),
  );
  // The eaves come out to 1.66 / √2 × 0.78 ≈ 0.916 along Z, so letters at 0.93 stand just clear of
  // them. Change the roof's radius or scale and this has to follow.
  for (const yaw of [0, Math.PI])
    shape.within({ yaw }, () => lettering(shape, [0, height + 0.07, 0.93], 'NEWS', 0.17, 'room'));
};

/** A round advertising column. */
export const advertisingColumn: DrawModel = (shape) => {
  const [radius, height] = [0.62, 2.5];
  const body: readonly Point2[] = [
    [radius + 0.1, 0],
    [radius + 0.1, 0.25],
    [radius, 0.32],
    [radius, height],
  ];
  lathe(shape, [0, 0, 0], body, 12, lit('slateDark', 0, height, 0.7, 1), { facets: true });
  const light: readonly Point2[] = [
    [radius + 0.02, height - 0.12],
    [radius + 0.02, height],
  ];
  lathe(shape, [0, 0, 0], light, 12, 'room', { facets: true });
  const cap: readonly Point2[] = [
    [radius, height],
    [radius + 0.16, height + 0.04],
    [radius + 0.16, height + 0.18],
    [radius, height + 0.22],
    [radius * 0.55, height + 0.5],
    [0.07, height + 0.62],
    [0.07, height + 0.75],
    [0, height + 0.85],
  ];
  lathe(shape, [0, 0, 0], cap, 12, 'teal', { facets: true });
  const posters: readonly (readonly [ground: ColorName, figure: ColorName])[] = [
    ['red', 'cream'],
    ['yellow', 'navy'],
    ['cream', 'teal'],
    ['navy', 'orange'],
    ['white', 'red'],
    ['orange', 'purple'],
  ];
  // A poster spans two of the twelve sides.
  const out = radius * Math.cos(Math.PI / 12) + 0.012;
  // Radii run to the corners of the twelve-sided column. The middle of a side is only 0.62 × cos
  // 15° ≈ 0.599 from the axis, and half its width is 0.62 × sin 15° ≈ 0.16.
  const half = radius * Math.sin(Math.PI / 12);
  // Six posters of two sides each go once around. Their edges vary with `n`, but the highest top,
  // 2.36, stays below the lit band that begins at 2.38.
  posters.forEach(([ground, figure], n) => {
    const y0 = 0.5 + (n % 2) * 0.12;
    const y1 = 2.2 + (n % 3) * 0.08;
    for (const side of [0, 1]) {
      shape.within({ yaw: ((2 * n + side + 0.5) * Math.PI) / 6 }, () => {
        // The two halves meet at the corner they share, and each leaves 0.03 free at its outer
        // edge, which makes a gap of 0.06 between neighbouring posters.
        const [a, b] = side ? [-half, half - 0.03] : [0.03 - half, half];
        plate(shape, [a, y0], [b, y1], out, ground);
        // The figure also runs up to the shared corner from both sides, so it reads as one shape
        // folded around it.
        plate(shape, [side ? a : -half / 3, y0 + 0.5], [side ? half / 3 : b, y1 - 0.45], out + 0.006, figure);
        plate(
          shape,
          [a + (side ? 0 : 0.06), y1 - 0.25],
          [b - (side ? 0.06 : 0), y1 - 0.12],
          out + 0.006,
          figure,
        );
      });
    }
  });
};

/** Breast-high shrubs in a steel trough. */
export const planter: DrawModel = (shape) => {
  const [width, depth, rim] = [1.9, 0.62, 0.58];
  box(shape, [0, 0, 0], [width - 0.1, 0.06, depth - 0.1], 'rubber');
  box(shape, [0, 0.06, 0], [width, rim - 0.06, depth], lit('slateDark', 0, rim, 0.75, 1), { bevel: 0.02 });
  box(shape, [0, rim - 0.1, 0], [width + 0.04, 0.06, depth + 0.04], 'rubber');
  const shrubs = Array.from(
    { length: 4 },
    (_, n): Blob3D => ({
      at: [-0.69 + n * 0.46, rim + 0.12, (n % 2) * 0.06 - 0.03],
      size: [0.33, 0.37 - (n % 2) * 0.04, 0.31],
      detail: 1,
    }),
  );
  // Faces wholly below the soil line, `rim - 0.02`, are dropped as hidden in the trough. Those
  // that cross it stay, so no gap shows along the rim.
  for (const { corners, blob } of blobFaces(shrubs, 0.08, shape.random)) {
    if (corners.every(([, y]) => y < rim - 0.02)) continue;
    // The shrubs alternate between z −0.03 and +0.03, so the sign of z gives every second one the
    // lighter green.
    shape.face(corners, lit(blob.at[2] > 0 ? 'leaf' : 'leafDeep', rim, rim + 0.5, 0.65, 1));
  }
};
