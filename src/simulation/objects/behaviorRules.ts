import type { ObjectCondition, ObjectEventId } from '#content/definitions/behaviorCatalog.ts';
import type { RuleContext } from './eventContext.ts';
import type { ObjectRecord } from './objectRecord.ts';

/** Whether the object has a rule for an event at all. */
export const answers = ({ definition: { behavior } }: ObjectRecord, event: ObjectEventId): boolean =>
  behavior?.rules.some((rule) => rule.event === event) ?? false;

/** Whether a condition holds for an object and the event that its rule answers. */
export function holds(record: ObjectRecord, condition: ObjectCondition, context: RuleContext): boolean {
  switch (condition.type) {
    case 'healthBelow': {
      // Damage matches only when it is what crosses the value.
      const { previousHealth = Infinity } = context;
      return record.health !== null && record.health <= condition.value && previousHealth > condition.value;
    }
    case 'damageSource':
      return context.source === condition.value;
    case 'impactAbove':
      return (context.force ?? 0) >= condition.value;
    case 'timerName':
      return context.timer === condition.value;
    case 'unlocked':
      return !record.door?.locked;
    default:
      return false;
  }
}
