// Whoever takes something gives it back. What was taken last goes first, every step runs whatever fails on the
// way, and all failures come out as one error.

import { reasonOf } from './reasonOf.ts';

export type CleanUp = () => void;

/** Runs every clean-up; afterwards throws what failed. */
export function runAll(steps: Iterable<CleanUp>, message = 'Clean-up failed'): void {
  const failures: unknown[] = [];
  for (const step of steps) {
    try {
      step();
    } catch (failure) {
      failures.push(failure);
    }
  }
  throwFailures(failures, message);
}

/** Throws what failed, if anything did: a single failure as it is, several as one error. */
export function throwFailures(failures: readonly unknown[], message: string): void {
  if (failures.length === 1) throw failures[0];
  if (failures.length > 1) {
    const reasons = failures.map(reasonOf);
    throw new AggregateError(failures, `${message}: ${reasons.join('; ')}`);
  }
}

/** Collects what has to be undone. After `dispose`, whatever is still added is given back at once. */
export class Disposal {
  #steps: CleanUp[] = [];
  #disposed = false;

  get disposed(): boolean {
    return this.#disposed;
  }

  add<Step extends CleanUp>(step: Step): Step {
    if (this.#disposed) step();
    else this.#steps.push(step);
    return step;
  }

  /** Takes over something with a `dispose` of its own, and hands it back. */
  own<Thing extends { dispose(): void }>(thing: Thing): Thing {
    this.add(() => thing.dispose());
    return thing;
  }

  dispose(): void {
    if (this.#disposed) return;
    this.#disposed = true;
    const steps = this.#steps.reverse();
    this.#steps = [];
    runAll(steps);
  }
}
