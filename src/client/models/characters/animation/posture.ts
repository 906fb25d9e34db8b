// A body posture as blendable parameters: metres and radians, in figure space.

/** Named parameters backed by one typed array, so that neither access nor blending allocates. */
class Channels {
  readonly values: Float64Array;
  readonly #start: readonly number[];

  constructor(start: readonly number[]) {
    this.#start = start;
    this.values = new Float64Array(start);
  }

  reset(): void {
    this.values.set(this.#start);
  }

  mix({ values }: Channels, t: number): void {
    const own = this.values;
    for (let i = 0; i < own.length; i++) own[i] = (own[i] ?? 0) * (1 - t) + (values[i] ?? 0) * t;
  }
}

type Named<Name extends string> = Channels & Record<Name, number>;

/** Returns a factory of `Channels` with an accessor for each name. */
function named<Name extends string>(start: Readonly<Record<Name, number>>): () => Named<Name> {
  const NamedChannels = class extends Channels {};
  Object.keys(start).forEach((name, i) => {
    Object.defineProperty(NamedChannels.prototype, name, {
      get(this: Channels) {
        return this.values[i];
      },
      set(this: Channels, value: number) {
        this.values[i] = value;
      },
    });
  });
  const values = Object.values<number>(start);
  return () => new NamedChannels(values) as Named<Name>;
}

const middle = named({
  /** Pelvis offset from the rest posture. */
  x: 0,
  y: 0,
  z: 0,
  /** Pelvis rotation: leaning forward, turning left, tipping right. */
  pitch: 0,
  yaw: 0,
  roll: 0,
  /** The same for the spine, relative to the pelvis. */
  bend: 0,
  twist: 0,
  tilt: 0,
  /** The same for the head, relative to the shoulders. */
  nod: 0,
  turn: 0,
  cock: 0,
  /** How far the knees point outwards. */
  knees: 0.1,
});

const SIDE = {
  /** Arm angles: raised forward, spread sideways, rotated inwards; elbow, wrist and finger bend. */
  lift: 0,
  spread: 0,
  inward: 0,
  elbow: 0,
  wrist: 0,
  fist: 0.3,
  /** Blend from the arm angles (0) to the hand's IK target (1). */
  ikWeight: 0,
  /** The ground point under the ankle, and how far the toes point down. */
  footX: 0.09,
  footY: 0,
  footZ: 0,
  point: 0,
};
const left = named(SIDE);
const right = named({ ...SIDE, footX: -0.09 });

export type PostureSide = ReturnType<typeof left>;
export type Posture = ReturnType<typeof middle> & { readonly left: PostureSide; readonly right: PostureSide };

/** Upright, with hanging arms. */
export const restPosture = (): Posture => Object.assign(middle(), { left: left(), right: right() });

export function resetPosture(posture: Posture): Posture {
  posture.reset();
  posture.left.reset();
  posture.right.reset();
  return posture;
}

/** Interpolates `posture` towards `other` in place. */
export function mix(posture: Posture, other: Posture, t: number): void {
  posture.mix(other, t);
  posture.left.mix(other.left, t);
  posture.right.mix(other.right, t);
}

/** Calls `set` for both sides: 1 is left, −1 is right. */
export function bothSides(posture: Posture, set: (side: PostureSide, out: 1 | -1) => void): void {
  set(posture.left, 1);
  set(posture.right, -1);
}

const TRANSITION_DECAY_PER_SECOND = 11;

/**
 * Inertialization: when the animation changes, the offset from the previous posture is kept and decays. This avoids
 * pops without damping steady motion.
 */
export class Transition {
  readonly #offsets = restPosture();
  readonly #last = restPosture();
  #isFirst = true;
  #isBlending = false;

  /** Shows the next posture without blending. */
  reset(): void {
    this.#isFirst = true;
    this.#isBlending = false;
  }

  /** Turns the target posture into the displayed one, in place. */
  apply(posture: Posture, hasChanged: boolean, dt: number): void {
    const fade = Math.exp(-TRANSITION_DECAY_PER_SECOND * dt);
    const begins = hasChanged && !this.#isFirst;
    this.#isFirst = false;
    const isBlending = this.#isBlending || begins;
    const maxOffset = Math.max(
      blend(posture, this.#offsets, this.#last, isBlending, begins, fade),
      blend(posture.left, this.#offsets.left, this.#last.left, isBlending, begins, fade),
      blend(posture.right, this.#offsets.right, this.#last.right, isBlending, begins, fade),
    );
    this.#isBlending = maxOffset > 1e-3;
  }
}

/** Returns the largest remaining offset. */
function blend(
  { values: shown }: Channels,
  { values: offsets }: Channels,
  { values: last }: Channels,
  isBlending: boolean,
  begins: boolean,
  fade: number,
): number {
  let maxOffset = 0;
  for (let i = 0; isBlending && i < shown.length; i++) {
    const offset = begins ? (last[i] ?? 0) - (shown[i] ?? 0) : (offsets[i] ?? 0) * fade;
    offsets[i] = offset;
    shown[i] = (shown[i] ?? 0) + offset;
    maxOffset = Math.max(maxOffset, Math.abs(offset));
  }
  last.set(shown);
  return maxOffset;
}
