import { assert } from '#core/checks.ts';
import { cloneData } from '#core/plainData.ts';
import { collectCandidates, failInvalidTargets, grantResources } from './arbitrate.ts';
import { checkProposal } from './checkProposal.ts';
import type { HostParts } from './executor.ts';
import { runTask } from './runTask.ts';
import type { NpcTarget } from './targetScope.ts';
import { isTerminal, NPC_CONTROLLER_VERSION, type NpcTask, type Proposal, type TaskRecord } from './task.ts';
import { TaskTable, type TraceEvent } from './taskTable.ts';

const DEFAULT_TASK_LIMIT = 64;

interface TaskInspection
  extends Pick<Proposal, 'id' | 'order' | 'priority'>,
    Pick<TaskRecord, 'status' | 'reason' | 'results'> {
  readonly target: NpcTarget | undefined;
}

export interface HostInspection {
  readonly version: number;
  readonly released: boolean;
  /** The holder's task id, by resource. */
  readonly grants: Record<string, string>;
  readonly tasks: TaskInspection[];
  readonly trace: TraceEvent[];
}

/** Arbitrates the tasks of one NPC: every step, each resource goes to the task with the highest priority. */
export class ControllerHost<Context> {
  /** Tasks can't be proposed during "execute", and actions can only act then. */
  phase: 'idle' | 'propose' | 'execute' = 'idle';
  disposed = false;
  readonly #table: TaskTable<Context>;
  readonly #limit: number;

  constructor(parts: HostParts<Context>) {
    this.#table = new TaskTable(parts);
    this.#limit = parts.limit ?? DEFAULT_TASK_LIMIT;
  }

  /** Queues a task for the next tick, or for the current one from its policy. Returns its id. */
  propose(task: NpcTask): string {
    this.#requireOpen();
    return this.submit(this.check(task));
  }

  /** Validates a task once, for a caller that submits it on every step. */
  check(task: NpcTask): Proposal {
    return checkProposal(this.#table.parts, task);
  }

  /** Like `propose`, for the result of `check`. */
  submit(proposal: Proposal): string {
    this.#requireOpen();
    const table = this.#table;
    const { tasks, inbox } = table;
    const { id } = proposal;
    for (const task of tasks.values()) if (isTerminal(task)) tasks.delete(task.proposal.id);
    const place = table.pendingIndex(id);
    if (place < 0 && !tasks.has(id)) {
      const ids = new Set([...tasks.keys(), ...inbox.map((other) => other.id)]);
      assert(ids.size < this.#limit, 'NPC task budget exceeded');
    }
    table.inbox = place < 0 ? [...inbox, proposal] : inbox.with(place, proposal);
    return id;
  }

  /** Returns whether a task or proposal with this id existed. */
  cancel(id: string, reason = 'cancelled'): boolean {
    const table = this.#table;
    const wasPending = table.pendingIndex(id) >= 0;
    if (wasPending) table.inbox = table.inbox.filter((proposal) => proposal.id !== id);
    if (!table.tasks.has(id)) return wasPending;
    table.stop(id, 'cancelled', reason);
    return true;
  }

  clear(reason = 'cancelled'): void {
    this.#table.clear(reason);
  }

  /** Cancels everything and disables the host for good. */
  release(reason = 'owner-removed'): void {
    if (this.disposed) return;
    this.disposed = true;
    this.clear(reason);
  }

  /** Runs one step. `policy` may propose tasks for it. */
  tick(dt: number, policy?: () => void): void {
    assert(Number.isFinite(dt) && dt >= 0, 'Invalid NPC timestep');
    if (this.disposed) return;
    this.#table.parts.executor.reset();
    try {
      const obstacle = this.#gatherProposals(dt, policy);
      if (obstacle) this.clear(obstacle);
      else this.#execute(dt);
    } finally {
      this.phase = 'idle';
    }
  }

  /** A detached description of the tasks and their recent history. */
  inspect(): HostInspection {
    const { grants, tasks, trace } = this.#table;
    return {
      version: NPC_CONTROLLER_VERSION,
      released: this.disposed,
      grants: Object.fromEntries(grants),
      tasks: Array.from(
        tasks.values(),
        ({ proposal: { id, order, priority, target }, status, reason, results }) =>
          cloneData({ id, order, priority, status, reason, target, results }),
      ),
      trace,
    };
  }

  #requireOpen(): void {
    assert(!this.disposed, 'NPC controller is released');
    assert(this.phase !== 'execute', 'Execution hooks cannot propose tasks');
  }

  /** Returns the reason for cancelling everything, if nothing can run in this step. */
  #gatherProposals(dt: number, policy: (() => void) | undefined): string | undefined {
    const { executor } = this.#table.parts;
    try {
      if (!executor.alive()) return 'owner-removed';
      if (dt === 0 || executor.paused()) return 'paused';
      failInvalidTargets(this.#table);
      this.phase = 'propose';
      policy?.();
      return undefined;
    } catch (failure) {
      // A policy may release its own controller, which then refuses the built-in task.
      if (!this.disposed) executor.report('The policy of an NPC', failure);
      return 'policy-exception';
    }
  }

  #execute(dt: number): void {
    const table = this.#table;
    const { executor } = table.parts;
    const candidates = collectCandidates(table);
    this.phase = 'execute';
    for (const task of grantResources(table, candidates)) {
      // An earlier task may have cancelled it.
      if (!isTerminal(task) && !this.disposed) runTask(table, task, dt);
    }
    try {
      executor.finish?.();
    } catch (failure) {
      executor.report('The executor of an NPC', failure);
      this.clear('executor-failed');
    }
  }
}
