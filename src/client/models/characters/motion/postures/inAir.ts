import { clamp } from '#core/math.ts';
import type { Posture } from '../posture.ts';

/** @param rise m/s upwards: who rises draws up a knee, who falls reaches for the ground */
export function inAir(posture: Posture, rise: number): void {
  const up = clamp(rise / 5 + 0.4, 0, 1);
  const down = 1 - up;
  posture.pitch = 0.12 + 0.08 * up;
  posture.bend = 0.1;
  posture.nod = -0.18;
  posture.y = -0.03;
  posture.footLz = 0.1 + 0.16 * up;
  posture.footLy = 0.08 + 0.24 * up;
  posture.footLp = 0.35 + 0.2 * up;
  posture.footRz = -0.08 - 0.2 * up;
  posture.footRy = 0.06 + 0.1 * up;
  posture.footRp = 0.4 + 0.5 * up;
  posture.liftL = 0.35 + 0.5 * up;
  posture.liftR = 0.35 - 0.3 * up;
  posture.spreadL = posture.spreadR = 0.45 + 0.5 * down;
  posture.elbowL = posture.elbowR = 0.75;
  posture.inwardL = posture.inwardR = 0.2;
}
