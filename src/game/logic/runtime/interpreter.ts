// Executes compiled blocks. A stack runs as a generator, which yields wherever it waits.
import { assert } from '#core/checks.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { LOGIC } from '../blocks/catalogue.ts';
import type { BlockIo, Steps } from '../language/blockDefinition.ts';
import type { Fields, LogicNode } from '../language/program.ts';
import type { RuntimeServices, StackContext } from '../language/services.ts';

/** One execution of a stack, or of a HUD binding. */
export interface Run {
  readonly rt: RuntimeServices;
  readonly locals: Map<string, unknown>;
  /** Throws when the step budget is spent. */
  readonly charge: () => void;
}

/** A failure, with the innermost block that caused it. */
class BlockError extends Error {
  readonly block: string;

  constructor(block: string, cause: unknown) {
    super(reasonOf(cause), { cause });
    this.block = block;
  }
}

export const blame = ({ id }: LogicNode, failure: unknown): BlockError =>
  failure instanceof BlockError ? failure : new BlockError(id, failure);

const isSteps = (result: unknown): result is Steps =>
  typeof (result as Steps | undefined)?.next === 'function';

/** A promise would outlive its stack, and its rejection would go unhandled. */
export function synchronous<Result>(result: Result): Result {
  if (result instanceof Promise) result.catch(() => {});
  assert(!(result instanceof Promise), 'A block cannot be asynchronous.');
  return result;
}

export function evaluate(run: Run, node: LogicNode | undefined, context: StackContext): unknown {
  if (!node) return undefined;
  try {
    run.charge();
    return synchronous(LOGIC.get(node.type)?.value?.(new Io(run, node, context))) ?? undefined;
  } catch (failure) {
    throw blame(node, failure);
  }
}

/** Runs a block and those below it. */
export function* execute(run: Run, first: LogicNode | undefined, context: StackContext): Steps {
  for (let node = first; node; node = node.next) {
    try {
      run.charge();
      const result = synchronous(LOGIC.get(node.type)?.run?.(new Io(run, node, context)));
      if (isSteps(result)) yield* result;
    } catch (failure) {
      throw blame(node, failure);
    }
  }
}

/** The members are bound, since packages may destructure them. */
export class Io implements BlockIo {
  readonly node: LogicNode;
  readonly fields: Fields;
  readonly context: StackContext;
  readonly rt: RuntimeServices;
  readonly step: () => void;
  readonly #run: Run;

  constructor(run: Run, node: LogicNode, context: StackContext) {
    this.#run = run;
    this.node = node;
    this.fields = node.fields;
    this.context = context;
    this.rt = run.rt;
    this.step = run.charge;
  }

  readonly get = (name: string): unknown => evaluate(this.#run, this.node.inputs[name], this.context);
  readonly steps = (name: string, additions?: StackContext): Steps =>
    execute(this.#run, this.node.inputs[name], additions ? { ...this.context, ...additions } : this.context);
  readonly body = (name: string): void => void [...this.steps(name)];
  readonly local = (name: string): unknown => this.#run.locals.get(name);
  readonly setLocal = (name: string, value: unknown): void => void this.#run.locals.set(name, value);
}
