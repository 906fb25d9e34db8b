// A body's height on stairs, which the simulated character climbs in leaps.
import type { CharacterState } from '#simulation/characters/characterState.ts';

/** On stairs the body's height is smoothed while the feet climb: maximum offset in metres, and rate per second. */
const SMOOTHING = { reach: 0.45, rate: 9 };

export class SmoothHeight {
  /** The last height on the ground. */
  #y: number | undefined;
  /** Metres from the body's height to the one smoothed once, and twice. */
  #smoothed = 0;
  #lagging = 0;

  /** Returns the metres by which to show the body above its place. */
  offset({ state, pos }: CharacterState, dt: number): number {
    // Off the ground, bodies rise and fall evenly by themselves.
    const y = state === 'ground' ? pos.y : undefined;
    const leap = y === undefined || this.#y === undefined ? 0 : this.#y - y;
    this.#y = y;
    const rest = Math.exp(-SMOOTHING.rate * dt);
    this.#smoothed = (this.#smoothed + leap) * rest;
    this.#lagging = this.#smoothed + (this.#lagging + leap - this.#smoothed) * rest;
    // A smoothed height lags behind by as much as another smoothing makes it lag again, so that much is added.
    const offset = 2 * this.#smoothed - this.#lagging;
    if (Math.abs(offset) <= SMOOTHING.reach) return offset;
    this.#smoothed = this.#lagging = 0;
    return 0;
  }
}
