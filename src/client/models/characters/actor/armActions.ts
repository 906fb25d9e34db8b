// Arm IK over the clip: swimming, idle activities, guns, tools and throws.
import { smoothstep } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { Matrix4 } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { oarsOf } from '../../vehicles/oars.ts';
import { handsOnGun, newHandTarget } from '../animation/gunHands.ts';
import { handsOnOars } from '../animation/oarHands.ts';
import { strikeOf } from '../animation/postures/holding.ts';
import { type AnimationState, isSimulated, isSwinging } from '../clips/animationState.ts';
import { measureGearFit } from '../gear/gearFit.ts';
import { type Actor, type ActorSide, point } from './actor.ts';
import { limb, localPosition, positionOf } from './boneMath.ts';

/** Metres in the model frame of a stock character: outwards from the middle, up and forwards. */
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
  const { left, right, size } = actor;
  const { state, alive, moving, item, healingTarget, prone = 0 } = character;
  const activity = moving ? undefined : character.activity;
  const reach = (side: ActorSide, out: number, y: number, z: number, elbow: ArmPoint, amount = 1): void => {
    point(actor, side.out * size * out, size * y, size * z, target).applyMatrix4(upperBodyDelta);
    if (side.arm.end) target.lerpVectors(positionOf(side.arm.end, hint), target, amount);
    arm(actor, side, target, elbow, upperBodyDelta);
  };

  if (state === 'vehicle') return;
  const swing = armSwing(actor, character);
  const swingArm = (amount: number): void => {
    if (!alive || amount <= 0) return;
    // On its way, the hand keeps out of the chest.
    const out = Math.max(0.3, besideHead(actor) / size) + 0.4 * (1 - amount);
    reach(right, out, swing.y, swing.z, ELBOW_HINTS.throw, amount);
  };
  if (prone > 0 && alive && !holdsGun) {
    swingArm(swing.amount * (1 - prone));
    layArms(actor, character, prone, swing.amount);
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
  swingArm(swing.amount);
}

/** Metres from the middle at which a hand passes the head, however wide that is. At scale 1 it is half a metre wide. */
const besideHead = ({ def, scene, visual }: Actor): number =>
  measureGearFit(def, scene, visual).head.scale.x / 4 + 0.08;

interface ArmSwing extends Pick<V, 'y' | 'z'> {
  /** The arm takes a few frames to leave its own pose, and to return to it. */
  readonly amount: number;
}

/** Where the right hand is in a throw, or in a strike that no clip shows. */
function armSwing({ controller }: Actor, character: AnimationState): ArmSwing {
  if (isSimulated(character) && isSwinging(character) && controller.armStrikes) {
    const strike = strikeOf(character);
    const drawn = 0.56 * (1 - smoothstep(0.16, 0.4, strike));
    const amount = smoothstep(0, 0.2, strike) * (1 - smoothstep(0.5, 1, strike));
    return { y: 1.25 + drawn, z: 0.5 - drawn, amount };
  }
  // What is thrown is already in the air ahead, so the hand goes there without drawing back.
  const { throwAnim } = character;
  return { y: 1.25 + 0.7 * throwAnim, z: 0.5, amount: Math.min(1, 6 * throwAnim * (1 - throwAnim)) };
}

/** Lays the forearms on the ground, which is in front of a prone model. Tools, strikes and throws raise the right one. */
function layArms(actor: Actor, character: AnimationState, amount: number, swing: number): void {
  const raised = Math.max(character.item.def.kind === 'tool' ? 0.35 : 0, swing);
  const { size } = actor;
  const aside = Math.max(PRONE_HAND.out * size, besideHead(actor));
  for (const { out, arm } of [actor.left, actor.right]) {
    if (!arm.end) continue;
    const up = out < 0 ? raised : 0;
    const ahead = size * (PRONE_HAND.ahead + 0.1 * up);
    point(actor, out * aside, ahead, PRONE_HAND.down - 0.4 * size * up, target);
    target.lerpVectors(positionOf(arm.end, hint), target, amount);
    limb(arm, target, point(actor, out * size * 0.8, size * 1.3, PRONE_HAND.down, hint));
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
  const { size, visual } = actor;
  hint
    .set(side.out * out, y, z)
    .multiplyScalar(size)
    .applyMatrix4(visual.matrixWorld);
  limb(side.arm, hand, hint.applyMatrix4(upperBodyDelta));
}
