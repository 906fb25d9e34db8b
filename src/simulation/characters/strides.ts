import { clamp } from '#core/math.ts';

/** Whatever a body does, a step ends. */
const MOST = 32;

/**
 * How many strides a way takes. A body that goes much further at once comes out on the other side of a thin wall, or
 * between posts that leave no room for it.
 */
export const strides = (way: number, radius: number): number =>
  clamp(Math.ceil(way / (radius / 2)), 1, MOST) || 1;
