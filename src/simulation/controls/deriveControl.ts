import { fieldsOf, isRecord } from '#core/plainData.ts';
import type { ControlKind } from './controlDefinitions.ts';

type Fields = Record<string, unknown>;

/** Deep-copies arrays and records; functions are shared. */
function copyControl(value: unknown, above: readonly unknown[] = []): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (above.includes(value)) throw new Error('Control definitions can not contain themselves');
  const inside = [...above, value];
  if (Array.isArray(value)) return value.map((part) => copyControl(part, inside));
  return Object.fromEntries(Object.entries(value).map(([key, part]) => [key, copyControl(part, inside)]));
}

/** Returns the base definition with overrides applied. `changes` may be a function of a copy of the base. */
export function deriveControl(kind: ControlKind, base: object, changes: unknown = {}): Fields {
  const patch: unknown = typeof changes === 'function' ? changes(copyControl(base)) : changes;
  if (!isRecord(patch)) {
    throw new Error('Controller derivation needs an options object or a function returning one');
  }
  const derived = { ...(copyControl(base) as Fields), ...(copyControl(patch) as Fields) };
  if (kind === 'inputs' && isRecord(patch.actions)) {
    derived.actions = changedActions((base as { actions: Fields }).actions, patch.actions);
  }
  delete derived.id;
  return derived;
}

/** Merges overrides per action: null removes the action, other values override its fields. */
function changedActions(base: Fields, changes: Fields): Fields {
  const actions = new Map(Object.entries(copyControl(base) as Fields));
  for (const [name, change] of Object.entries(changes)) {
    if (change === null) {
      actions.delete(name);
      continue;
    }
    const before = actions.get(name);
    const action: Fields = { ...fieldsOf(before), ...(copyControl(change) as Fields) };
    if (isRecord(change) && isRecord(change.touch) && isRecord(before) && isRecord(before.touch)) {
      action.touch = { ...before.touch, ...change.touch };
    }
    actions.set(name, action);
  }
  return Object.fromEntries(actions);
}
