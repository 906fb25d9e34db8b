import type { ActionRegistry } from './actionRegistry.ts';
import type { NpcTarget, TargetScope } from './targetScope.ts';
import type { NpcActionDefinition, TaskAction } from './task.ts';

/** Connects a controller host to the NPC that it controls. */
export interface Executor<Context> {
  alive(): boolean;
  paused(): boolean;
  /** Resets the NPC's input. */
  reset(): void;
  /** Returns why the action is unacceptable for this task, if it is. */
  validate(task: { readonly target: NpcTarget | undefined }, action: TaskAction): string | undefined;
  /** Creates an action's context. `granted` is true while the task runs and holds the resource. */
  context(
    task: { readonly target: NpcTarget | undefined },
    action: TaskAction,
    definition: NpcActionDefinition<Context>,
    granted: (resource: string) => boolean,
  ): Context;
  /** The engine's clean-up of an action. */
  stop?(context: Context, reason: string): void;
  /** Called after all tasks have ticked. */
  finish?(): void;
  /** Logs an error that the host has contained. */
  report(source: string, failure: unknown): void;
}

export interface HostParts<Context> {
  readonly registry: ActionRegistry<Context>;
  readonly executor: Executor<Context>;
  readonly targets: Pick<TargetScope, 'normalize' | 'equal' | 'isReference'>;
  /** The maximum number of recorded tasks; 64 by default. */
  readonly limit?: number;
}
