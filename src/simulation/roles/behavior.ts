import { isRecord, recordKeys, withFields } from '#core/plainData.ts';

/**
 * A utility AI behaviour. An NPC's controller scores every behaviour of its role and runs the best, passing each the
 * same `brain` and `context`. Their types are parameters, because characters refer to roles and brains to characters.
 */
export interface NpcBehavior<Ai = unknown, Context = unknown> {
  readonly id: string;
  /** The current utility; 0 or less means not applicable. */
  score(brain: Ai, context: Context): number;
  /** Runs one step. Returning false falls through to the next best behaviour. */
  run(brain: Ai, dt: number, context: Context): unknown;
  /** Whether it can start; called before the running behaviour is interrupted for it. */
  prepare?(brain: Ai, context: Context): boolean;
  /** Called when it starts. */
  enter?(brain: Ai, context: Context): void;
  /** Called when it ends or is interrupted. */
  exit?(brain: Ai, context: Context, reason: string): void;
}

/** A behaviour as packages define it. */
export type GivenBehavior<Ai = unknown, Context = unknown> = Omit<NpcBehavior<Ai, Context>, 'score'> &
  Partial<Pick<NpcBehavior<Ai, Context>, 'score'>> & {
    /** The constant score of a behaviour without `score`; defaults to 1. */
    readonly priority?: number;
  };

export const BEHAVIOR_FIELDS = recordKeys<keyof GivenBehavior>({
  id: true,
  score: true,
  priority: true,
  run: true,
  prepare: true,
  enter: true,
  exit: true,
});

/** Validates a behaviour and adds a `score` if it has none. */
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
  return withFields(behavior, { score: () => priority }) as unknown as NpcBehavior;
}
