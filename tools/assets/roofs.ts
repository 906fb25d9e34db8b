// Roofs. A position is the middle between the tops of the walls; sizes are those of the walls below.
import type { Point2 } from './outline.ts';
import { colorOf, lit, type Paint, type Point, type Shape } from './shape.ts';
import { box, extrude } from './solids.ts';

/**
 * Each roof has its own defaults. `hipRoof` takes no notice of `verge`, because it has eaves on
 * all four sides.
 */
export interface RoofOptions {
  /** How far the roof reaches over the walls, measured flat. */
  readonly eaves?: number;
  /** How far it reaches over the pointed walls. */
  readonly verge?: number;
  /**
   * Measured straight up, not across the slope, so a steep gable looks thinner than this number.
   */
  readonly thickness?: number;
  /** Paint of the boards along the edges and of the underside. */
  readonly edge?: Paint;
}

/** A roof has more light towards its ridge. */
const slopePaint = (paint: Paint, rise: number): Paint =>
  typeof paint === 'string' ? lit(paint, -0.2, rise, 0.82, 1) : paint;

/** Two slopes that meet in a ridge along x or z. */
export function gableRoof(
  shape: Shape,
  at: Point,
  [width, rise, depth]: Point,
  ridge: 'x' | 'z',
  paint: Paint,
  { eaves = 0.4, verge = 0.3, thickness = 0.16, edge = 'trim' }: RoofOptions = {},
): void {
  // The roof is always built with its ridge along z; a quarter turn lays it along x. `half` and
  // `length` therefore swap width and depth to match.
  shape.within({ at, yaw: ridge === 'x' ? Math.PI / 2 : 0 }, () => {
    const half = (ridge === 'x' ? depth : width) / 2;
    const length = (ridge === 'x' ? width : depth) / 2 + verge;
    const out = half + eaves;
    // Continues the slope outwards past the wall, so that the underside meets the wall's top edge
    // at height 0. With a half width of 4, a rise of 3 and eaves of 0.4 the foot is at -0.3. The
    // span across the ridge must not be zero.
    const foot = (-rise * eaves) / half;
    const slope = slopePaint(paint, rise + thickness);
    for (const side of [-1, 1]) {
      // For side -1 both x and z change sign. That is a half turn, so one list of corners serves
      // both slopes and still faces outwards.
      const place = (x: number, y: number, z: number): Point => [side * x, y, side * z];
      shape.face(
        [
          place(out, foot + thickness, length),
          place(out, foot + thickness, -length),
          place(0, rise + thickness, -length),
          place(0, rise + thickness, length),
        ],
        slope,
      );
      shape.face(
        [
          place(out, foot, -length),
          place(out, foot, length),
          place(0, rise, length),
          place(0, rise, -length),
        ],
        { color: colorOf(edge), shade: 0.5 },
      );
      shape.face(
        [
          place(out, foot, length),
          place(out, foot, -length),
          place(out, foot + thickness, -length),
          place(out, foot + thickness, length),
        ],
        edge,
      );
      for (const end of [-1, 1]) {
        const board: Point[] = [
          place(out, foot, end * length),
          place(out, foot + thickness, end * length),
          place(0, rise + thickness, end * length),
          place(0, rise, end * length),
        ];
        // The order that faces outwards at one end faces inwards at the other, so it is reversed
        // there.
        shape.face(end > 0 ? board : board.toReversed(), edge);
      }
    }
  });
}

/** Four slopes; a pyramid over a square. `top` leaves a flat deck of that part of the width. */
export function hipRoof(
  shape: Shape,
  at: Point,
  [width, rise, depth]: Point,
  paint: Paint,
  { eaves = 0.45, thickness = 0.16, edge = 'trim' }: RoofOptions = {},
  deck = 0,
): void {
  shape.within({ at }, () => {
    const [a, b] = [width / 2 + eaves, depth / 2 + eaves];
    // Both directions move in by the same run, which gives all four slopes one pitch. Walls of 8
    // by 6 with eaves of 0.45 give a 4.45, b 3.45 and a run of 3.45: c is 1 and d is 0, a ridge 2
    // m long. Over a square both are 0 and the slopes meet in a point. A deck of 0.5 halves the
    // run and leaves the middle open.
    const run = Math.min(a, b) * (1 - deck);
    const [c, d] = [a - run, b - run];
    const [low, high] = [thickness, thickness + rise];
    const slope = slopePaint(paint, high);
    shape.face(
      [
        [-a, low, b],
        [a, low, b],
        [c, high, d],
        [-c, high, d],
      ],
      slope,
    );
    shape.face(
      [
        [a, low, -b],
        [-a, low, -b],
        [-c, high, -d],
        [c, high, -d],
      ],
      slope,
    );
    // Without a deck, d is 0 when the depth is the shorter side. The two upper corners then weld
    // into one and the face becomes a triangle.
    shape.face(
      [
        [a, low, b],
        [a, low, -b],
        [c, high, -d],
        [c, high, d],
      ],
      slope,
    );
    shape.face(
      [
        [-a, low, -b],
        [-a, low, b],
        [-c, high, d],
        [-c, high, -d],
      ],
      slope,
    );
    if (deck > 0)
      shape.face(
        [
          [-c, high, d],
          [c, high, d],
          [c, high, -d],
          [-c, high, -d],
        ],
        'tar',
      );
    // The slab under the slopes starts at the wall tops and does not drop at the eaves as a gable
    // does. Its top is hidden, and its bottom is the darker face below.
    box(shape, [0, 0, 0], [a * 2, thickness, b * 2], edge, { without: ['top', 'bottom'] });
    shape.face(
      [
        [-a, 0, -b],
        [a, 0, -b],
        [a, 0, b],
        [-a, 0, b],
      ],
      { color: colorOf(edge), shade: 0.5 },
    );
  });
}

