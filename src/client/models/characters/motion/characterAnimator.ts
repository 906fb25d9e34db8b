// Animates a character's skeleton from its simulation state.
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Matrix4 } from '#scene/three.ts';
import type { CharacterState, MovementState } from '#simulation/characters/characterState.ts';
import { isRowing, oarsOf } from '../../vehicles/oars.ts';
import { mountedGunOf } from '../../vehicles/occupants.ts';
import { BodyPose } from '../animation/bodyPose.ts';
import { handsOnGun, newHandTarget } from '../animation/gunHands.ts';
import { type Hold, holdOf, isGunHold } from '../animation/holds.ts';
import { handsOnOars } from '../animation/oarHands.ts';
import { mix, type Posture, resetPosture, restPosture, Transition } from '../animation/posture.ts';
import { ACTIVITIES } from '../animation/postures/activities.ts';
import {
  carrying,
  reachingDown,
  showing,
  strikeOf,
  throwing,
  wielding,
} from '../animation/postures/holding.ts';
import { inAir } from '../animation/postures/inAir.ts';
import { lifeless, swimming, treading } from '../animation/postures/inWater.ts';
import { fallen, holdingProne, lying } from '../animation/postures/lying.ts';
import {
  atOars,
  atWheel,
  BELOW_SEAT,
  inHatch,
  onBench,
  rowing,
  seatFloor,
  sitting,
} from '../animation/postures/sitting.ts';
import type { Rig } from '../animation/rig.ts';
import { GroundLocomotion, lift } from './groundLocomotion.ts';
import { shownLean } from './shownLean.ts';
import { shownYaw } from './shownYaw.ts';
import { SmoothHeight } from './smoothHeight.ts';
import { newJointTransform } from './twoBoneIK.ts';

const shoulder = new V();
const pronePosture = restPosture();
const wrist = newJointTransform();
const handMatrix = new Matrix4();
const UNSCALED = new V(1, 1, 1);
/** Radians. */
const MAX_HEAD_TURN = 1.2;

export class CharacterAnimator {
  readonly #rig: Rig;
  readonly #pose: BodyPose;
  readonly #grounded = new GroundLocomotion();
  readonly #height = new SmoothHeight();
  readonly #posture = restPosture();
  readonly #transition = new Transition();
  readonly #left = newHandTarget(1);
  readonly #right = newHandTarget(-1);
  /** The drawn gun's offset from its place in the simulation, in figure space: that of the body, and of a hand on its way. */
  readonly gunOffset = new Matrix4();
  #state: MovementState | undefined;
  #activity: string | undefined;
  #hold: Hold | undefined;
  #moves = false;
  #lies = false;
  #acts = false;

  constructor(rig: Rig) {
    this.#rig = rig;
    this.#pose = new BodyPose(rig);
  }

