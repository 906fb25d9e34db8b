import { clamp } from '#core/math.ts';

const MAX_SUBSTEPS = 32;

/**
 * The number of substeps for a move. Longer ones would tunnel through thin walls or between posts that are too close.
 */
export const substepCount = (distance: number, radius: number): number =>
  clamp(Math.ceil(distance / (radius / 2)), 1, MAX_SUBSTEPS) || 1;
