import { MAX_INPUT_AGE_MS } from '#session/protocol/protocol.ts';

/** The two clocks may differ by so much more with each input, in milliseconds. */
const DRIFT_MS = 0.02;

/** Finds the inputs that the line has held up for so long that the player no longer expects them to do anything. */
export class InputAge {
  /** The server's time minus the client's when an input arrives without delay, in milliseconds. */
  #shortest = Infinity;
  #staleSince: number | undefined;

  /** `madeAt` is a time of the client's clock. Call for every input. */
  isStale(madeAt: number, now: number): boolean {
    const difference = now - madeAt;
    this.#shortest = Math.min(this.#shortest + DRIFT_MS, difference);
    if (difference - this.#shortest <= MAX_INPUT_AGE_MS) {
      this.#staleSince = undefined;
      return false;
    }
    this.#staleSince ??= now;
    // The clock of a computer that slept stays behind, while delayed inputs soon catch up.
    if (now - this.#staleSince > MAX_INPUT_AGE_MS) this.#shortest = difference;
    return true;
  }
}
