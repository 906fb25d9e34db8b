// What waits for the customs officers, inside and on the quay: cover of both heights.
import { plate } from '../../buildings/glass.ts';
import { lettering } from '../../buildings/lettering.ts';
import type { Point2 } from '../../geometry/outline.ts';
import { lit, type Shape } from '../../geometry/shape.ts';
import { beam, box, extrude, lathe, repeat, rod, tube } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import type { ColorName } from '../../palette/colors.ts';
import { ropeCoil } from '../rigging.ts';
import { fullSack } from '../sacks.ts';

/**
 * The top of the boards is at 0.13, the height at which `sackPallet` starts its first layer.
 */
function pallet(shape: Shape, width: number, depth: number): void {
  repeat(3, -width / 2 + 0.07, width / 2 - 0.07, (x) =>
    box(shape, [x, 0, 0], [0.12, 0.1, depth], 'timberDark'),
  );
  repeat(6, -depth / 2 + 0.08, depth / 2 - 0.08, (z) =>
    box(shape, [0, 0.1, z], [width, 0.03, 0.15], {
      color: 'timberGrey',
      shade: 0.85 + shape.random() * 0.15,
    }),
  );
}

/** Sacks piled crosswise on a pallet, breast-high. */
export const sackPallet: DrawModel = (shape) => {
  const [length, height, width] = [0.8, 0.24, 0.5];
  pallet(shape, 1.65, 1.15);
  // The values 0 to 3 are used as layer numbers, so they must stay whole for the test on `n % 2`.
  // Each layer rises by 0.225, 0.015 less than a sack is high, so the sacks press into each other;
  // the top layer ends at about 1.05.
  repeat(4, 0, 3, (n) => {
    const y = 0.13 + n * (height - 0.015);
    const crosswise = n % 2 === 1;
    // Even layers hold two by two sacks. Odd ones hold three longer sacks turned by a right angle,
    // each reaching across the whole depth.
    for (const x of crosswise ? [-0.53, 0, 0.53] : [-0.4, 0.4]) {
      for (const z of crosswise ? [0] : [-0.27, 0.27]) {
        const turn = (crosswise ? Math.PI / 2 : 0) + (shape.random() - 0.5) * 0.16;
        const color: ColorName = shape.random() < 0.3 ? 'cream' : 'sand';
        fullSack(shape, [x, y, z], [crosswise ? 1.05 : length, height, width], turn, color);
      }
    }
  });
};

/** A pressed bale in sackcloth, tied with ropes. */
function bale(shape: Shape, width: number, height: number, depth: number, color: ColorName): void {
  box(shape, [0, 0, 0], [width, height, depth], lit(color, 0, height, 0.65, 1), { bevel: 0.07 });
  // The rope's outline runs 0.012 outside the bale and cuts the upper corners by the same 0.07 as
  // the bale's bevel. If the two bevels differ, the rope sinks into the edge or floats off it.
  const [half, top, bevel] = [depth / 2 + 0.012, height + 0.012, 0.07];
  const rope: readonly Point2[] = [
    [-half, 0],
    [half, 0],
    [half, top - bevel],
    [half - bevel, top],
    [bevel - half, top],
    [-half, top - bevel],
  ];
  // The outline is drawn in x and y; the quarter turn lays it across the bale's depth, once at
  // each quarter of the width.
  for (const x of [-width / 4, width / 4])
    shape.within({ at: [x, 0, 0], yaw: Math.PI / 2 }, () =>
      rope.slice(1).forEach(([x0, y0], n) => {
        // Dropping the first point skips the edge along the ground. Step `n` runs from `rope[n +
        // 1]` to `rope[n + 2]`; at `n` = 4 that is past the end, so the strip closes at `rope[0]`.
        const [x1, y1] = rope[n + 2] ?? rope[0] ?? [0, 0];
        const across = [
          [x0, y0, -0.025],
          [x1, y1, -0.025],
          [x1, y1, 0.025],
          [x0, y0, 0.025],
        ] as const;
        shape.face(across, 'timberDark');
      }),
    );
  plate(shape, [-0.12, height * 0.3], [0.12, height * 0.7], depth / 2 + 0.006, 'red');
}

