// Multi-storey walls with low-poly windows. A wall faces +Z, with its bottom centre at x 0, y 0, and stays behind z 0
// so that four of them meet at the corners.
import type { Point2 } from '../geometry/outline.ts';
import { colorOf, lit, type Paint, type Shape } from '../geometry/shape.ts';
import { drawPlinth, wall } from './facade.ts';
import { FRAME_SETBACK, glass, paneOf, plate } from './glass.ts';
import type { Opening } from './openings.ts';
import { around } from './plan.ts';

export interface WindowRows {
  readonly columns: number;
  readonly rows: number;
  /** Width and height of the openings. */
  readonly size: readonly [width: number, height: number];
  /** Sill height above the storey's floor. */
  readonly foot: number;
  /** Blank wall at each end. */
  readonly margin?: number;
  readonly depth?: number;
  readonly frame?: Paint;
  readonly panes?: readonly [across: number, up: number];
  /** A stone under each window. */
  readonly sill?: Paint | false;
  /** A stone over each window. */
  readonly lintel?: Paint | false;
  /** Drawn on the wall rather than recessed: a third of the triangles, for sides rarely seen up close. */
  readonly flush?: boolean;
  /** Returns false to omit a window. */
  readonly open?: (column: number, row: number) => boolean;
}

/** A wall with windows in rows: half the triangles of `wall` with `window`. */
export function windowRows(
  shape: Shape,
  width: number,
  height: number,
  paint: Paint,
  {
    columns,
    rows,
    size: [across, high],
    foot,
    margin = 0,
    depth = 0.16,
    frame = 'trim',
    panes = [2, 1],
    sill = 'stone',
    lintel = false,
    flush = false,
    open = () => true,
  }: WindowRows,
): void {
  const painted = typeof paint === 'string' ? lit(paint, 0, height, 0.9, 1) : paint;
  const [storey, bay, half] = [height / rows, (width - margin * 2) / columns, width / 2];
  let from = 0;
  for (let row = 0; row < rows; row++) {
    const y0 = row * storey + foot;
    const y1 = y0 + high;
    const holes = Array.from({ length: columns }, (_, column) => column)
      .filter((column) => open(column, row))
      .map((column) => margin - half + (column + 0.5) * bay);
    if (flush) {
      for (const x of holes) {
        plate(shape, [x - across / 2, y0], [x + across / 2, y1], 0.02, frame);
        plate(
          shape,
          [x - across / 2 + 0.07, y0 + 0.07],
          [x + across / 2 - 0.07, y1 - 0.07],
          0.09,
          paneOf(shape, y0, y1),
        );
      }
      continue;
    }
    if (holes.length === 0) continue;
    plate(shape, [-half, from], [half, y0], 0, painted);
    // The piers overlap their neighbours slightly, to avoid cracks at T-junctions.
    const edges = [-half, ...holes.flatMap((x) => [x - across / 2, x + across / 2]), half];
    for (let i = 0; i < edges.length; i += 2)
      plate(shape, [edges[i] ?? 0, y0 - 0.02], [edges[i + 1] ?? 0, y1 + 0.02], 0, painted);
    from = y1;
    for (const x of holes) {
      cheeks(shape, [x - across / 2, y0], [x + across / 2, y1], depth + FRAME_SETBACK, paint);
      glass(shape, [x - across / 2, y0], [x + across / 2, y1], -depth, frame, panes);
      ledge(shape, [x, y0], across + (sill ? 0.2 : 0), depth + FRAME_SETBACK, sill || paint);
      if (lintel) plate(shape, [x - across / 2 - 0.15, y1], [x + across / 2 + 0.15, y1 + 0.22], 0.03, lintel);
    }
  }
  plate(shape, [-half, from], [half, height], 0, painted);
}

/** The sides and top of a window opening. */
function cheeks(
  shape: Shape,
  [x0, y0]: readonly [number, number],
  [x1, y1]: readonly [number, number],
  depth: number,
  paint: Paint,
): void {
  const color = colorOf(paint);
  const corners = [
    [x1, y0],
    [x1, y1],
    [x0, y1],
    [x0, y0],
  ] as const;
  corners.slice(1).forEach(([bx, by], i) => {
    const [ax, ay] = corners[i] ?? [bx, by];
    shape.face(
      [
        [ax, ay, 0],
        [bx, by, 0],
        [bx, by, -depth],
        [ax, ay, -depth],
      ],
      { color, shade: i === 1 ? 0.35 : 0.62 },
    );
  });
}

/** A window sill that slopes back to the wall; (x, y) is the centre of its top. */
function ledge(
  shape: Shape,
  [x, y]: readonly [number, number],
  width: number,
  depth: number,
  paint: Paint,
): void {
  const [a, b, out] = [x - width / 2, x + width / 2, 0.1];
  shape.face(
    [
      [a, y - 0.14, 0],
      [b, y - 0.14, 0],
      [b, y - 0.02, out],
      [a, y - 0.02, out],
    ],
    { color: colorOf(paint), shade: 0.9 },
  );
  shape.face(
    [
      [a, y - 0.02, out],
      [b, y - 0.02, out],
      [b, y, -depth],
      [a, y, -depth],
    ],
    paint,
  );
}

/** One wall's contents: individual openings, rows of windows, or undefined for a blank wall. */
export type Face = readonly Opening[] | WindowRows | undefined;

/** `corner` is for chamfered corners. */
type WallSide = 'front' | 'back' | 'left' | 'right' | 'corner';

export type Faces = { readonly [side in WallSide]?: Face } & {
  /** A stone base along the walls, interrupted at doors. */
  readonly plinth?: Paint;
};

/** The walls around a plan, from the height y up. */
export function walls(
  shape: Shape,
  outline: readonly Point2[],
  y: number,
  height: number,
  paint: Paint,
  faces: Faces,
): void {
  around(shape, outline, y, (width, facing) => {
    const face = faces[sideOf(facing)];
    const openings = face && !('columns' in face) ? face : [];
    if (faces.plinth) drawPlinth(shape, width, openings, faces.plinth);
    if (face && 'columns' in face) windowRows(shape, width, height, paint, face);
    else wall(shape, width, height, paint, { openings });
  });
}

/** The side of a building that faces the given yaw. */
export function sideOf(facing: number): WallSide {
  const quarter = (facing * 2) / Math.PI;
  const nearest = Math.round(quarter);
  if (Math.abs(quarter - nearest) > 0.2) return 'corner';
  return nearest === 0 ? 'front' : nearest === 1 ? 'right' : nearest === -1 ? 'left' : 'back';
}
