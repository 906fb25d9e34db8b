// Walls of sheet metal, and the roofs of halls.
import type { Vector3Tuple } from '#core/vector.ts';
import { type VolumeOptions, volume } from '../buildings/facade.ts';
import { paneOf } from '../buildings/glass.ts';
import type { Opening } from '../buildings/openings.ts';
import type { Point2 } from '../geometry/outline.ts';
import { colorOf, lit, type Paint, type Shape } from '../geometry/shape.ts';
import { box, repeat } from '../geometry/solids.ts';

/**
 * The spacing is a target: seams are spread evenly, so the real distance varies with the wall.
 */
const SEAM = { spacing: 1.1, out: 0.06, width: 0.16 } as const;

/** Vertical seams on a wall, interrupted at openings. */
export function seams(
  shape: Shape,
  width: number,
  heightAt: (x: number) => number,
  paint: Paint,
  openings: readonly Opening[] = [],
): void {
  const color = colorOf(paint);
  // A wall 12 wide gets 12 seams, and with the inset at both ends they stand about 1.06 apart.
  const count = Math.round(width / SEAM.spacing) + 1;
  // Each opening becomes a box around its outline, widened to leave room for the frame. An arch
  // therefore interrupts seams across its full rectangle.
  const holes = openings.map(({ outline }) => {
    const [xs, ys] = [outline.map(([x]) => x), outline.map(([, y]) => y)];
    return [
      Math.min(...xs) - 0.25,
      Math.max(...xs) + 0.25,
      Math.min(...ys) - 0.15,
      Math.max(...ys) + 0.2,
    ] as const;
  });
  repeat(count, -width / 2 + SEAM.width, width / 2 - SEAM.width, (x) => {
    // Sorted by lower edge because the loop below climbs the wall from 0. It expects the holes
    // above one x to follow each other without overlapping.
    const inWay = holes.filter(([x0, x1]) => x > x0 && x < x1).toSorted((a, b) => a[2] - b[2]);
    let from = 0;
    // The last pair stands for the roof line and closes the topmost piece; its 0 is never used. On
    // the boathouse front the doorway blocks -0.15 to 3.2, so the middle seam is skipped below and
    // runs from 3.2 to 6.8.
    for (const [y0, y1] of [
      ...inWay.map(([, , low, high]) => [low, high] as const),
      [heightAt(x), 0] as const,
    ]) {
      // Pieces of 0.3 or less are dropped, which also covers holes that start at or below the
      // ground.
      if (y0 - from > 0.3) seam(shape, x, from, y0, color);
      from = y1;
    }
  });
}

/**
 * Draws a seam as a wedge: the front slopes from the wall out to 0.06, and a darker edge closes
 * the right side. The left needs no face because the slope starts on the wall, and the ends stay
 * open.
 */
function seam(shape: Shape, x: number, y0: number, y1: number, color: ReturnType<typeof colorOf>): void {
  const [a, b] = [x - SEAM.width / 2, x + SEAM.width / 2];
  const front: readonly Vector3Tuple[] = [
    [a, y0, 0],
    [b, y0, SEAM.out],
    [b, y1, SEAM.out],
    [a, y1, 0],
  ];
  const edge: readonly Vector3Tuple[] = [
    [b, y0, SEAM.out],
    [b, y0, 0],
    [b, y1, 0],
    [b, y1, SEAM.out],
  ];
  shape.face(front, color);
  shape.face(edge, { color, shade: 0.6 });
}

/** The four walls of a metal hall. Its openings and its roof line are those of `volume`. */
export function metalHall(
  shape: Shape,
  at: Vector3Tuple,
  [width, height, depth]: Vector3Tuple,
  paint: Paint,
  options: VolumeOptions = {},
): void {
  // The seams lie on top of these walls, so both must get the same openings, ridge and rise.
  volume(shape, at, [width, height, depth], paint, options);
  const { ridge, rise = 0 } = options;
  const roofLine = (across: number, pointed: boolean) => (x: number) =>
    !pointed ? height : height + riseAt(rise, across, x);
  // Each row holds the turn, the distance from the centre, the wall's width, its openings and
  // whether it ends in a gable. A ridge along z puts the gables at front and back.
  for (const [yaw, out, wide, openings, pointed] of [
    [0, depth / 2, width, options.front, ridge === 'z'],
    [Math.PI / 2, width / 2, depth, options.right, ridge === 'x'],
    [Math.PI, depth / 2, width, options.back, ridge === 'z'],
    [-Math.PI / 2, width / 2, depth, options.left, ridge === 'x'],
  ] as const) {
    // Sine and cosine move the frame out along the direction the wall faces: a quarter turn gives
    // +x by half the width.
    const place: Vector3Tuple = [at[0] + Math.sin(yaw) * out, at[1], at[2] + Math.cos(yaw) * out];
    shape.within({ at: place, yaw }, () => seams(shape, wide, roofLine(wide, pointed), paint, openings));
  }
}

/** Height of a gable at x; the profile must be symmetric. */
function riseAt(rise: number | readonly Point2[], width: number, x: number): number {
  // The corners at height 0 are added here, so a profile lists only the points between them, from
  // left to right. Symmetry matters because the back wall's x runs the opposite way.
  const line: readonly Point2[] = [
    [-width / 2, 0],
    ...(typeof rise === 'number' ? [[0, rise] as const] : rise),
    [width / 2, 0],
  ];
  for (let i = 1; i < line.length; i++) {
    const [[ax, ay] = [0, 0], [bx, by] = [0, 0]] = [line[i - 1], line[i]];
    // The first segment ending at or beyond x is interpolated. With a width of 8.4 and a rise of
    // 3, x 2.1 gives 1.5. The fallback of 1 avoids dividing by zero on an upright segment.
    if (x <= bx) return ay + ((by - ay) * (x - ax)) / (bx - ax || 1);
  }
  return 0;
}

