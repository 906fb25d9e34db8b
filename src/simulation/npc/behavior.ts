import { isRecord } from '#core/plainData.ts';

/**
 * One thing that a character of the game does by itself. Whoever leads the character asks every behaviour of its role
 * how much it is worth now, and runs the best. `brain` and `context` are what the leader hands to all of them.
 */
export interface NpcBehavior {
  readonly id: string;
  /** What it is worth now; 0 or less: nothing. */
  score(brain: object, context: object): number;
  /** Does a step of it; false when it can't, so that the next best has its turn. */
  run(brain: object, dt: number, context: object): unknown;
  /** Whether it can begin, asked before whatever runs now is given up for it. */
  prepare?(brain: object, context: object): boolean;
  enter?(brain: object, context: object): void;
  exit?(brain: object, context: object, reason: string): void;
}

/** As packages give it: one without a `score` is always worth its `priority`. */
export type GivenBehavior = Omit<NpcBehavior, 'score'> &
  Partial<Pick<NpcBehavior, 'score'>> & { readonly priority?: number };

/** Checks a behaviour, and gives it a score if it lacks one. */
export function normalizeBehavior(behavior: unknown): NpcBehavior {
  if (!isRecord(behavior) || !behavior.id || typeof behavior.run !== 'function') {
    throw new Error('A behavior needs an id and run(ai, dt, ctx)');
  }
  for (const hook of ['prepare', 'enter', 'exit']) {
    if (behavior[hook] === undefined || typeof behavior[hook] === 'function') continue;
    throw new Error(`Behavior ${behavior.id}: ${hook} must be a function`);
  }
  if (typeof behavior.score === 'function') return behavior as unknown as NpcBehavior;
  const { priority = 1 } = behavior;
  // It may be an instance, with its methods in its class.
  const copy: object = Object.create(Object.getPrototypeOf(behavior));
  return Object.assign(copy, behavior, { score: () => priority }) as unknown as NpcBehavior;
}
