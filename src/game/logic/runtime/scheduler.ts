// Starts and resumes stacks, and keeps a runaway script from hanging the game.
import { assert } from '#core/checks.ts';
import { LOGIC } from '../blocks/catalogue.ts';
import type { Steps } from '../language/blockDefinition.ts';
import type { LogicNode, LogicStack } from '../language/program.ts';
import type { RuntimeServices, StackContext } from '../language/services.ts';
import type { LogicProblem, TimerGroup } from './host.ts';
import { blame, execute, Io, type Run, synchronous } from './interpreter.ts';

/** The blocks and loop rounds that one stack may run between two waits, together with all stacks that it sets off. */
const STEP_BUDGET = 100_000;
/** What spawning costs of that budget, so that an endless loop can't fill the world. */
const SPAWN_STEPS = 400;
/** Stacks that set each other off. */
const MAX_NESTING = 32;
const MAX_PROBLEMS = 50;

/** Where a run comes from, for its problems. */
type Origin = Omit<LogicProblem, 'block' | 'message'>;

export class Scheduler {
  /** The latest distinct problems, oldest first. */
  readonly problems: LogicProblem[] = [];
  readonly #stacks = new Map<string, LogicStack[]>();
  readonly #timers: TimerGroup;
  readonly #report: (problem: LogicProblem) => void;
  /** The results of the dispatches in progress. */
  readonly #collectors: LogicProblem[][] = [];
  #waits = 0;
  // The state of the current chain: one stack, and everything that it sets off before it waits.
  #nesting = 0;
  #stepsLeft = 0;
  /** The chain is being cut off, and whether that has been reported. */
  #cutOff: { isReported: boolean } | undefined;

  constructor(stacks: readonly LogicStack[], timers: TimerGroup, report: (problem: LogicProblem) => void) {
    this.#timers = timers;
    this.#report = report;
    for (const stack of stacks) {
      const event = LOGIC.get(stack.type)?.on ?? '';
      const listeners = this.#stacks.get(event) ?? [];
      listeners.push(stack);
      this.#stacks.set(event, listeners);
    }
  }

  hasEvent(event: string): boolean {
    return this.#stacks.has(event);
  }

  /** Runs the event's stacks in project order, each until it ends or waits. Returns their problems. */
  dispatch(rt: RuntimeServices, event: string, context: StackContext): LogicProblem[] {
    const problems: LogicProblem[] = [];
    this.#collectors.push(problems);
    try {
      for (const stack of this.#stacks.get(event) ?? []) {
        const origin = { script: stack.script, scriptId: stack.scriptId, event };
        this.#advance(origin, stack, runStack(this.newRun(rt), stack, context));
      }
    } finally {
      this.#collectors.pop();
    }
    return problems;
  }

  newRun(rt: RuntimeServices): Run {
    return { rt, locals: new Map(), charge: this.#charge };
  }

  /** Throws if the current chain has no budget left to spawn something. */
  chargeSpawn(): void {
    this.#stepsLeft -= SPAWN_STEPS;
    this.#charge();
  }

  /** Does work as part of the current chain, or as a new one. A failure becomes a problem, and the result undefined. */
  attempt<Result>(origin: Origin, node: LogicNode, work: () => Result): Result | undefined {
    if (this.#nesting++ === 0) {
      this.#stepsLeft = STEP_BUDGET;
      this.#cutOff = undefined;
    }
    try {
      return work();
    } catch (failure) {
      const { block, message } = blame(node, failure);
      if (!this.#cutOff?.isReported) this.#record({ ...origin, block, message });
      if (this.#cutOff) this.#cutOff.isReported = true;
      return undefined;
    } finally {
      this.#nesting--;
    }
  }

  #advance(origin: Origin, stack: LogicStack, steps: Steps): void {
    this.attempt(origin, stack, () => {
      const { done, value } = steps.next();
      if (done) return;
      try {
        this.#timers.after(`wait-${++this.#waits}`, value.seconds, () => this.#advance(origin, stack, steps));
      } catch (failure) {
        // Attributes the failure to the block that waits.
        steps.throw(failure);
      }
    });
  }

  readonly #charge = (): void => {
    const isTooDeep = this.#nesting > MAX_NESTING;
    if (--this.#stepsLeft < 0 || isTooDeep) this.#cutOff ??= { isReported: false };
    assert(
      !this.#cutOff,
      isTooDeep
        ? 'Signals or events keep starting each other. Add a Wait block.'
        : 'This stack ran for too long without a pause. Add a Wait block.',
    );
  };

  #record(problem: LogicProblem): void {
    const { problems } = this;
    const known = problems.findIndex(
      ({ block, message }) => block === problem.block && message === problem.message,
    );
    if (known >= 0) problems.splice(known, 1);
    if (problems.push(problem) > MAX_PROBLEMS) problems.shift();
    for (const collector of this.#collectors) collector.push(problem);
    this.#report(problem);
  }
}

function* runStack(run: Run, hat: LogicStack, context: StackContext): Steps {
  const definition = LOGIC.get(hat.type);
  if (!definition?.when || synchronous(definition.when(new Io(run, hat, context))))
    yield* execute(run, hat.next, context);
}
