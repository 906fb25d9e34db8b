import type { PlainValue } from '#core/plainData.ts';

/** Limits on the number of values and the nesting depth of one copy. */
const MAX_VALUES = 50_000;
const MAX_DEPTH = 24;

const TOO_LARGE = 'Snapshot state exceeds size/depth limit';
const NOT_PLAIN = 'Snapshot state must contain only finite JSON data';

/** Creates an object without a prototype, so that untrusted keys can't hit inherited members. */
export const bareRecord = <Value = PlainValue>(): Record<string, Value> =>
  // Unlike `Object.create(null)`, this keeps V8's fast properties instead of dictionary mode.
  Object.setPrototypeOf({}, null);

/** Deep-copies finite JSON data. Throws on anything else. */
export function copyState(value: unknown): PlainValue {
  return copy(value, 0, { left: MAX_VALUES });
}

/** Deep-copies an entity's fields. The size limit applies to each field separately. */
export function copyFields(fields: Readonly<Record<string, unknown>>): Record<string, PlainValue> {
  const copies = bareRecord();
  for (const name of Object.keys(fields)) copies[name] = copyState(fields[name]);
  return copies;
}

function copy(value: unknown, level: number, budget: { left: number }): PlainValue {
  if (--budget.left < 0 || level > MAX_DEPTH) throw new Error(TOO_LARGE);
  if (value === null || typeof value === 'string' || typeof value === 'boolean') return value;
  if (typeof value === 'number' && Number.isFinite(value)) return value;
  if (typeof value !== 'object') throw new Error(NOT_PLAIN);

  if (Array.isArray(value)) {
    // Checked before allocating: a sparse array can claim any length.
    if (value.length > budget.left) throw new Error(TOO_LARGE);
    const list = new Array<PlainValue>(value.length);
    for (let index = 0; index < list.length; index++) list[index] = copy(value[index], level + 1, budget);
    return list;
  }
  const base: unknown = Object.getPrototypeOf(value);
  if (base !== null && base !== Object.prototype) throw new Error(NOT_PLAIN);
  const record = bareRecord();
  // The prototype check above makes `for…in` safe.
  for (const key in value) record[key] = copy(value[key as never], level + 1, budget);
  return record;
}
