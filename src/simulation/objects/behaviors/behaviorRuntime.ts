import type { ObjectCondition, ObjectEventId } from '#content/definitions/objects/behaviorCatalog.ts';
import { objectAction } from '#content/definitions/objects/behaviorRules.ts';
import { isRecord } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { evaluateCondition, hasRuleFor } from '../state/behaviorRules.ts';
import { characterIfPresent, type RuleContext } from '../state/eventContext.ts';
import type { ObjectRecord } from '../state/objectRecord.ts';
import type { ObjectStore } from '../state/objectStore.ts';
import { runAction } from './behaviorActions.ts';

export type ActionResult =
  { readonly ok: true } | { readonly ok: false; readonly action?: string; readonly reason: string };

interface WaveItem {
  readonly record: ObjectRecord;
  readonly event: ObjectEventId;
  readonly context: RuleContext;
}

const MAX_QUEUED_EVENTS = 1024;
const MAX_EVENTS_PER_WAVE = 1024;
const MAX_ACTIONS_PER_WAVE = 2048;

/**
 * Runs the objects' behavior rules. Actions cause further events: all that follow from one event are processed in one
 * FIFO wave, which is bounded so that feedback loops between rules terminate.
 */
export class ObjectBehaviorRuntime {
  readonly system: ObjectStore;
  readonly queue: WaveItem[] = [];
  processing = false;
  /** The current wave's remaining action budget. */
  #actions = 0;

  constructor(system: ObjectStore) {
    this.system = system;
  }

  dispatch(record: ObjectRecord, event: ObjectEventId, context: RuleContext = {}): void {
    const { trace: before } = context;
    if (record.removed || !hasRuleFor(record, event) || this.queue.length >= MAX_QUEUED_EVENTS) return;
    // Cycle check: a causal chain never delivers the same event to an object twice.
    for (let past = before; past; past = past.before) {
      if (past.id === record.id && past.event === event) return;
    }
    const trace = { id: record.id, event, before };
    // These are of the object that was hit, at that moment: not of one that it sends a pulse to, nor of a later timer.
    const isDamage = event === 'object.damaged' || event === 'object.zeroHealth';
    const previousHealth = isDamage ? context.previousHealth : undefined;
    const impulse = event === 'object.impact' ? context.impulse : undefined;
    this.queue.push({ record, event, context: { ...context, previousHealth, impulse, trace } });
    if (!this.processing) this.#runWave();
  }

  test(record: ObjectRecord, condition: ObjectCondition, context: RuleContext): boolean {
    return evaluateCondition(record, condition, context);
  }

  /** Validates and runs an authored action. */
  execute(record: ObjectRecord, action: unknown, context: RuleContext = {}): ActionResult {
    try {
      runAction(this.system, record, objectAction(action), context);
      return { ok: true };
    } catch (failure) {
      const type = isRecord(action) ? action.type : undefined;
      return { ok: false, action: typeof type === 'string' ? type : undefined, reason: reasonOf(failure) };
    }
  }

  /** Fires the expired timers. */
  update(): void {
    const { records, world } = this.system;
    for (const record of records.values()) {
      if (record.timers.size === 0) continue;
      for (const [name, timer] of [...record.timers]) {
        // A rule earlier in this loop may have cancelled or restarted it.
        if (timer.endsAt > world.time || record.timers.get(name) !== timer) continue;
        record.timers.delete(name);
        const instigator = characterIfPresent(world, timer.context.instigator);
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
    this.#actions = MAX_ACTIONS_PER_WAVE;
    try {
      for (let items = MAX_EVENTS_PER_WAVE; items > 0; items--) {
        const item = this.queue.shift();
        if (!item || !this.#runRules(item)) return;
      }
    } finally {
      this.processing = false;
      this.queue.length = 0;
    }
  }

  /** Runs the object's rules for an event. Returns false when the wave's action budget is spent. */
  #runRules({ record, event, context }: WaveItem): boolean {
    for (const { id: rule, event: ruleEvent, conditions, actions } of record.definition.behavior?.rules ??
      []) {
      if (record.removed) return true;
      if (
        ruleEvent !== event ||
        !conditions.every((condition) => evaluateCondition(record, condition, context))
      )
        continue;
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
