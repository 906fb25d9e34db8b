import type { HostParts } from './executor.ts';
import {
  isTerminal,
  type NpcActionDefinition,
  type Proposal,
  type TaskRecord,
  type TaskStatus,
} from './task.ts';

const MAX_TRACE_EVENTS = 128;

/** One action of a running task. */
export interface ActionInstance<Context> {
  readonly type: string;
  readonly definition: NpcActionDefinition<Context>;
  readonly context: Context;
}

export interface TraceEvent {
  /** Counts from 1 over the host's life. */
  sequence: number;
  id: string;
  status: TaskStatus;
  reason: string | undefined;
}

/** The state of a controller host: its tasks, and who holds which resource. All keyed by task id unless noted. */
export class TaskTable<Context> {
  readonly parts: HostParts<Context>;
  readonly tasks = new Map<string, TaskRecord>();
  /** The proposals since the last tick, each with an id of its own. */
  inbox: readonly Proposal[] = [];
  /** In the order in which they started. */
  readonly running = new Map<string, ActionInstance<Context>[]>();
  /** The holder's task id, by resource. */
  readonly grants = new Map<string, string>();
  /** A ring buffer whose entries are reused: every live task adds one per step. */
  readonly #trace: TraceEvent[] = [];
  #sequence = 0;

  constructor(parts: HostParts<Context>) {
    this.parts = parts;
  }

  /** The place of a task's proposal in the inbox; −1 if there is none. */
  pendingIndex(id: string): number {
    const { inbox } = this;
    // `findIndex` would allocate a closure for each NPC on each step.
    for (let place = 0; place < inbox.length; place++) if (inbox[place]?.id === id) return place;
    return -1;
  }

  /** Copies of the latest status events, oldest first. */
  get trace(): TraceEvent[] {
    return this.#trace.map((event) => ({ ...event })).sort((a, b) => a.sequence - b.sequence);
  }

  /** Sets a task's status and adds it to the trace. */
  event(task: TaskRecord, status: TaskStatus, reason?: string): void {
    task.status = status;
    task.reason = reason;
    const { id } = task.proposal;
    const event = this.#trace[this.#sequence % MAX_TRACE_EVENTS];
    const sequence = ++this.#sequence;
    if (!event) {
      this.#trace.push({ sequence, id, status, reason });
      return;
    }
    event.sequence = sequence;
    event.id = id;
    event.status = status;
    event.reason = reason;
  }

  /** Ends or interrupts a task: stops its actions in reverse order and withdraws its grants, whatever fails. */
  stop(id: string, status: TaskStatus, given: string): void {
    const { executor } = this.parts;
    const instances = this.running.get(id) ?? [];
    this.running.delete(id);
    let reason = given;
    const attempt = (type: string, cleanUp: () => void): void => {
      try {
        cleanUp();
      } catch (failure) {
        reason = 'cleanup-failed';
        executor.report(`Stopping the NPC action ${type}`, failure);
      }
    };
    for (const { type, definition, context } of instances.toReversed()) {
      const current = reason;
      attempt(type, () => definition.stop?.(context, current));
      attempt(type, () => executor.stop?.(context, current));
    }
    for (const [resource, holder] of this.grants) if (holder === id) this.grants.delete(resource);
    const task = this.tasks.get(id);
    if (task) this.event(task, status, reason);
  }

  /** Cancels all tasks and proposals, and resets the NPC's input. */
  clear(reason: string): void {
    for (const id of this.running.keys()) this.stop(id, 'cancelled', reason);
    for (const task of this.tasks.values()) if (!isTerminal(task)) this.event(task, 'cancelled', reason);
    this.inbox = [];
    this.grants.clear();
    this.parts.executor.reset();
  }
}
