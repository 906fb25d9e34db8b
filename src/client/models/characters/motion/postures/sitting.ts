import type { Posture } from '../posture.ts';

/** Metres from the seat up to the hip joints, and from there to the middle of the pelvis. */
const HIPS_ABOVE_SEAT = 0.105;
const PELVIS = 0.98;

/** On a seat at the height, the feet on the floor; both in metres above the figure's own ground. */
export function sitting(posture: Posture, seat: number, floor: number): void {
  posture.y = seat + HIPS_ABOVE_SEAT - PELVIS;
  posture.pitch = -0.12;
  posture.bend = 0.12;
  posture.nod = 0.02;
  posture.footLx = 0.13;
  posture.footRx = -0.13;
  posture.footLy = posture.footRy = floor;
  posture.footLz = 0.47;
  posture.footRz = 0.42;
  posture.knees = 0.12;
  posture.liftL = posture.liftR = 0.3;
  posture.spreadL = posture.spreadR = 0.14;
  posture.inwardL = posture.inwardR = 0.3;
  posture.elbowL = posture.elbowR = 0.98;
}

/** At the oars, pulling once in a second and a half. */
export function rowing(posture: Posture, time: number): void {
  const pull = Math.sin(time * 4);
  posture.pitch = 0.06 - 0.14 * pull;
  posture.bend = 0.16 - 0.2 * pull;
  posture.nod = -0.1 + 0.2 * pull;
  posture.liftL = posture.liftR = 0.72 - 0.5 * pull;
  posture.elbowL = posture.elbowR = 1.05 + 0.75 * pull;
  posture.spreadL = posture.spreadR = 0.2 + 0.12 * pull;
  posture.fistL = posture.fistR = 1.5;
}
