import { HUD_BINDINGS, type HudElementValues } from '#content/definitions/ui/hudStatus.ts';
import { fieldsOf, isRecord, ownValue } from '#core/plainData.ts';
import type { HudDefinition } from './hudDefinition.ts';

const MAX_ROWS = 24;
const MAX_ROW_LENGTH = 256;
const MAX_TEXT_LENGTH = 512;

/** Sanitizes a presenter's values for replication: only visible elements, known bindings and bounded sizes. */
export function hudValues({ elements }: HudDefinition, read: unknown): Record<string, HudElementValues> {
  const given = fieldsOf(read);
  const values = Object.create(null) as Record<string, HudElementValues>;
  const hidden = new Set<string>();
  for (const [id, { parent }] of elements) {
    const raw = ownValue(given, id);
    if (parent !== undefined && hidden.has(parent)) {
      hidden.add(id);
    } else if (isRecord(raw)) {
      const shown = elementValues(raw);
      if (shown.visible === false) hidden.add(id);
      if (Object.keys(shown).length > 0) values[id] = shown;
    }
  }
  return values;
}

function elementValues(raw: Readonly<Record<string, unknown>>): HudElementValues {
  if (raw.visible === false) return { visible: false };
  const values: Record<string, unknown> = {};
  for (const key of HUD_BINDINGS) {
    const value = key === 'rows' ? rows(raw.rows) : single(raw[key]);
    if (value !== undefined) values[key] = value;
  }
  return values;
}

const rows = (value: unknown): string[] | undefined =>
  Array.isArray(value) ? Array.from(value.slice(0, MAX_ROWS), row) : undefined;

function row(value: unknown): string {
  if (typeof value === 'boolean') return value ? 'Yes' : 'No';
  return String(value ?? '').slice(0, MAX_ROW_LENGTH);
}

function single(value: unknown): string | number | boolean | undefined {
  if (typeof value === 'string') return value.slice(0, MAX_TEXT_LENGTH);
  return typeof value === 'boolean' || Number.isFinite(value) ? (value as boolean | number) : undefined;
}
