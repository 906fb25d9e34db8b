// Parts shared by the suburban houses.
import type { Vector3Tuple } from '#core/vector.ts';
import { wall } from '../buildings/facade.ts';
import { type Opening, window } from '../buildings/openings.ts';
import { around } from '../buildings/plan.ts';
import { leanRoof } from '../buildings/roofs.ts';
import { type RoofOptions, slope } from '../buildings/slope.ts';
import type { Point2 } from '../geometry/outline.ts';
import { lit, type Paint, type Shape } from '../geometry/shape.ts';
import { box, lathe, repeat } from '../geometry/solids.ts';
import type { ColorName } from '../palette/colors.ts';

/** A house's main colours: walls, roof, trim and the one accent. */
export interface Colors {
  /**
   * porch reads only roof and trim, bay leaves out accent, and turret uses all four.
   */
  readonly walls: ColorName;
  readonly roof: ColorName;
  readonly trim: ColorName;
  readonly accent: ColorName;
}

interface PorchOptions {
  /**
   * An even count puts a bay at the centre for the entrance. With an odd count a post stands there
   * instead, and each bay gets its rail.
   */
  readonly posts?: number;
  readonly rail?: boolean;
  readonly roofRise?: number;
  /**
   * Spread last over the porch's own eaves and edge, so a value given here wins.
   */
  readonly roof?: RoofOptions;
}

/** A roof on posts in front of a wall; `at` is the bottom of the wall. */
export function porch(
  shape: Shape,
  at: Vector3Tuple,
  [width, height, reach]: Vector3Tuple,
  { roof, trim }: Colors,
  { posts = 4, rail = true, roofRise = 0.8, roof: options = {} }: PorchOptions = {},
): void {
  shape.within({ at }, () => {
    box(shape, [0, 0, reach / 2], [width, 0.07, reach], 'timberGrey', { without: ['back'] });
    const out = reach - 0.14;
    // For a width of 7.2 and four posts the centres run from -3.48 to 3.48, 2.32 apart. Each post
    // ends at height - 0.13, inside the beam that starts at height - 0.16, so neither its top nor
    // its bottom can be seen.
    repeat(posts, -width / 2 + 0.12, width / 2 - 0.12, (x, i) => {
      box(shape, [x, 0.07, out], [0.15, height - 0.2, 0.15], lit(trim, 0, height, 0.85, 1), {
        without: ['top', 'bottom'],
      });
      // The rail leaves a gap in the middle for the entrance.
      const gap = (width - 0.24) / (posts - 1);
      // x + gap / 2 is the middle of the bay after this post, which is why the last post has none.
      // With a gap of 2.32 the middles are -2.32, 0 and 2.32; only 0 lies under the limit of 0.928
      // and stays open.
      if (rail && i < posts - 1 && Math.abs(x + gap / 2) > gap * 0.4) {
        for (const y of [0.35, 0.85])
          box(shape, [x + gap / 2, y, out], [gap - 0.15, 0.07, 0.06], trim, { without: ['left', 'right'] });
      }
    });
    box(shape, [0, height - 0.16, out], [width, 0.2, 0.16], trim, { without: ['top'] });
    leanRoof(shape, [0, height, reach / 2], [width, roofRise, reach], roof, {
      eaves: 0.25,
      edge: trim,
      ...options,
    });
  });
}

