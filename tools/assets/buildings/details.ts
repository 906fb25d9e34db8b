// Building details: chimneys, awnings, balconies, canopies, rooftop equipment. A position is the part's bottom centre;
// wall-mounted parts have their back at z 0 and extend towards +Z.
import type { Vector3Tuple } from '#core/vector.ts';
import { colorOf, lit, type Paint, type Shape } from '../geometry/shape.ts';
import { box, lathe, repeat } from '../geometry/solids.ts';
import type { ColorName } from '../palette/colors.ts';
import { gableRoof } from './roofs.ts';

/**
 * Stacks a shaft, a wider cap and a small pot. `height` is that of the shaft alone; the other two
 * add 0.12 + 0.22 = 0.34. The shaft has no top face because the cap covers it.
 */
export function chimney(
  shape: Shape,
  [x, y, z]: Vector3Tuple,
  height: number,
  paint: Paint = 'brick',
  width = 0.6,
): void {
  box(shape, [x, y, z], [width, height, width * 0.8], lit(colorOf(paint), y, y + height, 0.8, 1), {
    without: ['bottom', 'top'],
  });
  box(shape, [x, y + height, z], [width + 0.14, 0.12, width * 0.8 + 0.14], 'stone');
  box(shape, [x, y + height + 0.12, z], [width * 0.4, 0.22, width * 0.4], 'tileDark', {
    top: 'rubber',
    without: ['bottom'],
  });
}

/** Striped cloth that slopes out over a shop window. */
export function awning(
  shape: Shape,
  at: Vector3Tuple,
  [width, drop, reach]: Vector3Tuple,
  colors: readonly [ColorName, ColorName],
  stripe = 0.5,
): void {
  // `| 1` makes the count odd, so both outer stripes get the first color, like the sides. A width
  // of 3 with stripes of 0.5 gives 6, then 7 stripes of about 0.43 each.
  const count = Math.max(3, Math.round(width / stripe) | 1);
  const hem = 0.2;
  shape.within({ at }, () => {
    repeat(count, -width / 2 + width / count / 2, width / 2 - width / count / 2, (x, i) => {
      const color = colors[i % 2] ?? colors[0];
      const [a, b] = [x - width / count / 2, x + width / count / 2];
      shape.face(
        [
          [a, -drop, reach],
          [b, -drop, reach],
          [b, 0, 0],
          [a, 0, 0],
        ],
        lit(color, -drop, 0, 1, 0.9),
      );
      shape.face(
        [
          [a, -drop - hem, reach],
          [b, -drop - hem, reach],
          [b, -drop, reach],
          [a, -drop, reach],
        ],
        { color, shade: 0.92 },
      );
    });
    const [a, b] = [-width / 2, width / 2];
    // The slope again with its corners in the opposite order, so that it faces down and the cloth
    // can be seen from below. It is one dark face without stripes.
    shape.face(
      [
        [a, -drop, reach],
        [a, 0, 0],
        [b, 0, 0],
        [b, -drop, reach],
      ],
      { color: colors[0], shade: 0.35 },
    );
    // The back of the hem, turned towards the wall in the same way.
    shape.face(
      [
        [a, -drop - hem, reach],
        [a, -drop, reach],
        [b, -drop, reach],
        [b, -drop - hem, reach],
      ],
      { color: colors[0], shade: 0.35 },
    );
    // The two triangles close the sides between slope and wall. Their corner orders differ because
    // one faces -X and the other +X.
    shape.face(
      [
        [a, -drop, 0],
        [a, -drop, reach],
        [a, 0, 0],
      ],
      { color: colors[0], shade: 0.8 },
    );
    shape.face(
      [
        [b, -drop, reach],
        [b, -drop, 0],
        [b, 0, 0],
      ],
      { color: colors[0], shade: 0.8 },
    );
  });
}

/** A railing along x, visible from both sides. */
export function railing(
  shape: Shape,
  at: Vector3Tuple,
  length: number,
  height: number,
  paint: Paint,
  spacing = 0.35,
): void {
  shape.within({ at }, () => {
    box(shape, [0, height - 0.06, 0], [length, 0.06, 0.07], paint);
    // At least two posts, one near each end. A length of 3 with the default spacing gives
    // round(8.57) + 1 = 10.
    const count = Math.max(2, Math.round(length / spacing) + 1);
    // The inset of 0.03 exceeds half a post's width, so the end posts stay within the handrail.
    // Posts stop at its underside, which hides their open tops.
    repeat(count, -length / 2 + 0.03, length / 2 - 0.03, (x) =>
      box(shape, [x, 0, 0], [0.045, height - 0.06, 0.045], paint, { without: ['top', 'bottom'] }),
    );
  });
}

