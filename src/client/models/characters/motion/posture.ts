// How a body holds itself, as numbers that can be mixed. Everything is in metres and radians, in the space of the figure.

/**
 * Numbers that are read and written by name, one by one, and mixed all at once: they lie side by side, so that neither
 * leaves garbage behind.
 */
class Numbers {
  readonly values: Float64Array;
  readonly #start: readonly number[];

  constructor(start: readonly number[]) {
    this.#start = start;
    this.values = new Float64Array(start);
  }

  reset(): void {
    this.values.set(this.#start);
  }

  mix({ values }: Numbers, share: number): void {
    const own = this.values;
    for (let i = 0; i < own.length; i++) own[i] = (own[i] ?? 0) * (1 - share) + (values[i] ?? 0) * share;
  }
}

type Named<Name extends string> = Numbers & Record<Name, number>;

/** Gives each number its name. */
function named<Name extends string>(start: Readonly<Record<Name, number>>): () => Named<Name> {
  const numbers = class extends Numbers {};
  Object.keys(start).forEach((name, i) => {
    Object.defineProperty(numbers.prototype, name, {
      get(this: Numbers) {
        return this.values[i];
      },
      set(this: Numbers, value: number) {
        this.values[i] = value;
      },
    });
  });
  const values = Object.values<number>(start);
  return () => new numbers(values) as Named<Name>;
}

const middle = named({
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
  /** How far the knees point outwards. */
  knees: 0.1,
});

const SIDE = {
  /** The arm: up to the front, away from the body, turned inwards; elbow, wrist and fingers bent. */
  lift: 0,
  spread: 0,
  inward: 0,
  elbow: 0,
  wrist: 0,
  fist: 0.3,
  /** The share of the hand that is where its task wants it, and not where the arm would swing. */
  task: 0,
  /** The spot under the ankle, and how far the toes point down. */
  footX: 0.09,
  footY: 0,
  footZ: 0,
  point: 0,
};
const left = named(SIDE);
const right = named({ ...SIDE, footX: -0.09 });

export type PostureSide = ReturnType<typeof left>;
export type Posture = ReturnType<typeof middle> & { readonly left: PostureSide; readonly right: PostureSide };

/** A straight body with hanging arms. */
export const straight = (): Posture => Object.assign(middle(), { left: left(), right: right() });

export function straighten(posture: Posture): Posture {
  posture.reset();
  posture.left.reset();
  posture.right.reset();
  return posture;
}

/** Brings a posture closer to another one, by a share of the way. */
export function mix(posture: Posture, other: Posture, share: number): void {
  posture.mix(other, share);
  posture.left.mix(other.left, share);
  posture.right.mix(other.right, share);
}

/** Calls for both sides: 1 is the left, −1 the right. */
export function bothSides(posture: Posture, set: (side: PostureSide, out: 1 | -1) => void): void {
  set(posture.left, 1);
  set(posture.right, -1);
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
    const begins = hasChanged && !this.#isFirst;
    this.#isFirst = false;
    const isOpen = this.#isOpen || begins;
    const most = Math.max(
      blend(posture, this.#rest, this.#last, isOpen, begins, fade),
      blend(posture.left, this.#rest.left, this.#last.left, isOpen, begins, fade),
      blend(posture.right, this.#rest.right, this.#last.right, isOpen, begins, fade),
    );
    this.#isOpen = most > 1e-3;
  }
}

/** Answers the largest difference that is left. */
function blend(
  { values: shown }: Numbers,
  { values: rest }: Numbers,
  { values: last }: Numbers,
  isOpen: boolean,
  begins: boolean,
  fade: number,
): number {
  let most = 0;
  for (let i = 0; isOpen && i < shown.length; i++) {
    const between = begins ? (last[i] ?? 0) - (shown[i] ?? 0) : (rest[i] ?? 0) * fade;
    rest[i] = between;
    shown[i] = (shown[i] ?? 0) + between;
    most = Math.max(most, Math.abs(between));
  }
  last.set(shown);
  return most;
}
