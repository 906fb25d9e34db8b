import { V } from '#core/vector.ts';
import { CORPSE_POINTS, mapPoints, type PointName, type Points } from './skeleton.ts';

/** How a character was posed when it died. */
export interface DeathPosture {
  /** World position of the feet. */
  readonly feet: V;
  /** World yaw in radians. */
  readonly yaw: number;
  /** From 0 (upright) to 1 (face down). */
  readonly prone: number;
  /** From 0 (standing) to 1 (crouched). */
  readonly crouch: number;
}

/** Backward speed in m/s per metre above the feet, which makes a standing body tip over. */
const TIP_RATE = 0.8;
const FOOT_HEIGHT = CORPSE_POINTS.footL.offset[1];
/** Metres by which the feet of a prone body lie behind and above its position. */
const PRONE_SHIFT = { back: 0.95, up: 0.2 };
/** Radians by which a full crouch turns the legs forward and leans the trunk forward, about the hips. */
const CROUCH_BEND = { legs: 1.2, trunk: 0.25 };
const HIP_HEIGHT = CORPSE_POINTS.hipL.offset[1];
const LEG_LENGTH = HIP_HEIGHT - FOOT_HEIGHT;
const RIGHT = new V(1, 0, 0);
const UP = new V(0, 1, 0);

/** A point's offset with the body folded at the hips, which keeps the length of every link. */
function crouchedOffset(name: PointName, crouch: number): V {
  const legs = CROUCH_BEND.legs * crouch;
  const isFoot = name === 'footL' || name === 'footR';
  const point = new V(...CORPSE_POINTS[name].offset);
  point.y -= HIP_HEIGHT;
  point.applyAxisAngle(RIGHT, isFoot ? legs : -CROUCH_BEND.trunk * crouch);
  point.y += FOOT_HEIGHT + LEG_LENGTH * Math.cos(legs);
  // The hips move back as far as the feet move forward, so that neither starts inside a wall.
  point.z += (LEG_LENGTH * Math.sin(legs)) / 2;
  return point;
}

export const startPoints = ({ feet, yaw, prone, crouch }: DeathPosture): Points =>
  mapPoints((name) => {
    const point = crouchedOffset(name, crouch * (1 - prone)).applyAxisAngle(RIGHT, (-Math.PI / 2) * prone);
    point.y += PRONE_SHIFT.up * prone;
    point.z += PRONE_SHIFT.back * prone;
    return point.applyAxisAngle(UP, yaw).add(feet);
  });

/** In m/s. A crouched body tips faster, or it would fold forward onto its legs. */
export const startVelocities = ({ yaw, prone, crouch }: DeathPosture): Points =>
  mapPoints((name) => {
    const height = CORPSE_POINTS[name].offset[1] - FOOT_HEIGHT;
    return new V(0, 0, TIP_RATE * height * (1 + crouch) * (1 - prone)).applyAxisAngle(UP, yaw);
  });
