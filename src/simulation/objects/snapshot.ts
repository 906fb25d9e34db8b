import { cloneData } from '#core/plainData.ts';
import type { ObjectRecord, ObjectSnapshot } from './objectRecord.ts';
import { bodyOf, sync } from './pose.ts';

/** The object as it is now, for whoever may look but not touch. */
export function snapshot(record: ObjectRecord): ObjectSnapshot {
  const state = currentState(record);
  return { ...state, definition: cloneData(state.definition) };
}

/** The same with the record's own definition, for who passes on no more than copies. */
export function currentState(record: ObjectRecord): ObjectSnapshot {
  sync(record);
  const { health, timers, lastError, door } = record;
  return {
    id: record.id,
    owner: record.owner,
    definition: record.definition,
    position: [...record.position],
    rotation: [...record.rotation],
    renderScale: [...record.renderScale],
    renderTint: record.renderTint,
    on: record.on,
    active: record.active ?? false,
    health,
    damageable: record.damageable && health !== null && health > 0,
    released: record.released,
    exploded: record.exploded,
    timers: timers.size > 0 ? Array.from(timers, ([name, { endsAt }]) => ({ name, endsAt })) : [],
    frozen: !bodyOf(record)?.isDynamic(),
    ...(lastError && { lastError: { ...lastError } }),
    ...(door && { door: door.id }),
  };
}
