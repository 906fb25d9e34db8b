// Poses any humanoid: its clip, then procedural layers for seat, crouch, prone, aim, lean and arms.
import { CHARACTER } from '#content/stock/character.ts';
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Matrix4, type Object3D, Quaternion } from '#scene/three.ts';
import { holdOf, isGunHold } from '../animation/holds.ts';
import { BELOW_SEAT, HIPS_ABOVE_SEAT, seatFloor } from '../animation/postures/sitting.ts';
import { type AnimationState, isSimulated } from '../clips/animationState.ts';
import { shownLean } from '../motion/shownLean.ts';
import { type Actor, type ActorSide, point } from './actor.ts';
import { armsForAction } from './armActions.ts';
import {
  limb,
  localPosition,
  positionBone,
  positionOf,
  rotationOf,
  turnBone,
  worldRotation,
} from './boneMath.ts';

const COWER_DROP_METRES = 0.35;
/** The part of their height by which the hips sink at most, or short legs would end up in the ground. */
const MAX_CROUCH = 0.55;
/** The torso bends by this fraction of the look pitch, which is limited to `maxPitch` radians. */
const AIM = { bend: 0.6, maxPitch: 1.1, minBend: 0.01 };
/** Radians by which the left shoulder turns forward, so that the support hand reaches a gun held on the right. */
const GUN_TWIST = 0.45;
/** The shortest lever from hips to head in metres, and the sine of the largest lean. */
const LEAN = { minLever: 0.5, maxSine: 0.55 };
/** Radians by which a prone character raises chest and head to look ahead. */
const PRONE_RAISE = { chest: 0.25, head: 0.78 };
/** Metres from the model's middle up to its place above the ground. */
const PRONE_CLEARANCE = 0.03;
/** A prone character's ankle in the model frame, in metres. */
const PRONE_ANKLE = { out: 0.13, y: 0.08, z: 0.04 };
/** Metres by which a crawling character draws up one leg, then the other. */
const CRAWL_STRIDE = 0.3;
/** Radians by which a prone character's toes point back. */
const PRONE_TOES = 1.2;
/** Metres from the hips forward to a seated character's ankles, and from the floor up to them. */
const SEATED_ANKLE = { ahead: 0.45, up: 0.09 };
/** Metres from between the hip joints to a wrist that rests on its thigh. */
const LAP = { out: 0.15, up: 0.17, ahead: 0.22 };

const clipTorsoInverse = new Matrix4();
/** Carries the torso from its clip pose to its layered pose. */
const upperBodyDelta = new Matrix4();
const turn = new Quaternion();
const axis = new V();
const target = new V();
const hint = new V();
const newFoot = () => ({ position: new V(), rotation: new Quaternion() });
const [leftFoot, rightFoot] = [newFoot(), newFoot()];
type Foot = typeof leftFoot;

/** Returns whether the hands hold a gun in this pose. */
export function poseActor(actor: Actor, dt: number, character: AnimationState, time: number): boolean {
  const { animatedPose, controller, visual, bones, references } = actor;
  animatedPose.restore();
  controller.update(dt, character);
  animatedPose.save();
  visual.updateWorldMatrix(true, true);
  const torso = bones.Torso ?? visual;
  clipTorsoInverse.copy(torso.matrixWorld).invert();

  const { state, alive, activity, moving, crouch = 0, prone = 0, walkPhase = 0, pitch } = character;
  const cowers = activity === 'cower' && !moving;
  const holdsGun = isSimulated(character) && isGunHold(holdOf(character, moving ? undefined : activity));
  if (state === 'seat' || state === 'vehicle')
    sitOnSeat(actor, isSimulated(character) ? seatFloor(character) : 0);
  else if (crouch > 0 || cowers) {
    const drop = Math.max(CHARACTER.crouchDrop * crouch, activity === 'cower' ? COWER_DROP_METRES : 0);
    sink(actor, Math.min(drop, MAX_CROUCH * references.Hips.position.y));
  }
  if (alive && prone > 0) lieProne(actor, prone, moving ? Math.sin(walkPhase) : 0);
  if (holdsGun) {
    straighten(actor, 1 - prone);
    turnAbout(actor, bones.Torso, axis.set(0, 1, 0), -GUN_TWIST);
    turnAbout(actor, bones.Neck, axis.set(0, 1, 0), GUN_TWIST);
  }
  if (alive && (state === 'ground' || state === 'deck' || state === 'air')) {
    const bend = AIM.bend * clamp(pitch, -AIM.maxPitch, AIM.maxPitch);
    if (!activity && Math.abs(bend) > AIM.minBend) {
      turnAbout(actor, bones.Torso, axis.set(1, 0, 0), -bend);
    }
    const lean = shownLean(character);
    if (lean !== 0) turnAbout(actor, actor.waist, axis.set(0, 0, 1), leanAngle(actor, lean));
  }
  upperBodyDelta.multiplyMatrices(torso.matrixWorld, clipTorsoInverse);
  armsForAction(actor, character, time, upperBodyDelta, holdsGun);
  return holdsGun;
}

