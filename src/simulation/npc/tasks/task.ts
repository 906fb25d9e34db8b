// A task is a group of actions that run together. Each action type declares the resources of the NPC that it needs.
import type { PlainValue } from '#core/plainData.ts';
import type { NpcTarget } from './targetScope.ts';

export const NPC_CONTROLLER_VERSION = 1;

const ID = /^[A-Za-z][\w.:-]{0,95}$/;

/** The rule for task ids, order ids, action types and resources. */
export const validId = (id: unknown): id is string => typeof id === 'string' && ID.test(id);

/** A task as it is proposed. */
export interface NpcTask {
  /** Proposing an id again updates or replaces that task. */
  readonly id: string;
  /** Higher wins; defaults to 0. */
  readonly priority?: number;
  /** 1 to 16 actions with disjoint resources. `args` is JSON data. */
  readonly actions: readonly { readonly type: string; readonly args?: unknown }[];
  readonly target?: NpcTarget | null | undefined;
  /** The id of a parent order, reported by inspection. */
  readonly order?: string | null | undefined;
  /** JSON data for the proposer's own use. */
  readonly data?: unknown;
  /** Suspends the task instead of cancelling it when it loses its resources. */
  readonly retainOnPreempt?: boolean;
  /** False: the task must be proposed again before every tick. */
  readonly persistent?: boolean;
}

export interface NpcActionResult {
  /** "blocked" means running without progress. */
  readonly status: 'running' | 'blocked' | 'succeeded' | 'failed';
  readonly reason?: string;
}

/** An action type. Its `Context` is created anew each time that the task starts. */
export interface NpcActionDefinition<Context> {
  readonly resources: readonly string[];
  /** Called every step while the task runs. No result counts as running. */
  tick(context: Context, dt: number): NpcActionResult | undefined;
  /** Returning false refuses the proposal. */
  validate?(args: PlainValue): unknown;
  /** Returning false fails the task. */
  start?(context: Context): unknown;
  stop?(context: Context, reason: string): void;
  /** Hides the type from listings. */
  readonly internal?: boolean;
  readonly label?: string;
  /** Describes the target that it needs, for listings. */
  readonly target?: string;
}

export interface TaskAction {
  readonly type: string;
  readonly args: PlainValue;
}

/** A validated and copied task. */
export interface Proposal {
  readonly id: string;
  readonly priority: number;
  readonly order: string | undefined;
  readonly data: PlainValue | undefined;
  readonly retainOnPreempt: boolean;
  readonly persistent: boolean;
  readonly target: NpcTarget | undefined;
  readonly actions: readonly TaskAction[];
  /** The JSON text of `actions`. Proposals with equal signatures and targets are the same work. */
  readonly signature: string;
  /** The resources of all its actions. */
  readonly resources: readonly string[];
}

export type TaskStatus = 'waiting' | 'active' | 'suspended' | 'completed' | 'failed' | 'cancelled';

export interface ActionOutcome extends NpcActionResult {
  readonly type: string;
}

export interface TaskRecord {
  /** The latest proposal of this work. */
  proposal: Proposal;
  status: TaskStatus;
  /** Why the status last changed. */
  reason: string | undefined;
  /** The results of the last tick, in action order. */
  results: readonly ActionOutcome[];
}

export const isTerminal = ({ status }: TaskRecord): boolean =>
  status === 'completed' || status === 'failed' || status === 'cancelled';
