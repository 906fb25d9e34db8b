// Wall openings: windows, doors and gates. Positions are in metres in the wall's local space.
import type { Vector3Tuple } from '#core/vector.ts';
import { inset, type Point2, rectangle } from '../geometry/outline.ts';
import { colorOf, lit, type Paint, type Shape } from '../geometry/shape.ts';
import { box, repeat } from '../geometry/solids.ts';

/** A hole in a wall and its contents. */
export interface Opening {
  /** Counter-clockwise, in the wall's local space. */
  readonly outline: readonly Point2[];
  /** Draws frame, glass, sill and so on, in the wall's local space. */
  fill(shape: Shape, wall: Paint): void;
}

interface WindowStyle {
  readonly frame?: Paint;
  /** Pane columns and rows. */
  readonly panes?: readonly [across: number, up: number];
  /** No sill when false. */
  readonly sill?: Paint | false;
  readonly shutters?: Paint;
  /** A flat band on the wall around the window. */
  readonly surround?: Paint;
  /** An arched top. */
  readonly arched?: boolean;
  /** How far the glass is recessed. */
  readonly depth?: number;
  /** Width of the frame. */
  readonly rim?: number;
}

/** A window with the centre of its sill at (x, y). */
export function window(
  x: number,
  y: number,
  width: number,
  height: number,
  style: WindowStyle = {},
): Opening {
  const { frame = 'trim', panes = [2, 1], sill = 'trim', shutters, arched = false, depth = 0.14 } = style;
  const { rim = 0.07, surround } = style;
  const [x0, x1, y1] = [x - width / 2, x + width / 2, y + height];
  const outline = arched ? archOutline(x, y, width, height) : rectangle(x0, y, x1, y1);
  return {
    outline,
    fill(shape, wallOf) {
      reveal(shape, outline, depth, wallOf, sill || undefined);
      if (surround) border(shape, outline, inset(outline, -0.14), 0.02, surround);
      glazing(shape, outline, depth, frame, rim);
      const bar = (a0: number, b0: number, a1: number, b1: number) =>
        shape.face(
          rectangle(a0, b0, a1, b1).map(([a, b]): Vector3Tuple => [a, b, 0.035 - depth]),
          frame,
        );
      const [across, high] = panes;
      const thin = Math.min(0.05, rim);
      for (let i = 1; i < across; i++) {
        const at = x0 + (width * i) / across;
        bar(at - thin / 2, y + rim, at + thin / 2, y1 - rim);
      }
      for (let i = 1; i < high; i++) {
        const at = y + (height * i) / high;
        bar(x0 + rim, at - thin / 2, x1 - rim, at + thin / 2);
      }
      if (sill)
        box(shape, [x, y - 0.09, 0.04 - depth / 2], [width + 0.16, 0.09, 0.1 + depth], sill, {
          without: ['back'],
        });
      if (shutters) {
        const leaf = Math.min(0.5, width / 2);
        for (const side of [-1, 1]) {
          const at: Vector3Tuple = [x + side * (width / 2 + leaf / 2 + 0.04), y, 0.025];
          box(shape, at, [leaf, height, 0.05], lit(colorOf(shutters), y, y1, 0.85, 1), { without: ['back'] });
        }
      }
    },
  };
}

const archOutline = (x: number, y: number, width: number, height: number): readonly Point2[] => {
  const radius = width / 2;
  const spring = y + height - radius;
  return [
    [x - radius, y],
    [x + radius, y],
    ...Array.from({ length: 7 }, (_, i): Point2 => {
      const angle = (i * Math.PI) / 6;
      return [x + Math.cos(angle) * radius, spring + Math.sin(angle) * radius];
    }),
  ];
};

/**
 * The sides of an opening, from the wall face back to its contents; the top is shaded darkest. `sill` is the paint of a
 * sill on its lower side: another one in that plane would flicker.
 */
export function reveal(
  shape: Shape,
  outline: readonly Point2[],
  depth: number,
  paint: Paint,
  sill?: Paint,
): void {
  const color = colorOf(paint);
  outline.forEach(([ax, ay], i) => {
    const [bx, by] = outline[(i + 1) % outline.length] ?? [ax, ay];
    // No face along the ground.
    if (ay < 0.001 && by < 0.001) return;
    const upwards = (bx - ax) / (Math.hypot(bx - ax, by - ay) || 1);
    shape.face(
      [
        [ax, ay, 0],
        [bx, by, 0],
        [bx, by, -depth],
        [ax, ay, -depth],
      ],
      sill && upwards > 0.99 ? sill : { color, shade: 0.62 + 0.28 * upwards },
    );
  });
}

const PANES = ['pane0', 'pane1', 'pane2', 'pane3', 'pane4', 'pane5', 'pane6', 'pane7'] as const;

/** Glass behind a frame. Each window picks a random pane colour, so that windows light up separately at night. */
function glazing(shape: Shape, outline: readonly Point2[], depth: number, frame: Paint, rim: number): void {
  const heights = outline.map(([, y]) => y);
  const glass = PANES[Math.floor(shape.random() * PANES.length)] ?? 'glass';
  shape.face(
    outline.map(([x, y]): Vector3Tuple => [x, y, -depth]),
    lit(glass, Math.min(...heights), Math.max(...heights), 0.45, 1),
  );
  border(shape, inset(outline, rim), outline, 0.035 - depth, frame);
}

