import { cloneData } from '#core/plainData.ts';
import type { ObjectRecord, ObjectSnapshot } from './objectRecord.ts';
import { bodyOf, sync } from './pose.ts';

/** The object as it is now, for whoever may look but not touch. */
export function snapshot(record: ObjectRecord): ObjectSnapshot {
  sync(record);
  const { id, owner, renderTint, on, active = false, health, released, exploded, lastError, door } = record;
  return {
    ...{ id, owner, renderTint, on, active, health, released, exploded },
    definition: cloneData(record.definition),
    position: [...record.position],
    rotation: [...record.rotation],
    renderScale: [...record.renderScale],
    damageable: record.damageable && health !== null && health > 0,
    timers: Array.from(record.timers, ([name, { endsAt }]) => ({ name, endsAt })),
    frozen: !bodyOf(record)?.isDynamic(),
    ...(lastError && { lastError: { ...lastError } }),
    ...(door && { door: door.id }),
  };
}
