import { assert } from '#core/checks.ts';
import { copyState } from '#session/replication/copyState.ts';
import type { HostParts } from './executor.ts';
import { type NpcTask, type Proposal, type TaskAction, validId } from './task.ts';

const MAX_ACTIONS = 16;

/** Validates a task and returns a detached copy with its defaults, signature and resources. */
export function checkProposal<Context>(
  { registry, executor, targets }: HostParts<Context>,
  task: NpcTask,
): Proposal {
  const priority = task?.priority === undefined ? 0 : task.priority;
  assert(validId(task?.id) && Number.isFinite(priority), 'Task needs ID and finite priority');
  const count = Array.isArray(task.actions) ? task.actions.length : 0;
  assert(count >= 1 && count <= MAX_ACTIONS, 'Task needs 1–16 actions');
  const target = targets.normalize(task.target);
  const order = task.order ?? undefined;
  assert(order === undefined || validId(order), 'Invalid parent order ID');

  const actions: TaskAction[] = [];
  const resources: string[] = [];
  for (const given of task.actions) {
    const definition = registry.get(given?.type);
    const action = { type: given.type, args: copyState(given.args ?? {}) };
    if (definition.validate?.(action.args) === false) throw new Error(`Invalid arguments: ${action.type}`);
    for (const resource of definition.resources) {
      if (resources.includes(resource)) throw new Error(`Atomic group has duplicate resource: ${resource}`);
      resources.push(resource);
    }
    const objection = executor.validate({ target }, action);
    if (objection) throw new Error(objection);
    actions.push(action);
  }
  return {
    id: task.id,
    priority,
    order,
    data: task.data === undefined ? undefined : copyState(task.data),
    retainOnPreempt: task.retainOnPreempt === true,
    persistent: task.persistent !== false,
    target,
    actions,
    signature: JSON.stringify(actions),
    resources,
  };
}
