import { isPlainRecord } from '#core/plainData.ts';

const MAX_ENTRIES = 4096;
const MAX_DEPTH = 16;
const MAX_TEXT_LENGTH = 4096;

/** Deep-copies a script value, which must be finite JSON data of bounded size. Throws otherwise. */
export function copyValue<Value>(value: Value): Value {
  let budget = MAX_ENTRIES;

  const copy = (part: unknown, depth: number): unknown => {
    if (budget-- === 0 || depth > MAX_DEPTH) throw new Error('Script value is too large');
    if (part === null || part === undefined || typeof part === 'boolean' || Number.isFinite(part))
      return part;
    if (typeof part === 'string' && part.length <= MAX_TEXT_LENGTH) return part;
    if (Array.isArray(part)) {
      const list: unknown[] = [];
      // Holes count against the budget: a sparse array can be very long.
      for (let index = 0; index < part.length; index++) list.push(copy(part[index], depth + 1));
      return list;
    }
    if (!isPlainRecord(part)) throw new Error('Script values must be finite JSON data');
    // Unlike assignment, this keeps "__proto__" an ordinary key.
    return Object.fromEntries(Object.keys(part).map((key) => [key, copy(part[key], depth + 1)]));
  };

  return copy(value, 0) as Value;
}
