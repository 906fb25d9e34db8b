/** A larger error, in seconds, is taken over at once. */
const MAX_DRIFT = 0.5;
/** If snapshots stay as late for longer, in milliseconds, it isn't a backlog, but the server has stood still. */
const MAX_BACKLOG_MS = 500;
/** By how many seconds a snapshot must be less late than before to count as that. */
const MIN_GAIN = 0.01;
/** The share of a smaller error that each snapshot corrects. */
const SMOOTHING = 0.05;

/** Estimates the server's time from the time stamps of its snapshots. Local times are in milliseconds. */
export class ServerClock {
  /** Server seconds minus local seconds. */
  #offset: number | undefined;
  #latest = -Infinity;
  /** The least late of the snapshots that come very late, and its local time. */
  #late: { readonly offset: number; readonly at: number } | undefined;

  observe(serverTime: number, now: number): void {
    const offset = serverTime - now / 1000;
    const error = offset - (this.#offset ?? -Infinity);
    if (error < -MAX_DRIFT && this.#isBacklog(offset, now)) return;
    this.#late = undefined;
    if (Math.abs(error) <= MAX_DRIFT) this.#offset = offset - error * (1 - SMOOTHING);
    else {
      this.#offset = offset;
      this.#latest = -Infinity;
    }
  }

  /** After an outage, the snapshots that have waited come first, less and less late unless more packets are lost. */
  #isBacklog(offset: number, now: number): boolean {
    if (!this.#late || offset > this.#late.offset + MIN_GAIN) this.#late = { offset, at: now };
    return now - this.#late.at < MAX_BACKLOG_MS;
  }

  /** Small corrections never turn it back, or moving entities would twitch. */
  timeAt(now: number): number {
    if (this.#offset !== undefined) this.#latest = Math.max(this.#latest, now / 1000 + this.#offset);
    return this.#latest;
  }
}
