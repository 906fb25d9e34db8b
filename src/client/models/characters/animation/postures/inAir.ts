import { clamp } from '#core/math.ts';
import type { Posture } from '../posture.ts';

/** @param rise vertical velocity in m/s: a knee is drawn up while rising, the legs extend while falling */
export function inAir(posture: Posture, rise: number): void {
  const up = clamp(rise / 5 + 0.4, 0, 1);
  const down = 1 - up;
  posture.pitch = 0.12 + 0.08 * up;
  posture.bend = 0.1;
  posture.nod = -0.18;
  posture.y = -0.03;
  posture.left.footZ = 0.1 + 0.16 * up;
  posture.left.footY = 0.08 + 0.24 * up;
  posture.left.point = 0.35 + 0.2 * up;
  posture.right.footZ = -0.08 - 0.2 * up;
  posture.right.footY = 0.06 + 0.1 * up;
  posture.right.point = 0.4 + 0.5 * up;
  posture.left.lift = 0.35 + 0.5 * up;
  posture.right.lift = 0.35 - 0.3 * up;
  posture.left.spread = posture.right.spread = 0.45 + 0.5 * down;
  posture.left.elbow = posture.right.elbow = 0.75;
  posture.left.inward = posture.right.inward = 0.2;
}
