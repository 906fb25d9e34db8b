import type { SessionField } from '#content/definitions/session/sessionField.ts';
import { assert } from '#core/checks.ts';
import type { Fields } from '../language/program.ts';
import { dropdown, number, slot, text } from '../language/slots.ts';
import { type BlockTable, shapes, yesNo } from './shapes.ts';

const { form, value, reference } = shapes('Settings', 6);
const MAX_SETTINGS = 32;
const KIND = dropdown('KIND', [
  ['Number', 'number'],
  ['Yes/No', 'boolean'],
]);

export const SETTING_BLOCKS: BlockTable = {
  zb_launch_setting: {
    ...form('Launch setting %1 ID %2 type %3', [text('NAME', 'Setting'), text('ID', 'setting'), KIND]),
    message1: 'Number default %1 minimum %2 maximum %3 / Yes/No default %4',
    args1: [number('DEFAULT', 30), number('MIN', 1), number('MAX', 120), yesNo('ENABLED')],
    layout: true,
    declaration: { reference: 'zb_setting_ref', names: 'unique' },
    root(node, { settings }) {
      const field = launchField(node.fields);
      assert(settings.length < MAX_SETTINGS, 'Use up to 32 launch settings.');
      assert(!settings.some(({ id }) => id === field.id), `Two launch settings use the ID ${field.id}`);
      settings.push({ ...field, blockId: node.id });
    },
  },
  zb_setting_ref: reference('Setting', 'Setting'),
  zb_setting_value: value('Value of launch setting %1', [slot('SETTING', 'Setting')], 'Value', (io) =>
    io.rt.setting(io.get('SETTING')),
  ),
};

/** Turns the fields of a launch setting block into the field that the launcher shows. */
function launchField(fields: Fields): SessionField {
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
