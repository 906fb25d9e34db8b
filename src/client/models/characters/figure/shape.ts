// Cross-sections of the standard torso, arm and leg, and helpers that fit clothes around them.
import type { BufferGeometry } from '#scene/three.ts';
import { type LoftOptions, loft, type Ring, triangulateRings } from './loft.ts';

/** Metres, feet at 0, front +Z; the lowest ring first. */
export const TRUNK_SHAPE: readonly Ring[] = [
  [0.87, 0.03, 0.01, 0.07],
  [0.895, 0.085, 0.04, 0.114],
  [0.93, 0.15, 0.07, 0.13],
  [0.98, 0.172, 0.098, 0.13],
  [1.03, 0.165, 0.107, 0.114],
  [1.08, 0.157, 0.107, 0.099],
  [1.15, 0.153, 0.105, 0.093],
  [1.24, 0.161, 0.109, 0.1],
  [1.32, 0.176, 0.119, 0.111],
  [1.395, 0.187, 0.124, 0.118],
  [1.45, 0.192, 0.104, 0.117],
  [1.49, 0.19, 0.08, 0.104, -0.004],
  [1.516, 0.158, 0.068, 0.092, -0.009],
  [1.536, 0.11, 0.062, 0.08, -0.012],
  [1.555, 0.072, 0.058, 0.07, -0.014],
];

/** The torso without the crotch, for clothes that hang from the hips. */
export const HIPS_SHAPE: readonly Ring[] = TRUNK_SHAPE.filter(([y]) => y >= 0.98);

/** Relative to the arm's centre line. */
export const ARM_SHAPE: readonly Ring[] = [
  [0.91, 0.026, 0.032],
  [0.945, 0.026, 0.032],
  [1.01, 0.033, 0.039],
  [1.1, 0.042, 0.047],
  [1.15, 0.041, 0.045],
  [1.19, 0.038, 0.042],
  [1.23, 0.04, 0.045],
  [1.32, 0.048, 0.054],
  [1.4, 0.051, 0.056],
  [1.455, 0.055, 0.056],
  [1.49, 0.046, 0.048],
  [1.508, 0.02, 0.022],
];

/** Relative to the leg's centre line. */
export const LEG_SHAPE: readonly Ring[] = [
  [0.07, 0.034, 0.04],
  [0.12, 0.035, 0.042],
  [0.2, 0.042, 0.046, 0.05],
  [0.33, 0.054, 0.05, 0.07],
  [0.43, 0.054, 0.05, 0.062],
  [0.49, 0.052, 0.056, 0.05],
  [0.53, 0.053, 0.062, 0.05],
  [0.58, 0.057, 0.06, 0.054],
  [0.7, 0.07, 0.074],
  [0.82, 0.082, 0.086, 0.09, 0, 0, -0.004],
  [0.9, 0.087, 0.092, 0.1, 0, 0, -0.01],
  [0.97, 0.084, 0.09, 0.1, 0, 0, -0.012],
  [1.02, 0.062, 0.07, 0.076, 0, 0, -0.006],
];

/** A cross-section of clothing: height, offset from the skin, and how much higher the front is. */
export type Cut = readonly [y: number, off: number, rise?: number];

/** Cloth around a body part. For a hem with thickness, repeat a height with the smaller offset first. */
export function wrap(shape: readonly Ring[], cuts: readonly Cut[], options: LoftOptions): BufferGeometry {
  return loft(
    cuts.map(([y, off, rise = 0]) => {
      const [width, front, back, z, x] = cutAt(shape, y);
      return [y, width + off, front + off, back + off, z, rise, x] as const;
    }),
    options,
  );
}

/** A row of a sewn-on panel: height, offset from the skin, and x range. */
type Strip = readonly [y: number, off: number, from: number, to: number];

const COLUMNS = 5;
/** Metres that a panel's rim sinks below its surface. */
const PANEL_RIM_DEPTH = 0.012;

/** A panel that follows the curve of the torso's front or, with `behind`, its back. */
export function panel(strips: readonly Strip[], { behind = false, square = 2.4 } = {}): BufferGeometry {
  const positions: number[] = [];
  const side = behind ? -1 : 1;
  const add = (y: number, x: number, off: number): void => {
    const [width, front, back, z] = cutAt(HIPS_SHAPE, y);
    const across = Math.pow(Math.min(1, Math.abs(x) / (width + off)), square);
    positions.push(x, y, z + side * ((behind ? back : front) + off) * Math.pow(1 - across, 1 / square));
  };
  const level = ([y, off, from, to]: Strip, sewn = false): void => {
    const [right, left] = behind ? [from, to] : [to, from];
    for (let column = 0; column <= COLUMNS; column++) {
      add(y, right + ((left - right) * column) / COLUMNS, sewn ? off - PANEL_RIM_DEPTH : off);
    }
    for (let column = COLUMNS; column >= 0; column--) {
      add(y, right + ((left - right) * column) / COLUMNS, off - PANEL_RIM_DEPTH);
    }
  };
  const [first, last] = [strips[0], strips[strips.length - 1]];
  if (first) {
    level(first, true);
    level(first);
  }
  for (const strip of strips) level(strip);
  if (last) {
    level(last);
    level(last, true);
  }
  return triangulateRings(positions, (COLUMNS + 1) * 2, 'both');
}

type Section = [width: number, front: number, back: number, z: number, x: number];

function cutAt(shape: readonly Ring[], y: number): Section {
  const above = shape.findIndex(([height]) => height >= y);
  const upper = shape[above < 0 ? shape.length - 1 : above];
  const lower = shape[Math.max(0, above - 1)] ?? upper;
  if (!upper || !lower) return [0, 0, 0, 0, 0];
  const t = upper[0] > lower[0] ? Math.min(1, (y - lower[0]) / (upper[0] - lower[0])) : 0;
  const mix = (from: number, to: number): number => from + (to - from) * Math.max(0, t);
  return [
    mix(lower[1], upper[1]),
    mix(lower[2], upper[2]),
    mix(lower[3] ?? lower[2], upper[3] ?? upper[2]),
    mix(lower[4] ?? 0, upper[4] ?? 0),
    mix(lower[6] ?? 0, upper[6] ?? 0),
  ];
}
