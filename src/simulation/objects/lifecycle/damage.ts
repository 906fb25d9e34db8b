import type { DamageSource } from '#content/definitions/objects/objectDefinition.ts';
import { isWithin } from '#core/checks.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { Actor } from '../../world.ts';
import { hasRuleFor } from '../state/behaviorRules.ts';
import { type EventContext, eventContext, type RuleContext, type Trace } from '../state/eventContext.ts';
import type { ObjectRecord } from '../state/objectRecord.ts';
import type { ObjectStore } from '../state/objectStore.ts';
import { snapshot } from '../state/snapshot.ts';
import { removeObject } from './removeObject.ts';

export interface ContactReport {
  /** Newtons. */
  readonly force: number;
  /** Newton seconds. */
  readonly impulse?: RuleContext['impulse'];
  readonly instigator?: Actor | null;
  readonly position?: Vector3Tuple;
}

/** The single entry point for object damage. Returns whether it was applied. */
export function damageObject(
  objects: ObjectStore,
  record: ObjectRecord,
  amount: unknown,
  given?: object,
  trace?: Trace,
): boolean {
  if (!isWithin(amount, 0, Number.MAX_VALUE)) throw new Error('Invalid object damage');
  const cause = eventContext(objects.world, given);
  if (!damageableHealth(record) || amount === 0 || !isDamageAllowed(objects, record, amount, cause))
    return false;
  // The mode's hook may itself have damaged or removed the object.
  const health = damageableHealth(record);
  if (!health) return false;

  record.health = Math.max(0, health - amount);
  const context: RuleContext = { ...cause, amount, previousHealth: health, trace };
  objects.event(record, 'damaged', amount, cause);
  objects.behaviors.dispatch(record, 'object.damaged', context);
  if (record.removed || record.health > 0 || record.zeroHealthEmitted) return true;

  record.zeroHealthEmitted = true;
  objects.event(record, 'destroyed', undefined, cause);
  objects.behaviors.dispatch(record, 'object.zeroHealth', context);
  // If it has rules for this event, they decide whether it is removed.
  if (!record.removed && !hasRuleFor(record, 'object.zeroHealth')) removeObject(objects, record);
  return true;
}

/** The health that damage can still take. */
const damageableHealth = ({ removed, damageable, health }: ObjectRecord): number =>
  !removed && damageable ? (health ?? 0) : 0;

/** Whether the object accepts this damage source and the mode allows it. */
function isDamageAllowed(
  { world: { guard, mode } }: ObjectStore,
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

/** Handles a contact reported by the physics engine. It causes no damage by itself: rules decide its effect. */
export function hitObject(objects: ObjectStore, record: ObjectRecord, report: ContactReport): void {
  const { force, impulse } = report;
  if (!isWithin(force, 0, Number.MAX_VALUE)) throw new Error('Invalid measured contact force');
  const { instigator, position } = report;
  const cause = eventContext(objects.world, { source: 'collision', instigator, position });
  const context: RuleContext = { ...cause, force, impulse };
  objects.behaviors.dispatch(record, 'object.impact', context);
  if (!record.removed) objects.event(record, 'impact', { force }, context);
}
