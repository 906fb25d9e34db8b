// Standing, walking, running and crouching: body motion driven by the gait phase.
import { clamp, lerp, smoothstep } from '#core/math.ts';
import type { Feet } from '../feet.ts';
import type { Posture } from '../posture.ts';

/** Metres by which crouching lowers the body. */
const CROUCH_DROP = 0.52;

export interface Gait {
  readonly feet: Feet;
  /** Radians by which travel points left of the body's facing; walking backwards counts as forwards. */
  readonly aside: number;
  /** −1 backwards to 1 forwards. */
  readonly forwards: number;
  readonly crouch: number;
}

export function onFoot(posture: Posture, { feet, aside, forwards, crouch }: Gait, time: number): void {
  const { speed, phase, contact } = feet;
  const walks = smoothstep(0.1, 1.2, speed);
  const runs = smoothstep(2, 5, speed);
  /** Gait angle: 0 while the body passes over the left foot, π over the right. */
  const beat = Math.PI * 2 * (phase - contact / 2);
  const left = Math.cos(beat);
  const twice = Math.cos(beat * 2);
  /** 1 while the left leg is ahead. */
  const ahead = Math.cos(Math.PI * 2 * phase);
  const idle = 1 - walks;

  /** An idle character slowly shifts weight from one leg to the other. */
  const rest = idle * (1 - crouch) * clamp(3 * Math.sin(time * 0.19), -1, 1);

  // Weight shifts over the planted foot: a stiff (walking) leg lifts the body, a springy (running) one compresses.
  posture.x += lerp(0.028, 0.012, runs) * walks * left + 0.034 * rest;
  posture.y += -0.001 - 0.011 * walks - 0.035 * runs + walks * lerp(0.012, -0.034, runs) * twice;
  posture.roll += 0.05 * walks * left + 0.06 * rest;
  posture.yaw += aside * walks - 0.13 * walks * ahead;
  posture.pitch += forwards * (0.02 * walks + 0.1 * runs);

  posture.tilt -= 0.062 * walks * left + 0.085 * rest;
  posture.twist += -aside * walks + (0.2 + 0.1 * runs) * walks * ahead;
  posture.bend += forwards * (0.03 * walks + 0.1 * runs) + 0.012 * idle * Math.sin(time * 1.7);
  posture.turn -= (0.07 + 0.1 * runs) * walks * ahead;
  posture.nod -= posture.pitch + posture.bend - 0.05 * walks;

  const swing = walks * lerp(0.34, 0.62, runs);
  const elbow = lerp(0.2, 1.5, smoothstep(1.9, 3.6, speed));
  posture.left.lift += swing * -ahead + 0.12 * runs + 0.03;
  posture.right.lift += swing * ahead + 0.12 * runs + 0.03;
  posture.left.elbow += elbow + 0.25 * walks * -ahead;
  posture.right.elbow += elbow + 0.25 * walks * ahead;
  const spread = lerp(0.11, 0.2, runs) + 0.05 * walks;
  posture.left.spread += spread;
  posture.right.spread += spread;
  posture.left.inward += lerp(0.12, 0.5, runs);
  posture.right.inward += lerp(0.12, 0.5, runs);
  posture.left.fist += 0.9 * runs;
  posture.right.fist += 0.9 * runs;

  // A stationary crouch kneels; a moving one bends the back and keeps the hips higher.
  posture.y -= lerp(CROUCH_DROP, 0.39, walks) * crouch;
  posture.z -= lerp(0.11, 0.25, walks) * crouch;
  posture.pitch += lerp(0.3, 0.48, walks) * crouch;
  posture.bend += lerp(0.18, 0.4, walks) * crouch;
  posture.nod -= lerp(0.4, 0.8, walks) * crouch;
  posture.left.lift += lerp(0.35, 0.75, walks) * crouch;
  posture.right.lift += lerp(0.35, 0.75, walks) * crouch;
  posture.left.elbow += 0.6 * crouch;
  posture.right.elbow += 0.6 * crouch;
  posture.knees += 0.25 * crouch;
}
