import type { PlainValue } from '#core/plainData.ts';

/** Limits on the number of values and the nesting depth of one copy. */
const MAX_VALUES = 50_000;
const MAX_DEPTH = 24;

/** Stands for infinity in snapshots, which are finite JSON data. Packages may use `Number.MAX_VALUE` itself. */
const ENDLESS = Number.MAX_VALUE / 2;

const TOO_LARGE = 'Snapshot state exceeds size/depth limit';
const NOT_PLAIN = 'Snapshot state must contain only finite JSON data';

/** Creates an object without a prototype, so that untrusted keys can't hit inherited members. */
export const bareRecord = <Value = PlainValue>(): Record<string, Value> =>
  // Unlike `Object.create(null)`, this keeps V8's fast properties instead of dictionary mode.
  Object.setPrototypeOf({}, null);

/** Deep-copies finite JSON data. Throws on anything else. */
export const copyState = (value: unknown): PlainValue => copy(value, 0, { left: MAX_VALUES });

/**
 * Deep-copies what an entity holds, for its snapshots: with null for what is missing or NaN, and `ENDLESS` for infinity.
 * Lists may lack nothing. A frozen value without such members is returned as it is, so that viewers can share it.
 */
export function copyReading(value: unknown): PlainValue {
  const limits: Limits = { left: MAX_VALUES, infinity: ENDLESS };
  const data = copy(value, 0, limits);
  return Object.isFrozen(value) && !limits.hasReplaced ? (value as PlainValue) : data;
}

/**
 * Deep-copies an entity's fields from a snapshot, with `infinity` for `ENDLESS`. The size limit applies to each field
 * separately.
 */
export function copyFields(
  fields: Readonly<Record<string, unknown>>,
  infinity = ENDLESS,
): Record<string, PlainValue> {
  const copies = bareRecord();
  for (const name of Object.keys(fields))
    copies[name] = copy(fields[name], 0, { left: MAX_VALUES, infinity }, true);
  return copies;
}

interface Limits {
  left: number;
  /** What the copy holds for infinity. Without it, nothing may be infinite or missing. */
  readonly infinity?: number;
  /** Set if the copy differs from the value. */
  hasReplaced?: boolean;
}

/** `isNeeded` tells that null can't stand for it, as for a coordinate. */
function copy(value: unknown, level: number, limits: Limits, isNeeded = false): PlainValue {
  if (--limits.left < 0 || level > MAX_DEPTH) throw new Error(TOO_LARGE);
  if (value === null || typeof value === 'string' || typeof value === 'boolean') return value;
  if (typeof value === 'number' && Math.abs(value) < ENDLESS) return value;
  if (typeof value !== 'object') return replace(value, limits, isNeeded);

  if (Array.isArray(value)) {
    // Checked before allocating: a sparse array can claim any length.
    if (value.length > limits.left) throw new Error(TOO_LARGE);
    const list = new Array<PlainValue>(value.length);
    for (let index = 0; index < list.length; index++)
      list[index] = copy(value[index], level + 1, limits, true);
    return list;
  }
  const base: unknown = Object.getPrototypeOf(value);
  if (base !== null && base !== Object.prototype) throw new Error(NOT_PLAIN);
  const record = bareRecord();
  // The prototype check above makes `for…in` safe.
  for (const key in value) record[key] = copy(value[key as never], level + 1, limits);
  return record;
}

/** What the copy holds for a value that is no JSON data, or a huge number. */
function replace(value: unknown, limits: Limits, isNeeded: boolean): PlainValue {
  const { infinity } = limits;
  limits.hasReplaced = true;
  if (typeof value === 'number' && !Number.isNaN(value)) {
    const isEndless = !Number.isFinite(value) || Math.abs(value) === ENDLESS;
    if (infinity && isEndless) return Math.sign(value) * infinity;
    if (Number.isFinite(value)) return value;
  } else if (infinity && !isNeeded && (value === undefined || Number.isNaN(value))) return null;
  throw new Error(NOT_PLAIN);
}