/** A slab with a railing on its three open sides. */
export function balcony(
  shape: Shape,
  at: Vector3Tuple,
  [width, height, reach]: Vector3Tuple,
  slab: Paint,
  rail: Paint,
  spacing?: number,
): void {
  shape.within({ at }, () => {
    // The slab hangs below `at`, so y 0 is the floor on which the railings stand.
    box(shape, [0, -0.16, reach / 2], [width, 0.16, reach], slab, { without: ['back'] });
    // An undefined `spacing` falls through to the default of `railing`.
    railing(shape, [0, 0, reach - 0.05], width, height, rail, spacing);
    for (const side of [-1, 1]) {
      // The quarter turn lays a railing built along x along z instead. Centred at half the reach,
      // it spans from the wall to the front edge.
      shape.within({ at: [side * (width / 2 - 0.05), 0, reach / 2], yaw: Math.PI / 2 }, () =>
        railing(shape, [0, 0, 0], reach, height, rail, spacing),
      );
    }
  });
}

/** Low steps in front of a door. */
export function steps(
  shape: Shape,
  at: Vector3Tuple,
  width: number,
  count: number,
  paint: Paint,
  rise = 0.1,
  run = 0.3,
): void {
  shape.within({ at }, () => {
    for (let i = 0; i < count; i++) {
      // All steps start at the wall, and each is one `run` shorter than the one below: 0.9, 0.6
      // and 0.3 for three steps. That leaves a tread of 0.3 in front of each.
      const depth = run * (count - i);
      box(shape, [0, i * rise, depth / 2], [width - i * 0.12, rise, depth], paint, {
        without: ['back', 'bottom'],
      });
    }
  });
}

/** A door canopy on brackets: gabled, or flat if its rise is 0. */
export function canopy(
  shape: Shape,
  at: Vector3Tuple,
  [width, rise, reach]: Vector3Tuple,
  roof: Paint,
  edge: Paint = 'trim',
): void {
  shape.within({ at }, () => {
    if (rise > 0) {
      const options = { eaves: 0.08, verge: 0.04, thickness: 0.09, edge, courses: 1 };
      gableRoof(shape, [0, 0.04, reach / 2], [width, rise, reach], 'z', roof, options);
    } else {
      // A flat canopy has a fixed thickness of 0.12, with the roof paint on its top face only.
      box(shape, [0, 0, reach / 2], [width, 0.12, reach], edge, { top: roof, without: ['back'] });
    }
    for (const side of [-1, 1]) {
      const x = side * (width / 2 - 0.12);
      // A bracket is an upright against the wall and an arm below the roof. The arm's top lies at
      // y 0.02, just inside the flat slab, so its missing face doesn't show.
      box(shape, [x, -0.35, 0.05], [0.08, 0.35, 0.1], edge, { without: ['back', 'top'] });
      box(shape, [x, -0.08, reach / 2], [0.08, 0.1, reach - 0.1], edge, { without: ['back', 'top'] });
    }
  });
}

/** An air conditioner with a fan on top. */
export function coolingUnit(shape: Shape, [x, y, z]: Vector3Tuple, size = 1.2): void {
  box(shape, [x, y, z], [size, size * 0.7, size], lit('steel', y, y + size * 0.7, 0.7, 1), {
    bevel: size * 0.05,
  });
  // Pairs of radius and height: up the outside, inwards over the rim, then down to the centre,
  // which forms a shallow bowl. At the default size the body is 0.84 high and the rim adds 0.12.
  lathe(
    shape,
    [x, y + size * 0.7, z],
    [
      [size * 0.36, 0],
      [size * 0.36, size * 0.1],
      [size * 0.26, size * 0.1],
      [0, size * 0.04],
    ],
    8,
    'iron',
    { facets: true },
  );
}

/** A sign board with a lighter rim. */
export function sign(
  shape: Shape,
  at: Vector3Tuple,
  [width, height, reach]: Vector3Tuple,
  paint: Paint,
  rim: Paint = 'trim',
): void {
  shape.within({ at }, () => {
    box(shape, [0, 0, reach / 2], [width, height, reach], rim, { without: ['back'] });
    // The panel leaves 0.06 of the box visible as a rim on each side; a board of 2 by 0.5 gets a
    // panel of 1.88 by 0.38. It lies 0.01 in front of the box, since faces in the same plane would
    // flicker.
    const [a, b] = [width / 2 - 0.06, height - 0.06];
    shape.face(
      [
        [-a, 0.06, reach + 0.01],
        [a, 0.06, reach + 0.01],
        [a, b, reach + 0.01],
        [-a, b, reach + 0.01],
      ],
      paint,
    );
  });
}
