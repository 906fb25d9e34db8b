import { locatedReason, packageLocation } from './packageLocation.ts';

/** Bounds memory when a callback keeps failing with new messages. */
const MAX_LINES_PER_OWNER = 100;

/**
 * An error boundary for external callbacks (of a package, mode or peer), so that a failure can't abort the step, frame
 * or snapshot: the fallback is returned, and each distinct failure is logged once per owner.
 */
export class Guard {
  /** The logged lines of each owner. */
  readonly #logged = new Map<string, Set<string>>();
  readonly #log: (message: string, failure: unknown) => void;

  constructor(
    log: (message: string, failure: unknown) => void = (message, failure) => console.error(message, failure),
  ) {
    this.#log = log;
  }

  run<Result>(owner: string, callback: () => Result, fallback: Result): Result {
    try {
      return this.watch(owner, callback());
    } catch (failure) {
      this.report(owner, failure);
      return fallback;
    }
  }

  /** Returns a callback's result. If that is a promise, its rejection is reported instead of going unhandled. */
  watch<Result>(owner: string, result: Result): Result {
    if (result instanceof Promise) result.catch((failure) => this.report(owner, failure));
    return result;
  }

  /** Logs a failure that was caught elsewhere, once for each owner and reason. */
  report(owner: string, failure: unknown): void {
    this.log(`${owner} failed`, failure);
  }

  /** Like `report`, with a custom message. */
  log(problem: string, failure: unknown): void {
    const line = `${problem}: ${locatedReason(failure)}`;
    // Packages share hook names, and one must not use up another's limit.
    const owner = `${problem} ${packageLocation(failure)?.folder}`;
    const lines = this.#logged.get(owner) ?? new Set();
    if (lines.has(line) || lines.size >= MAX_LINES_PER_OWNER) return;
    this.#logged.set(owner, lines.add(line));
    this.#log(line, failure);
  }
}