  /** Whether a gun is in the hands rather than put away. */
  get holdsGun(): boolean {
    return isGunHold(this.#hold);
  }

  /** Whether an item other than a gun is in the hands. */
  get holdsItem(): boolean {
    return this.#hold !== undefined && this.#hold !== 'throw' && !this.holdsGun;
  }

  /** @param posesSwing false while a clip shows the melee swing */
  update(dt: number, character: CharacterState, time: number, posesSwing = true): void {
    const { state, moving } = character;
    const posture = resetPosture(this.#posture);
    const now = time + character.activityK;
    const stands = state === 'ground' || state === 'deck';
    const activity =
      stands && !moving && character.prone === 0 && character.activity !== undefined
        ? character.activity
        : undefined;
    const hold = holdOf(character, activity);

    if (stands) this.#stand(posture, dt, character, now, activity);
    else this.#offGround(posture, character, now, hold !== undefined);
    const { figure, bones, left, right } = this.#rig;
    const raised = this.#height.offset(character, dt) / figure.scale.x;
    const lies = character.prone > 0.5;
    const strike = strikeOf(character);
    const swing = posesSwing ? strike : -1;
    if (lies && hold && !isGunHold(hold)) holdingProne(posture, swing, character.throwAnim);
    else if (hold) applyHold(posture, character, now, hold, swing);
    if (character.alive) applyLook(posture, character, isGunHold(hold));
    if (stands && strike >= 0) reachingDown(posture, character, strike);

    const moves = state === 'swim' && moving;
    const acts = strike >= 0 || character.healingTarget !== undefined;
    const hasChanged =
      state !== this.#state ||
      activity !== this.#activity ||
      hold !== this.#hold ||
      moves !== this.#moves ||
      lies !== this.#lies ||
      acts !== this.#acts;
    // Blending would push the head through the roof on the way in, and leave the body sitting in the air on the way out.
    if (state !== this.#state && (state === 'vehicle' || this.#state === 'vehicle')) this.#transition.reset();
    this.#state = state;
    this.#activity = activity;
    this.#hold = hold;
    this.#moves = moves;
    this.#lies = lies;
    this.#acts = acts;
    this.#transition.apply(posture, hasChanged, dt);

    posture.y += raised;
    this.#pose.apply(posture, this.#grounded.left, this.#grounded.right, dt);
    if (isGunHold(hold)) {
      figure.updateWorldMatrix(true, false);
      this.#pose.shoulder(left, shoulder);
      handsOnGun(character, figure, shoulder, bones.Body.position, this.#left, this.#right);
      this.#left.position.y += raised;
      this.#right.position.y += raised;
    }
    const oars = character.driving ? oarsOf(character.boat) : undefined;
    if (oars) {
      figure.updateWorldMatrix(true, false);
      handsOnOars(oars, figure, this.#left, this.#right);
    }
    this.#pose.bendArm(posture.left, left, this.#left);
    this.#pose.bendArm(posture.right, right, this.#right);
    this.gunOffset.makeTranslation(0, raised, 0);
    if (isGunHold(hold) && posture.right.ikWeight < 1) this.#measureGunOffset();
  }

  #measureGunOffset(): void {
    const { position, rotation } = this.#right;
    const hand = this.#pose.wrist(this.#rig.right, wrist);
    this.gunOffset.premultiply(handMatrix.compose(position, rotation, UNSCALED).invert());
    this.gunOffset.premultiply(handMatrix.compose(hand.position, hand.rotation, UNSCALED));
  }

  #stand(
    posture: Posture,
    dt: number,
    character: CharacterState,
    now: number,
    activity: string | undefined,
  ): void {
    const { prone, activityK } = character;
    this.#grounded.stand(posture, dt, character, now, this.#rig.figure.scale.x);
    if (prone > 0) {
      lying(resetPosture(pronePosture), this.#grounded.feet);
      mix(posture, pronePosture, prone * prone * (3 - 2 * prone));
      lift(this.#grounded.left, prone);
      lift(this.#grounded.right, prone);
    }
    if (activity === 'sit') onBench(posture);
    else if (activity !== undefined) ACTIVITIES.get(activity)?.(posture, now, activityK);
  }

  /** Poses all states in which the feet are not on the ground. */
  #offGround(posture: Posture, character: CharacterState, now: number, usesHands: boolean): void {
    this.#grounded.leave();
    switch (character.state) {
      case 'air':
        inAir(posture, character.vel.y);
        break;
      case 'vehicle':
        if (mountedGunOf(character)) inHatch(posture);
        else sitting(posture, BELOW_SEAT, seatFloor(character));
        if (character.vseat === 0 && character.vehicle?.kind === 'car') atWheel(posture);
        break;
      case 'swim':
        if (character.moving && !usesHands) swimming(posture, now);
        else treading(posture, now);
        break;
      case 'drown':
        treading(posture, now * 2);
        break;
      case 'seat':
        sitting(posture, BELOW_SEAT, seatFloor(character));
        if (character.driving) takeHelm(posture, character, now);
        break;
      case 'dead':
        if (character.diedOn === 'water') lifeless(posture, now);
        else fallen(posture);
        break;
      case 'ground':
      case 'deck':
        break;
      default:
        character.state satisfies never;
    }
  }
}

function takeHelm(posture: Posture, character: CharacterState, now: number): void {
  // Only the head follows the view. It looks ahead while the view goes astern, or it would snap round there.
  posture.turn = -MAX_HEAD_TURN * Math.sin(shownYaw(character));
  const oars = oarsOf(character.boat);
  if (oars) atOars(posture, oars.reach);
  else if (isRowing(character)) rowing(posture, now);
  else if (character.boat?.type.physics?.propulsionMode === 'motor') atWheel(posture);
}

/** Pitches head and chest towards the look direction. */
function applyLook(posture: Posture, character: CharacterState, isArmed: boolean): void {
  const { pitch, prone, inVehicle, driving } = character;
  const up = clamp(pitch, -1.1, 1.1) * (1 - prone * 0.7);
  posture.nod -= up * 0.55;
  // Leaning back would put the gun out of reach, and any leaning the wheel.
  if (!inVehicle && !driving) posture.bend -= up * (isArmed && up > 0 ? -0.06 : 0.28);
  // The hips and the waist bring the head to the eyes; the feet stay planted.
  const lean = shownLean(character);
  const tilt = lean * 1.5;
  posture.x -= lean * 0.35;
  posture.tilt += tilt;
  posture.cock -= tilt / 3;
  // On that side, an arm that hangs down still does so, and not into the legs.
  const arm = lean > 0 ? posture.right : posture.left;
  arm.spread += Math.abs(tilt) * Math.max(0, Math.cos(arm.lift));
}

/** Poses the arms for the held item. */
function applyHold(
  posture: Posture,
  character: CharacterState,
  now: number,
  hold: Hold,
  swing: number,
): void {
  switch (hold) {
    case 'long':
    case 'short': {
      const turn = hold === 'long' ? 0.42 : 0.26;
      posture.left.ikWeight = posture.right.ikWeight = 1;
      posture.twist -= turn;
      posture.turn += turn;
      posture.left.fist = hold === 'long' ? 0.95 : 1.2;
      posture.right.fist = 1.25;
      break;
    }
    case 'blade':
      wielding(posture, swing);
      break;
    case 'case':
      carrying(posture, character.healingTarget !== undefined, now);
      break;
    case 'thing':
      showing(posture);
      break;
    case 'throw':
      throwing(posture, character.throwAnim);
      break;
  }
}