/** Bales in two layers, breast-high, with one on top to stand behind. */
export const baleStack: DrawModel = (shape) => {
  const [width, height, depth] = [1.02, 0.52, 0.72];
  // Each y is a multiple of the bale's height, so the layers touch. The column at −X is four bales
  // high and ends at 2.08, the one at +X two bales, at 1.04. A yaw near π turns the red label to
  // the back.
  for (const [x, y, z, yaw, color] of [
    [-0.54, 0, 0, 0, 'sage'],
    [0.54, 0, 0.02, Math.PI, 'clay'],
    [-0.5, height, 0.02, 0.05, 'cream'],
    [0.56, height, 0, Math.PI - 0.06, 'sage'],
    [-0.48, 2 * height, -0.01, -0.08, 'clay'],
    [-0.44, 3 * height, 0.02, 0.07, 'sage'],
  ] as const)
    shape.within({ at: [x, y, z], yaw }, () => bale(shape, width, height, depth, color));
};

const CONTAINER = { width: 2.2, height: 2.25, depth: 1.6 };

/** A small container, its doors to +Z. */
export const smallContainer: DrawModel = (shape) => {
  const { width, height, depth } = CONTAINER;
  const post = 0.13;
  const inset = 0.06;
  // The body lies 0.06 inside the outer size on all four sides, which leaves room for the ribs and
  // door fittings within the frame of posts and rails.
  box(
    shape,
    [0, 0.1, 0],
    [width - 2 * inset, height - 0.15, depth - 2 * inset],
    lit('red', 0, height, 0.75, 1),
  );
  for (const x of [-1, 1])
    for (const z of [-1, 1])
      box(shape, [(x * (width - post)) / 2, 0, (z * (depth - post)) / 2], [post, height, post], 'brickDark');
  for (const y of [0, height - 0.13]) {
    for (const side of [-1, 1]) {
      box(shape, [0, y, side * (depth / 2 - 0.05)], [width - 2 * post, 0.13, 0.1], 'brickDark');
      box(shape, [side * (width / 2 - 0.05), y, 0], [0.1, 0.13, depth - 2 * post], 'brickDark');
    }
  }
  // The front has no entry because the doors go there. `length` is the run of the wall, `out` the
  // container's full extent across it.
  for (const [yaw, length, out, ribs] of [
    [Math.PI, width, depth, 8],
    [Math.PI / 2, depth, width, 6],
    [-Math.PI / 2, depth, width, 6],
  ] as const) {
    // Ribs are centred on the body's wall, so half their depth shows: they stand out by 0.03 and
    // stay 0.03 behind the frame.
    shape.within({ yaw }, () =>
      repeat(ribs, -length / 2 + 0.27, length / 2 - 0.27, (x) =>
        box(shape, [x, 0.13, out / 2 - inset], [0.11, height - 0.26, 0.06], 'red', {
          without: ['back', 'top', 'bottom'],
        }),
      ),
    );
  }
  // The origin moves to the body's front face, so the z values inside are distances from the
  // doors. The bars reach 0.03 + 0.022 = 0.052, still within the 0.06 of the recess.
  shape.within({ at: [0, 0, depth / 2 - inset] }, () => {
    plate(shape, [-0.012, 0.13], [0.012, height - 0.13], 0.004, 'rubber');
    for (const x of [-0.72, -0.3, 0.3, 0.72])
      rod(shape, [x, 0.14, 0.03], [x, height - 0.14, 0.03], 0.022, 5, 'steel');
    for (const x of [-0.5, 0.5]) box(shape, [x, 0.95, 0.02], [0.36, 0.06, 0.05], 'steel');
    plate(shape, [-0.66, 1.45], [-0.36, 1.8], 0.012, 'trim');
  });
  // The letters lie just outside the frame and so pass in front of the ribs instead of being cut
  // by them.
  shape.within({ at: [0, 0, -depth / 2 - 0.004], yaw: Math.PI }, () =>
    lettering(shape, [0, 1.2, 0], 'TIDEWAY', 0.34, 'trim'),
  );
};

