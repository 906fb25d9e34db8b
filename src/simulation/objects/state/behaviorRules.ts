import type { ObjectCondition, ObjectEventId } from '#content/definitions/objects/behaviorCatalog.ts';
import type { RuleContext } from './eventContext.ts';
import type { ObjectRecord } from './objectRecord.ts';

/** Whether the object has any rule for an event. */
export const hasRuleFor = ({ definition: { behavior } }: ObjectRecord, event: ObjectEventId): boolean =>
  behavior?.rules.some((rule) => rule.event === event) ?? false;

/** Evaluates a rule's condition for an object and an event. */
export function evaluateCondition(
  record: ObjectRecord,
  condition: ObjectCondition,
  context: RuleContext,
): boolean {
  switch (condition.type) {
    case 'healthBelow': {
      // A damage event matches only when it crosses the threshold.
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
