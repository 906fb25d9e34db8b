// Hand-authored motions. Strikes move only the upper body, so that the game can play them over any gait.
import type { HandTarget } from '#client/models/characters/animation/gunHands.ts';
import { bothSides } from '#client/models/characters/animation/posture.ts';
import { lerp, smoothstep } from '#core/math.ts';
import { Euler } from '#scene/three.ts';
import type { Motion } from './recordClip.ts';

/** Returns a function that eases through values at the given points of a motion's progress. */
const keys =
  (progress: number, ...at: number[]) =>
  (...values: number[]): number =>
    values.reduce((value, next, i) => lerp(value, next, smoothstep(at[i - 1] ?? 0, at[i] ?? 1, progress)));

/** @param raised radians from hanging down to pointing forwards and up */
function placeHand(hand: HandTarget, x: number, y: number, z: number, raised: number, roll = 0): void {
  hand.position.set(x, y, z);
  hand.rotation.setFromEuler(new Euler(-raised, roll, 0));
}

/** A right cross from a boxer's guard. */
export const punch: Motion = {
  seconds: 0.5,
  pose({ posture, leftHand, rightHand }, progress) {
    const key = keys(progress, 0, 0.2, 0.42, 0.55, 0.8, 1);
    bothSides(posture, (side) => {
      side.ikWeight = key(0.5, 1, 1, 1, 1, 0.3);
      side.fist = 1.6;
    });
    posture.twist = key(0, -0.35, 0.6, 0.6, 0.05, 0);
    posture.turn = -0.9 * posture.twist;
    posture.bend = key(0, 0.04, 0.2, 0.2, 0.08, 0);
    const reach = key(0, -0.2, 1, 1, 0, 0);
    placeHand(
      rightHand,
      lerp(-0.2, -0.05, reach),
      lerp(1.36, 1.5, reach),
      lerp(0.22, 0.62, reach),
      lerp(2.1, 1.6, reach),
      1.2 * reach,
    );
    placeHand(leftHand, 0.16, 1.42, lerp(0.3, 0.2, reach), 2.4);
  },
};

/** A diagonal cut, from behind the right shoulder across the body. */
export const slash: Motion = {
  seconds: 0.6,
  pose({ posture }, progress) {
    const key = keys(progress, 0, 0.24, 0.52, 0.68, 1);
    const { left, right } = posture;
    right.fist = 1.45;
    right.lift = key(0.3, 2.1, 1.05, 0.85, 0.3);
    right.spread = key(0.2, 1, -0.2, -0.3, 0.2);
    right.inward = key(0.15, -0.45, 0.7, 0.95, 0.15);
    right.elbow = key(1.25, 1.6, 0.2, 0.45, 1.25);
    right.wrist = key(-0.25, 0.3, 0.9, 0.8, -0.25);
    posture.twist = key(0, -0.6, 0.6, 0.75, 0);
    posture.turn = -0.85 * posture.twist;
    posture.bend = key(0, -0.08, 0.24, 0.26, 0);
    left.lift = key(0.05, 0.8, -0.2, -0.3, 0.05);
    left.spread = key(0.11, 0.25, 0.4, 0.4, 0.11);
    left.elbow = key(0.2, 1.1, 0.9, 0.8, 0.2);
  },
};

/** Three claps. */
export const clap: Motion = {
  seconds: 1,
  pose({ posture, leftHand, rightHand }, progress) {
    const open = Math.abs(Math.sin(3 * Math.PI * progress));
    bothSides(posture, (side, out) => {
      side.ikWeight = 1;
      side.fist = 0.1;
      placeHand(out > 0 ? leftHand : rightHand, out * (0.028 + 0.1 * open), 1.3, 0.29, 2.1);
    });
    posture.nod += 0.02 * open;
  },
};

/** Recoils, buckles at the knees and falls on the back. */
export const death: Motion = {
  seconds: 1.3,
  pose({ posture, legs }, progress) {
    const key = keys(progress, 0, 0.15, 0.42, 0.68, 0.8, 1);
    legs.left.isOnGround = legs.right.isOnGround = false;
    legs.left.toes = legs.right.toes = 0;
    posture.y = key(0, -0.04, -0.45, -0.86, -0.84, -0.86);
    posture.pitch = key(0, -0.15, -0.35, -1.5, -1.46, -1.54);
    posture.bend = key(0, -0.25, 0.4, 0.1, 0.12, 0);
    posture.nod = key(0, -0.4, 0.45, 0.1, 0.25, 0.05);
    posture.turn = key(0, 0, 0.1, 0.2, 0.4, 0.8);
    posture.knees = key(0.1, 0.1, 0.25, 0.4, 0.5, 0.7);
    bothSides(posture, (side, out) => {
      side.footX = out * key(0.085, 0.085, 0.12, 0.16, 0.18, 0.2);
      side.footZ = key(0, 0.03, 0.3, 0.7, 0.8, 0.82 + 0.05 * out);
      side.footY = key(0, 0, 0, 0.12, 0.04, -0.01);
      side.point = key(0, 0, 0, -0.7, -0.9, -1);
      side.lift = key(0.03, 0.7, 0.9, 0.4, 0.1, -0.15);
      side.spread = key(0.11, 0.4, 0.5, 0.8, 0.9, 0.8 + 0.35 * out);
      side.elbow = key(0.2, 0.9, 0.7, 0.6, 0.3, 0.15);
    });
  },
};
