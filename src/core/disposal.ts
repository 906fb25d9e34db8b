// Clean-up helpers. Every callback runs even if others throw; the failures are then thrown as one error.
import { reasonOf } from './reasonOf.ts';

export type CleanUp = () => void;

/** Runs every callback in the given order, then throws any failures. */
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

/** Throws a single failure as is, several as an `AggregateError`, and nothing for none. */
export function throwFailures(failures: readonly unknown[], message: string): void {
  if (failures.length === 1) throw failures[0];
  if (failures.length > 1) {
    const reasons = failures.map(reasonOf);
    throw new AggregateError(failures, `${message}: ${reasons.join('; ')}`);
  }
}

/**
 * Collects clean-up callbacks and runs them all on dispose, the last added first. A callback added after that runs
 * immediately.
 */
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

  /** Takes ownership of a disposable and returns it. */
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
