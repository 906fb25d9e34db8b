// Arm IK over the clip: swimming, idle activities, guns, tools and throws.
import { V } from '#core/vector.ts';
import type { Matrix4 } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { oarsOf } from '../../vehicles/oars.ts';
import { handsOnGun, newHandTarget } from '../animation/gunHands.ts';
import { handsOnOars } from '../animation/oarHands.ts';
import { type AnimationState, isSimulated, isSwinging } from '../clips/animationState.ts';
import { type Actor, type ActorSide, point } from './actor.ts';
import { limb, localPosition, positionOf } from './boneMath.ts';

/** Metres in the model frame: outwards from the middle, up and forwards. */
type ArmPoint = readonly [out: number, y: number, z: number];

const ELBOW_HINTS = {
  swim: [0.7, 1.3, 0.1],
  phone: [0.55, 1.3, 0.1],
  raised: [0.55, 1.6, 0.05],
  chat: [0.55, 1.1, 0.05],
  grip: [0.5, 1.13, 0.08],
  support: [0.48, 1.1, 0.08],
  tool: [0.48, 1.1, 0.1],
  throw: [0.55, 1.5, -0.1],
} as const satisfies Record<string, ArmPoint>;

/** Metres in the frame of a prone model: a wrist's place beside the head, and below the body's axis. */
const PRONE_HAND = { out: 0.24, ahead: 1.75, down: 0.06 };

const target = new V();
const hint = new V();
const leftHand = newHandTarget(1);
const rightHand = newHandTarget(-1);

/** @param upperBodyDelta how the layers have moved the torso; the targets move with it */
export function armsForAction(
  actor: Actor,
  character: AnimationState,
  time: number,
  upperBodyDelta: Matrix4,
  holdsGun: boolean,
): void {
  const { left, right } = actor;
  const { state, alive, moving, item, healingTarget, throwAnim, prone = 0 } = character;
  const activity = moving ? undefined : character.activity;
  const reach = (side: ActorSide, out: number, y: number, z: number, elbow: ArmPoint, amount = 1): void => {
    point(actor, side.out * out, y, z, target).applyMatrix4(upperBodyDelta);
    if (side.arm.end) target.lerpVectors(positionOf(side.arm.end, hint), target, amount);
    arm(actor, side, target, elbow, upperBodyDelta);
  };

  if (state === 'vehicle') return;
  if (prone > 0 && alive && !holdsGun) {
    layArms(actor, character, prone);
    return;
  }
  const oars = isSimulated(character) && character.driving ? oarsOf(character.boat) : undefined;
  if (holdsGun && isSimulated(character)) {
    holdGun(actor, character, upperBodyDelta);
  } else if (oars) {
    handsOnOars(oars, actor.visual, leftHand, rightHand);
    placeHands(actor, upperBodyDelta);
  } else if (state === 'swim' || state === 'drown') {
    const stroke = 0.35 * Math.sin(5 * time);
    reach(left, 0.38, 1.35 + stroke, 0.4, ELBOW_HINTS.swim);
    reach(right, 0.38, 1.35 - stroke, 0.4, ELBOW_HINTS.swim);
  } else if (activity === 'phone') {
    reach(right, 0.18, 1.7, 0.12, ELBOW_HINTS.phone);
  } else if (activity === 'cower' || activity === 'hands') {
    reach(left, 0.23, 1.95, 0.05, ELBOW_HINTS.raised);
    reach(right, 0.23, 1.95, 0.05, ELBOW_HINTS.raised);
  } else if (activity === 'chat') {
    reach(right, 0.28, 1.25 + 0.12 * Math.sin(3 * time), 0.3, ELBOW_HINTS.chat);
  } else if (item.def.kind === 'tool') {
    reach(right, 0.23, healingTarget ? 1.28 + 0.025 * Math.sin(6 * time) : 1.08, 0.43, ELBOW_HINTS.tool);
    if (healingTarget) reach(left, 0.2, 1.3, 0.55, ELBOW_HINTS.tool);
  }
  if (throwAnim <= 0) return;
  // The arm takes a few frames to rise and to fall.
  const amount = Math.min(1, 6 * throwAnim * (1 - throwAnim));
  reach(right, 0.3, 1.25 + 0.7 * throwAnim, 0.5 - 0.7 * throwAnim, ELBOW_HINTS.throw, amount);
}

/** Lays the forearms on the ground, which is in front of a prone model. Tools, strikes and throws raise the right one. */
function layArms(actor: Actor, character: AnimationState, amount: number): void {
  const carried = character.item.def.kind === 'tool' ? 0.35 : 0;
  const raised = isSwinging(character) ? 1 : Math.max(carried, character.throwAnim);
  for (const { out, arm } of [actor.left, actor.right]) {
    if (!arm.end) continue;
    const up = out < 0 ? raised : 0;
    point(actor, out * PRONE_HAND.out, PRONE_HAND.ahead + 0.1 * up, PRONE_HAND.down - 0.4 * up, target);
    target.lerpVectors(positionOf(arm.end, hint), target, amount);
    limb(arm, target, point(actor, out * 0.8, 1.3, PRONE_HAND.down, hint));
  }
}

function holdGun(actor: Actor, character: CharacterState, upperBodyDelta: Matrix4): void {
  const { visual, bones, left } = actor;
  const shoulder = localPosition(left.arm.upper ?? visual, visual, hint);
  const hips = localPosition(bones.Hips ?? visual, visual, target);
  handsOnGun(character, visual, shoulder, hips, leftHand, rightHand);
  placeHands(actor, upperBodyDelta);
}

function placeHands(actor: Actor, upperBodyDelta: Matrix4): void {
  const { visual, left, right } = actor;
  arm(actor, right, rightHand.position.applyMatrix4(visual.matrixWorld), ELBOW_HINTS.grip, upperBodyDelta);
  arm(actor, left, leftHand.position.applyMatrix4(visual.matrixWorld), ELBOW_HINTS.support, upperBodyDelta);
}

function arm(actor: Actor, side: ActorSide, hand: V, [out, y, z]: ArmPoint, upperBodyDelta: Matrix4): void {
  limb(side.arm, hand, point(actor, side.out * out, y, z, hint).applyMatrix4(upperBodyDelta));
}
