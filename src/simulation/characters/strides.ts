import { clamp } from '#core/math.ts';

/** Whatever a body does, a step ends. */
const MOST = 32;

/**
 * How many strides a way takes. A body that goes further at once than it is wide comes out on the other side of a thin
 * wall.
 */
export const strides = (way: number, radius: number): number => clamp(Math.ceil(way / radius), 1, MOST) || 1;
