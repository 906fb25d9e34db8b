// Adapts a mode's behaviours and hooks, which see an agent, to a brain.
import { reportMisspelling } from '#content/packages/reportMistake.ts';
import { assert } from '#core/checks.ts';
import type { NpcBrainOptions } from '#game/npcs/npcOperations.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { Brain } from '#simulation/npc/brain/brain.ts';
import type { BrainSettings } from '#simulation/npc/brain/brainOptions.ts';
import { BEHAVIOR_FIELDS, type NpcBehavior } from '#simulation/roles/behavior.ts';
import type { ActorRef } from '../characters/actorHandles.ts';
import type { ServiceContext } from '../serviceContext.ts';
import type { NpcAgent } from './npcAgent.ts';

/** A behaviour written by a mode. */
export interface ModeBehavior {
  readonly id: string;
  /** The current utility; 0 or less means not applicable. */
  score(agent: NpcAgent): number;
  /** Runs one step. Returning false falls through to the next best behaviour. */
  run(agent: NpcAgent): unknown;
  /** Whether it can start; called before the running behaviour is interrupted for it. */
  prepare?(agent: NpcAgent): boolean;
  enter?(agent: NpcAgent): void;
  exit?(agent: NpcAgent, reason: string): void;
}

export interface AttachOptions extends BrainSettings {
  /** One with the id of a role behaviour takes its place. */
  readonly behaviors?: readonly ModeBehavior[];
  /** Names the only candidate for a target. Null: none; undefined: the nearest visible enemy. */
  readonly targeting?: (agent: NpcAgent) => ActorRef | null | undefined;
}

type AgentFor = (brain: Brain) => NpcAgent;

const HOOKS = [
  'targeting',
  'enabled',
  'validTarget',
  'onScare',
  'onRelease',
  'coverArea',
  'coverGoal',
] as const;

const isHook = (value: unknown): boolean => value === undefined || typeof value === 'function';

export function wrapBehavior(behavior: ModeBehavior, agentFor: AgentFor): NpcBehavior<Brain> {
  const isComplete =
    behavior?.id && typeof behavior.score === 'function' && typeof behavior.run === 'function';
  assert(isComplete, 'Behavior needs id, score and run');
  for (const key of ['prepare', 'enter', 'exit'] as const) {
    assert(isHook(behavior[key]), `Behavior ${behavior.id}: ${key} must be a function`);
  }
  reportMisspelling(`The behavior "${behavior.id}"`, behavior, BEHAVIOR_FIELDS);
  return {
    id: behavior.id,
    score: (brain) => behavior.score(agentFor(brain)),
    run: (brain) => behavior.run(agentFor(brain)),
    prepare: (brain) => (behavior.prepare ? behavior.prepare(agentFor(brain)) : true),
    enter: (brain) => behavior.enter?.(agentFor(brain)),
    exit: (brain, _context, reason) => behavior.exit?.(agentFor(brain), reason),
  };
}

/** Returns the options with hooks whose results are validated. */
export function wrapHooks(
  options: AttachOptions,
  { actor, handles, point, duration }: ServiceContext,
  agentFor: AgentFor,
): NpcBrainOptions {
  assert(
    HOOKS.every((name) => isHook(options[name])),
    'NPC hooks must be functions',
  );
  const { targeting, coverGoal, coverArea } = options;
  return {
    ...options,
    targeting:
      targeting &&
      ((brain) => {
        const choice = targeting(agentFor(brain));
        if (!choice) return choice;
        const target = handles.resolve(choice) as Character | undefined;
        // Whoever has left is nobody to fight. A failure would stop the NPC for as long as the mode names them.
        return target && !target.removed ? actor(target) : null;
      }),
    coverGoal:
      coverGoal &&
      (() => {
        const goal = coverGoal();
        return goal ? point(goal) : undefined;
      }),
    coverArea:
      coverArea &&
      (() => {
        const area = coverArea();
        return area ? { radius: duration(area.radius), center: point(area.center) } : undefined;
      }),
  };
}
