// What crosses a border of the program (documents, commands, definitions from packages) is plain data: a tree
// of JSON values. It is checked whole where it enters, and only then copied.

export type PlainValue = null | boolean | number | string | PlainValue[] | { [key: string]: PlainValue };
export type PlainRecord = { [key: string]: PlainValue };

const DEEPEST = 48;
const RESERVED = new Set(['__proto__', 'prototype', 'constructor']);

/**
 * Throws the first problem, in walk order, that keeps the value from being plain data. A value that will hang
 * below others is checked at the `level` where it will stand.
 */
export function plainData(value: unknown, level = 0): asserts value is PlainValue {
  check(value, level, new Set());
}

function check(value: unknown, level: number, open: Set<object>): void {
  if (level > DEEPEST) throw new Error('Content nesting is too deep');
  if (value === null || typeof value === 'boolean' || typeof value === 'string') return;
  if (typeof value === 'number' && Number.isFinite(value)) return;
  if (typeof value !== 'object' || open.has(value)) {
    throw new Error('Expected finite, acyclic JSON data');
  }
  if (Array.isArray(value)) {
    // Own keys without "length" are the elements of a dense list, and nothing else.
    if (Object.keys(value).length !== value.length) {
      throw new Error('Sparse or decorated arrays are not content data');
    }
    open.add(value);
    for (let index = 0; index < value.length; index++) {
      const element: unknown = value[index];
      // Long lists of numbers are the bulk of all content: no call for each.
      if (typeof element === 'number' && level < DEEPEST && Number.isFinite(element)) continue;
      if (!Object.hasOwn(value, index)) throw new Error('Sparse or decorated arrays are not content data');
      check(element, level + 1, open);
    }
  } else {
    const base: unknown = Object.getPrototypeOf(value);
    if (base !== Object.prototype && base !== null) throw new Error('Engine objects are not content data');
    open.add(value);
    for (const key of Object.keys(value)) {
      if (RESERVED.has(key)) throw new Error('Unsafe content key');
      check((value as Record<string, unknown>)[key], level + 1, open);
    }
  }
  open.delete(value);
}

/** A deep copy of plain data. Lists and records are new; texts are shared, however large they are. */
export function cloneData<Value>(value: Value): Value {
  if (value === null || typeof value !== 'object') return value;
  if (Array.isArray(value)) {
    // A plain slice keeps long lists of numbers compact and fast.
    const copy: unknown[] = value.slice();
    for (let index = 0; index < copy.length; index++) {
      if (typeof copy[index] === 'object') copy[index] = cloneData(copy[index]);
    }
    return copy as Value;
  }
  const copy: Record<string, unknown> = {};
  for (const key of Object.keys(value)) copy[key] = cloneData((value as Record<string, unknown>)[key]);
  return copy as Value;
}

/** A record of own fields, as JSON gives it: neither null nor a list. */
export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/**
 * Whether two values of plain data hold the same; parts that both share cost nothing. With `inOrder` members must
 * also come in the same order: then two values are the same exactly when their texts are.
 */
export function sameData(a: unknown, b: unknown, inOrder = false): boolean {
  if (a === b) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false;
  if (Array.isArray(a) || Array.isArray(b)) {
    if (!Array.isArray(a) || !Array.isArray(b) || a.length !== b.length) return false;
    for (let index = 0; index < a.length; index++) {
      if (a[index] !== b[index] && !sameData(a[index], b[index], inOrder)) return false;
    }
    return true;
  }
  // Lists of keys would cost more than all the rest: replication compares thousands of records a tick.
  const order = inOrder ? Object.keys(b) : undefined;
  let count = 0;
  for (const key in a) {
    if (order && order[count] !== key) return false;
    const one: unknown = a[key as never];
    const other: unknown = b[key as never];
    if (one !== other && !sameData(one, other, inOrder)) return false;
    count++;
  }
  for (const _key in b) count--;
  return count === 0;
}

/** A deep freeze of plain data, for tables and definitions that many share. */
export function freezeData<Value>(value: Value): Value {
  if (value !== null && typeof value === 'object' && !Object.isFrozen(value)) {
    Object.freeze(value);
    for (const member of Object.values(value)) freezeData(member);
  }
  return value;
}
