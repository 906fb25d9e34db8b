// Decides which tasks run in a step.
import { isTerminal, type Proposal, type TaskRecord } from './task.ts';
import type { TaskTable } from './taskTable.ts';

/** A fixed locale, so that ties break the same way on every machine: "a" before "B". */
const ID_ORDER = new Intl.Collator('en');

/** Fails the tasks whose target has died or left the world. */
export function failInvalidTargets<Context>(table: TaskTable<Context>): void {
  for (const task of table.tasks.values()) {
    const { id, target } = task.proposal;
    if (!target || isTerminal(task)) continue;
    try {
      table.parts.targets.normalize(target);
    } catch {
      table.stop(id, 'failed', 'target-invalid');
    }
  }
}

/** Empties the inbox into the records. Returns the tasks that compete in this step, best first. */
export function collectCandidates<Context>(table: TaskTable<Context>): TaskRecord[] {
  const { tasks, running } = table;
  let proposals = table.inbox;
  for (const task of tasks.values()) {
    const { proposal } = task;
    if (isTerminal(task) || table.pendingIndex(proposal.id) >= 0) continue;
    if (proposal.persistent) proposals = [...proposals, proposal];
    // It would otherwise wait, and count against the limit, for ever.
    else if (task.status === 'waiting') table.event(task, 'cancelled', 'not-renewed');
  }
  table.inbox = [];

  const candidates: TaskRecord[] = [];
  for (const proposal of proposals) {
    const task = record(table, proposal);
    const objection = recheck(table, proposal);
    if (objection) table.stop(proposal.id, 'failed', objection);
    else candidates.push(task);
  }
  if (candidates.length < 2) return candidates;
  return candidates.sort(
    ({ proposal: a }, { proposal: b }) =>
      b.priority - a.priority ||
      Number(running.has(b.id)) - Number(running.has(a.id)) ||
      ID_ORDER.compare(a.id, b.id),
  );
}

/** Updates the record of the same work, or replaces that of different work. */
function record<Context>(table: TaskTable<Context>, proposal: Proposal): TaskRecord {
  const { id, signature, target } = proposal;
  const known = table.tasks.get(id);
  const isSameWork =
    known?.proposal.signature === signature &&
    !isTerminal(known) &&
    table.parts.targets.equal(known.proposal.target, target);
  if (isSameWork) {
    known.proposal = proposal;
    return known;
  }
  if (table.running.has(id)) table.stop(id, 'cancelled', 'replaced');
  const task: TaskRecord = { proposal, status: 'waiting', reason: undefined, results: [] };
  table.tasks.set(id, task);
  return task;
}

/** Returns why an accepted proposal can no longer run. Action types never change, so its resources need no check. */
function recheck<Context>({ parts }: TaskTable<Context>, proposal: Proposal): string | undefined {
  try {
    parts.targets.normalize(proposal.target);
  } catch (failure) {
    return (failure as Error).message;
  }
  for (const action of proposal.actions) {
    const objection = parts.executor.validate(proposal, action);
    if (objection) return objection;
  }
  return undefined;
}

/** Grants each resource to the best candidate, and stops the running tasks that lost. Returns the winners. */
export function grantResources<Context>(
  table: TaskTable<Context>,
  candidates: readonly TaskRecord[],
): readonly TaskRecord[] {
  const { tasks, running, grants } = table;
  const [only] = candidates;
  // On most steps, the one running task goes on.
  if (only && candidates.length === 1 && running.size === 1 && running.has(only.proposal.id))
    return candidates;
  const selected: TaskRecord[] = [];
  for (const task of candidates) {
    if (!selected.some((winner) => sharesResource(winner.proposal, task.proposal))) selected.push(task);
  }
  for (const id of running.keys()) {
    const task = tasks.get(id);
    if (!task || selected.includes(task)) continue;
    const status = task.proposal.retainOnPreempt ? 'suspended' : 'cancelled';
    table.stop(id, status, candidates.includes(task) ? 'preempted' : 'not-renewed');
  }
  // Every earlier grant has now been withdrawn, or belongs to a winner.
  for (const task of candidates) {
    if (isTerminal(task)) continue;
    const { id, resources } = task.proposal;
    if (selected.includes(task)) for (const resource of resources) grants.set(resource, id);
    else if (task.status !== 'suspended') table.event(task, 'waiting', 'resource-busy');
  }
  return selected;
}

const sharesResource = (a: Proposal, b: Proposal): boolean =>
  a.resources.some((resource) => b.resources.includes(resource));
