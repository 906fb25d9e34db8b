// Roofs of one or two slopes. A position is the centre at wall-top height; sizes are those of the walls below.
import type { Vector3Tuple } from '#core/vector.ts';
import type { Point2 } from '../geometry/outline.ts';
import { colorOf, type Paint, type Shape } from '../geometry/shape.ts';
import { box } from '../geometry/solids.ts';
import { type RoofOptions, slope, slopePaint } from './slope.ts';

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
