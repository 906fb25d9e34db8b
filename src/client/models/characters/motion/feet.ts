// Where the feet of somebody who stands or walks are. A foot on the ground stays there, whatever the body does, until
// it is lifted to where the next step needs it.
import { lerp, smoothstep, wrapAngle } from '#core/math.ts';

/** Where a body stands: metres, and the radians by which its front is turned from +Z. */
export interface Standing {
  x: number;
  y: number;
  z: number;
  heading: number;
  /** 0 upright to 1 crouched. */
  crouch: number;
}

export interface Foot {
  /** 1 on the left, −1 on the right. */
  readonly side: 1 | -1;
  /** The spot under the ankle, and where the toes point. */
  x: number;
  y: number;
  z: number;
  heading: number;
  /** 0 to 1 through a step; −1 on the ground. */
  step: number;
  /** Radians by which the heel is up; below 0 the toes are. */
  pitch: number;
  /** Metres above the ground. */
  lift: number;
  fromX: number;
  fromY: number;
  fromZ: number;
  fromHeading: number;
  fromPitch: number;
}

/** Metres above the sole. */
export const ANKLE = 0.095;
/** What a foot rolls over: metres ahead of the ankle and above the sole. */
const BALL = { ahead: 0.135, up: 0.025 };
const HEEL = { ahead: -0.06, up: 0 };

/** m/s: who is slower stands. */
const STANDS = 0.12;
/** Metres in one frame: who got there didn't walk. */
const LEAP = 1.2;
/** Metres and radians that a foot may be off while its owner stands. */
const ASTRAY = 0.1;
const TWISTED = 0.6;
/** Seconds of a step in place. */
const SETTLE = 0.3;
/** Metres that the hips pass a foot on the ground, at most, and the part of it before they reach the foot. */
const PASSES = 0.93;
const AHEAD = 0.34;
/** m/s of a lifted foot against the body, as a share of the speed: after leaving the ground, and before landing. */
const TRAILS = 0.35;
const RETRACTS = 0.6;

/** Metres that two steps cover. */
const strideAt = (speed: number, crouch: number): number => 1.2 * speed ** 0.57 * (1 - 0.4 * crouch);
/** The share of a stride that a foot is on the ground; below a half, whoever moves runs and leaves it with both. */
const contactOf = (stride: number): number => Math.min(0.62, PASSES / stride);

const foot = (side: 1 | -1): Foot => ({
  side,
  x: 0,
  y: 0,
  z: 0,
  heading: 0,
  step: -1,
  pitch: 0,
  lift: 0,
  fromX: 0,
  fromY: 0,
  fromZ: 0,
  fromHeading: 0,
  fromPitch: 0,
});

export class Feet {
  readonly left = foot(1);
  readonly right = foot(-1);
  /** Through a stride, 0 to 1; the left foot lands at 0. */
  phase = 0;
  /** m/s over the ground. */
  speed = 0;
  velocityX = 0;
  velocityZ = 0;
  /** Of the stride, how long each foot is on the ground. */
  contact = 0.62;
  #isPlaced = false;
  #isWalking = false;
  #x = 0;
  #z = 0;

  /** Forgets where the feet were: the next time they stand under the body. */
  release(): void {
    this.#isPlaced = false;
  }

  /** @param ground the height of the ground that a foot can stand on there */
  update(dt: number, body: Standing, ground: (x: number, z: number) => number): void {
    const wayX = body.x - this.#x;
    const wayZ = body.z - this.#z;
    this.#x = body.x;
    this.#z = body.z;
    if (!this.#isPlaced || wayX * wayX + wayZ * wayZ > LEAP * LEAP) {
      this.#place(body, ground);
      return;
    }
    if (dt <= 0) return;
    const share = 1 - Math.exp(-18 * dt);
    this.velocityX += (wayX / dt - this.velocityX) * share;
    this.velocityZ += (wayZ / dt - this.velocityZ) * share;
    this.speed = Math.sqrt(this.velocityX ** 2 + this.velocityZ ** 2);
    const isWalking = this.speed > STANDS;
    if (isWalking && !this.#isWalking) this.#setOff(body);
    this.#isWalking = isWalking;
    if (isWalking) this.#walk(dt, body, ground);
    else this.#stand(dt, body, ground);
  }

  #place(body: Standing, ground: (x: number, z: number) => number): void {
    this.#isPlaced = true;
    this.#isWalking = false;
    this.velocityX = this.velocityZ = this.speed = 0;
    for (const each of [this.left, this.right]) {
      each.x = body.x + spotX(each, body);
      each.z = body.z + spotZ(each, body);
      each.y = ground(each.x, each.z);
      each.heading = headingOf(each, body);
      each.step = -1;
      each.pitch = each.lift = 0;
    }
  }