function leanAngle({ references: { Head, Hips } }: Actor, lean: number): number {
  const lever = Math.max(LEAN.minLever, Head.position.y - Hips.position.y);
  return Math.asin(clamp(lean / lever, -LEAN.maxSine, LEAN.maxSine));
}

/** Raises the trunk of a gait that leans forward, or its neck would be where the gun is. The head looks on ahead. */
function straighten(actor: Actor, amount: number): void {
  const { bones, references, visual, waist } = actor;
  const { y, z } = localPosition(bones.Head ?? visual, visual, target).sub(
    localPosition(bones.Hips ?? visual, visual, hint),
  );
  hint.subVectors(references.Head.position, references.Hips.position);
  const lean = (Math.atan2(z, y) - Math.atan2(hint.z, hint.y)) * amount;
  turnAbout(actor, waist, axis.set(1, 0, 0), -lean);
  turnAbout(actor, bones.Neck, axis.set(1, 0, 0), lean);
}

/** Turns a bone about an axis of the model frame. */
function turnAbout({ visual }: Actor, bone: Object3D | undefined, about: V, angle: number): void {
  if (bone) turnBone(bone, turn.setFromAxisAngle(about.transformDirection(visual.matrixWorld), angle));
}

/** Lowers the body while the feet stay where the clip put them. */
function sink(actor: Actor, drop: number): void {
  recordFoot(actor.left, leftFoot);
  recordFoot(actor.right, rightFoot);
  moveBody(actor, target.set(0, -drop, 0));
  plantFoot(actor, actor.left, leftFoot, 0.45);
  plantFoot(actor, actor.right, rightFoot, 0.45);
}

/**
 * The group is tipped about the feet, so the ground is in front of the model: it must not stand ahead of its origin, and
 * its legs must not step forwards.
 * @param stride 1 with the left leg drawn up, −1 with the right
 */
function lieProne(actor: Actor, amount: number, stride: number): void {
  const { bones, references, left, right } = actor;
  moveBody(actor, target.set(0, 0, -(references.Hips.position.z + PRONE_CLEARANCE) * amount));
  turnAbout(actor, bones.Torso, axis.set(1, 0, 0), -PRONE_RAISE.chest * amount);
  turnAbout(actor, bones.Neck, axis.set(1, 0, 0), -PRONE_RAISE.head * amount);
  for (const { out, leg, foot } of [left, right]) {
    if (!leg.end) continue;
    const drawn = CRAWL_STRIDE * Math.max(0, out * stride);
    point(actor, out * (PRONE_ANKLE.out + drawn / 3), PRONE_ANKLE.y + drawn, PRONE_ANKLE.z, target);
    target.lerpVectors(positionOf(leg.end, hint), target, amount);
    limb(leg, target, point(actor, out, 0.5, 0, hint));
    turnAbout(actor, foot, axis.set(1, 0, 0), PRONE_TOES * amount);
  }
}

/** Puts the hips on the seat and the feet on the floor, whatever height the model's sit clip was made for. */
function sitOnSeat(actor: Actor, floor: number): void {
  const { left, right, visual } = actor;
  if (!left.leg.upper) return;
  recordFoot(left, leftFoot);
  recordFoot(right, rightFoot);
  const { y, z } = localPosition(left.leg.upper, visual, target);
  moveBody(actor, target.set(0, BELOW_SEAT + HIPS_ABOVE_SEAT - y, -z));
  point(actor, 0.13, floor + SEATED_ANKLE.up, SEATED_ANKLE.ahead, leftFoot.position);
  point(actor, -0.13, floor + SEATED_ANKLE.up, SEATED_ANKLE.ahead, rightFoot.position);
  plantFoot(actor, left, leftFoot, 1.4);
  plantFoot(actor, right, rightFoot, 1.4);
  // Without a sit clip, the idle arms would hang through the seat and the doors.
  if (actor.controller.actions.has('sit')) return;
  const lap = BELOW_SEAT + HIPS_ABOVE_SEAT + LAP.up;
  for (const { out, arm } of [left, right]) {
    limb(arm, point(actor, out * LAP.out, lap, LAP.ahead, target), point(actor, out * 0.35, lap, -0.3, hint));
  }
}

/** @param offset in the model frame; it is overwritten */
function moveBody({ bones: { Body }, visual }: Actor, offset: V): void {
  if (!Body) return;
  positionBone(Body, offset.applyQuaternion(rotationOf(visual, turn)).add(positionOf(Body, hint)));
}

function recordFoot({ leg, foot }: ActorSide, out: Foot): void {
  if (leg.end) positionOf(leg.end, out.position);
  if (foot) rotationOf(foot, out.rotation);
}

/** The knee points forwards and outwards, towards `kneeHeight`. */
function plantFoot(actor: Actor, { out, leg, foot }: ActorSide, planted: Foot, kneeHeight: number): void {
  limb(leg, planted.position, point(actor, out * 0.2, kneeHeight, 0.45, hint));
  if (foot) worldRotation(foot, planted.rotation);
}
