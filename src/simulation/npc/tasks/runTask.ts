/*
 * Runs one task for one step: builds and starts its action instances if it has none, ticks them in
 * order, checks their results and derives the task's status from them. The task's entry in
 * `running` is the shared sign of life. `table.stop` deletes it, so once it is gone nothing more
 * is recorded here.
 */
import { assert } from '#core/checks.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { ActionOutcome, NpcActionResult, TaskRecord } from './task.ts';
import type { ActionInstance, TaskTable } from './taskTable.ts';

const MAX_REASON_LENGTH = 160;
const STATUSES: ReadonlySet<unknown> = new Set(['running', 'blocked', 'succeeded', 'failed']);

/**
 * Starts a selected task if necessary, and ticks its actions. An error fails only this task. Any action may end the
 * task from within, by cancelling it or by getting the NPC killed, so `running` is checked after each.
 */
export function runTask<Context>(table: TaskTable<Context>, task: TaskRecord, dt: number): void {
  const { running } = table;
  const { id } = task.proposal;
  try {
    const instances = running.get(id) ?? start(table, task);
    const results: ActionOutcome[] = [];
    for (const { type, definition, context } of instances) {
      // Returning here keeps the previous tick's `results`.
      if (!running.has(id)) return;
      results.push(outcomeOf(type, definition.tick(context, dt)));
    }
    task.results = results;
    if (running.has(id)) settle(table, task);
  } catch (failure) {
    table.parts.executor.report(`The NPC task ${id}`, failure);
    if (running.has(id)) table.stop(id, 'failed', reasonOf(failure));
  }
}

function start<Context>(table: TaskTable<Context>, { proposal }: TaskRecord): ActionInstance<Context>[] {
  const { running, grants } = table;
  const { registry, executor } = table.parts;
  const { id } = proposal;
  const instances: ActionInstance<Context>[] = [];
  // Registered before any context exists, so `granted` already works in start hooks, and
  // `table.stop` can clean up the earlier actions if a later one throws.
  running.set(id, instances);
  // Comparing the instances keeps the contexts of an earlier run of this task powerless.
  const granted = (resource: string): boolean => running.get(id) === instances && grants.get(resource) === id;
  for (const action of proposal.actions) {
    const definition = registry.get(action.type);
    const context = executor.context(proposal, action, definition, granted);
    // Pushed before its start hook runs, so an action that refuses or throws there still gets its
    // stop hook.
    instances.push({ type: action.type, definition, context });
    if (definition.start?.(context) === false) table.stop(id, 'failed', 'start-failed');
    if (!running.has(id)) break;
  }
  return instances;
}

function outcomeOf(type: string, result: NpcActionResult | undefined): ActionOutcome {
  const { status, reason }: NpcActionResult = result ?? { status: 'running' };
  assert(STATUSES.has(status), 'invalid-action-result');
  assert(reason === undefined || typeof reason === 'string', 'Action reason must be text');
  // An empty reason is dropped, which lets `settle` fall back to 'action-failed'.
  return reason ? { type, status, reason: reason.slice(0, MAX_REASON_LENGTH) } : { type, status };
}

const hasFailed = ({ status }: ActionOutcome): boolean => status === 'failed';
const hasSucceeded = ({ status }: ActionOutcome): boolean => status === 'succeeded';
const isBlocked = ({ status }: ActionOutcome): boolean => status === 'blocked';

function settle<Context>(table: TaskTable<Context>, task: TaskRecord): void {
  const { results, proposal } = task;
  // One failure outweighs everything else. Completion needs all actions to succeed in the same
  // tick: with one succeeded and one running, the task stays active and both are ticked again next
  // step.
  const failed = results.find(hasFailed);
  if (failed) table.stop(proposal.id, 'failed', failed.reason ?? 'action-failed');
  else if (results.every(hasSucceeded)) table.stop(proposal.id, 'completed', 'succeeded');
  else table.event(task, 'active', results.find(isBlocked)?.reason);
}
