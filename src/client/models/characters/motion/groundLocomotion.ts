// Locomotion on the ground: planted feet, and hips that follow them.
import { clamp, wrapAngle } from '#core/math.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import type { FootContact } from '../animation/bodyPose.ts';
import { ANKLE_HEIGHT, ankleOf, Feet, type Foot, type Stance } from '../animation/feet.ts';
import type { Posture, PostureSide } from '../animation/posture.ts';
import { onFoot } from '../animation/postures/onFoot.ts';
import { shownYaw } from './shownYaw.ts';

/** Metres: a foot ignores ground further above or below the body. */
const MAX_STEP_HEIGHT = 0.6;
/** Radians between facing and travel beyond which the character walks backwards. */
const BACKPEDAL_ANGLE = 1.75;

/** What locomotion reads of a character. */
export interface Walker
  extends Pick<CharacterState, 'aboard' | 'local' | 'pos' | 'yaw' | 'crouch' | 'state'> {
  readonly world: Pick<CharacterState['world'], 'landingHeight'>;
}

const ankle = { ahead: 0, up: 0 };

type FootStep = { -readonly [Key in keyof FootContact]: FootContact[Key] };
const newStep = (): FootStep => ({ heading: 0, isOnGround: false, toes: 0 });

/** Blends a foot off the ground by a fraction. */
export function lift(step: FootStep, amount: number): void {
  step.heading *= 1 - amount;
  step.isOnGround = false;
  step.toes = Math.max(0.2, step.toes * (1 - amount));
}

export class GroundLocomotion {
  readonly feet = new Feet();
  readonly left = newStep();
  readonly right = newStep();
  readonly #stance: Stance = { x: 0, y: 0, z: 0, heading: 0, crouch: 0 };
  #character: Walker | undefined;
  /** Radians by which the hips turn towards the direction of travel. */
  #aside = 0;
  /** −1 backwards to 1 forwards. */
  #forwards = 1;

  /** Call while the character is off the ground. */
  leave(): void {
    this.feet.release();
    lift(this.left, 1);
    lift(this.right, 1);
  }

  /** @param size the figure's scale */
  stand(posture: Posture, dt: number, character: Walker, time: number, size: number): void {
    const { feet } = this;
    const stance = this.#stance;
    const { x, y, z } = character.aboard ? character.local : character.pos;
    const heading = shownYaw(character) + Math.PI;
    const travelAngle =
      feet.speed > 0.3 ? wrapAngle(Math.atan2(feet.velocityX, feet.velocityZ) - heading) : 0;
    const isBackwards = Math.abs(travelAngle) > BACKPEDAL_ANGLE;
    const aside = clamp(isBackwards ? wrapAngle(travelAngle + Math.PI) : travelAngle, -1, 1) * 0.55;
    const forwards = isBackwards ? -0.4 : Math.cos(travelAngle);
    const smoothing = 1 - Math.exp(-10 * dt);
    this.#aside += (aside - this.#aside) * smoothing;
    this.#forwards += (forwards - this.#forwards) * smoothing;

    this.#character = character;
    stance.x = x;
    stance.y = y;
    stance.z = z;
    stance.heading = heading + this.#aside;
    stance.crouch = character.crouch;
    feet.update(dt, stance, this.#groundAt);
    const gait = { feet, aside: this.#aside, forwards: this.#forwards, crouch: character.crouch };
    onFoot(posture, gait, time);
    this.#toFigureSpace(posture.left, this.left, feet.left, heading, size);
    this.#toFigureSpace(posture.right, this.right, feet.right, heading, size);
  }

  readonly #groundAt = (x: number, z: number): number => {
    const character = this.#character;
    const { y } = this.#stance;
    if (character?.state !== 'ground') return y;
    const height = character.world.landingHeight(x, z, character.pos.y);
    return Math.abs(height - y) < MAX_STEP_HEIGHT ? height : y;
  };

  /** Transforms a foot from world space to figure space. */
  #toFigureSpace(posture: PostureSide, step: FootStep, foot: Foot, heading: number, size: number): void {
    const { x, y, z } = this.#stance;
    ankleOf(foot, ankle);
    const east = (foot.x - x) / size + Math.sin(foot.heading) * ankle.ahead;
    const south = (foot.z - z) / size + Math.cos(foot.heading) * ankle.ahead;
    const cos = Math.cos(heading);
    const sin = Math.sin(heading);
    posture.footX = east * cos - south * sin;
    posture.footY = (foot.y - y) / size + ankle.up - ANKLE_HEIGHT;
    posture.footZ = east * sin + south * cos;
    posture.point = foot.pitch;
    step.heading = wrapAngle(foot.heading - heading);
    step.isOnGround = foot.step < 0;
    step.toes = foot.step < 0 ? 1 : Math.max(0.15, 1 - foot.step * 2);
  }
}
