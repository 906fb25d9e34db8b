// The part of a body's movement that comes from the ground: feet that stay where they stand, and hips that follow.
import { clamp, wrapAngle } from '#core/math.ts';
import type { Person } from '#simulation/characters/person.ts';
import type { Step } from './bodyPose.ts';
import { ANKLE, ankleOf, Feet, type Foot, type Standing } from './feet.ts';
import type { Posture, PostureSide } from './posture.ts';
import { onFoot } from './postures/onFoot.ts';

/** Metres up and down a stair over which the body glides while the feet climb, and how fast, a second. */
const GLIDE = { reach: 0.45, rate: 9 };
/** Metres: what lies further up or down is no ground for a foot. */
const STEP = 0.6;
/** Radians to the side from which on somebody walks backwards. */
const BACKWARDS = 1.75;

const ankle = { ahead: 0, up: 0 };

type FootStep = { -readonly [Key in keyof Step]: Step[Key] };
const newStep = (): FootStep => ({ heading: 0, isOnGround: false, toes: 0 });

/** Takes a foot off the ground, by a share. */
export function lift(step: FootStep, share: number): void {
  step.heading *= 1 - share;
  step.isOnGround = false;
  step.toes = Math.max(0.2, step.toes * (1 - share));
}

export class Grounded {
  readonly feet = new Feet();
  readonly left = newStep();
  readonly right = newStep();
  readonly #standing: Standing = { x: 0, y: 0, z: 0, heading: 0, crouch: 0 };
  #person: Person | undefined;
  /** The height of the ground as the body feels it. */
  #floor = 0;
  /** Radians by which the hips turn to where the feet go. */
  #aside = 0;

  /** Nothing carries the feet any more. */
  leave(): void {
    this.feet.release();
    lift(this.left, 1);
    lift(this.right, 1);
  }

  /** @param size of the figure, in the metres of the world */
  stand(posture: Posture, dt: number, person: Person, time: number, size: number): void {
    const { feet } = this;
    const standing = this.#standing;
    const { x, y, z } = person.aboard ? person.local : person.pos;
    const heading = person.yaw + Math.PI;
    const way = feet.speed > 0.3 ? wrapAngle(Math.atan2(feet.velocityX, feet.velocityZ) - heading) : 0;
    const isBackwards = Math.abs(way) > BACKWARDS;
    const aside = clamp(isBackwards ? wrapAngle(way + Math.PI) : way, -1, 1) * 0.55;
    this.#aside += (aside - this.#aside) * (1 - Math.exp(-10 * dt));
    if (Math.abs(y - this.#floor) > GLIDE.reach) this.#floor = y;
    this.#floor += (y - this.#floor) * (1 - Math.exp(-GLIDE.rate * dt));

    this.#person = person;
    standing.x = x;
    standing.y = y;
    standing.z = z;
    standing.heading = heading + this.#aside;
    standing.crouch = person.crouch;
    feet.update(dt, standing, this.#groundAt);
    posture.y += (this.#floor - y) / size;
    const forwards = isBackwards ? -0.4 : Math.cos(way);
    onFoot(posture, { feet, aside: this.#aside, forwards, crouch: person.crouch }, time);
    this.#place(posture.left, this.left, feet.left, heading, size);
    this.#place(posture.right, this.right, feet.right, heading, size);
  }

  readonly #groundAt = (x: number, z: number): number => {
    const person = this.#person;
    const { y } = this.#standing;
    if (person?.state !== 'ground') return y;
    const height = person.world.groundHeight(x, z, person.pos.y);
    return Math.abs(height - y) < STEP ? height : y;
  };

  /** Brings a foot from the world into the space of the figure. */
  #place(posture: PostureSide, step: FootStep, foot: Foot, heading: number, size: number): void {
    const { x, y, z } = this.#standing;
    ankleOf(foot, ankle);
    const east = (foot.x - x) / size + Math.sin(foot.heading) * ankle.ahead;
    const south = (foot.z - z) / size + Math.cos(foot.heading) * ankle.ahead;
    const cos = Math.cos(heading);
    const sin = Math.sin(heading);
    posture.footX = east * cos - south * sin;
    posture.footY = (foot.y - y) / size + ankle.up - ANKLE;
    posture.footZ = east * sin + south * cos;
    posture.point = foot.pitch;
    step.heading = wrapAngle(foot.heading - heading);
    step.isOnGround = foot.step < 0;
    step.toes = foot.step < 0 ? 1 : Math.max(0.15, 1 - foot.step * 2);
  }
}
