// Procedural foot placement for standing and walking. A planted foot stays fixed, whatever the body does, until it is
// lifted for the next step.
import { lerp, smoothstep, wrapAngle } from '#core/math.ts';

/** A body's position in metres, and its heading in radians from +Z. */
export interface Stance {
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
  /** The ground point under the ankle, and the direction of the toes. */
  x: number;
  y: number;
  z: number;
  heading: number;
  /** Swing progress, 0 to 1; −1 while planted. */
  step: number;
  /** Radians: positive lifts the heel, negative the toes. */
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
export const ANKLE_HEIGHT = 0.095;
/** Pivots of the foot roll: metres ahead of the ankle and above the sole. */
const BALL = { ahead: 0.135, up: 0.025 };
const HEEL = { ahead: -0.06, up: 0 };

/** m/s; below it the character stands. */
const MIN_WALK_SPEED = 0.12;
/** Metres in one frame; a larger move is a teleport. */
const TELEPORT_DISTANCE = 1.2;
/** Metres in one frame by which the ground moves a walking character's foot; more is an edge that the body has passed. */
const MAX_CARRIED_HEIGHT = 0.1;
/** Metres and radians that a standing character's foot may be off before it takes a step. */
const MAX_FOOT_OFFSET = 0.1;
const MAX_FOOT_TWIST = 0.6;
/** Duration of a step in place. */
const SETTLE_STEP_SECONDS = 0.3;
/** Maximum metres that the hips travel over a planted foot, and the fraction of that before they are above it. */
const MAX_STANCE_TRAVEL = 0.93;
const LANDING_LEAD = 0.34;
/** Backward speed of a swinging foot relative to the body, as a fraction of body speed: at lift-off and at landing. */
const LIFT_OFF_SPEED_RATIO = 0.35;
const LANDING_SPEED_RATIO = 0.6;

/** Stride length (two steps) in metres. */
export const strideAt = (speed: number, crouch: number): number =>
  1.2 * Math.pow(speed, 0.57) * (1 - 0.4 * crouch);
/** Duty factor: the fraction of a stride that a foot is planted. Below 0.5 the gait is a run, with a flight phase. */
const contactOf = (stride: number): number => Math.min(0.62, MAX_STANCE_TRAVEL / stride);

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
  /** Gait phase, 0 to 1; the left foot lands at 0. */
  phase = 0;
  /** Ground speed in m/s. */
  speed = 0;
  velocityX = 0;
  velocityZ = 0;
  /** Fraction of the stride that each foot is planted. */
  contact = 0.62;
  #isPlaced = false;
  #isWalking = false;
  #x = 0;
  #y = 0;
  #z = 0;

  /** Forgets the foot positions; the next update plants them under the body. */
  release(): void {
    this.#isPlaced = false;
  }

  /** @param ground returns the walkable ground height at a point */
  update(dt: number, body: Stance, ground: (x: number, z: number) => number): void {
    const deltaX = body.x - this.#x;
    const deltaZ = body.z - this.#z;
    const hasRisenOrSunk = body.y !== this.#y;
    this.#x = body.x;
    this.#y = body.y;
    this.#z = body.z;
    if (!this.#isPlaced || deltaX * deltaX + deltaZ * deltaZ > TELEPORT_DISTANCE * TELEPORT_DISTANCE) {
      this.#plantBoth(body, ground);
      return;
    }
    if (dt <= 0) return;
    const smoothing = 1 - Math.exp(-18 * dt);
    this.velocityX += (deltaX / dt - this.velocityX) * smoothing;
    this.velocityZ += (deltaZ / dt - this.velocityZ) * smoothing;
    // The length of the velocity would pass zero when a character turns back.
    this.speed += (Math.sqrt(deltaX * deltaX + deltaZ * deltaZ) / dt - this.speed) * smoothing;
    const isWalking = this.speed > MIN_WALK_SPEED;
    if (isWalking && !this.#isWalking) this.#startWalking(body);
    this.#isWalking = isWalking;
    if (hasRisenOrSunk) this.#followGround(ground, isWalking ? MAX_CARRIED_HEIGHT : Infinity);
    if (isWalking) this.#walk(dt, body, ground);
    else this.#stand(dt, body, ground);
  }

  /** Moves planted feet with what carries the character, such as a raft on the waves. */
  #followGround(ground: (x: number, z: number) => number, reach: number): void {
    for (const each of [this.left, this.right]) {
      if (each.step >= 0) continue;
      const height = ground(each.x, each.z);
      if (Math.abs(height - each.y) < reach) each.y = height;
    }
  }

