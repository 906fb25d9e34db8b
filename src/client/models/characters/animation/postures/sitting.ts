import type { Posture } from '../posture.ts';

/** Metres from the seat up to the hip joints; below, their height when standing. */
const HIPS_ABOVE_SEAT = 0.105;
const PELVIS = 0.98;

/** Sitting; `seat` and `floor` are heights in metres above the figure's origin. */
export function sitting(posture: Posture, seat: number, floor: number): void {
  posture.y = seat + HIPS_ABOVE_SEAT - PELVIS;
  posture.pitch = -0.12;
  posture.bend = 0.12;
  posture.nod = 0.02;
  posture.left.footX = 0.13;
  posture.right.footX = -0.13;
  posture.left.footY = posture.right.footY = floor;
  posture.left.footZ = 0.47;
  posture.right.footZ = 0.42;
  posture.knees = 0.12;
  posture.left.lift = posture.right.lift = 0.3;
  posture.left.spread = posture.right.spread = 0.14;
  posture.left.inward = posture.right.inward = 0.3;
  posture.left.elbow = posture.right.elbow = 0.98;
}

/** One stroke about every 1.5 seconds. */
export function rowing(posture: Posture, time: number): void {
  const pull = Math.sin(time * 4);
  posture.pitch = 0.06 - 0.14 * pull;
  posture.bend = 0.16 - 0.2 * pull;
  posture.nod = -0.1 + 0.2 * pull;
  posture.left.lift = posture.right.lift = 0.72 - 0.5 * pull;
  posture.left.elbow = posture.right.elbow = 1.05 + 0.75 * pull;
  posture.left.spread = posture.right.spread = 0.2 + 0.12 * pull;
  posture.left.fist = posture.right.fist = 1.5;
}
