// Data that crosses a trust boundary (documents, commands, package definitions) must be plain data: a tree of JSON
// values. It is validated in full on entry, and only then copied.

export type PlainValue = null | boolean | number | string | PlainValue[] | { [key: string]: PlainValue };
export type PlainRecord = { [key: string]: PlainValue };

const MAX_DEPTH = 48;
const RESERVED = new Set(['__proto__', 'prototype', 'constructor']);

/** Whether plain data refuses this key, because it would shadow or replace a prototype. */
export const isReservedKey = (key: string): boolean => RESERVED.has(key);

/**
 * Asserts that a value is plain data; throws the first error in traversal order. `level` is the depth at which the
 * value will be nested.
 */
export function plainData(value: unknown, level = 0): asserts value is PlainValue {
  check(value, level, new Set());
}

/**
 * Long number arrays are the bulk of all content. They must stay out of the loops that also index arrays of objects:
 * V8 would convert them to that layout, with every number boxed on the heap.
 */
const isNumberList = (list: readonly unknown[]): boolean => list.findIndex(isNotFinite) < 0;
const isNotFinite = (element: unknown): boolean => !Number.isFinite(element);

function check(value: unknown, level: number, ancestors: Set<object>): void {
  if (level > MAX_DEPTH) throw new Error('Content nesting is too deep');
  if (value === null || typeof value === 'boolean' || typeof value === 'string') return;
  if (typeof value === 'number' && Number.isFinite(value)) return;
  if (typeof value !== 'object' || ancestors.has(value)) {
    throw new Error('Expected finite, acyclic JSON data', { cause: placeOf(value, [...ancestors]) });
  }
  if (Array.isArray(value)) {
    // A dense array has exactly one enumerable own key per element.
    if (Object.keys(value).length !== value.length) {
      throw new Error('Sparse or decorated arrays are not content data');
    }
    if (level < MAX_DEPTH && isNumberList(value)) return;
    ancestors.add(value);
    for (let index = 0; index < value.length; index++) {
      const element: unknown = value[index];
      if (!Object.hasOwn(value, index)) throw new Error('Sparse or decorated arrays are not content data');
      check(element, level + 1, ancestors);
    }
  } else {
    if (!isPlainRecord(value)) throw new Error('Engine objects are not content data');
    ancestors.add(value);
    for (const key of Object.keys(value)) {
      if (RESERVED.has(key)) throw new Error('Unsafe content key');
      check(value[key], level + 1, ancestors);
    }
  }
  ancestors.delete(value);
}

/** Says where the value stands in its outermost ancestor, and what it is. */
function placeOf(value: unknown, ancestors: readonly object[]): string | undefined {
  const path = ancestors.map((parent, level) => {
    const child = level + 1 < ancestors.length ? ancestors[level + 1] : value;
    return Object.entries(parent).find(([, member]) => Object.is(member, child))?.[0];
  });
  if (path.length === 0) return undefined;
  const kind = typeof value === 'object' ? 'one of the objects around it' : typeof value;
  return `${path.join('.')} is ${typeof value === 'number' ? value : kind}`;
}

/** Deep-clones plain data. Strings are shared, however large. */
export function cloneData<Value>(value: Value): Value {
  if (value === null || typeof value !== 'object') return value;
  if (Array.isArray(value)) {
    const copy: unknown[] = value.slice();
    if (isNumberList(copy)) return copy as Value;
    for (let index = 0; index < copy.length; index++) {
      if (typeof copy[index] === 'object') copy[index] = cloneData(copy[index]);
    }
    return copy as Value;
  }
  const copy: Record<string, unknown> = {};
  for (const key of Object.keys(value)) copy[key] = cloneData((value as Record<string, unknown>)[key]);
  return copy as Value;
}

/** An object that is neither null nor an array. */
export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Untrusted fields: those of a record, and none of anything else. */
export const fieldsOf = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {});

