/*
 * Draws a traffic cone, a striped barrier and a fence panel, each standing on y 0 and centred on
 * the origin. Solids give the bodies, and single faces add what needs its own colour or light,
 * such as the barrier's stripes and the fence's cloth. Where such faces cover a solid, the solid
 * leaves out its own sides there, so that no two surfaces share a plane.
 */
import type { Vector3Tuple } from '#core/vector.ts';
import { rectangle } from '../geometry/outline.ts';
import { lit, type Shape } from '../geometry/shape.ts';
import { box, lathe, repeat } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';

export const cone: DrawModel = (shape) => {
  box(shape, [0, 0, 0], [0.42, 0.05, 0.42], 'orange', { bevel: 0.03 });
  // Each row is lower radius and height, then upper radius and height. A row starts with the
  // values that end the one before, which keeps the cone closed.
  const bands = [
    [0.16, 0.05, 0.125, 0.25, 'orange'],
    [0.125, 0.25, 0.09, 0.45, 'white'],
    [0.09, 0.45, 0.035, 0.76, 'orange'],
  ] as const;
  for (const [r0, y0, r1, y1, color] of bands)
    lathe(
      shape,
      [0, 0, 0],
      [
        [r0, y0],
        [r1, y1],
      ],
      10,
      color,
    );
  // Both profile points have the same height, so this is a flat disc that closes the tip; half
  // shade makes it look like a hole.
  lathe(
    shape,
    [0, 0.76, 0],
    [
      [0.035, 0],
      [0, 0],
    ],
    10,
    { color: 'orange', shade: 0.5 },
    { facets: true },
  );
};

/** Diagonal stripes on both sides of a board. */
function stripes(shape: Shape, width: number, y0: number, y1: number, depth: number, count: number): void {
  // The slant must not exceed one step, or the upper left corner stays bare. The upper board has
  // 0.208 against a step of 0.243.
  const slant = (y1 - y0) * 0.8;
  const step = width / count;
  const clamp = (x: number) => Math.max(-width / 2, Math.min(width / 2, x));
  for (const side of [1, -1]) {
    shape.within({ yaw: side > 0 ? 0 : Math.PI }, () => {
      // Stripe -1 fills the triangle that the slant leaves at the upper left. On the upper board
      // its lower corners both clamp to -0.85 and its upper edge runs from -0.85 to -0.642.
      // Corners that coincide cost nothing, as the shape skips triangles without area.
      for (let i = -1; i <= count; i++) {
        const [a, b] = [-width / 2 + i * step, -width / 2 + (i + 1) * step];
        const corners: Vector3Tuple[] = [
          [clamp(a), y0, depth / 2],
          [clamp(b), y0, depth / 2],
          [clamp(b + slant), y1, depth / 2],
          [clamp(a + slant), y1, depth / 2],
        ];
        shape.face(corners, i % 2 === 0 ? 'red' : 'white');
      }
    });
  }
}

export const barrier: DrawModel = (shape) => {
  for (const x of [-0.68, 0.68]) {
    for (const z of [-1, 1]) {
      // The pitch has the opposite sign to z, so the legs lean inwards: from z 0.28 at the foot to
      // about 0.01 at the top.
      shape.within({ at: [x, 0, z * 0.28], pitch: -z * 0.26 }, () =>
        box(shape, [0, 0, 0], [0.07, 1.04, 0.05], 'white', { without: ['top'] }),
      );
    }
    lathe(
      shape,
      [x, 1.04, 0],
      [
        [0.05, 0],
        [0.07, 0.05],
        [0.07, 0.17],
        [0, 0.2],
      ],
      6,
      'yellow',
      { facets: true },
    );
  }
  for (const [y0, y1, width] of [
    [0.72, 0.98, 1.7],
    [0.32, 0.52, 1.6],
  ] as const) {
    const depth = 0.14;
    stripes(shape, width, y0, y1, depth, 7);
    // The stripes already lie at half the depth in front and behind, so the box adds just the
    // other sides.
    box(shape, [0, y0, 0], [width, y1 - y0, depth], 'white', { without: ['front', 'back'] });
  }
};

/** A construction fence panel: cloth below, bars above, on concrete feet. */
export const siteFence: DrawModel = (shape) => {
  const half = 1.5;
  // The posts' outer sides are exactly at 1.5 and the feet end just short of that, so panels 3 m
  // apart meet without overlap.
  for (const x of [-half + 0.03, half - 0.03]) {
    box(shape, [x, 0.04, 0], [0.06, 2.0, 0.06], 'steel');
    box(shape, [x * 0.94, 0, 0], [0.22, 0.14, 0.66], 'concrete', { bevel: 0.03 });
  }
  // The rails are 2.88 long, the gap between the posts, so their ends stay hidden.
  for (const y of [0.24, 1.98])
    box(shape, [0, y, 0], [half * 2 - 0.12, 0.06, 0.05], 'steel', { without: ['left', 'right'] });
  repeat(8, -half + 0.33, half - 0.33, (x) =>
    box(shape, [x, 1.5, 0], [0.03, 0.48, 0.03], 'steel', { without: ['top', 'bottom'] }),
  );
  for (const [y0, y1, color] of [
    [0.3, 1.2, 'blue'],
    [1.2, 1.5, 'white'],
  ] as const) {
    for (const side of [1, -1]) {
      // Changing the sign of both x and z is a half turn, not a mirror image, so the same corner
      // order faces outwards on either side.
      const edge = rectangle(-half + 0.06, y0, half - 0.06, y1).map(
        ([x, y]): Vector3Tuple => [x * side, y, side * 0.02],
      );
      shape.face(edge, lit(color, y0, y1, 0.85, 1));
    }
  }
  // Covers the 4 cm gap between the two sheets of cloth, seen from above.
  shape.face(
    [
      [-half + 0.06, 1.5, -0.02],
      [-half + 0.06, 1.5, 0.02],
      [half - 0.06, 1.5, 0.02],
      [half - 0.06, 1.5, -0.02],
    ],
    'white',
  );
};
