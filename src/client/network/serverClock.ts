/** A larger error, in seconds, is taken over at once. */
const MAX_DRIFT = 0.5;
/** The share of a smaller error that each snapshot corrects. */
const SMOOTHING = 0.05;

/** Estimates the server's time from the time stamps of its snapshots. Local times are in milliseconds. */
export class ServerClock {
  /** Server seconds minus local seconds. */
  #offset: number | undefined;
  #latest = -Infinity;
  /** The offset by the last snapshot, if that came very late. */
  #lateOffset = -Infinity;

  observe(serverTime: number, now: number): void {
    const offset = serverTime - now / 1000;
    const error = offset - (this.#offset ?? -Infinity);
    // After an outage, the snapshots that have waited come one after another, each less late than the last.
    const isBacklog = error < -MAX_DRIFT && offset > this.#lateOffset;
    this.#lateOffset = isBacklog ? offset : -Infinity;
    if (isBacklog) return;
    if (Math.abs(error) <= MAX_DRIFT) this.#offset = offset - error * (1 - SMOOTHING);
    else {
      this.#offset = offset;
      this.#latest = -Infinity;
    }
  }

  /** Small corrections never turn it back, or moving entities would twitch. */
  timeAt(now: number): number {
    if (this.#offset !== undefined) this.#latest = Math.max(this.#latest, now / 1000 + this.#offset);
    return this.#latest;
  }
}
