import type { SessionField } from '#content/definitions/session/sessionField.ts';
import { assert } from '#core/checks.ts';
import type { Fields } from './program.ts';

/** Turns the fields of a launch setting block into the field that the launcher shows. */
export function launchField(fields: Fields): SessionField {
  const { ID: id, NAME: name } = fields;
  const label = typeof name === 'string' ? name.trim() : '';
  assert(
    typeof id === 'string' &&
      /^[a-z][a-z\d_-]{0,47}$/.test(id) &&
      id !== 'constructor' &&
      id !== 'prototype' &&
      label,
    'A launch setting needs a lowercase ID and a label.',
  );
  const field = { id, path: `logic.${id}`, label };
  if (fields.KIND === 'boolean') return { ...field, type: 'boolean', default: fields.ENABLED === 'yes' };
  const [min, max, initial] = [fields.MIN, fields.MAX, fields.DEFAULT] as [number, number, number];
  assert(
    [min, max, initial].every(Number.isSafeInteger) && min <= initial && initial <= max,
    'The launch setting default must be between its minimum and maximum.',
  );
  return { ...field, type: 'number', min, max, step: 1, default: initial };
}
