// What is wrong with a vehicle that a player drives.
import { type Check, lastSeconds } from './check.ts';

/** Seconds for which a vehicle may lie on its side. */
const MAX_OVERTURNED = 1;
/** The vertical part of its up direction below which a vehicle lies on its side. */
const UPRIGHT = 0.3;

export const RIDE_CHECKS: readonly Check[] = [
  {
    kind: 'the vehicle lies on its side',
    unit: 's',
    measure(frames) {
      const recent = lastSeconds(frames, MAX_OVERTURNED);
      return recent.length > 0 && recent.every(({ upright }) => upright < UPRIGHT) ? MAX_OVERTURNED : 0;
    },
  },
];
