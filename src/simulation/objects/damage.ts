import type { DamageSource } from '#content/definitions/objectDefinition.ts';
import type { Triple } from '#content/documents/mapDocument.ts';
import { isWithin } from '#core/checks.ts';
import type { Actor } from '../world.ts';
import { answers } from './behaviorRules.ts';
import { type EventContext, eventContext, type RuleContext, type Trace } from './eventContext.ts';
import type { ObjectKeeper } from './objectKeeper.ts';
import type { ObjectRecord } from './objectRecord.ts';
import { removeObject } from './removeObject.ts';
import { snapshot } from './snapshot.ts';

export interface ContactReport {
  /** Newtons. */
  readonly force: number;
  /** Newton seconds. */
  readonly impulse?: RuleContext['impulse'];
  readonly instigator?: Actor | null;
  readonly position?: Triple;
}

/** The one way to lose health. Answers whether the damage counted. */
export function damageObject(
  objects: ObjectKeeper,
  record: ObjectRecord,
  amount: unknown,
  given?: object,
  trace?: Trace,
): boolean {
  if (!isWithin(amount, 0, Number.MAX_VALUE)) throw new Error('Invalid object damage');
  const cause = eventContext(objects.world, given);
  if (!healthAtRisk(record) || amount === 0 || !counts(objects, record, amount, cause)) return false;
  // The mode that was asked may have harmed or removed the object itself.
  const health = healthAtRisk(record);
  if (!health) return false;

  record.health = Math.max(0, health - amount);
  const context: RuleContext = { ...cause, amount, previousHealth: health, trace };
  objects.event(record, 'damaged', amount, cause);
  objects.behaviors.dispatch(record, 'object.damaged', context);
  if (record.removed || record.health > 0 || record.zeroHealthEmitted) return true;

  record.zeroHealthEmitted = true;
  objects.event(record, 'destroyed', undefined, cause);
  objects.behaviors.dispatch(record, 'object.zeroHealth', context);
  // Rules for this event decide what becomes of it.
  if (!record.removed && !answers(record, 'object.zeroHealth')) removeObject(objects, record);
  return true;
}

/** The health that damage can still take. */
const healthAtRisk = ({ removed, damageable, health }: ObjectRecord): number =>
  !removed && damageable ? (health ?? 0) : 0;

/** Whether the object can be harmed in this way, and the running mode allows it. */
function counts(
  { world: { guard, mode } }: ObjectKeeper,
  record: ObjectRecord,
  amount: number,
  cause: EventContext,
): boolean {
  const sources: readonly DamageSource[] | undefined = record.definition.components.health?.sources;
  if (sources && !sources.includes(cause.source)) return false;
  return guard.run(
    'The mode hook canDamageObject',
    () => mode?.canDamageObject?.(snapshot(record), amount, cause) !== false,
    true,
  );
}

/** A contact that the engine measured. It costs no health by itself: rules decide what it does. */
export function hitObject(objects: ObjectKeeper, record: ObjectRecord, report: ContactReport): void {
  const { force, impulse } = report;
  if (!isWithin(force, 0, Number.MAX_VALUE)) throw new Error('Invalid measured contact force');
  const { instigator, position } = report;
  const cause = eventContext(objects.world, { source: 'collision', instigator, position });
  const context: RuleContext = { ...cause, force, impulse };
  objects.behaviors.dispatch(record, 'object.impact', context);
  if (!record.removed) objects.event(record, 'impact', { force }, context);
}