  /** The foot that is further behind goes first. */
  #setOff(body: Standing): void {
    const { left, right, velocityX, velocityZ } = this;
    this.contact = contactOf(strideAt(this.speed, body.crouch));
    const lifted = left.step >= 0 ? left : right.step >= 0 ? right : undefined;
    const behind = (left.x - right.x) * velocityX + (left.z - right.z) * velocityZ < 0 ? left : right;
    const first = lifted ?? behind;
    const phase = this.contact + (1 - this.contact) * Math.max(0, first.step);
    this.phase = first === left ? phase : (phase + 0.5) % 1;
  }

  #walk(dt: number, body: Standing, ground: (x: number, z: number) => number): void {
    const { speed } = this;
    const stride = strideAt(speed, body.crouch);
    this.contact = contactOf(stride);
    const seconds = stride / speed;
    this.phase = (this.phase + dt / seconds) % 1;
    const passed = stride * this.contact;
    /** How far heels come up and toes strike: small steps are flat. */
    const roll = Math.min(1, passed / 0.8);
    for (const each of [this.left, this.right]) {
      const phase = each.side > 0 ? this.phase : (this.phase + 0.5) % 1;
      if (phase < this.contact) {
        if (each.step >= 0) land(each, ground);
        each.pitch = rollOf(phase / this.contact, roll, speed);
        continue;
      }
      if (each.step < 0) raise(each, body);
      each.step = (phase - this.contact) / (1 - this.contact);
      const flight = (1 - this.contact) * seconds;
      const ahead = (passed * AHEAD) / speed;
      const high = lerp(0.065, 0.3, smoothstep(2, 6, speed)) * Math.max(0.6, roll);
      const x = pathOf(
        each.step,
        each.fromX,
        spotX(each, body) + this.velocityX * ahead,
        this.velocityX * flight,
      );
      const z = pathOf(
        each.step,
        each.fromZ,
        spotZ(each, body) + this.velocityZ * ahead,
        this.velocityZ * flight,
      );
      this.#carry(each, body, x, z, ground, high, rollOf(0, roll, speed));
    }
  }

  #stand(dt: number, body: Standing, ground: (x: number, z: number) => number): void {
    const { left, right } = this;
    for (const each of [left, right]) {
      const x = spotX(each, body);
      const z = spotZ(each, body);
      if (each.step < 0) {
        each.pitch *= Math.exp(-14 * dt);
        const isAstray =
          (each.x - body.x - x) ** 2 + (each.z - body.z - z) ** 2 > ASTRAY * ASTRAY ||
          Math.abs(wrapAngle(each.heading - headingOf(each, body))) > TWISTED;
        const other = each === left ? right : left;
        if (!isAstray || other.step >= 0) continue;
        raise(each, body);
        each.step = 0;
      }
      each.step = Math.min(1, each.step + dt / SETTLE);
      this.#carry(
        each,
        body,
        pathOf(each.step, each.fromX, x, 0),
        pathOf(each.step, each.fromZ, z, 0),
        ground,
        0.05,
        0,
      );
      if (each.step === 1) land(each, ground);
    }
  }

  /** Moves a lifted foot to a place beside the body, on its way to the ground there. */
  #carry(
    each: Foot,
    body: Standing,
    x: number,
    z: number,
    ground: (x: number, z: number) => number,
    high: number,
    pitch: number,
  ): void {
    const { step } = each;
    each.x = body.x + x;
    each.z = body.z + z;
    const floor = ground(each.x, each.z);
    // Up a stair a foot rises first, down a stair it sinks last.
    each.y = lerp(
      each.fromY,
      floor,
      floor > each.fromY ? smoothstep(0, 0.4, step) : smoothstep(0.5, 1, step),
    );
    each.heading = each.fromHeading + wrapAngle(headingOf(each, body) - each.fromHeading) * step;
    each.lift = high * Math.sin(Math.PI * step ** 0.8);
    each.pitch = lerp(each.fromPitch, pitch, smoothstep(0.15, 0.95, step));
  }
}

/** Who crouches stands wider, one foot ahead of the other. */
const SIDEWAYS = 0.085;

/** Where a foot is when its owner stands, as seen from the middle of the body. */
function spotX({ side }: Foot, { heading, crouch }: Standing): number {
  return side * (Math.cos(heading) * (SIDEWAYS + 0.05 * crouch) + Math.sin(heading) * 0.17 * crouch);
}

function spotZ({ side }: Foot, { heading, crouch }: Standing): number {
  return side * (Math.cos(heading) * 0.17 * crouch - Math.sin(heading) * (SIDEWAYS + 0.05 * crouch));
}

const headingOf = ({ side }: Foot, { heading, crouch }: Standing): number =>
  heading + side * (0.12 + 0.15 * crouch);

function raise(each: Foot, body: Standing): void {
  each.fromX = each.x - body.x;
  each.fromY = each.y;
  each.fromZ = each.z - body.z;
  each.fromHeading = each.heading;
  each.fromPitch = each.pitch;
}

/** From one place beside the body to another, while the body covers `way`; the ground stands still at both ends. */
function pathOf(step: number, from: number, to: number, way: number): number {
  const rest = 1 - step;
  const leaving = step * rest * rest * way * -TRAILS;
  const landing = step * step * rest * way * RETRACTS;
  return from + (to - from) * step * step * (3 - 2 * step) + leaving + landing;
}

function land(each: Foot, ground: (x: number, z: number) => number): void {
  each.step = -1;
  each.lift = 0;
  each.y = ground(each.x, each.z);
}

/** A foot lands on its heel, lies flat, and leaves by its ball: radians at 0 to 1 of its time on the ground. */
function rollOf(time: number, roll: number, speed: number): number {
  const runs = smoothstep(2, 4, speed);
  const strike = lerp(0.3, 0.08, runs) * roll;
  if (time < 0.14) return -strike * (1 - time / 0.14);
  const lifted = Math.max(0, (time - 0.45) / 0.55);
  return 1.05 * roll * lifted ** 1.7;
}

/** Writes how far ahead of the spot and how high the ankle is. */
export function ankleOf({ pitch, lift }: Foot, out: { ahead: number; up: number }): void {
  const cos = Math.cos(pitch);
  const sin = Math.sin(pitch);
  const pivot = pitch > 0 ? BALL : HEEL;
  const above = ANKLE - pivot.up;
  out.ahead = pivot.ahead + above * sin - pivot.ahead * cos;
  out.up = pivot.up + above * cos + pivot.ahead * sin + lift;
}
