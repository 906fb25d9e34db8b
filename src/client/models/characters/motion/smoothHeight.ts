// A body's height where that of its place leaps: on stairs, and into and out of the water.
import { clamp } from '#core/math.ts';
import type { CharacterState, MovementState } from '#simulation/characters/characterState.ts';

/** Metres by which a body is shown below and above its place at most. Further down, its knees would be over its hips. */
const REACH = { below: 0.45, above: 1.5 };
const DECAY_PER_SECOND = 9;
/**
 * For each state, the largest leap of the place from others that is smoothed, in metres. A larger one on the ground is a
 * teleport. Between states without one, bodies rise and fall evenly by themselves.
 */
const LEAPS: Partial<Record<MovementState, Partial<Record<MovementState, number>>>> = {
  ground: { ground: 0.6, swim: 2.5 },
  swim: { ground: 2, air: 2 },
};

export class SmoothHeight {
  #state: MovementState | undefined;
  /** The last height of the body's place. */
  #y = 0;
  /** Metres from the body's height to the one smoothed once, and twice. */
  #smoothed = 0;
  #lagging = 0;

  /** Returns the metres by which to show the body above its place. */
  offset({ state, pos, model, aboard, inVehicle }: CharacterState, dt: number): number {
    // A swimmer's place is the surface. On the ground, the model of who lies is higher or lower than the place.
    const y = state === 'swim' ? model.group.position.y : pos.y;
    const limit = this.#state && LEAPS[state]?.[this.#state];
    const leap = limit === undefined ? 0 : this.#y - y;
    this.#state = state;
    this.#y = y;
    if (aboard || inVehicle || Math.abs(leap) > (limit ?? 0)) {
      this.#smoothed = this.#lagging = 0;
      return 0;
    }
    const rest = Math.exp(-DECAY_PER_SECOND * dt);
    this.#smoothed = (this.#smoothed + leap) * rest;
    this.#lagging = this.#smoothed + (this.#lagging + leap - this.#smoothed) * rest;
    // A smoothed height lags behind by as much as another smoothing makes it lag again, so that much is added.
    return clamp(2 * this.#smoothed - this.#lagging, -REACH.below, REACH.above);
  }
}
