// Building blocks of seamless textures. Coordinates are (u, v) in [0, 1), and everything wraps at the edges.
import { mulberry32 } from '#core/random.ts';
import { COLORS, type ColorName } from '../palette/colors.ts';
import { encodePng } from '../png.ts';

const SIZE = 1024;
/** Brightness is rounded to this step, which is invisible but makes the files several times smaller. */
const SHADE_STEP = 1 / 80;

export type Field = (u: number, v: number) => number;
/** A palette colour and a factor on its brightness. */
type Texel = readonly [color: ColorName, shade: number];

export function paintTexture(texelAt: (u: number, v: number) => Texel): Uint8Array {
  const palette = new Map(COLORS.map(({ name, hex }) => [name, hex]));
  const rgb = new Uint8ClampedArray(SIZE * SIZE * 3);
  for (let pixel = 0; pixel < SIZE * SIZE; pixel++) {
    const [name, exact] = texelAt(((pixel % SIZE) + 0.5) / SIZE, (Math.floor(pixel / SIZE) + 0.5) / SIZE);
    const color = palette.get(name) ?? 0;
    const shade = Math.round(exact / SHADE_STEP) * SHADE_STEP;
    rgb[pixel * 3] = (color >> 16) * shade;
    rgb[pixel * 3 + 1] = ((color >> 8) & 255) * shade;
    rgb[pixel * 3 + 2] = (color & 255) * shade;
  }
  return encodePng(SIZE, SIZE, new Uint8Array(rgb.buffer));
}

/** Returns a table of random values in [-1, 1) by column and row, repeating in both directions. */
export function lattice(seed: number, columns: number, rows: number): Field {
  const random = mulberry32(seed);
  const values = Float32Array.from({ length: columns * rows }, () => random() * 2 - 1);
  return (column, row) => values[(row % rows) * columns + (column % columns)] ?? 0;
}

const smoothstep = (t: number): number => t * t * (3 - 2 * t);

/** Value noise in [-1, 1]. Unequal `columns` and `rows` stretch it into grain. */
export function noise(seed: number, columns: number, rows = columns): Field {
  const at = lattice(seed, columns, rows);
  return (u, v) => {
    const x = Math.floor(u * columns);
    const y = Math.floor(v * rows);
    const across = smoothstep(u * columns - x);
    const top = at(x, y) + (at(x + 1, y) - at(x, y)) * across;
    const bottom = at(x, y + 1) + (at(x + 1, y + 1) - at(x, y + 1)) * across;
    return top + (bottom - top) * smoothstep(v * rows - y);
  };
}

/** A point in one brick, plank or panel. Lengths are in pixels. */
export interface Cell {
  readonly column: number;
  readonly row: number;
  /** Distances from the nearer vertical and the nearer horizontal edge. */
  readonly insetX: number;
  readonly insetY: number;
  /** Whether the nearest edge is the top or left one, which faces the light. */
  readonly lit: boolean;
}

/** Locates a point in a grid whose rows are each shifted by `stagger` cells against the one above. */
export function cellAt(u: number, v: number, columns: number, rows: number, stagger = 0): Cell {
  const row = Math.floor(v * rows);
  const across = u * columns + row * stagger;
  const [x, y] = [across % 1, v * rows - row];
  const insetX = (Math.min(x, 1 - x) * SIZE) / columns;
  const insetY = (Math.min(y, 1 - y) * SIZE) / rows;
  return { column: Math.floor(across) % columns, row, insetX, insetY, lit: (insetX < insetY ? x : y) < 0.5 };
}

export const inJoint = ({ insetX, insetY }: Cell, halfWidth: number): boolean =>
  Math.min(insetX, insetY) < halfWidth;

/** The change of brightness on a bevel that reaches `width` pixels into the cell. */
export const bevel = (cell: Cell, width: number): number => {
  if (!inJoint(cell, width)) return 0;
  return cell.lit ? 0.08 : -0.11;
};

/** The coverage of a round mark, such as a rivet, at a distance from its centre; antialiased over one pixel. */
export const dot = (dx: number, dy: number, radius: number): number =>
  Math.min(1, Math.max(0, radius - Math.hypot(dx, dy) + 0.5));