/** The flat band between two outlines. */
function border(
  shape: Shape,
  inner: readonly Point2[],
  outer: readonly Point2[],
  z: number,
  paint: Paint,
): void {
  outer.forEach(([ax, ay], i) => {
    const next = (i + 1) % outer.length;
    const [[bx, by] = [ax, ay], [cx, cy] = [ax, ay], [dx, dy] = [ax, ay]] = [
      outer[next],
      inner[next],
      inner[i],
    ];
    shape.face(
      [
        [ax, ay, z],
        [bx, by, z],
        [cx, cy, z],
        [dx, dy, z],
      ],
      paint,
    );
  });
}

/** An open arch or gap through a wall of the given thickness. */
export function passage(x: number, width: number, height: number, thickness: number, arched = true): Opening {
  const outline = arched
    ? archOutline(x, 0, width, height)
    : rectangle(x - width / 2, 0, x + width / 2, height);
  return { outline, fill: (shape, wallOf) => reveal(shape, outline, thickness, wallOf) };
}

interface DoorStyle {
  readonly frame?: Paint;
  /** Glazed fraction of the leaf's height; 0 for none. */
  readonly glass?: number;
  /** Height of the doorstep; keep it low, because characters stand on the ground beneath it. */
  readonly step?: number;
  readonly leaves?: 1 | 2;
}

/** A door with the centre of its threshold at (x, 0). */
export function door(x: number, width: number, height: number, paint: Paint, style: DoorStyle = {}): Opening {
  const { frame = 'trim', glass = 0.3, step = 0.1, leaves = 1 } = style;
  const depth = 0.16;
  const outline = rectangle(x - width / 2, 0, x + width / 2, height);
  return {
    outline,
    fill(shape, wallOf) {
      reveal(shape, outline, depth, wallOf);
      const rim = 0.08;
      const z = -depth;
      const leaf = (width - rim * 2) / leaves;
      shape.face(
        [
          [x - width / 2, 0, z],
          [x + width / 2, 0, z],
          [x + width / 2, height, z],
          [x - width / 2, height, z],
        ],
        frame,
      );
      repeat(leaves, x - (leaf * (leaves - 1)) / 2, x + (leaf * (leaves - 1)) / 2, (at, i) => {
        const top = height - rim;
        const plate = (b0: number, b1: number, margin: number, out: number, of: Paint) =>
          shape.face(
            rectangle(at - leaf / 2 + margin, b0, at + leaf / 2 - margin, b1).map(
              ([a, b]): Vector3Tuple => [a, b, z + out],
            ),
            of,
          );
        plate(0, top, 0.015, 0.03, lit(colorOf(paint), 0, height, 0.82, 1));
        const panel: Paint = { color: colorOf(paint), shade: 0.62 };
        const split = top * (1 - glass);
        plate(0.22, split - 0.12, 0.14, 0.036, panel);
        if (glass > 0) plate(split, top - 0.14, 0.14, 0.036, lit('pane2', split, top, 0.6, 1));
        const side = leaves === 2 && i === 0 ? 1 : leaves === 2 ? -1 : 1;
        box(shape, [at + side * (leaf / 2 - 0.09), 0.98, z + 0.06], [0.05, 0.12, 0.05], 'steel', {
          without: ['back'],
        });
      });
      if (step > 0)
        box(shape, [x, 0, 0.22 - depth / 2], [width + 0.5, step, 0.44 + depth], 'stone', {
          without: ['back'],
        });
    },
  };
}

/** A gate of horizontal boards, for garages and loading bays. */
export function gate(
  x: number,
  width: number,
  height: number,
  paint: Paint,
  boards = 5,
  frame: Paint = 'trim',
): Opening {
  const depth = 0.2;
  const outline = rectangle(x - width / 2, 0, x + width / 2, height);
  return {
    outline,
    fill(shape, wallOf) {
      reveal(shape, outline, depth, wallOf);
      const color = colorOf(paint);
      const [x0, x1] = [x - width / 2, x + width / 2];
      const board = height / boards;
      for (let i = 0; i < boards; i++) {
        const [b0, b1] = [i * board, (i + 1) * board];
        // Each board tilts out at the bottom and shades the one below.
        shape.face(
          [
            [x0, b0, 0.04 - depth],
            [x1, b0, 0.04 - depth],
            [x1, b1, -depth],
            [x0, b1, -depth],
          ],
          lit(color, b0, b1, 1, 0.8),
        );
        shape.face(
          [
            [x0, b0, -depth],
            [x1, b0, -depth],
            [x1, b0, 0.04 - depth],
            [x0, b0, 0.04 - depth],
          ],
          { color, shade: 0.3 },
        );
      }
      const lintel = 0.14;
      box(shape, [x, height, 0.03], [width + lintel * 2, lintel, 0.06], frame, { without: ['back'] });
      for (const side of [-1, 1]) {
        box(shape, [x + side * (width / 2 + lintel / 2), 0, 0.03], [lintel, height, 0.06], frame, {
          without: ['back', 'top'],
        });
      }
    },
  };
}

/** Evenly spaced openings. */
export function row(
  count: number,
  from: number,
  to: number,
  make: (x: number, i: number) => Opening,
): readonly Opening[] {
  const openings: Opening[] = [];
  repeat(count, from, to, (x, i) => openings.push(make(x, i)));
  return openings;
}
