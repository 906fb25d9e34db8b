// Structural diff and patch of plain data. Values are compared by identity, so a shared subtree costs one comparison
// and no memory. The undo history stores diffs instead of documents.
import { isRecord } from '#core/plainData.ts';

export type Difference =
  | { readonly kind: 'value'; readonly value: unknown }
  /** An array splice. */
  | {
      readonly kind: 'run';
      readonly start: number;
      readonly removed: number;
      readonly added: readonly unknown[];
    }
  /** Sparse changes to a long array. */
  | { readonly kind: 'elements'; readonly indices: Uint32Array; readonly values: ArrayLike<unknown> }
  /** Changed object properties; `keys` is the new key order when it differs. */
  | {
      readonly kind: 'members';
      readonly keys: readonly string[] | undefined;
      readonly members: ReadonlyMap<string, Difference>;
    };

/** The patch that turns `from` into `to`; undefined when they are equal. */
export function difference(from: unknown, to: unknown): Difference | undefined {
  if (Object.is(from, to)) return undefined;
  if (Array.isArray(from) && Array.isArray(to)) return listDifference(from, to);
  if (isRecord(from) && isRecord(to)) return memberDifference(from, to);
  return { kind: 'value', value: to };
}

function listDifference(from: readonly unknown[], to: readonly unknown[]): Difference | undefined {
  const shorter = Math.min(from.length, to.length);
  let start = 0;
  while (start < shorter && Object.is(from[start], to[start])) start++;
  if (start === from.length && start === to.length) return undefined;
  let tail = 0;
  while (tail < shorter - start && Object.is(from[from.length - 1 - tail], to[to.length - 1 - tail])) tail++;
  const removed = from.length - start - tail;
  const added = to.slice(start, to.length - tail);
  if (removed === added.length && added.length > 8) {
    const changed: number[] = [];
    for (let index = start; index < start + removed; index++) {
      if (!Object.is(from[index], to[index])) changed.push(index);
    }
    const indices = Uint32Array.from(changed);
    if (changed.every((index) => typeof to[index] === 'number')) {
      return {
        kind: 'elements',
        indices,
        values: Float64Array.from(changed, (index) => to[index] as number),
      };
    }
    if (changed.length * 2 < removed) {
      return { kind: 'elements', indices, values: changed.map((index) => to[index]) };
    }
  }
  return { kind: 'run', start, removed, added };
}

function memberDifference(
  from: Record<string, unknown>,
  to: Record<string, unknown>,
): Difference | undefined {
  const fromKeys = Object.keys(from);
  const toKeys = Object.keys(to);
  const members = new Map<string, Difference>();
  for (const key of toKeys) {
    const change = Object.hasOwn(from, key)
      ? difference(from[key], to[key])
      : { kind: 'value' as const, value: to[key] };
    if (change) members.set(key, change);
  }
  const sameKeys = fromKeys.length === toKeys.length && fromKeys.every((key, index) => key === toKeys[index]);
  if (sameKeys && members.size === 0) return undefined;
  return { kind: 'members', keys: sameKeys ? undefined : toKeys, members };
}

/** Returns a patched version that shares all unchanged parts with the original. */
export function applyDifference(from: unknown, change: Difference | undefined): unknown {
  if (!change) return from;
  switch (change.kind) {
    case 'value':
      return change.value;
    case 'run': {
      const list = from as readonly unknown[];
      return [...list.slice(0, change.start), ...change.added, ...list.slice(change.start + change.removed)];
    }
    case 'elements': {
      const list = (from as readonly unknown[]).slice();
      change.indices.forEach((index, n) => {
        list[index] = change.values[n];
      });
      return list;
    }
    case 'members': {
      const record = from as Record<string, unknown>;
      const changed: Record<string, unknown> = {};
      for (const key of change.keys ?? Object.keys(record)) {
        changed[key] = applyDifference(record[key], change.members.get(key));
      }
      return changed;
    }
  }
}
