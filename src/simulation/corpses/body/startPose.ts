import { V } from '#core/vector.ts';
import { CORPSE_POINTS, mapPoints, type Points } from './skeleton.ts';

/** How a character was posed when it died. */
export interface DeathPosture {
  /** World position of the feet. */
  readonly feet: V;
  /** World yaw in radians. */
  readonly yaw: number;
  /** From 0 (upright) to 1 (face down). */
  readonly prone: number;
}

/** Backward speed in m/s per metre above the feet, which makes a standing body tip over. */
const TIP_RATE = 0.8;
const FOOT_HEIGHT = CORPSE_POINTS.footL.offset[1];
/** Metres by which the feet of a prone body lie behind and above its position. */
const PRONE_SHIFT = { back: 0.95, up: 0.2 };
const RIGHT = new V(1, 0, 0);
const UP = new V(0, 1, 0);

export const startPoints = ({ feet, yaw, prone }: DeathPosture): Points =>
  mapPoints((name) => {
    const point = new V(...CORPSE_POINTS[name].offset).applyAxisAngle(RIGHT, (-Math.PI / 2) * prone);
    point.y += PRONE_SHIFT.up * prone;
    point.z += PRONE_SHIFT.back * prone;
    return point.applyAxisAngle(UP, yaw).add(feet);
  });

/** In m/s. */
export const startVelocities = ({ yaw, prone }: DeathPosture): Points =>
  mapPoints((name) => {
    const height = CORPSE_POINTS[name].offset[1] - FOOT_HEIGHT;
    return new V(0, 0, TIP_RATE * height * (1 - prone)).applyAxisAngle(UP, yaw);
  });
