// Roofs. A position is the centre at wall-top height; sizes are those of the walls below.
import type { Vector3Tuple } from '#core/vector.ts';
import type { Point2 } from '../geometry/outline.ts';
import { colorOf, lit, type Paint, type Shape } from '../geometry/shape.ts';
import { box } from '../geometry/solids.ts';

export interface RoofOptions {
  /** Horizontal overhang at the eaves. */
  readonly eaves?: number;
  /** Overhang at the gable ends. */
  readonly verge?: number;
  readonly thickness?: number;
  /** Paint of the fascia and the underside. */
  readonly edge?: Paint;
  /** Number of overlapping tile rows; 1 for sheet metal. */
  readonly courses?: number;
}

/** A roof is lighter towards its ridge. */
const slopePaint = (paint: Paint, rise: number): Paint =>
  typeof paint === 'string' ? lit(paint, -0.2, rise, 0.82, 1) : paint;

const between = (a: Vector3Tuple, b: Vector3Tuple, part: number): Vector3Tuple => [
  a[0] + (b[0] - a[0]) * part,
  a[1] + (b[1] - a[1]) * part,
  a[2] + (b[2] - a[2]) * part,
];

const LIP = 0.045;

/** A slope seen from outside: its lower edge from left to right, then its upper edge from right to left. */
export function slope(
  shape: Shape,
  [lowLeft, lowRight, highRight, highLeft]: readonly [Vector3Tuple, Vector3Tuple, Vector3Tuple, Vector3Tuple],
  paint: Paint,
  courses = 5,
): void {
  if (courses <= 1) {
    shape.face([lowLeft, lowRight, highRight, highLeft], paint);
    return;
  }
  const raised = ([x, y, z]: Vector3Tuple): Vector3Tuple => [x, y + LIP, z];
  for (let i = 0; i < courses; i++) {
    const [low, high] = [i / courses, (i + 1) / courses];
    const [a, b] = [between(lowLeft, highLeft, low), between(lowRight, highRight, low)];
    const [c, d] = [between(lowRight, highRight, high), between(lowLeft, highLeft, high)];
    shape.face([raised(a), raised(b), c, d], paint);
    shape.face([a, b, raised(b), raised(a)], { color: colorOf(paint), shade: 0.45 });
  }
}

/** Two slopes that meet in a ridge along x or z. */
export function gableRoof(
  shape: Shape,
  at: Vector3Tuple,
  [width, rise, depth]: Vector3Tuple,
  ridge: 'x' | 'z',
  paint: Paint,
  options: RoofOptions = {},
): void {
  const half = (ridge === 'x' ? depth : width) / 2;
  const profile: readonly Point2[] = [
    [-half, 0],
    [0, rise],
    [half, 0],
  ];
  profileRoof(shape, at, profile, ridge === 'x' ? width : depth, ridge, paint, options);
}

/**
 * A roof of any cross-section. Its points run from back to front (ridge along x) or from left to right (along z); the
 * first and last lie over the walls.
 */
export function profileRoof(
  shape: Shape,
  at: Vector3Tuple,
  profile: readonly Point2[],
  length: number,
  ridge: 'x' | 'z',
  paint: Paint,
  { eaves = 0.4, verge = 0.3, thickness = 0.16, edge = 'trim', courses = 5 }: RoofOptions = {},
): void {
  const reach = length / 2 + verge;
  const heights = profile.map(([, y]) => y);
  const [low, high] = [Math.min(...heights), Math.max(...heights)];
  const painted = slopePaint(paint, high - low + thickness);
  const under: Paint = { color: colorOf(edge), shade: 0.5 };
  const line = overhang(profile, eaves);
  shape.within({ at, yaw: ridge === 'x' ? -Math.PI / 2 : 0 }, () => {
    for (let i = 1; i < line.length; i++) {
      const [[ax, ay] = [0, 0], [bx, by] = [0, 0]] = [line[i - 1], line[i]];
      const [at_, bt] = [ay + thickness, by + thickness];
      // Tile rows start at the slope's lower edge, whichever side that is.
      if (by >= ay)
        slope(
          shape,
          [
            [ax, at_, -reach],
            [ax, at_, reach],
            [bx, bt, reach],
            [bx, bt, -reach],
          ],
          painted,
          courses,
        );
      else
        slope(
          shape,
          [
            [bx, bt, reach],
            [bx, bt, -reach],
            [ax, at_, -reach],
            [ax, at_, reach],
          ],
          painted,
          courses,
        );
      shape.face(
        [
          [ax, ay, reach],
          [ax, ay, -reach],
          [bx, by, -reach],
          [bx, by, reach],
        ],
        under,
      );
      shape.face(
        [
          [ax, ay, reach],
          [bx, by, reach],
          [bx, bt, reach],
          [ax, at_, reach],
        ],
        edge,
      );
      shape.face(
        [
          [bx, by, -reach],
          [ax, ay, -reach],
          [ax, at_, -reach],
          [bx, bt, -reach],
        ],
        edge,
      );
    }
    const [[ax, ay] = [0, 0], [bx, by] = [0, 0]] = [line[0], line.at(-1)];
    shape.face(
      [
        [ax, ay, -reach],
        [ax, ay, reach],
        [ax, ay + thickness, reach],
        [ax, ay + thickness, -reach],
      ],
      edge,
    );
    shape.face(
      [
        [bx, by, reach],
        [bx, by, -reach],
        [bx, by + thickness, -reach],
        [bx, by + thickness, reach],
      ],
      edge,
    );
    const top = line.findIndex(([, y]) => y === high);
    const [x = 0, y = 0] = line[top] ?? [];
    if (top > 0 && top < line.length - 1 && courses > 1) {
      const cap = { color: colorOf(paint), shade: 0.86 };
      box(shape, [x, y + thickness - 0.05, 0], [0.24, 0.13, reach * 2 + 0.02], cap, { without: ['bottom'] });
    }
  });
}

