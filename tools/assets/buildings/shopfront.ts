// Shopfronts: display windows, recessed doors and signs.
import type { Vector3Tuple } from '#core/vector.ts';
import { rectangle } from '../geometry/outline.ts';
import { lit, type Paint, type Shape } from '../geometry/shape.ts';
import { box, repeat } from '../geometry/solids.ts';
import { FRAME_SETBACK, glass, paneOf, plate } from './glass.ts';
import { lettering } from './lettering.ts';
import { type Opening, reveal } from './openings.ts';

/** Draws a window display: at height 0, from z 0 forward, across the given width. */
export type Goods = (shape: Shape, width: number) => void;

interface ShopWindowStyle {
  readonly frame?: Paint;
  readonly goods?: Goods;
  /** Number of large panes. */
  readonly panes?: number;
  /** Height of the small panes above them. */
  readonly transom?: number;
  /** Colour of the room behind. */
  readonly room?: 'room' | 'roomWarm';
}

/** Depth of the visible shop interior. */
const INTERIOR_DEPTH = 0.95;

/** A shop window with a visible interior; its bottom centre is at (x, y). */
export function shopWindow(
  x: number,
  y: number,
  width: number,
  height: number,
  { frame = 'trim', goods, panes = 2, transom = 0.5, room = 'room' }: ShopWindowStyle = {},
): Opening {
  const [x0, x1, y1] = [x - width / 2, x + width / 2, y + height];
  const outline = rectangle(x0, y, x1, y1);
  return {
    outline,
    fill(shape, wall) {
      reveal(shape, outline, 0.14 + FRAME_SETBACK, wall);
      const bar = (at: number, y0: number, wide: number, high: number) =>
        box(shape, [at, y0, -0.12], [wide, high, 0.08], frame, {
          without: wide > high ? ['back', 'left', 'right'] : ['back', 'top', 'bottom'],
        });
      const head = y1 - transom;
      if (transom > 0) {
        const lights = Math.max(2, Math.round(width / 0.9));
        glass(shape, [x0, head], [x1, y1], -0.14, frame, [lights, 1], 0.05);
      }
      bar(x, head - 0.07, width, 0.07);
      bar(x, y, width, 0.07);
      repeat(panes + 1, x0 + 0.035, x1 - 0.035, (at) => bar(at, y + 0.07, 0.07, head - y - 0.14));
      const near = -0.14 - FRAME_SETBACK;
      shape.within({ at: [0, 0, near] }, () =>
        reveal(shape, rectangle(x0, y, x1, head), INTERIOR_DEPTH + near, room),
      );
      plate(shape, [x0, y], [x1, head], -INTERIOR_DEPTH, lit(room, y, head, 0.6, 1));
      if (goods) shape.within({ at: [x, y, -INTERIOR_DEPTH] }, () => goods(shape, width - 0.1));
    },
  };
}

interface EntranceStyle {
  readonly frame?: Paint;
  readonly leaves?: 1 | 2;
  /** How far the door is recessed. */
  readonly recess?: number;
  /** Height of the door itself; the rest of the opening is glass, or frame where it is too low for a pane. */
  readonly head?: number;
}

/** A recessed glass door with the centre of its threshold at (x, 0). */
export function entrance(
  x: number,
  width: number,
  height: number,
  paint: Paint,
  { frame = 'trim', leaves = 1, recess = 0.7, head = 2.2 }: EntranceStyle = {},
): Opening {
  const [x0, x1] = [x - width / 2, x + width / 2];
  const outline = rectangle(x0, 0, x1, height);
  return {
    outline,
    fill(shape, wall) {
      reveal(shape, outline, recess + FRAME_SETBACK, wall);
      const z = -recess;
      const hasFanlight = height > head + 0.2;
      if (hasFanlight) glass(shape, [x0, head], [x1, height], z, frame, [leaves, 1]);
      plate(shape, [x0, 0], [x1, hasFanlight ? head : height], z, frame);
      const leaf = (width - 0.16) / leaves;
      repeat(leaves, x - (leaf * (leaves - 1)) / 2, x + (leaf * (leaves - 1)) / 2, (at, i) => {
        const [a, b] = [at - leaf / 2 + 0.015, at + leaf / 2 - 0.015];
        plate(shape, [a, 0.02], [b, head - 0.08], z + 0.03, paint);
        plate(shape, [a + 0.13, 0.42], [b - 0.13, head - 0.22], z + 0.05, paneOf(shape, 0.42, head));
        const side = leaves === 2 && i === 1 ? -1 : 1;
        box(shape, [at + side * (leaf / 2 - 0.08), 0.9, z + 0.08], [0.05, 0.4, 0.05], 'steel', {
          without: ['back', 'top', 'bottom'],
        });
      });
    },
  };
}

/** A shop's fascia sign; `at` is its bottom centre on the wall. */
export function signBand(
  shape: Shape,
  at: Vector3Tuple,
  [width, height]: readonly [number, number],
  word: string,
  board: Paint,
  letters: Paint = 'trim',
): void {
  shape.within({ at }, () => {
    box(shape, [0, 0, 0.09], [width, height, 0.18], board, { without: ['back'] });
    box(shape, [0, height, 0.14], [width + 0.16, 0.1, 0.28], 'trim', { without: ['back'] });
    lettering(shape, [0, height * 0.22, 0.21], word, height * 0.56, letters);
  });
}