/**
 * Builds a gable profile whose teeth rise steeply on the left and fall to the right. The 0.01
 * offsets keep x increasing at each step, and the last point is dropped because the wall's corner
 * ends the line. Three teeth give five points.
 */
export const sawtooth = (width: number, teeth: number, rise: number): readonly Point2[] => {
  const run = width / teeth;
  return Array.from({ length: teeth }, (_, i): Point2[] => {
    const x = -width / 2 + i * run;
    return [
      [x + 0.01, rise],
      [x + run - 0.01, 0],
    ];
  })
    .flat()
    .slice(0, -1);
};

/** A sawtooth roof along x, glazed on each steep left side. `at` is the centre at wall-top height. */
export function sawtoothRoof(
  shape: Shape,
  at: Vector3Tuple,
  [width, rise, depth]: Vector3Tuple,
  teeth: number,
  paint: Paint,
  edge: Paint = 'trim',
): void {
  const run = width / teeth;
  const half = depth / 2 + 0.25;
  shape.within({ at }, () => {
    // Closes the low right end; its top at 0.08 meets the lower edge of the last slope.
    box(shape, [width / 2, -0.16, 0], [0.12, 0.24, half * 2], edge, { without: ['left'] });
    for (let i = 0; i < teeth; i++) {
      const [x0, x1] = [-width / 2 + i * run, -width / 2 + (i + 1) * run];
      const [low, high] = [0.08, rise + 0.16];
      // The slope starts 0.2 left of its tooth, so it overhangs the glazing.
      shape.face(
        [
          [x0 - 0.2, high, half],
          [x1, low, half],
          [x1, low, -half],
          [x0 - 0.2, high, -half],
        ],
        lit(colorOf(paint), 0, rise, 0.82, 1),
      );
      for (const z of [half, -half]) {
        const board: Vector3Tuple[] = [
          [x0 - 0.2, high - 0.24, z],
          [x1, low - 0.24, z],
          [x1, low, z],
          [x0 - 0.2, high, z],
        ];
        // The board at the back is reversed so that it faces outwards as well.
        shape.face(z > 0 ? board : board.toReversed(), edge);
      }
      // Turned to face left, so x in this frame runs along the depth of the roof.
      shape.within({ at: [x0 - 0.02, 0, 0], yaw: -Math.PI / 2 }, () => {
        // The depth must be at least 0.95, or the count rounds to 0 and the pane width is no
        // longer finite. A depth of 9.6 gives 5 panes of 1.92.
        const panes = Math.round(depth / 1.9);
        const wide = depth / panes;
        repeat(panes, -depth / 2 + wide / 2, depth / 2 - wide / 2, (z) => {
          const [a, b] = [z - wide / 2 + 0.06, z + wide / 2 - 0.06];
          shape.face(
            [
              [a, 0.3, 0.06],
              [b, 0.3, 0.06],
              [b, rise, 0.06],
              [a, rise, 0.06],
            ],
            paneOf(shape, 0.3, rise),
          );
        });
        // A full panel behind the panes. It shows through the 0.12 gaps between them as bars, and
        // below them as a sill.
        shape.face(
          [
            [-half, 0, 0],
            [half, 0, 0],
            [half, rise, 0],
            [-half, rise, 0],
          ],
          edge,
        );
        // At 0.18 out this lies exactly under the slope's overhanging edge and closes its front.
        shape.face(
          [
            [-half, high - 0.24, 0.18],
            [half, high - 0.24, 0.18],
            [half, high, 0.18],
            [-half, high, 0.18],
          ],
          edge,
        );
      });
    }
  });
}

/** A louvred vent along a ridge in x or z. */
export function ridgeVent(
  shape: Shape,
  at: Vector3Tuple,
  [width, height, length]: Vector3Tuple,
  ridge: 'x' | 'z',
  roof: Paint,
): void {
  shape.within({ at, yaw: ridge === 'x' ? Math.PI / 2 : 0 }, () => {
    // Reaches 0.6 below the given point so that it sinks into the slopes on both sides of the
    // ridge.
    box(shape, [0, -0.6, 0], [width, height + 0.6, length], 'slateDark', { without: ['top', 'bottom'] });
    for (const side of [-1, 1]) {
      // Each slat leans out 0.1 at its foot, and the top one ends at the full height, right under
      // the cap.
      repeat(3, 0.1, height - 0.2, (y) =>
        shape.within({ at: [side * (width / 2 + 0.04), y, 0], yaw: (side * Math.PI) / 2 }, () =>
          shape.face(
            [
              [-length / 2, 0, 0.1],
              [length / 2, 0, 0.1],
              [length / 2, 0.2, 0],
              [-length / 2, 0.2, 0],
            ],
            'steel',
          ),
        ),
      );
    }
    const [a, b, top] = [width / 2 + 0.25, length / 2 + 0.2, height + width * 0.22];
    // One pass draws one slope and one end triangle; the half turn supplies the opposite pair.
    for (const yaw of [0, Math.PI])
      shape.within({ yaw }, () => {
        shape.face(
          [
            [a, height, b],
            [a, height, -b],
            [0, top, -b],
            [0, top, b],
          ],
          roof,
        );
        shape.face(
          [
            [-a, height, b],
            [a, height, b],
            [0, top, b],
          ],
          'trim',
        );
      });
  });
}