/** Extends the outer slopes past the walls. */
function overhang(profile: readonly Point2[], eaves: number): readonly Point2[] {
  const beyond = ([ax, ay]: Point2, [bx, by]: Point2): Point2 => {
    const steep = (by - ay) / Math.abs(bx - ax);
    return [ax + Math.sign(ax - bx) * eaves, ay - steep * eaves];
  };
  const [first = [0, 0], second = first] = profile;
  const [last = first, before = last] = profile.toReversed();
  return [beyond(first, second), ...profile.slice(1, -1), beyond(last, before)];
}

/** Four slopes; a pyramid on a square plan. `deck` is the fraction of the shorter side left flat. */
export function hipRoof(
  shape: Shape,
  at: Vector3Tuple,
  [width, rise, depth]: Vector3Tuple,
  paint: Paint,
  { eaves = 0.45, thickness = 0.16, edge = 'trim', courses = 5 }: RoofOptions = {},
  deck = 0,
): void {
  shape.within({ at }, () => {
    const [a, b] = [width / 2 + eaves, depth / 2 + eaves];
    const run = Math.min(a, b) * (1 - deck);
    const [c, d] = [a - run, b - run];
    const [low, high] = [thickness, thickness + rise];
    const painted = slopePaint(paint, high);
    slope(
      shape,
      [
        [-a, low, b],
        [a, low, b],
        [c, high, d],
        [-c, high, d],
      ],
      painted,
      courses,
    );
    slope(
      shape,
      [
        [a, low, -b],
        [-a, low, -b],
        [-c, high, -d],
        [c, high, -d],
      ],
      painted,
      courses,
    );
    slope(
      shape,
      [
        [a, low, b],
        [a, low, -b],
        [c, high, -d],
        [c, high, d],
      ],
      painted,
      courses,
    );
    slope(
      shape,
      [
        [-a, low, -b],
        [-a, low, b],
        [-c, high, d],
        [-c, high, -d],
      ],
      painted,
      courses,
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
  at: Vector3Tuple,
  [width, rise, depth]: Vector3Tuple,
  paint: Paint,
  { eaves = 0.3, verge = 0.2, thickness = 0.12, edge = 'trim', courses = 3 }: RoofOptions = {},
): void {
  const fall = (rise * eaves) / depth;
  const [back, front, half] = [-depth / 2, depth / 2 + eaves, width / 2 + verge];
  const corner = (x: number, low: boolean, top: boolean): Vector3Tuple => [
    x * half,
    (low ? -fall : rise) + (top ? thickness : 0),
    low ? front : back,
  ];
  shape.within({ at }, () => {
    const upper = [
      corner(-1, true, true),
      corner(1, true, true),
      corner(1, false, true),
      corner(-1, false, true),
    ] as const;
    slope(shape, upper, slopePaint(paint, rise), courses);
    const under = [
      corner(-1, false, false),
      corner(1, false, false),
      corner(1, true, false),
      corner(-1, true, false),
    ] as const;
    shape.face(under, { color: colorOf(edge), shade: 0.5 });
    shape.face([under[3], under[2], upper[1], upper[0]], edge);
    shape.face([under[1], under[0], upper[3], upper[2]], edge);
    shape.face([under[0], under[3], upper[0], upper[3]], edge);
    shape.face([under[2], under[1], upper[2], upper[1]], edge);
  });
}

/** A flat roof behind a low wall with a coping. */
export function flatRoof(
  shape: Shape,
  [x, y, z]: Vector3Tuple,
  [width, height, depth]: Vector3Tuple,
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
    const ring = (yaw: number, length: number, out: number) =>
      shape.within({ yaw }, () => {
        const [i, o] = [out - thickness, out];
        const [li, lo] = [length / 2 - thickness, length / 2];
        const cap = height + 0.1;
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
