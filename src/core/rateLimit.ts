/** A token bucket rate limiter: allows a burst of `capacity`, then `perSecond` on average. */
export class RateLimit {
  readonly #capacity: number;
  readonly #perSecond: number;
  #tokens: number;
  #lastRefillMs = 0;

  constructor(capacity: number, perSecond: number) {
    this.#capacity = capacity;
    this.#perSecond = perSecond;
    this.#tokens = capacity;
  }

  /** Takes `amount` tokens if so many are available. `now` is a monotonic time in milliseconds. */
  take(now: number, amount = 1): boolean {
    const refill = ((now - this.#lastRefillMs) / 1000) * this.#perSecond;
    this.#tokens = Math.min(this.#capacity, this.#tokens + refill);
    this.#lastRefillMs = now;
    if (this.#tokens < amount) return false;
    this.#tokens -= amount;
    return true;
  }
}
