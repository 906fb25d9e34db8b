import type { Feet } from '../feet.ts';
import { bothSides, type Posture } from '../posture.ts';

/** Prone on the elbows; crawling draws up the knees alternately. */
export function lying(posture: Posture, { speed, phase }: Feet): void {
  const crawls = Math.min(1, speed / 0.4);
  const beat = phase * Math.PI * 2;
  posture.y = -0.865;
  posture.pitch = 1.47;
  posture.roll = 0.1 * crawls * Math.sin(beat);
  posture.bend = -0.32;
  posture.twist = 0.16 * crawls * Math.sin(beat);
  posture.nod = -0.95;
  bothSides(posture, (side, out) => {
    const drawn = Math.max(0, out * Math.sin(beat)) * crawls;
    side.footX = out * (0.13 + 0.1 * drawn);
    side.footY = -0.02;
    side.footZ = -0.86 + 0.3 * drawn;
    side.point = 1.45;
    side.lift = 2.1 + 0.3 * crawls * Math.sin(beat) * out;
    side.spread = 0.35;
    side.inward = 0.5;
    side.elbow = 1.15;
    side.wrist = 0.2;
  });
  posture.knees = 1.1;
}

/** Dead, face down; the parent group supplies the tilt. */
export function fallen(posture: Posture): void {
  posture.nod = -0.1;
  posture.turn = 1.1;
  posture.bend = -0.05;
  posture.twist = 0.12;
  posture.left.footX = 0.17;
  posture.right.footX = -0.12;
  posture.left.footY = 0.05;
  posture.right.footY = 0.02;
  posture.left.point = posture.right.point = 1.25;
  posture.knees = 0.7;
  posture.left.lift = 2.5;
  posture.left.spread = 0.55;
  posture.left.elbow = 1.1;
  posture.left.inward = -0.5;
  posture.right.lift = 0.1;
  posture.right.spread = 0.45;
  posture.right.elbow = 0.35;
}
