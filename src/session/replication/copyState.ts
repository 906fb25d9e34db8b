import type { PlainValue } from '#core/plainData.ts';

/** So many values may one copy hold, and so many levels may they hang below its top. */
const MOST_VALUES = 50_000;
const DEEPEST = 24;

const TOO_LARGE = 'Snapshot state exceeds size/depth limit';
const NOT_PLAIN = 'Snapshot state must contain only finite JSON data';

/** A record that inherits nothing, so that no name from outside means more than its value. */
export const bareRecord = <Value = PlainValue>(): Record<string, Value> =>
  // Unlike Object.create(null) this keeps the record's members in fast slots.
  Object.setPrototypeOf({}, null);

/** A detached copy of plain, finite data. Whatever else it meets, it throws. */
export function copyState(value: unknown): PlainValue {
  return copy(value, 0, { left: MOST_VALUES });
}

/** Detached copies of all fields of an entity. Each may be as large as a copy can be. */
export function copyFields(fields: Readonly<Record<string, unknown>>): Record<string, PlainValue> {
  const copies = bareRecord();
  for (const name of Object.keys(fields)) copies[name] = copyState(fields[name]);
  return copies;
}

function copy(value: unknown, level: number, budget: { left: number }): PlainValue {
  if (--budget.left < 0 || level > DEEPEST) throw new Error(TOO_LARGE);
  if (value === null || typeof value === 'string' || typeof value === 'boolean') return value;
  if (typeof value === 'number' && Number.isFinite(value)) return value;
  if (typeof value !== 'object') throw new Error(NOT_PLAIN);

  if (Array.isArray(value)) {
    // Before room is made for a list that only claims to be long.
    if (value.length > budget.left) throw new Error(TOO_LARGE);
    const list = new Array<PlainValue>(value.length);
    for (let index = 0; index < list.length; index++) list[index] = copy(value[index], level + 1, budget);
    return list;
  }
  const base: unknown = Object.getPrototypeOf(value);
  if (base !== null && base !== Object.prototype) throw new Error(NOT_PLAIN);
  const record = bareRecord();
  // It inherits nothing that this could meet.
  for (const key in value) record[key] = copy(value[key as never], level + 1, budget);
  return record;
}
