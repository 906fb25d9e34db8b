import type { ObjectCondition, ObjectEventId } from '#content/definitions/behaviorCatalog.ts';
import { objectAction } from '#content/definitions/behaviorRules.ts';
import { isRecord } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { act } from './behaviorActions.ts';
import { answers, holds } from './behaviorRules.ts';
import { type RuleContext, stillHere } from './eventContext.ts';
import type { ObjectKeeper } from './objectKeeper.ts';
import type { ObjectRecord } from './objectRecord.ts';

export type ActionResult =
  { readonly ok: true } | { readonly ok: false; readonly action?: string; readonly reason: string };

interface WaveItem {
  readonly record: ObjectRecord;
  readonly event: ObjectEventId;
  readonly context: RuleContext;
}

const MOST_WAITING = 1024;
const MOST_ITEMS = 1024;
const MOST_ACTIONS = 2048;

/**
 * Runs the rules of the objects. Actions cause further events: all that follows from one event is answered in one
 * wave, first come first served, and a wave is bounded, so that rules that feed each other come to an end.
 */
export class ObjectBehaviorRuntime {
  readonly system: ObjectKeeper;
  readonly queue: WaveItem[] = [];
  processing = false;
  /** How many actions the running wave may still take. */
  #actions = 0;

  constructor(system: ObjectKeeper) {
    this.system = system;
  }

  dispatch(record: ObjectRecord, event: ObjectEventId, context: RuleContext = {}): void {
    const { trace: before } = context;
    if (record.removed || !answers(record, event) || this.queue.length >= MOST_WAITING) return;
    // No chain of events brings the same one to an object twice.
    for (let past = before; past; past = past.before) {
      if (past.id === record.id && past.event === event) return;
    }
    this.queue.push({ record, event, context: { ...context, trace: { id: record.id, event, before } } });
    if (!this.processing) this.#runWave();
  }

  test(record: ObjectRecord, condition: ObjectCondition, context: RuleContext): boolean {
    return holds(record, condition, context);
  }

  /** Runs an action as somebody wrote it. */
  execute(record: ObjectRecord, action: unknown, context: RuleContext = {}): ActionResult {
    try {
      act(this.system, record, objectAction(action), context);
      return { ok: true };
    } catch (failure) {
      const type = isRecord(action) ? action.type : undefined;
      return { ok: false, action: typeof type === 'string' ? type : undefined, reason: reasonOf(failure) };
    }
  }

  /** Ends the timers that have run out. */
  update(): void {
    const { records, world } = this.system;
    for (const record of records.values()) {
      if (record.timers.size === 0) continue;
      for (const [name, timer] of [...record.timers]) {
        // A rule may have ended or restarted it a moment ago.
        if (timer.endsAt > world.time || record.timers.get(name) !== timer) continue;
        record.timers.delete(name);
        const instigator = stillHere(world, timer.context.instigator);
        this.dispatch(record, 'object.timerFinished', { ...timer.context, instigator, timer: name });
      }
    }
  }

  clear(record: ObjectRecord): void {
    record.timers.clear();
    const waiting = this.queue.filter((item) => item.record !== record);
    this.queue.splice(0, Infinity, ...waiting);
  }

  #runWave(): void {
    this.processing = true;
    this.#actions = MOST_ACTIONS;
    try {
      for (let items = MOST_ITEMS; items > 0; items--) {
        const item = this.queue.shift();
        if (!item || !this.#answer(item)) return;
      }
    } finally {
      this.processing = false;
      this.queue.length = 0;
    }
  }

  /** Runs the object's rules for an event. False when the wave has used up its actions. */
  #answer({ record, event, context }: WaveItem): boolean {
    for (const { id: rule, event: answered, conditions, actions } of record.definition.behavior?.rules ??
      []) {
      if (record.removed) return true;
      if (answered !== event || !conditions.every((condition) => holds(record, condition, context))) continue;
      for (const action of actions) {
        if (record.removed) return true;
        if (this.#actions === 0) {
          record.lastError = { rule, action: action.type, reason: 'Behavior wave action limit reached' };
          return false;
        }
        this.#actions--;
        const result = this.execute(record, action, context);
        if (result.ok) continue;
        record.lastError = { rule, ...result };
        break;
      }
    }
    return true;
  }
}