  #plantBoth(body: Stance, ground: (x: number, z: number) => number): void {
    this.#isPlaced = true;
    this.#isWalking = false;
    this.velocityX = this.velocityZ = this.speed = 0;
    for (const each of [this.left, this.right]) {
      each.x = body.x + restOffsetX(each, body);
      each.z = body.z + restOffsetZ(each, body);
      each.y = ground(each.x, each.z);
      each.heading = headingOf(each, body);
      each.step = -1;
      each.pitch = each.lift = 0;
    }
  }

  /** Starts the gait with the rear foot. */
  #startWalking(body: Stance): void {
    const { left, right, velocityX, velocityZ } = this;
    this.contact = contactOf(strideAt(this.speed, body.crouch));
    const lifted = left.step >= 0 ? left : right.step >= 0 ? right : undefined;
    const behind = (left.x - right.x) * velocityX + (left.z - right.z) * velocityZ < 0 ? left : right;
    const first = lifted ?? behind;
    const phase = this.contact + (1 - this.contact) * Math.max(0, first.step);
    this.phase = first === left ? phase : (phase + 0.5) % 1;
  }

  #walk(dt: number, body: Stance, ground: (x: number, z: number) => number): void {
    const { speed } = this;
    const stride = strideAt(speed, body.crouch);
    this.contact = contactOf(stride);
    const seconds = stride / speed;
    const advance = dt / seconds;
    this.phase = (this.phase + advance) % 1;
    const passed = stride * this.contact;
    /** Amount of heel-to-toe roll: small steps are flat-footed. */
    const roll = Math.min(1, passed / 0.8);
    const forwards = this.velocityX * Math.sin(body.heading) + this.velocityZ * Math.cos(body.heading);
    // A backward step is a forward one in reverse: from the ball, behind the hips, to the heel.
    const isBackwards = forwards < -0.3 * speed;
    const lead = isBackwards ? 1 - LANDING_LEAD : LANDING_LEAD;
    const rollAt = (time: number): number => rollOf(isBackwards ? 1 - time : time, roll, speed);
    for (const each of [this.left, this.right]) {
      const phase = each.side > 0 ? this.phase : (this.phase + 0.5) % 1;
      if (each.step >= 0 && phase < advance) land(each, ground);
      if (each.step >= 0) {
        each.step += ((1 - each.step) * advance) / (1 - phase + advance);
      } else if (phase < this.contact && this.#isInReach(each, body, passed, lead)) {
        each.pitch = rollAt(phase / this.contact);
        continue;
      } else {
        raise(each, body);
        each.step = 0;
      }
      const flight = (1 - this.contact) * seconds;
      const ahead = (passed * lead) / speed;
      const stepHeight = lerp(0.065, 0.3, smoothstep(2, 6, speed)) * Math.max(0.6, roll);
      const x = swingCurve(
        each.step,
        each.fromX,
        restOffsetX(each, body) + this.velocityX * ahead,
        this.velocityX * flight,
      );
      const z = swingCurve(
        each.step,
        each.fromZ,
        restOffsetZ(each, body) + this.velocityZ * ahead,
        this.velocityZ * flight,
      );
      this.#swing(each, body, x, z, ground, stepHeight, rollAt(0));
    }
  }

  /** Whether the hips are no further from a planted foot than the gait takes them, as when the character turns back. */
  #isInReach(each: Foot, body: Stance, passed: number, lead: number): boolean {
    const x = each.x - body.x - restOffsetX(each, body);
    const z = each.z - body.z - restOffsetZ(each, body);
    const isBehind = x * this.velocityX + z * this.velocityZ < 0;
    return Math.hypot(x, z) < passed * (1 - (isBehind ? lead : LANDING_LEAD));
  }

  #stand(dt: number, body: Stance, ground: (x: number, z: number) => number): void {
    const { left, right } = this;
    for (const each of [left, right]) {
      const x = restOffsetX(each, body);
      const z = restOffsetZ(each, body);
      if (each.step < 0) {
        each.pitch *= Math.exp(-14 * dt);
        const isOutOfPosition =
          Math.hypot(each.x - body.x - x, each.z - body.z - z) > MAX_FOOT_OFFSET ||
          Math.abs(wrapAngle(each.heading - headingOf(each, body))) > MAX_FOOT_TWIST;
        const other = each === left ? right : left;
        if (!isOutOfPosition || other.step >= 0) continue;
        raise(each, body);
        each.step = 0;
      }
      each.step = Math.min(1, each.step + dt / SETTLE_STEP_SECONDS);
      this.#swing(
        each,
        body,
        swingCurve(each.step, each.fromX, x, 0),
        swingCurve(each.step, each.fromZ, z, 0),
        ground,
        0.05,
        0,
      );
      if (each.step === 1) land(each, ground);
    }
  }

  /** Moves a swinging foot to an offset from the body, blending towards the ground height there. */
  #swing(
    each: Foot,
    body: Stance,
    x: number,
    z: number,
    ground: (x: number, z: number) => number,
    stepHeight: number,
    pitch: number,
  ): void {
    const { step } = each;
    each.x = body.x + x;
    each.z = body.z + z;
    const groundY = ground(each.x, each.z);
    // It rises and sinks early: before it meets the next stair, and before the hips are below it.
    each.y = lerp(
      each.fromY,
      groundY,
      groundY > each.fromY ? smoothstep(0, 0.4, step) : smoothstep(0, 0.6, step),
    );
    // From where it points now: the body may have turned by more than half a circle since the foot left the ground.
    const turn = each.heading - each.fromHeading + wrapAngle(headingOf(each, body) - each.heading);
    each.heading = each.fromHeading + turn * step;
    const clearance = stepHeight * Math.sin(Math.PI * Math.pow(step, 0.8));
    // On its way down a stair it is above the ground already.
    each.lift = Math.max(0, clearance - Math.max(0, each.y - groundY));
    each.pitch = lerp(each.fromPitch, pitch, smoothstep(0.15, 0.95, step));
  }
}

