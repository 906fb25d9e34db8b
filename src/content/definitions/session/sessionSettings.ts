// A round's settings: the mode's own, overridden by the host's launcher choices.
import { assert } from '#core/checks.ts';
import { cloneData, fieldsOf, isRecord, ownValue } from '#core/plainData.ts';
import { fieldValue, type SessionField } from './sessionField.ts';

/** The static settings members of a mode class. */
export interface SessionMode {
  readonly baseSessionFields?: readonly SessionField[];
  readonly sessionFields?: readonly SessionField[];
  readonly settings?: object;
}

type Values = Readonly<Record<string, unknown>>;

const RESERVED = new Set(['__proto__', 'constructor', 'prototype']);

const memberOf = (value: unknown, name: string): unknown => ownValue(fieldsOf(value), name);

/** The base fields followed by the mode's own. A mode's field overrides an inherited one with the same id. */
export function sessionFields(mode: SessionMode): readonly SessionField[] {
  const fields = [...(mode.baseSessionFields ?? []), ...(mode.sessionFields ?? [])];
  return [...new Map(fields.map((field) => [field.id, field])).values()];
}

/** Returns a valid value for each field id: the given one, else the mode's setting, else the field's default. */
export function modeValues(mode: SessionMode, given: Values = {}): Record<string, unknown> {
  const values = sessionFields(mode).map((field) => {
    assert(typeof field.path === 'string', `The session field "${field.id}" needs a path`);
    const configured = field.path.split('.').reduce<unknown>(memberOf, mode.settings);
    const defaultValue = fieldValue(field, configured ?? field.default);
    return [field.id, fieldValue({ ...field, default: defaultValue }, memberOf(given, field.id))] as const;
  });
  return Object.fromEntries(values);
}

/** One sentence for each given value that the mode doesn't take as it stands. */
export function settingProblems(mode: SessionMode & { readonly label: string }, given: Values): string[] {
  const values = modeValues(mode, given);
  const ids = Object.keys(values);
  return Object.entries(given).flatMap(([id, value]) => {
    if (!ids.includes(id))
      return [`${mode.label} has no setting "${id}"; it has: ${ids.join(', ') || 'none'}`];
    const used = values[id];
    if (String(value) === String(used)) return [];
    const hint = typeof used === 'boolean' ? ': it takes true or false, without quotes' : '';
    return [`${mode.label}'s "${id}" set to ${used}${hint}`];
  });
}

/** Returns a copy of the mode's settings with the values written to their fields' paths. */
export function modeSettings(mode: SessionMode, given: Values = {}): Record<string, unknown> {
  const settings: Record<string, unknown> = { ...cloneData(mode.settings) };
  const values = modeValues(mode, given);
  for (const { id, path } of sessionFields(mode)) write(settings, path.split('.'), values[id]);
  return settings;
}

function write(settings: Record<string, unknown>, path: readonly string[], value: unknown): void {
  let at = settings;
  for (const [index, step] of path.entries()) {
    if (RESERVED.has(step)) throw new Error('Invalid session setting path');
    if (index === path.length - 1) {
      at[step] = value;
      return;
    }
    const next = memberOf(at, step) ?? {};
    if (!isRecord(next)) throw new Error('Invalid session setting path');
    at[step] = next;
    at = next;
  }
}
