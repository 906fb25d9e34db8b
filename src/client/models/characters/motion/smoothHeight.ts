// A body's height on stairs, which the simulated character climbs in leaps.

/** On stairs the body's height is smoothed while the feet climb: maximum offset in metres, and rate per second. */
const SMOOTHING = { reach: 0.45, rate: 9 };

export class SmoothHeight {
  /** Smoothed once and twice. */
  #smoothed = 0;
  #lagging = 0;

  /** A smoothed height lags behind by as much as another smoothing makes it lag again, so that much is added. */
  follow(y: number, dt: number): number {
    const share = 1 - Math.exp(-SMOOTHING.rate * dt);
    this.#smoothed += (y - this.#smoothed) * share;
    this.#lagging += (this.#smoothed - this.#lagging) * share;
    const height = 2 * this.#smoothed - this.#lagging;
    if (Math.abs(y - height) <= SMOOTHING.reach) return height;
    this.#smoothed = this.#lagging = y;
    return y;
  }
}
