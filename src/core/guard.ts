import { reasonOf } from './reasonOf.ts';

/**
 * An error boundary for external callbacks (of a package, mode or peer), so that a failure can't abort the step, frame
 * or snapshot: the fallback is returned, and each distinct failure is logged once per owner.
 */
export class Guard {
  readonly #logged = new Set<string>();
  readonly #log: (message: string, failure: unknown) => void;

  constructor(
    log: (message: string, failure: unknown) => void = (message, failure) => console.error(message, failure),
  ) {
    this.#log = log;
  }

  run<Result>(owner: string, callback: () => Result, fallback: Result): Result {
    try {
      const result = callback();
      // Prevents an unhandled rejection when an async callback's result isn't awaited.
      if (result instanceof Promise) result.catch((failure) => this.report(owner, failure));
      return result;
    } catch (failure) {
      this.report(owner, failure);
      return fallback;
    }
  }

  /** Logs a failure that was caught elsewhere, once for each owner and reason. */
  report(owner: string, failure: unknown): void {
    this.log(`${owner} failed`, failure);
  }

  /** Like `report`, with a custom message. */
  log(problem: string, failure: unknown): void {
    const line = `${problem}: ${reasonOf(failure)}`;
    // Bounds memory when a callback keeps failing with new messages.
    if (this.#logged.has(line) || this.#logged.size >= 1000) return;
    this.#logged.add(line);
    this.#log(line, failure);
  }
}