/** A three-sided bay window; `at` is the bottom of the wall. */
export function bay(
  shape: Shape,
  at: Vector3Tuple,
  [width, height, reach]: Vector3Tuple,
  { walls, roof, trim }: Colors,
): void {
  // Both ends of the front step in by this much, so the width must exceed 1.5 times the reach or
  // no front is left. A width of 3 and a reach of 0.9 leave a front of 1.65.
  const slant = reach * 0.75;
  const half = width / 2;
  const plan: readonly Point2[] = [
    [-half, 0],
    [half, 0],
    [half - slant, reach],
    [-half + slant, reach],
  ];
  shape.within({ at }, () => {
    around(shape, plan, 0, (side, facing) => {
      // The first side of the plan runs along the house wall and faces backwards, with a cosine of
      // -1. It would be hidden, so it gets no wall.
      if (Math.cos(facing) < -0.9) return;
      // The window ends 0.3 below the top of the wall, whatever the height. The front, facing 0,
      // gets two panes and the slanted sides one.
      const openings = [
        window(0, 0.75, side - 0.3, height - 1.05, {
          frame: trim,
          panes: [Math.abs(facing) < 0.1 ? 2 : 1, 1],
        }),
      ];
      wall(shape, side, height, walls, { openings });
    });
    const out = 0.14;
    const low: readonly Vector3Tuple[] = [
      [-half - out, height, 0],
      [-half + slant - out, height, reach + out],
      [half - slant + out, height, reach + out],
      [half + out, height, 0],
    ];
    const high: readonly [Vector3Tuple, Vector3Tuple] = [
      [-half * 0.55, height + 0.65, 0],
      [half * 0.55, height + 0.65, 0],
    ];
    const painted = lit(roof, height, height + 0.65, 0.85, 1);
    // The list holds four points, so no default is ever used; they only keep undefined out of the
    // types where index checks are strict.
    const [a = high[0], b = a, c = a, d = a] = low;
    // Repeating the last corner shrinks the four-point slope to a triangle, as needed at both
    // slanted ends.
    slope(shape, [a, b, high[0], high[0]], painted, 2);
    slope(shape, [b, c, high[1], high[0]], painted, 2);
    slope(shape, [c, d, high[1], high[1]], painted, 2);
    // Taking the corners in reverse turns this face downwards. It closes the roof from below,
    // where it stands out 0.14 past the walls.
    shape.face([a, d, c, b], { color: trim, shade: 0.5 });
  });
}

/** An octagonal tower with a pointed roof. */
export function turret(
  shape: Shape,
  at: Vector3Tuple,
  radius: number,
  height: number,
  roofHeight: number,
  { walls, roof, trim, accent }: Colors,
): void {
  // The half step puts the corners at 22.5°, 67.5° and so on, so that the sides themselves face
  // 0°, 45°, 90° and onwards.
  const plan = Array.from({ length: 8 }, (_, i): Point2 => {
    const angle = ((i + 0.5) * Math.PI) / 4;
    return [Math.sin(angle) * radius, Math.cos(angle) * radius];
  });
  shape.within({ at }, () => {
    around(shape, plan, 0, (side, facing) => {
      const openings: Opening[] = [];
      // sin(2 * facing) is zero at the quarter turns, so the four sides square to the axes get
      // windows and the diagonal ones stay blank. The upper window ends 0.7 below the top; under a
      // height of 4.4 it would run into the lower one.
      if (Math.abs(Math.sin(2 * facing)) < 0.1) {
        for (const y of [0.9, height - 2.1])
          openings.push(window(0, y, side - 0.45, 1.4, { frame: trim, panes: [1, 2] }));
      }
      wall(shape, side, height, walls, { openings });
    });
    // Aligns the roof's corners with the tower's.
    shape.within({ yaw: Math.PI / 8 }, () => {
      const [eave, foot] = [radius + 0.28, height + 0.14];
      const painted = lit(roof, height, height + roofHeight, 0.85, 1);
      // At 42% of its height the roof is down to half its radius, where a straight cone would
      // still have 58%. This gives the flare at the eaves.
      const cone: readonly Point2[] = [
        [eave, 0],
        [eave * 0.5, roofHeight * 0.42],
        [0, roofHeight],
      ];
      lathe(
        shape,
        [0, height, 0],
        [
          [radius * 0.9, 0],
          [eave, 0],
          [eave, 0.14],
        ],
        8,
        trim,
        { facets: true },
      );
      lathe(shape, [0, foot, 0], cone, 8, painted, { facets: true });
      // The cone stands on the 0.14 trim ring, so its tip is at height + 0.14 + roofHeight. The
      // finial starts 0.14 below that and grows out of the tip.
      lathe(
        shape,
        [0, height + roofHeight, 0],
        [
          [0.03, 0],
          [0.09, 0.25],
          [0, 0.45],
        ],
        5,
        accent,
        { facets: true },
      );
    });
  });
}

/** A window box with flowers and foliage. */
export function flowerBox(shape: Shape, [x, y, z]: Vector3Tuple, width: number, paint: Paint): void {
  box(shape, [x, y, z], [width, 0.2, 0.2], 'timberDark', { without: ['back'] });
  // One plant for about every 0.4 of width, but at least two: a width of 2 gives five. Even
  // positions take the given paint, odd ones are foliage.
  repeat(Math.max(2, Math.round(width / 0.4)), x - width / 2 + 0.16, x + width / 2 - 0.16, (at, i) =>
    lathe(
      shape,
      [at, y + 0.2, z],
      [
        [0.13, 0],
        [0.15, 0.1],
        [0, 0.22],
      ],
      5,
      i % 2 === 0 ? paint : 'leaf',
      { facets: true },
    ),
  );
}
