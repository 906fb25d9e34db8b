/*
 * Writes the numbers of a body on the ground, alive or dead. `lying` tips the pelvis over itself
 * and takes the rhythm of crawling from the feet, while `fallen` leaves the pelvis alone because
 * its group is already tipped. Both assign rather than add, and neither sets every number, so they
 * expect a straightened posture.
 */
import type { Feet } from '../feet.ts';
import type { Posture } from '../posture.ts';

/** Flat on the belly, on the elbows; who crawls draws up one knee after the other. */
export function lying(posture: Posture, { speed, phase }: Feet): void {
  // Fades the crawl in with speed: 0.2 m/s gives half the movement, 0.4 and above all of it.
  const crawls = Math.min(1, speed / 0.4);
  const beat = phase * Math.PI * 2;
  // Each side gets one half of the cycle: at phase 0.25 left is 1 and right 0, at 0.75 the other
  // way round.
  const left = Math.max(0, Math.sin(beat)) * crawls;
  const right = Math.max(0, -Math.sin(beat)) * crawls;
  posture.y = -0.865;
  posture.pitch = 1.47;
  posture.roll = 0.1 * crawls * Math.sin(beat);
  posture.bend = -0.32;
  posture.twist = 0.16 * crawls * Math.sin(beat);
  // Together with the bend this takes back 1.27 of the 1.47 rad of pitch, so the face looks ahead
  // and not into the ground.
  posture.nod = -0.95;
  for (const [side, out, drawn] of [
    ['L', 1, left],
    ['R', -1, right],
  ] as const) {
    posture[`foot${side}x`] = out * (0.13 + 0.1 * drawn);
    posture[`foot${side}y`] = -0.02;
    posture[`foot${side}z`] = -0.86 + 0.3 * drawn;
    posture[`foot${side}p`] = 1.45;
    posture[`lift${side}`] = 2.1 + 0.3 * crawls * Math.sin(beat) * out;
    posture[`spread${side}`] = 0.35;
    posture[`inward${side}`] = 0.5;
    posture[`elbow${side}`] = 1.15;
    posture[`wrist${side}`] = 0.2;
  }
  posture.knees = 1.1;
}

/** Fallen on the face, in a group that is tipped over with the body. */
export function fallen(posture: Posture): void {
  posture.nod = -0.1;
  posture.turn = 1.1;
  posture.bend = -0.05;
  posture.twist = 0.12;
  posture.footLx = 0.17;
  posture.footRx = -0.12;
  posture.footLy = 0.05;
  posture.footRy = 0.02;
  posture.footLp = posture.footRp = 1.25;
  posture.knees = 0.7;
  posture.liftL = 2.5;
  posture.spreadL = 0.55;
  posture.elbowL = 1.1;
  posture.inwardL = -0.5;
  posture.liftR = 0.1;
  posture.spreadR = 0.45;
  posture.elbowR = 0.35;
}