/** Metres from the body's centre to each foot. Crouching widens and staggers the stance. */
const STANCE_HALF_WIDTH = 0.085;

/** A foot's rest position, relative to the body's centre. */
function restOffsetX({ side }: Foot, { heading, crouch }: Stance): number {
  return side * (Math.cos(heading) * (STANCE_HALF_WIDTH + 0.05 * crouch) + Math.sin(heading) * 0.17 * crouch);
}

function restOffsetZ({ side }: Foot, { heading, crouch }: Stance): number {
  return side * (Math.cos(heading) * 0.17 * crouch - Math.sin(heading) * (STANCE_HALF_WIDTH + 0.05 * crouch));
}

const headingOf = ({ side }: Foot, { heading, crouch }: Stance): number =>
  heading + side * (0.12 + 0.15 * crouch);

function raise(each: Foot, body: Stance): void {
  each.fromX = each.x - body.x;
  each.fromY = each.y;
  each.fromZ = each.z - body.z;
  each.fromHeading = each.heading;
  each.fromPitch = each.pitch;
}

/**
 * Hermite curve between two offsets from the body while the body moves by `travel`; at both ends the foot moves with
 * the ground.
 */
function swingCurve(step: number, from: number, to: number, travel: number): number {
  const rest = 1 - step;
  const leaving = step * rest * rest * travel * -LIFT_OFF_SPEED_RATIO;
  const landing = step * step * rest * travel * LANDING_SPEED_RATIO;
  return from + (to - from) * step * step * (3 - 2 * step) + leaving + landing;
}

function land(each: Foot, ground: (x: number, z: number) => number): void {
  each.step = -1;
  each.lift = 0;
  each.y = ground(each.x, each.z);
}

/** Foot pitch in radians at 0 to 1 of the stance phase: heel strike, flat, then push-off from the ball. */
function rollOf(time: number, roll: number, speed: number): number {
  const runs = smoothstep(2, 4, speed);
  const strike = lerp(0.3, 0.08, runs) * roll;
  if (time < 0.14) return -strike * (1 - time / 0.14);
  const lifted = Math.max(0, (time - 0.45) / 0.55);
  return 1.05 * roll * Math.pow(lifted, 1.7);
}

/** Writes the ankle's offset from the foot's ground point to `out`. */
export function ankleOf({ pitch, lift }: Foot, out: { ahead: number; up: number }): void {
  const cos = Math.cos(pitch);
  const sin = Math.sin(pitch);
  const pivot = pitch > 0 ? BALL : HEEL;
  const above = ANKLE_HEIGHT - pivot.up;
  out.ahead = pivot.ahead + above * sin - pivot.ahead * cos;
  out.up = pivot.up + above * cos + pivot.ahead * sin + lift;
}