/** A copy of untrusted fields, with those that an instance inherits from its class: its getters and methods. */
export function allFields(value: unknown): Record<string, unknown> {
  const fields: Record<PropertyKey, unknown> = {};
  for (let at = value; isRecord(at) && at !== Object.prototype; at = Object.getPrototypeOf(at)) {
    for (const name of Reflect.ownKeys(at)) {
      if (name === 'constructor') continue;
      try {
        fields[name] = Reflect.get(value as object, name);
      } catch {
        // A getter may need what its package gets later, such as the API.
      }
    }
  }
  return fields;
}

/**
 * A copy of a definition with other fields. The members of a class instance work on the instance: a copy lacks the private
 * ones, and a getter may have no answer yet.
 */
export function withFields<Definition extends object, Fields extends object>(
  definition: Definition,
  fields: Fields,
): Definition & Fields {
  const isInstance = isRecord(definition) && Object.getPrototypeOf(definition) !== Object.prototype;
  const copy = { ...(!isInstance && definition), ...fields };
  for (let at: unknown = definition; isInstance && at !== null; at = Object.getPrototypeOf(at)) {
    for (const name of Reflect.ownKeys(at as object)) {
      if (name in copy) continue;
      const get = (): unknown => {
        const member: unknown = Reflect.get(definition, name);
        return typeof member === 'function' ? member.bind(definition) : member;
      };
      Object.defineProperty(copy, name, { get, enumerable: Object.hasOwn(definition, name) });
    }
  }
  return copy as Definition & Fields;
}

/** An untrusted text; empty for anything else. */
export const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

/** A table's own value under an untrusted key, which may be the name of an inherited member. */
export const ownValue = <Value>(
  table: { readonly [key: string]: Value } | undefined,
  key: string | undefined,
): Value | undefined => (table && key !== undefined && Object.hasOwn(table, key) ? table[key] : undefined);

/** The keys of a table whose type names all of them. */
export const recordKeys = <Key extends string>(table: Readonly<Record<Key, unknown>>): Key[] =>
  Object.keys(table) as Key[];

/** A record that is no instance of a class. */
export function isPlainRecord(value: unknown): value is Record<string, unknown> {
  if (!isRecord(value)) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

/**
 * Deep equality of plain data; shared subtrees are skipped. With `inOrder`, key order must match too, which is
 * equivalent to comparing the JSON texts.
 */
export function sameData(a: unknown, b: unknown, inOrder = false): boolean {
  if (a === b) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) {
    return Number.isNaN(a) && Number.isNaN(b);
  }
  if (Array.isArray(a) || Array.isArray(b)) {
    if (!Array.isArray(a) || !Array.isArray(b) || a.length !== b.length) return false;
    for (let index = 0; index < a.length; index++) {
      if (a[index] !== b[index] && !sameData(a[index], b[index], inOrder)) return false;
    }
    return true;
  }
  // Avoids allocating key arrays, which would dominate: replication compares thousands of records per tick.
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

/** Deep-freezes plain data, for shared tables and definitions. */
export function freezeData<Value>(value: Value): Value {
  if (value !== null && typeof value === 'object' && !Object.isFrozen(value)) {
    Object.freeze(value);
    for (const member of Object.values(value)) freezeData(member);
  }
  return value;
}

/** Longer strings are embedded files in base64, which needs no escapes. */
const MAX_ESCAPED_LENGTH = 1024 * 1024;

/** The length of plain data as compact JSON, without building the text. */
export function jsonLength(value: unknown): number {
  if (typeof value === 'string' && value.length > MAX_ESCAPED_LENGTH) return value.length + 2;
  if (typeof value !== 'object' || value === null) return JSON.stringify(value)?.length ?? 0;
  const members = Array.isArray(value)
    ? value.map(jsonLength)
    : Object.entries(value).map(([key, member]) => jsonLength(key) + 1 + jsonLength(member));
  return members.reduce((sum, length) => sum + length, 1 + Math.max(1, members.length));
}

/** A copy without the fields that are undefined or null. */
export function presentFields<Fields extends object>(fields: Fields | undefined): Partial<Fields> {
  const present: Partial<Fields> = {};
  for (const key in fields) {
    const value = fields[key];
    if (value !== undefined && value !== null) present[key] = value;
  }
  return present;
}
