const CHECK_MS = 500;
/** After a longer gap between two checks, messages that arrived meanwhile may still wait to be handled. */
const MAX_GAP_MS = 1000;

/**
 * Measures how long a server has said nothing. While this page can't handle messages, at most a second counts, so that
 * neither sleep, a long frame nor a stopped debugger is taken for the server's silence.
 */
export class SilenceWatch {
  readonly #now: () => number;
  readonly #onCheck: (silentMs: number) => void;
  readonly #timer = setInterval(() => this.#check(), CHECK_MS);
  #checkedAt: number;
  #silentMs = 0;

  constructor(now: () => number, onCheck: (silentMs: number) => void) {
    this.#now = now;
    this.#onCheck = onCheck;
    this.#checkedAt = now();
  }

  /** Call for each message. */
  reset(): void {
    this.#silentMs = 0;
    this.#checkedAt = this.#now();
  }

  dispose(): void {
    clearInterval(this.#timer);
  }

  #check(): void {
    const now = this.#now();
    this.#silentMs += Math.min(now - this.#checkedAt, MAX_GAP_MS);
    this.#checkedAt = now;
    this.#onCheck(this.#silentMs);
  }
}