/** A cast-iron bollard with a rope around its neck. */
function bollard(shape: Shape, x: number, z: number): void {
  const height = 1.02;
  const body: readonly Point2[] = [
    [0.36, 0],
    [0.36, 0.09],
    [0.22, 0.16],
    [0.2, 0.66],
    [0.33, 0.8],
    [0.33, 0.92],
    [0.2, height],
    [0, height],
  ];
  lathe(shape, [x, 0, z], body, 9, lit('slateDark', 0, height, 0.7, 1));
  lathe(
    shape,
    [x, 0.7, z],
    [
      [0.235, 0],
      [0.305, 0.1],
    ],
    9,
    'red',
    { facets: true },
  );
  ropeCoil(shape, [x, 0.34, z], { radius: 0.28, turns: 3 });
}

/** An anchor 1.7 m long, its shank along +Y and its flukes at the bottom. */
function anchor(shape: Shape): void {
  beam(shape, [0, 0.1, 0], [0, 1.55, 0], [0.12, 0.1], 'slate');
  rod(shape, [0, 1.36, -0.45], [0, 1.36, 0.45], 0.04, 6, 'slate');
  // Nine points on a circle of radius 0.72 around y 0.8, from −1.15 to 1.15 radians. The lowest is
  // at 0.08 and the ends are at about ±0.66, 0.51, which lies inside the fluke triangles; move the
  // arc and the flukes must move too.
  const arc = Array.from({ length: 9 }, (_, n): readonly [number, number, number] => {
    const angle = ((n - 4) / 4) * 1.15;
    return [Math.sin(angle) * 0.72, 0.8 - Math.cos(angle) * 0.72, 0];
  });
  // The arms are 0.09 thick at the shank and taper to 0.05 at the tips.
  tube(shape, arc, (part) => 0.05 + 0.04 * Math.sin(part * Math.PI), 6, 'slate');
  for (const side of [-1, 1]) {
    const fluke: readonly Point2[] = [
      [side * 0.5, 0.36],
      [side * 0.78, 0.42],
      [side * 0.62, 0.76],
    ];
    extrude(shape, fluke, -0.11, 0.11, 'slate');
  }
  // The ninth point falls on the first again and closes the ring. Its lowest point, 1.54, dips
  // into the shank, which ends at 1.55.
  const ring = Array.from({ length: 9 }, (_, n): readonly [number, number, number] => {
    const angle = (n / 8) * 2 * Math.PI;
    return [Math.sin(angle) * 0.12, 1.66 + Math.cos(angle) * 0.12, 0];
  });
  tube(shape, ring, 0.025, 5, 'iron');
}

/** Two bollards on a block of granite, with an anchor that leans against it. */
export const mooring: DrawModel = (shape) => {
  const height = 1.02;
  box(shape, [0, 0, 0], [1.7, height, 0.62], lit('stone', 0, height, 0.7, 1), { bevel: 0.04 });
  for (const yaw of [0, Math.PI])
    shape.within({ yaw }, () => {
      // The joints lie at 0.312, a hair in front of the block's face at 0.31, and stop at the
      // bevel.
      for (const x of [-0.28, 0.28])
        plate(shape, [x - 0.01, 0], [x + 0.01, height - 0.04], 0.312, 'stoneDark');
    });
  // A bollard's foot, 0.36 in radius, comes within 0.01 of the block's end at 0.85.
  for (const x of [-1.2, 1.2]) bollard(shape, x, 0);
  // The negative pitch tips the top towards the block. At the block's height the shank has moved
  // back by about 0.29, from z 0.62 to 0.33, and so rests against the edge.
  shape.within({ at: [0, 0.02, 0.62], pitch: -0.28 }, () => anchor(shape));
  ropeCoil(shape, [0.2, 0, -0.62], { radius: 0.36, turns: 4, color: 'sand' });
};
