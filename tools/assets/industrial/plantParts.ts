// Factory parts: pipes, stairs and silos.
import type { Vector3Tuple } from '#core/vector.ts';
import { plate } from '../buildings/glass.ts';
import { gate, type Opening } from '../buildings/openings.ts';
import { colorOf, lit, type Paint, type Shape } from '../geometry/shape.ts';
import { beam, box, lathe, repeat, rod } from '../geometry/solids.ts';
import type { ColorName } from '../palette/colors.ts';

/** A pipe along straight runs, with a collar at each bend and end. */
export function pipe(shape: Shape, path: readonly Vector3Tuple[], radius: number, paint: Paint): void {
  path.forEach((point, i) => {
    // The last point has no successor, so n points give n - 1 rods and n collars.
    const next = path[i + 1];
    if (next) rod(shape, point, next, radius, 6, paint);
    const [x, y, z] = point;
    // A box is placed by the centre of its base, so half the size is taken off `y` to centre the
    // collar on the joint. At 2.5 radii across it stands out around the pipe, which is 2 across.
    const size = radius * 2.5;
    box(shape, [x, y - size / 2, z], [size, size, size], { color: colorOf(paint), shade: 0.8 });
  });
}

/** Steps of steel that climb along +X, with a rail on the side towards +Z; `at` is their lower end. */
export function steelStairs(
  shape: Shape,
  at: Vector3Tuple,
  [run, rise, width]: Vector3Tuple,
  paint: Paint = 'iron',
  rail: Paint = 'yellow',
): void {
  shape.within({ at }, () => {
    for (const z of [0.04, width - 0.04])
      beam(shape, [0, 0, z], [run, rise, z], [0.07, 0.22], paint, { without: ['top', 'bottom'] });
    // A rise of 2.4 gives 10 steps but 9 treads, since the loop leaves out both ends of the
    // flight.
    const steps = Math.round(rise / 0.24);
    for (let i = 1; i < steps; i++)
      box(shape, [(run * i) / steps, (rise * i) / steps, width / 2], [0.3, 0.06, width - 0.1], paint, {
        without: ['right', 'front', 'back'],
      });
    beam(shape, [0, 0.95, width], [run, rise + 0.95, width], [0.06, 0.06], rail, {
      without: ['top', 'bottom'],
    });
    // Each post's foot follows the slope: with run 3 and rise 2.4, one at x 1.5 would stand at
    // 1.2. The run must not be 0, as it is the divisor.
    repeat(3, 0.05, run - 0.05, (x) =>
      box(shape, [x, (rise * x) / run, width], [0.05, 0.95, 0.05], rail, { without: ['top', 'bottom'] }),
    );
  });
}

/** A landing to the right of a wall, on posts, with railings at the back and on the right. */
export function landing(
  shape: Shape,
  [x, y, z]: Vector3Tuple,
  [width, depth]: readonly [number, number],
  rail: Paint = 'yellow',
): void {
  const [right, back, front] = [x + width / 2 - 0.06, z - depth / 2 + 0.06, z + depth / 2 - 0.06];
  // `y` is the level of the walking surface, so the slab hangs below it; the left and front edges
  // get no rail.
  box(shape, [x, y - 0.1, z], [width, 0.1, depth], 'iron');
  for (const post of [back, front])
    box(shape, [right, 0, post], [0.1, y + 0.95, 0.1], 'iron', { without: ['bottom'] });
  for (const high of [0.5, 0.95]) {
    box(shape, [x, y + high, back], [width, 0.06, 0.06], rail, { without: ['left', 'right'] });
    box(shape, [right, y + high, z], [0.06, 0.06, depth], rail, { without: ['front', 'back'] });
  }
}

/** An upright cylinder with a conical lid. */
export function silo(
  shape: Shape,
  [x, y, z]: Vector3Tuple,
  radius: number,
  height: number,
  paint: Paint,
  { sides = 12, lid = 0.5, band }: { sides?: number; lid?: number; band?: Paint } = {},
): void {
  // The profile never reaches radius 0, so the cylinder has no floor or top of its own; the lid
  // closes it above.
  lathe(
    shape,
    [x, y, z],
    [
      [radius, 0],
      [radius, height],
    ],
    sides,
    lit(colorOf(paint), -y, height, 0.75, 1),
  );
  lathe(
    shape,
    [x, y + height, z],
    [
      [radius, 0],
      [radius * 0.25, radius * lid],
      [0, radius * lid],
    ],
    sides,
    paint,
    { facets: true },
  );
  // The band is 1% wider than the silo so that the two surfaces don't coincide; at height 10 it
  // covers 7.2 to 8.4 above the base.
  if (band)
    lathe(
      shape,
      [x, y + height * 0.72, z],
      [
        [radius * 1.01, 0],
        [radius * 1.01, height * 0.12],
      ],
      sides,
      band,
    );
}

/** A vertical access ladder. */
export function cagedLadder(shape: Shape, at: Vector3Tuple, height: number, paint: Paint = 'iron'): void {
  shape.within({ at }, () => {
    for (const x of [-0.22, 0.22])
      box(shape, [x, 0.4, 0.12], [0.05, height, 0.05], paint, { without: ['top', 'bottom', 'back'] });
    // About one rung per 0.9: height 4.5 gives 5, from 0.8 to 4.5, while the uprights end at 4.9.
    repeat(Math.round(height / 0.9), 0.8, height, (y) =>
      box(shape, [0, y, 0.12], [0.44, 0.05, 0.04], paint, { without: ['left', 'right', 'back'] }),
    );
  });
}

/** A loading dock: a gate with a dark shelter and yellow guide stripes. */
export function dock(x: number, width: number, height: number, paint: ColorName): Opening {
  const leaf = gate(x, width, height, paint, 6, 'rubber');
  // Only the gate's outline is passed on, so the wall opening fits the leaf, and the shelter is
  // drawn against the wall around it.
  return {
    outline: leaf.outline,
    fill(shape, wall) {
      leaf.fill(shape, wall);
      for (const side of [-1, 1]) {
        box(shape, [x + side * (width / 2 + 0.2), 0, 0.22], [0.4, height + 0.3, 0.44], 'rubber', {
          without: ['back'],
        });
        // The stripe lies 0.02 in front of the shelter's face at 0.44; at the same depth the two
        // would flicker.
        plate(
          shape,
          [x + side * (width / 2 + 0.2) - 0.08, 0.2],
          [x + side * (width / 2 + 0.2) + 0.08, 1.6],
          0.46,
          'yellow',
        );
      }
      box(shape, [x, height, 0.22], [width, 0.3, 0.44], 'rubber', { without: ['back', 'left', 'right'] });
    },
  };
}
