import { cloneData } from '#core/plainData.ts';
import type { ObjectRecord, ObjectSnapshot } from './objectRecord.ts';
import { bodyOf, sync } from './pose.ts';

/** A deep copy of the object's current state. */
export function snapshot(record: ObjectRecord): ObjectSnapshot {
  const state = currentState(record);
  return { ...state, definition: cloneData(state.definition) };
}

/** Like `snapshot`, but shares the record's definition: for callers that copy it before passing it on. */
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
