import { MAX_FRAME_SECONDS } from '#core/clock.ts';
import { clamp } from '#core/math.ts';

/** For the sake of late snapshots, nothing is drawn more than this many seconds in the past. */
export const MAX_DELAY = 0.3;
/** A frame's time, in seconds: a gap may go on for as long after the last frame that sees it. */
const MARGIN = 1 / 60;
/** For how many seconds a gap counts at least: a line that loses packets soon loses another. */
const MEMORY = 8;
/** By how much time runs faster or slower while the extra delay changes, and while it is longer than it may stay. */
const DRIFT = { normal: 0.05, excess: 0.5 };

/**
 * The server time that is drawn: the interpolation delay ago. Where snapshots come too late for that, time waits for
 * them instead of running on and leaping. It stays back by as much until they have come in time for a while.
 */
export class PlaybackClock {
  /** By how many seconds time stays back, beside the interpolation delay. */
  extraDelay = 0;
  readonly #interpolationDelay: number;
  readonly #maxExtra: number;
  #serverTime = -Infinity;
  /** What the last frame drew. */
  #time = -Infinity;
  /** For how long snapshots have been missing, in seconds; 0 while they come in time. */
  #gap = 0;
  /** The longest gap of this period, and of the one before. */
  #longest = 0;
  #longestBefore = 0;
  #periodEnd = -Infinity;

  /** @param interpolationDelay seconds */
  constructor(interpolationDelay: number) {
    this.#interpolationDelay = interpolationDelay;
    this.#maxExtra = Math.max(0, MAX_DELAY - interpolationDelay);
  }

  /**
   * Returns the time to draw. Call it once a frame, with the server's time now, that of the newest snapshot, and the
   * extra delay that may stay.
   */
  advance(serverTime: number, newest: number, allowed: number): number {
    const step = serverTime - this.#serverTime;
    this.#serverTime = serverTime;
    const time = serverTime - this.#interpolationDelay;
    if (Math.abs(step) <= MAX_FRAME_SECONDS) this.#adapt(Math.abs(step), time - newest, allowed);
    // Snapshots may have come in the long frame that only wait to be read.
    else this.#gap = Infinity;
    // Once a server that has stood still goes on, its time is less than expected, but nothing moves backwards.
    this.#time = Math.max(time - this.extraDelay, Math.min(this.#time, newest));
    return this.#time;
  }

  /** `missing` is by how many seconds the newest snapshot is too old. */
  #adapt(step: number, missing: number, allowed: number): void {
    const isOver = this.#gap > 0 && missing <= 0;
    // After a longer gap, everything leaps in any case.
    const isOutage = this.#gap > this.#maxExtra + MARGIN;
    if (isOver && !isOutage) this.#longest = Math.max(this.#longest, this.#gap);
    this.#gap = missing > 0 ? Math.max(this.#gap, missing + MARGIN) : 0;

    const { extraDelay } = this;
    const expected = Math.max(this.#longest, this.#longestBefore);
    const wanted = Math.max(0, Math.min(expected, this.#maxExtra, allowed));
    const drift = step * (extraDelay > allowed ? DRIFT.excess : DRIFT.normal);
    this.extraDelay = isOver && isOutage ? wanted : clamp(wanted, extraDelay - drift, extraDelay + drift);
    // Time stands still at most.
    const waiting = Math.min(missing, extraDelay + step);
    if (missing <= this.#maxExtra) this.extraDelay = Math.max(this.extraDelay, waiting);
    this.#forget();
  }

  #forget(): void {
    if (this.#serverTime < this.#periodEnd) return;
    this.#periodEnd = this.#serverTime + MEMORY;
    this.#longestBefore = this.#longest;
    this.#longest = 0;
  }
}
