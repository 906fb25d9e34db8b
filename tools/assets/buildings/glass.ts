// Window panes and curtain walls.
import type { Point2 } from '../geometry/outline.ts';
import { colorOf, lit, type Paint, type Shape } from '../geometry/shape.ts';
import { box } from '../geometry/solids.ts';
import { around } from './plan.ts';

const PANES = ['pane0', 'pane1', 'pane2', 'pane3', 'pane4', 'pane5', 'pane6', 'pane7'] as const;

/** A random pane colour that may be lit at night, lighter towards the top. */
export function paneOf(shape: Shape, y0: number, y1: number): Paint {
  return lit(PANES[Math.floor(shape.random() * PANES.length)] ?? 'glass', y0, y1, 0.45, 1);
}

/** An upright rectangle that faces +Z. */
export function plate(
  shape: Shape,
  [x0, y0]: readonly [number, number],
  [x1, y1]: readonly [number, number],
  z: number,
  paint: Paint,
): void {
  shape.face(
    [
      [x0, y0, z],
      [x1, y0, z],
      [x1, y1, z],
      [x0, y1, z],
    ],
    paint,
  );
}

/** Distance of a frame behind its panes, enough to prevent z-fighting at long range. */
export const FRAME_SETBACK = 0.12;

/** Panes in front of a frame-coloured plate. The opening's sides must reach back to that plate. */
export function glass(
  shape: Shape,
  [x0, y0]: readonly [number, number],
  [x1, y1]: readonly [number, number],
  z: number,
  frame: Paint,
  [across, up]: readonly [number, number] = [1, 1],
  rim = 0.07,
): void {
  plate(shape, [x0, y0], [x1, y1], z - FRAME_SETBACK, frame);
  const pane = paneOf(shape, y0, y1);
  const [w, h] = [(x1 - x0 - rim) / across, (y1 - y0 - rim) / up];
  for (let i = 0; i < across; i++) {
    for (let j = 0; j < up; j++) {
      const [x, y] = [x0 + rim + i * w, y0 + rim + j * h];
      plate(shape, [x, y], [x + w - rim, y + h - rim], z, pane);
    }
  }
}

interface GlassGrid {
  readonly columns: number;
  readonly rows: number;
  /** How far the glass is recessed. */
  readonly depth?: number;
  /** Mullions between the columns; `back` is their distance behind the wall face. */
  readonly posts?: { readonly width: number; readonly back?: number; readonly paint: Paint } | false;
  /** Spandrel bands that hide the floors. */
  readonly bands?: { readonly height: number; readonly back?: number; readonly paint: Paint } | false;
  /** Number of columns that share one pane, and so light up together at night. */
  readonly share?: number;
  /** Width of the post at both ends. */
  readonly corner?: number;
  /** How much each end is shortened per metre behind the wall's face, to meet the next wall. Default: 1, a right angle. */
  readonly miter?: number;
}

/** A curtain wall of glass behind posts and bands: about six triangles per window. */
export function glassGrid(
  shape: Shape,
  width: number,
  height: number,
  { columns, rows, depth = 0.35, posts, bands, share = 1, corner, miter = 1 }: GlassGrid,
): void {
  const [storey, half] = [height / rows, width / 2];
  const end = corner ?? (posts ? posts.width : 0.2);
  const bay = (width - end) / columns;
  const start = -half + end / 2;
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < columns; column += share) {
      const [x0, x1] = [start + column * bay, start + Math.min(columns, column + share) * bay];
      const [y0, y1] = [row * storey, (row + 1) * storey];
      plate(shape, [x0, y0], [x1, y1], -depth, paneOf(shape, y0, y1));
    }
  }
  if (bands) {
    const { height: high, back = 0.1, paint } = bands;
    for (let row = 0; row <= rows; row++) {
      const y0 = Math.max(0, row * storey - high / 2);
      const y1 = Math.min(height, row * storey + high / 2);
      const [a, z] = [half - back * miter, -back];
      plate(shape, [-a, y0], [a, y1], z, paint);
      // A band's top is never seen up close; its shaded underside gives the wall depth.
      if (y0 > 0)
        shape.face(
          [
            [-a, y0, -depth],
            [a, y0, -depth],
            [a, y0, z],
            [-a, y0, z],
          ],
          { color: colorOf(paint), shade: 0.4 },
        );
    }
  }
  const post = (x: number, wide: number, back: number, paint: Paint) =>
    box(shape, [x, 0, -(back + depth) / 2], [wide, height, depth - back], paint, {
      without: ['back', 'top', 'bottom'],
    });
  if (posts) {
    const { width: wide, back = 0, paint } = posts;
    for (let i = 1; i < columns; i++) post(start + i * bay, wide, back, paint);
    const cut = back * miter;
    for (const side of [-1, 1]) post(side * (half - (end + cut) / 2), end - cut, back, paint);
  }
}

/** The same curtain wall around a plan whose corners turn equally; `bay` is the approximate column width. */
export function glassWalls(
  shape: Shape,
  outline: readonly Point2[],
  y: number,
  height: number,
  { bay, ...grid }: Omit<GlassGrid, 'columns'> & { readonly bay: number },
): void {
  const miter = Math.tan(Math.PI / outline.length);
  around(shape, outline, y, (width) =>
    glassGrid(shape, width, height, { ...grid, miter, columns: Math.max(1, Math.round(width / bay)) }),
  );
}
