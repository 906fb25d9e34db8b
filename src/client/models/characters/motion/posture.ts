// How a body holds itself, as numbers that can be mixed.
import { lerp } from '#core/math.ts';

/** All at 0 is a straight body with hanging arms. Metres and radians in the space of the figure. */
const STRAIGHT = {
  /** Where the pelvis is, from where it is in a straight body. */
  x: 0,
  y: 0,
  z: 0,
  /** The pelvis leans forward, turns to the left, tips to the right. */
  pitch: 0,
  yaw: 0,
  roll: 0,
  /** The same of everything between the waist and the shoulders, as seen from the pelvis. */
  bend: 0,
  twist: 0,
  tilt: 0,
  /** And of the head, as seen from the shoulders. */
  nod: 0,
  turn: 0,
  cock: 0,
  /** Arms: up to the front, away from the body, turned inwards; elbows, wrists and fingers bent. */
  liftL: 0,
  liftR: 0,
  spreadL: 0,
  spreadR: 0,
  inwardL: 0,
  inwardR: 0,
  elbowL: 0,
  elbowR: 0,
  wristL: 0,
  wristR: 0,
  fistL: 0.3,
  fistR: 0.3,
  /** The share of a hand that is where its task wants it, and not where its arm would swing. */
  taskL: 0,
  taskR: 0,
  /** The spots under the ankles, and how far the toes point down. */
  footLx: 0.09,
  footLy: 0,
  footLz: 0,
  footLp: 0,
  footRx: -0.09,
  footRy: 0,
  footRz: 0,
  footRp: 0,
  /** How far the knees point outwards. */
  knees: 0.1,
};

export type Posture = typeof STRAIGHT;

const PARTS = Object.keys(STRAIGHT) as (keyof Posture)[];

export const straight = (): Posture => ({ ...STRAIGHT });

export function straighten(posture: Posture): Posture {
  for (const part of PARTS) posture[part] = STRAIGHT[part];
  return posture;
}

/** Brings a posture closer to another one, by a share of the way. */
export function mix(posture: Posture, other: Posture, share: number): void {
  for (const part of PARTS) posture[part] = lerp(posture[part], other[part], share);
}

/** A second. */
const SETTLES = 11;

/**
 * Leads from one way of moving to the next without a jump: what lies between them when it changes is kept, and fades
 * away, so that a steady movement is never dampened.
 */
export class Transition {
  readonly #rest = straight();
  readonly #last = straight();
  #isFirst = true;
  #isOpen = false;

  /** Changes the posture wanted into the one to show. */
  apply(posture: Posture, hasChanged: boolean, dt: number): void {
    const fade = Math.exp(-SETTLES * dt);
    if (hasChanged && !this.#isFirst) {
      for (const part of PARTS) this.#rest[part] = (this.#last[part] - posture[part]) / fade;
      this.#isOpen = true;
    }
    this.#isFirst = false;
    if (this.#isOpen) {
      let most = 0;
      for (const part of PARTS) {
        const rest = this.#rest[part] * fade;
        this.#rest[part] = rest;
        posture[part] += rest;
        most = Math.max(most, Math.abs(rest));
      }
      this.#isOpen = most > 1e-3;
    }
    for (const part of PARTS) this.#last[part] = posture[part];
  }

  /** The next posture is shown as it is. */
  reset(): void {
    this.#isFirst = true;
    this.#isOpen = false;
  }
}
