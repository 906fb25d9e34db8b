import { reasonOf } from './reasonOf.ts';

/**
 * Runs a guest's callback (of a package, a mode, a peer) so that its failure can't stop the step, the frame or
 * the snapshot: the default applies, and each owner's distinct failure is logged once.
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
      // Nobody may be waiting for what an asynchronous guest makes of it.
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

  /** The same for a problem that has a sentence of its own. */
  log(problem: string, failure: unknown): void {
    const line = `${problem}: ${reasonOf(failure)}`;
    // A guest that fails with ever new texts must not fill the memory.
    if (this.#logged.has(line) || this.#logged.size >= 1000) return;
    this.#logged.add(line);
    this.#log(line, failure);
  }
}
