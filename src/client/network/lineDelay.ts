import { INPUT_SECONDS } from '#session/protocol/protocol.ts';

/** How many unacknowledged inputs are timed. More means a delay that nobody compensates. */
const MAX_INPUTS = 256;
/** How much each snapshot changes the average. */
const SMOOTHING = 0.05;

/** How long it takes until what the player does in a frame has happened on the server and shows here. Times are in seconds. */
export class LineDelay {
  average = 0;
  readonly #sentAt = new Float64Array(MAX_INPUTS);
  #sent = 0;
  #acknowledged = 0;

  send(seq: number, now: number): void {
    this.#sentAt[seq % MAX_INPUTS] = now;
    this.#sent = seq;
  }

  /** Call with the `ack` of every snapshot. */
  acknowledge(seq: number, now: number): void {
    if (seq <= this.#acknowledged || seq > this.#sent || this.#sent - seq >= MAX_INPUTS) return;
    this.#acknowledged = seq;
    const delay = now - (this.#sentAt[seq % MAX_INPUTS] ?? now) + INPUT_SECONDS;
    this.average += (this.average > 0 ? SMOOTHING : 1) * (delay - this.average);
  }
}