/** One slope that falls towards +Z. */
export function leanRoof(
  shape: Shape,
  at: Point,
  [width, rise, depth]: Point,
  paint: Paint,
  { eaves = 0.3, verge = 0.2, thickness = 0.12, edge = 'trim' }: RoofOptions = {},
): void {
  // The slope runs on past the front wall: a rise of 0.9 over a depth of 3 falls another 0.09
  // across eaves of 0.3. At the back the roof ends flush with the wall.
  const fall = (rise * eaves) / depth;
  const [back, front] = [-depth / 2, depth / 2 + eaves];
  const outline: readonly Point2[] = [
    [back, rise],
    [front, -fall],
    [front, thickness - fall],
    [back, rise + thickness],
  ];
  // Drawn from the side: the outline's first number runs along z.
  shape.within({ at, yaw: -Math.PI / 2 }, () =>
    extrude(shape, outline, -width / 2 - verge, width / 2 + verge, edge),
  );
  const half = width / 2 + verge;
  // The extruded body has the edge paint all over. This face lays the roof's own paint on its top,
  // 4 mm higher so that the two do not coincide.
  shape.within({ at: [at[0], at[1] + 0.004, at[2]] }, () =>
    shape.face(
      [
        [-half, thickness - fall, front],
        [half, thickness - fall, front],
        [half, rise + thickness, back],
        [-half, rise + thickness, back],
      ],
      slopePaint(paint, rise),
    ),
  );
}

/** A flat roof behind a low wall with a coping. */
export function flatRoof(
  shape: Shape,
  [x, y, z]: Point,
  [width, height, depth]: Point,
  paint: Paint,
  {
    coping = 'stone',
    deck = 'gravel',
    thickness = 0.25,
  }: { coping?: Paint; deck?: Paint; thickness?: number } = {},
): void {
  const lip = 0.06;
  shape.within({ at: [x, y, z] }, () => {
    const [a, b] = [width / 2, depth / 2];
    shape.face(
      [
        [-a, 0.05, b],
        [a, 0.05, b],
        [a, 0.05, -b],
        [-a, 0.05, -b],
      ],
      { color: colorOf(deck), shade: 0.85 },
    );
    // Draws one side of the wall as if it were the front; the yaw carries it to its place.
    // `length` is the full side and `out` the distance from the centre to its outer face, so the
    // calls pair the width with half the depth and the reverse.
    const ring = (yaw: number, length: number, out: number) =>
      shape.within({ yaw }, () => {
        const [i, o] = [out - thickness, out];
        // The inner length is shorter by the thickness at both ends, so neighbouring copings meet
        // on the diagonal of the corner. The thickness must stay below half of the shorter side.
        const [li, lo] = [length / 2 - thickness, length / 2];
        const cap = height + 0.1;
        // Each row is half length, distance, lower and upper height, and paint: first the wall,
        // then the coping, which stands out by the lip.
        const edges: readonly (readonly [number, number, number, number, Paint])[] = [
          [lo, o, 0, height, paint],
          [lo + lip, o + lip, height, cap, coping],
        ];
        for (const [half, at, y0, y1, of] of edges) {
          shape.face(
            [
              [-half, y0, at],
              [half, y0, at],
              [half, y1, at],
              [-half, y1, at],
            ],
            of,
          );
        }
        // The underside of the projecting lip, facing down and therefore dark.
        shape.face(
          [
            [-lo - lip, height, o + lip],
            [-lo, height, o],
            [lo, height, o],
            [lo + lip, height, o + lip],
          ],
          { color: colorOf(coping), shade: 0.4 },
        );
        shape.face(
          [
            [-lo - lip, cap, o + lip],
            [lo + lip, cap, o + lip],
            [li, cap, i],
            [-li, cap, i],
          ],
          coping,
        );
        // The inner side starts at 0, below the deck at 0.05, so no gap shows where they meet. It
        // goes up to the top of the coping in the wall's colour.
        shape.face(
          [
            [li, 0, i],
            [-li, 0, i],
            [-li, cap, i],
            [li, cap, i],
          ],
          { color: colorOf(paint), shade: 0.7 },
        );
      });
    ring(0, width, b);
    ring(Math.PI, width, b);
    ring(Math.PI / 2, depth, a);
    ring(-Math.PI / 2, depth, a);
  });
}
