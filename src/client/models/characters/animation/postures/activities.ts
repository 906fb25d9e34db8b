// Idle activities of standing characters.
import type { Posture } from '../posture.ts';

/** @param k per-character phase offset, so that characters are never in sync */
export type Activity = (posture: Posture, time: number, k: number) => void;

const chat: Activity = (posture, time, k) => {
  const isTalking = Math.sin(0.7 * time + k) > 0;
  const beat = Math.sin(3.1 * time + k);
  if (isTalking) {
    posture.right.lift = 0.42 + 0.14 * beat;
    posture.right.elbow = 1.45 + 0.3 * beat;
    posture.right.inward = 0.15 + 0.3 * Math.sin(2.1 * time + k);
    posture.right.spread = 0.2;
    posture.right.fist = 0.15;
    posture.nod += 0.05 * beat;
  } else {
    posture.nod += 0.05 * Math.max(0, Math.sin(2.3 * time + k));
    posture.cock += 0.07;
  }
  posture.left.lift = 0.15;
  posture.left.elbow = 0.35;
  posture.turn += 0.1 * Math.sin(0.9 * time + k);
};

const phone: Activity = (posture, time, k) => {
  posture.right.lift = 0.85;
  posture.right.spread = 0.35;
  posture.right.inward = 0.1;
  posture.right.elbow = 2.42;
  posture.right.fist = 1;
  posture.cock += 0.1;
  posture.turn += 0.2 * Math.sin(0.4 * time + k);
  posture.left.lift = 0.1;
  posture.left.elbow = 0.25;
};

const look: Activity = (posture, time, k) => {
  const glance = Math.sin(0.5 * time + k) + 0.5 * Math.sin(1.3 * time + 2 * k);
  posture.turn += 0.6 * glance;
  posture.twist += 0.12 * glance;
  posture.nod += 0.06 * Math.sin(0.8 * time + k);
  posture.left.lift += 0.04;
  posture.right.lift += 0.04;
};

const cower: Activity = (posture, time, k) => {
  posture.y = -0.48;
  posture.pitch = 0.45;
  posture.bend = 0.55;
  posture.nod = 0.35;
  posture.x += 0.006 * Math.sin(time * 23 + k);
  posture.left.lift = posture.right.lift = 2.35;
  posture.left.spread = posture.right.spread = 0.1;
  posture.left.inward = posture.right.inward = 0.75;
  posture.left.elbow = posture.right.elbow = 2;
  posture.left.fist = posture.right.fist = 0.6;
};

const hands: Activity = (posture, time, k) => {
  posture.left.lift = posture.right.lift = 2.5;
  posture.left.spread = posture.right.spread = 0.3;
  posture.left.inward = posture.right.inward = -0.3;
  posture.left.elbow = posture.right.elbow = 1 + 0.03 * Math.sin(time * 2 + k);
  posture.left.fist = posture.right.fist = 0;
};

export const ACTIVITIES: ReadonlyMap<string, Activity> = new Map([
  ['chat', chat],
  ['phone', phone],
  ['look', look],
  ['cower', cower],
  ['hands', hands],
]);
